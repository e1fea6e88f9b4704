#include "library/image/CodecErrors.h"
#include "library/image/ConvertBlit.h"
#include "library/image/save/CodecWriters.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace ReRuv {
namespace {

// The free part of libjpeg's buffer is always the end of `file`.
struct JpegFileDestination : jpeg_destination_mgr {
    std::vector<uint8_t> file;
};

JpegFileDestination& DestinationOf(j_compress_ptr jpeg) {
    return *static_cast<JpegFileDestination*>(jpeg->dest);
}

void JpegDestInit(j_compress_ptr jpeg) {
    constexpr size_t BufferSize = 4096;
    JpegFileDestination& to = DestinationOf(jpeg);
    to.file.resize(to.file.size() + BufferSize);
    to.next_output_byte = &to.file[to.file.size() - BufferSize];
    to.free_in_buffer = BufferSize;
}

boolean JpegDestEmpty(j_compress_ptr jpeg) {
    JpegDestInit(jpeg);
    return TRUE;
}

void JpegDestTerm(j_compress_ptr jpeg) {
    JpegFileDestination& to = DestinationOf(jpeg);
    to.file.resize(to.file.size() - to.free_in_buffer);
}

struct JpegWriter {
    jpeg_compress_struct jpeg{};
    JpegErrors errors;
    JpegFileDestination destination{{nullptr, 0, JpegDestInit, JpegDestEmpty, JpegDestTerm}, {}};

    ~JpegWriter() { jpeg_destroy_compress(&jpeg); }
};

bool Write(JpegWriter& writer, const BaseImage& image, int quality, uint8_t* row,
           const ColorFormat& rowFormat) {
    writer.jpeg.err = &writer.errors;
    if (setjmp(writer.errors.recovery)) return false;
    jpeg_create_compress(&writer.jpeg);
    writer.jpeg.dest = &writer.destination;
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

std::vector<uint8_t> MakeJpegFile(const BaseImage& image, int quality) {
    JpegWriter writer;
    ColorFormat rowFormat; // red first
    SetupColorFormatBGR24(rowFormat);
    std::vector<uint8_t> row(size_t(image.width) * 3);
    if (!Write(writer, image, std::clamp(quality, 0, 100), row.data(), rowFormat)) return {};
    return std::move(writer.destination.file);
}

} // namespace ReRuv
