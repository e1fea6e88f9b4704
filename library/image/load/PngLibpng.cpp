/*
 * Decodes PNG files with libpng, interlaced ones included, and shares the pixel conversion with
 * the fast decoder. `LoadPngImage` connects libpng to the file in memory, lets `ReadInfo` parse
 * everything before the pixels, and rebuilds a `PngHeader` from the result. After allocation,
 * `ReadRows` fetches all samples at their stored depth and `ConvertPngRow` writes them to the
 * image. Errors jump back into `ReadInfo` or `ReadRows`, whichever is running, so objects with
 * destructors are kept in the caller.
 */
#include "library/image/CodecErrors.h"
#include "library/image/load/Loaders.h"
#include "library/image/load/PngPixels.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace ReRuv {
namespace {

struct PngReader {
    png_structp png = nullptr;
    png_infop info = nullptr;
    std::span<const uint8_t> rest; // of the file

    // Also runs after a failed creation; libpng accepts null pointers here.
    ~PngReader() { png_destroy_read_struct(&png, &info, nullptr); }
};

void PngStreamRead(png_structp png, png_bytep out, size_t count) {
    std::span<const uint8_t>& rest = static_cast<PngReader*>(png_get_io_ptr(png))->rest;
    // `png_error` doesn't return, so the copy below never goes past the end of the file.
    if (count > rest.size()) png_error(png, "Read Error");
    std::copy_n(rest.begin(), count, out);
    rest = rest.subspan(count);
}

void SetupPngStreamRead(PngReader& reader, std::span<const uint8_t> file) {
    reader.rest = file;
    // libpng keeps the address of `reader`, which must not move until reading is done.
    png_set_read_fn(reader.png, &reader, PngStreamRead);
}

bool ReadInfo(PngReader& reader) {
    if (setjmp(png_jmpbuf(reader.png))) return false;
    // Has to come before `png_read_info`, which checks the header against these limits.
    png_set_user_limits(reader.png, MaxImageSide, MaxImageSide);
    // libpng would trust the lengths of chunks that we don't need.
    png_set_keep_unknown_chunks(reader.png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
    png_read_info(reader.png, reader.info);
    // Must be asked for before `png_read_update_info`. The number of passes isn't needed, as
    // `png_read_image` runs them all.
    png_set_interlace_handling(reader.png);
    png_read_update_info(reader.png, reader.info);
    return true;
}

bool ReadRows(PngReader& reader, png_bytepp rows) {
    if (setjmp(png_jmpbuf(reader.png))) return false;
    png_read_image(reader.png, rows);
    // Reads on to the end chunk, so an error behind the last row fails the image too.
    png_read_end(reader.png, nullptr);
    return true;
}

PngHeader HeaderOf(const PngReader& reader) {
    png_colorp colors = nullptr;
    int colorCount = 0;
    // Without a palette both variables keep their initial values and the span below is empty.
    // Otherwise it points into memory of libpng, and the header must not outlive the reader.
    png_get_PLTE(reader.png, reader.info, &colors, &colorCount);
    static_assert(sizeof(png_color) == 3);
    return {.width = png_get_image_width(reader.png, reader.info),
            .height = png_get_image_height(reader.png, reader.info),
            .bitDepth = png_get_bit_depth(reader.png, reader.info),
            .colorType = png_get_color_type(reader.png, reader.info),
            .palette = {reinterpret_cast<const uint8_t*>(colors), size_t(colorCount) * 3}};
}

// libpng takes the transparency chunk apart; this puts it back together.
std::vector<uint8_t> TransparencyOf(const PngReader& reader, int colorType) {
    png_bytep levels = nullptr;
    png_color_16p key = nullptr;
    int levelCount = 0;
    std::vector<uint8_t> chunk;
    if (!png_get_tRNS(reader.png, reader.info, &levels, &levelCount, &key)) return chunk;
    const auto add = [&](uint16_t level) {
        // High byte first, as in the file: 300 becomes 1, 44.
        chunk.insert(chunk.end(), {uint8_t(level >> 8), uint8_t(level)});
    };
    if (colorType == PngPalette && levels) chunk.assign(levels, levels + levelCount);
    if (colorType == PngGrey && key) add(key->gray);
    if (colorType == PngRgb && key)
        for (const uint16_t level : {key->red, key->green, key->blue}) add(level);
    return chunk;
}

} // namespace

bool LoadPngImage(std::span<const uint8_t> file, BaseImage& image) {
    PngReader reader;
    reader.png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, JumpBackFromPng, IgnorePngWarning);
    if (!reader.png) return false;
    SetupPngStreamRead(reader, file);
    reader.info = png_create_info_struct(reader.png);
    if (!reader.info || !ReadInfo(reader)) return false;

    PngHeader header = HeaderOf(reader);
    const std::vector<uint8_t> transparency = TransparencyOf(reader, header.colorType);
    // The header only refers to these bytes, so the vector has to live until the last row is
    // converted.
    header.transparency = transparency;

    const int64_t rowSize = header.RowSize();
    // The bound on the total size also protects the allocation of `samples` below.
    if (!header.IsValid() || rowSize * header.height > MaxImageBytes ||
        !SetupPngFormat(header, image.format) ||
        !AllocateBaseImage(image, header.width, header.height, 0, false))
        return false;
    const auto samples = std::make_unique_for_overwrite<uint8_t[]>(size_t(rowSize) * header.height);
    std::vector<png_bytep> rows(header.height);
    for (size_t y = 0; y < rows.size(); ++y) rows[y] = &samples[y * size_t(rowSize)];
    if (!ReadRows(reader, rows.data())) return false;
    // Waits for the whole image, since rows of an interlaced one are complete only after the last
    // pass.
    for (int y = 0; y < image.height; ++y) ConvertPngRow(header, rows[size_t(y)], image, y);
    return true;
}

} // namespace ReRuv
