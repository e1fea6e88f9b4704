/*
 * Decodes a JPEG with libjpeg into palette grey or 24-bit BGR. `LoadJpegImage` has `Start` read
 * the header, uses the size and component count to choose a format and allocate, then lets
 * `ReadRows` decode into the image. Errors in libjpeg jump back to the last `setjmp`, and such a
 * target dies with the function that set it, so both steps set their own.
 */
#include "library/image/CodecErrors.h"
#include "library/image/load/Loaders.h"

#include <vector>

namespace ReRuv {
namespace {

struct JpegReader {
    // Zeroed, so the destructor finds nothing to release if creation fails.
    jpeg_decompress_struct jpeg{};
    JpegErrors errors;

    ~JpegReader() { jpeg_destroy_decompress(&jpeg); }
};

bool Start(JpegReader& reader, const uint8_t* file, size_t size) {
    reader.jpeg.err = &reader.errors;
    if (setjmp(reader.errors.recovery)) return false;
    jpeg_create_decompress(&reader.jpeg);
    jpeg_mem_src(&reader.jpeg, file, size); // a file that is cut short ends in grey
    jpeg_read_header(&reader.jpeg, TRUE);
    // Grey keeps its single component and CMYK its four.
    if (reader.jpeg.out_color_space == JCS_RGB) reader.jpeg.out_color_space = JCS_EXT_BGR;
    // Fills in the output size and component count, which the caller needs before decompression
    // starts.
    jpeg_calc_output_dimensions(&reader.jpeg);
    return true;
}

bool ReadRows(JpegReader& reader, uint8_t* pixels, int pitch, uint8_t* inkRow) {
    if (setjmp(reader.errors.recovery)) return false;
    jpeg_start_decompress(&reader.jpeg);
    while (reader.jpeg.output_scanline < reader.jpeg.output_height) {
        uint8_t* to = pixels + int64_t(reader.jpeg.output_scanline) * pitch;
        uint8_t* row = inkRow ? inkRow : to;
        jpeg_read_scanlines(&reader.jpeg, &row, 1);
        if (!inkRow) continue;
        // Scaling by inverted black gives the colour: cyan 200 with black 128 makes red 200 * 128
        // / 255 = 100.
        for (const uint8_t* ink = inkRow; ink < inkRow + size_t(reader.jpeg.output_width) * 4;
             ink += 4, to += 3)
            for (int i = 0; i < 3; ++i)
                to[i] = uint8_t(ink[3] * ink[2 - i] / 255); // inks are stored inverted
    }
    jpeg_finish_decompress(&reader.jpeg);
    return true;
}

} // namespace

bool LoadJpegImage(std::span<const uint8_t> file, BaseImage& image) {
    JpegReader reader;
    if (!Start(reader, file.data(), file.size())) return false;
    const int64_t width = reader.jpeg.output_width, height = reader.jpeg.output_height;
    constexpr int64_t PixelsOfAByte = 1024; // an even colour takes a bit for each block of 8 x 8
    if (width * height > MostPixelsOfFile(file.size(), PixelsOfAByte)) return false;
    const int samples = reader.jpeg.output_components;
    if (samples == 1)
        SetupColorFormatGrayPalette(image.format);
    else if (samples == 3 || samples == 4)
        SetupColorFormatRGB24(image.format);
    else
        return false;
    if (!AllocateBaseImage(image, width, height)) return false;
    // Lives here and not in `ReadRows`, where a jump would skip its destructor.
    std::vector<uint8_t> inkRow(samples == 4 ? size_t(image.width) * 4 : 0);
    return ReadRows(reader, image.pixels, image.pitch, samples == 4 ? inkRow.data() : nullptr);
}

} // namespace ReRuv
