#include "library/image/ConvertBlit.h"
#include "library/image/save/Encoders.h"

#include <cstdio>

#include <jpeglib.h>

#include <algorithm>
#include <csetjmp>
#include <cstdlib>

namespace ReRuv {
namespace {

// libjpeg leaves by a jump that skips destructors. So everything here is plain data, and what owns memory
// lives in the function that calls.
struct JpegWriter {
    jpeg_compress_struct jpeg{};
    jpeg_error_mgr errors{};
    std::jmp_buf recovery;
    unsigned char* file = nullptr;
    unsigned long size = 0;

    ~JpegWriter() {
        jpeg_destroy_compress(&jpeg);
        std::free(file);
    }
};

[[noreturn]] void JumpBack(j_common_ptr jpeg) {
    std::longjmp(static_cast<JpegWriter*>(jpeg->client_data)->recovery, 1);
}
void Ignore(j_common_ptr) {}

bool Write(JpegWriter& writer, const BaseImage& image, int quality, uint8_t* row,
           const ColorFormat& rowFormat) {
    writer.jpeg.err = jpeg_std_error(&writer.errors);
    writer.errors.error_exit = JumpBack;
    writer.errors.output_message = Ignore;
    writer.jpeg.client_data = &writer;
    if (setjmp(writer.recovery)) return false;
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
