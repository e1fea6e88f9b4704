#include "library/image/CodecErrors.h"
#include "library/image/ConvertBlit.h"
#include "library/image/save/CodecWriters.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace ReRuv {
namespace {

struct PngWriter {
    png_structp png = nullptr;
    png_infop info = nullptr;
    std::vector<uint8_t> file;

    ~PngWriter() { png_destroy_write_struct(&png, &info); }
};

void PngFileWrite(png_structp png, png_bytep bytes, size_t count) {
    std::vector<uint8_t>& file = static_cast<PngWriter*>(png_get_io_ptr(png))->file;
    file.insert(file.end(), bytes, bytes + count);
}
void Flush(png_structp) {}

bool Write(PngWriter& writer, const BaseImage& image, int colorType, int level, uint8_t* row,
           const ColorFormat& rowFormat) {
    if (setjmp(png_jmpbuf(writer.png))) return false;
    png_set_write_fn(writer.png, &writer, PngFileWrite, Flush);
    png_set_filter(writer.png, PNG_FILTER_TYPE_BASE, PNG_ALL_FILTERS);
    png_set_compression_level(writer.png, level);
    png_set_IHDR(writer.png, writer.info, uint32_t(image.width), uint32_t(image.height), 8, colorType,
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(writer.png, writer.info);
    for (int y = 0; y < image.height; ++y) {
        ConvertColorFormatBlt(TargetPixels(row, 0, rowFormat), 0, 0, image, {0, y, image.width, y + 1});
        png_write_row(writer.png, row);
    }
    png_write_end(writer.png, writer.info);
    return true;
}

} // namespace

std::vector<uint8_t> MakePngFile(const BaseImage& image, int compressionLevel) {
    PngWriter writer;
    writer.png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, JumpBackFromPng, IgnorePngWarning);
    if (!writer.png) return {};
    writer.info = png_create_info_struct(writer.png);
    ColorFormat rowFormat; // red first
    const bool alpha = image.format.alpha.width != 0;
    if (alpha)
        SetupColorFormatABGR8(rowFormat);
    else
        SetupColorFormatBGR24(rowFormat);
    std::vector<uint8_t> row(size_t(image.width) * rowFormat.bytesPerPixel);
    if (!writer.info || !Write(writer, image, alpha ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB,
                               std::clamp(compressionLevel, 0, 9), row.data(), rowFormat))
        return {};
    return std::move(writer.file);
}

} // namespace ReRuv
