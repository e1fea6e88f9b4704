/*
 * Turns images into BMP, PNG, JPEG and DDS files. Each path first unpacks block-compressed pixels,
 * then builds the complete file in memory and hands it to the platform in one write, so a failed
 * conversion never touches the disk. BMP and DDS are laid out here byte by byte; PNG and JPEG come
 * from the codec writers. Failure travels as an image without pixels, then as an empty vector, and
 * ends as -1.
 */
#include "library/image/SaveImage.h"

#include "library/core/Log.h"
#include "library/files/ByteWriter.h"
#include "library/image/BlockCompression.h"
#include "library/image/ConvertBlit.h"
#include "library/image/WindowsBitmap.h"
#include "library/image/save/CodecWriters.h"
#include "platform/system/Files.h"

#include <algorithm>

namespace ReRuv {
namespace {

// The image with its blocks unpacked; without pixels when that fails.
BaseImage Unpacked(const BaseImage& image) {
    // Works on a copy because the caller's image is const and unpacking changes its argument.
    BaseImage plain = image;
    return DecompressBaseImageDXT(plain) < 0 ? BaseImage{} : plain;
}

// The part of a DDS pixel format that varies, in the order in which the header stores it. Either
// `code` names the format, or the bit count and the masks describe it.
struct DdsPixels {
    uint32_t flags = 0, code = 0, bitCount = 0, red = 0, green = 0, blue = 0, alpha = 0;
};

constexpr uint32_t DdsCode = 4, DdsRgb = 64, DdsRgbWithAlpha = 65;

// The format code for this number of channels; 0 for three, which has none.
uint32_t ChannelCode(int channels, uint32_t one, uint32_t two, uint32_t four) {
    return channels == 1 ? one : channels == 2 ? two : channels == 4 ? four : 0;
}

// Chooses between masks and a format code. Formats that aren't made of equal channels pass on
// their own masks, 8-bit channels take masks from a table, and wider channels need a code because
// 32-bit masks can't describe them.
int DescribeDdsPixels(const ColorFormat& format, DdsPixels& pixels) {
    if (!format.IsChannelFormat()) {
        pixels = {format.alpha.width ? DdsRgbWithAlpha : DdsRgb,
                  0,
                  format.bitDepth,
                  format.red.mask,
                  format.green.mask,
                  format.blue.mask,
                  format.alpha.mask};
        return 0;
    }
    const int channels = format.channelCount;
    if (format.channelBits == 8) {
        constexpr std::array<DdsPixels, 4> Layouts{{{DdsRgb, 0, 8, 0xFF, 0, 0, 0},
                                                    {DdsRgb, 0, 16, 0xFF00, 0x00FF, 0, 0},
                                                    {DdsRgb, 0, 24, 0xFF, 0xFF00, 0xFF0000, 0},
                                                    {DdsRgb, 0, 32, 0xFF, 0xFF00, 0xFF0000, 0xFF000000}}};
        // The clamp keeps the index between 0 and 3 for every channel count.
        pixels = Layouts[size_t(std::clamp(channels, 1, 4) - 1)];
        return 0;
    }
    // Must come before the choice of the code, which takes any float that isn't 16 bits wide for
    // one of 32.
    if (format.isFloat && format.channelBits != 16 && format.channelBits != 32)
        return LogErrorAndFail("ＤＤＳセーブエラー：非対応のfloat型ビット数です\n");
    const uint32_t code = !format.isFloat            ? ChannelCode(channels, 81, 34, 36)
                          : format.channelBits == 16 ? ChannelCode(channels, 111, 112, 113)
                                                     : ChannelCode(channels, 114, 115, 116);
    if (code == 0)
        return LogErrorAndFail(
            format.isFloat ? "ＤＤＳセーブエラー：非対応のfloat型チャンネル数です\n"
                           : "ＤＤＳセーブエラー：非対応の整数型1チャンネル16ビットの型チャンネル数です\n");
    pixels = {.flags = DdsCode, .code = code};
    return 0;
}

// Writes 128 bytes: the mark of 4 and a header of 124, whose size field leaves out the mark. The
// fields have fixed places, so each zero and each gap must stay even where it says nothing.
void WriteDdsHeader(ByteWriter& file, const BaseImage& image, const DdsPixels& pixels, bool cubeMap,
                    int levels) {
    const bool hasLevels = levels > 1, hasAlpha = pixels.flags == DdsRgbWithAlpha;
    file.Text("DDS ");
    file.U32(124);
    // The extra bit 0x20000 declares the level count valid. It has to agree with the count written
    // below and with the capability bits near the end.
    file.U32(hasLevels ? 0x2100F : 0x100F);
    file.U32(uint32_t(image.height));
    file.U32(uint32_t(image.width));
    file.U32(uint32_t(image.width) * image.format.bytesPerPixel);
    file.U32(0);
    file.U32(hasLevels ? uint32_t(levels) : 0);
    file.Zeros(44);
    // The size of the pixel format block: this field and the seven values after it, 8 * 4 = 32
    // bytes.
    file.U32(32);
    for (uint32_t value :
         {pixels.flags, pixels.code, pixels.bitCount, pixels.red, pixels.green, pixels.blue, pixels.alpha})
        file.U32(value);
    file.U32((hasLevels ? 0x401008 : 0x1000) | (hasAlpha ? 2 : 0));
    // 0x200 marks a cube map and 0xFC00 declares all six faces present, which is why the caller
    // writes six.
    file.U32(cubeMap ? 0xFE00 : 0);
    file.Zeros(12);
}

} // namespace

int SaveBaseImageBmpFile(std::string_view path, const BaseImage& image) {
    // An image that couldn't be unpacked has no pixels and is refused here as well. What comes
    // back has either 8 bits with a palette or 24 bits.
    const std::optional<Bitmap> bitmap = ConvertBaseImageToBitmap(Unpacked(image));
    if (!bitmap) return -1;
    const auto& [info, rows, memory] = *bitmap;
    // The pixels start after 14 bytes of file header and 40 of bitmap header; a palette adds 256
    // entries of 4 bytes.
    const uint32_t start = info.bitCount == 8 ? 54 + 1024 : 54;
    ByteWriter file;
    file.Text("BM");
    file.U32(start + uint32_t(rows.size()));
    file.U32(0);
    file.U32(start);
    file.U32(40);
    file.I32(image.width);
    file.I32(image.height);
    file.U16(1);
    file.U16(uint16_t(info.bitCount));
    // Six header fields of 4 bytes stay 0, the first of them the compression: 0 means plain rows.
    file.Zeros(24);
    if (info.bitCount == 8)
        for (const PaletteEntry& color : info.colors) file.U32(std::bit_cast<uint32_t>(color));
    const size_t rowSize = size_t(info.RowSize()); // the bottom row comes first
    // A positive height in the header promises rows from the bottom up, while the bitmap holds
    // them from the top down. `end` meets 0 exactly because the data are a whole number of rows;
    // otherwise the unsigned subtraction would wrap around.
    for (size_t end = rows.size(); end > 0; end -= rowSize) file.Bytes({&rows[end - rowSize], rowSize});
    if (Platform::WriteWholeFile(path, file.Data())) return 0;
    return LogErrorAndFail("ＢＭＰセーブ用ファイルのオープンに失敗しました\n");
}

int SaveBaseImagePngFile(std::string_view path, const BaseImage& image, int compressionLevel) {
    return WriteImageFile(path, EncodeBaseImageAsPng(image, compressionLevel));
}

int SaveBaseImageJpegFile(std::string_view path, const BaseImage& image, int quality) {
    return WriteImageFile(path, EncodeBaseImageAsJpeg(image, quality));
}

int WriteImageFile(std::string_view path, const std::vector<uint8_t>& file) {
    // The encoders report failure as an empty vector, so the test for it keeps an existing file
    // from being replaced by nothing.
    return !file.empty() && Platform::WriteWholeFile(path, file) ? 0 : -1;
}

std::vector<uint8_t> EncodeBaseImageAsPng(const BaseImage& image, int compressionLevel) {
    const BaseImage plain = Unpacked(image);
    return plain.pixels ? MakePngFile(plain, compressionLevel) : std::vector<uint8_t>();
}

std::vector<uint8_t> EncodeBaseImageAsJpeg(const BaseImage& image, int quality) {
    const BaseImage plain = Unpacked(image);
    return plain.pixels ? MakeJpegFile(plain, quality) : std::vector<uint8_t>();
}

int SaveBaseImageDdsFile(std::string_view path, std::span<const BaseImage> images, bool cubeMap,
                         int levelCount) {
    const int levels = std::max(levelCount, 1);
    // A cube map with 3 levels needs 18 images. Fewer are refused, and further ones are ignored.
    const size_t count = size_t(levels) * (cubeMap ? 6 : 1);
    if (images.size() < count) return -1;
    ByteWriter file;
    for (size_t i = 0; i < count; ++i) {
        BaseImage image = Unpacked(images[i]);
        if (!image.pixels) return -1;
        if (image.format.IsPalette()) { // this file format has no palettes
            BaseImage colors;
            const bool alpha = image.format.alpha.width != 0;
            if ((alpha ? MakeBaseImageARGB8 : MakeBaseImageXRGB8)(image.width, image.height, colors) < 0)
                return -1;
            CopyBaseImageAt(0, 0, image, colors);
            image = std::move(colors);
        }
        // The one header describes the first image after its palette is resolved. The later images
        // are written without comparing their format or size with it, so the caller must pass
        // matching ones.
        if (i == 0) {
            DdsPixels pixels;
            if (DescribeDdsPixels(image.format, pixels) < 0) return -1;
            WriteDdsHeader(file, image, pixels, cubeMap, levels);
        }
        const size_t rowSize = size_t(image.width) * image.format.bytesPerPixel,
                     size = rowSize * size_t(image.height);
        // Writes row by row because the image's pitch may include padding, which the file doesn't
        // have.
        for (int y = 0; y < image.height; ++y) file.Bytes({image.Row(y), rowSize});
        // Among several levels an image takes up at least 8 bytes: a single pixel of 4 bytes is
        // followed by 4 zeros.
        if (levels > 1 && size < 8) file.Zeros(8 - size);
    }
    if (Platform::WriteWholeFile(path, file.Data())) return 0;
    return LogErrorAndFail("ＤＤＳセーブ用ファイルのオープンに失敗しました\n");
}

} // namespace ReRuv
