#include "library/image/CodecErrors.h"
#include "library/image/ConvertBlit.h"
#include "library/image/save/Encoders.h"

#include <algorithm>
#include <cstdlib>

namespace ReRuv {
namespace {

struct JpegWriter {
    jpeg_compress_struct jpeg{};
    JpegErrors errors;
    unsigned char* file = nullptr;
    unsigned long size = 0;

    ~JpegWriter() {
        jpeg_destroy_compress(&jpeg);
        std::free(file);
    }
};

bool Write(JpegWriter& writer, const BaseImage& image, int quality, uint8_t* row,
           const ColorFormat& rowFormat) {
    writer.jpeg.err = &writer.errors;
    if (setjmp(writer.errors.recovery)) return false;
    jpeg_create_compress(&writer.jpeg);
    jpeg_mem_dest(&writer.jpeg, &writer.file, &writer.size);
    writer.jpeg.image_width = JDIMENSION(image.width);
    writer.jpeg.image_height = JDIMENSION(image.height);
    writer.jpeg.input_components = 3;
    writer.jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&writer.jpeg);
    jpeg_set_quality(&writer.jpeg, quality, TRUE);
    jpeg_start_compress(&writer.jpeg, TRUE);
    for (int y = 0; y < image.height; ++y) {
        ConvertColorFormatBlt(TargetPixels(row, 0, rowFormat), 0, 0, image, {0, y, image.width, y + 1});
        jpeg_write_scanlines(&writer.jpeg, &row, 1);
    }
    jpeg_finish_compress(&writer.jpeg);
    return true;
}

} // namespace

std::optional<std::vector<uint8_t>> EncodeJpeg(const BaseImage& image, int quality) {
    JpegWriter writer;
    ColorFormat rowFormat; // red first
    SetupColorFormatBGR24(rowFormat);
    std::vector<uint8_t> row(size_t(image.width) * 3);
    if (!Write(writer, image, std::clamp(quality, 0, 100), row.data(), rowFormat)) return std::nullopt;
    return std::vector<uint8_t>(writer.file, writer.file + writer.size);
}

} // namespace ReRuv
