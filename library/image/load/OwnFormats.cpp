/*
 * Loads two simple formats: BGRA files with samples of 8 or 16 bits, brought down to 8, and DBIM
 * files, whose pixel data are copied as they are, with smaller levels and several images. Both
 * loaders read header fields strictly in file order through one `ByteReader`, and check sizes
 * before they allocate. `ReadFormat` continues where the size fields of `LoadDbimImage` end, so
 * neither may read more or less than its share.
 */
#include "library/files/ByteReader.h"
#include "library/image/BlockCompression.h"
#include "library/image/load/Loaders.h"

#include <algorithm>
#include <array>
#include <bit>

namespace ReRuv {

namespace {

// The layout of the pixels, as a DBIM file describes it. False for one that nothing could read.
bool ReadFormat(ByteReader& reader, ColorFormat& format) {
    // Each initializer is finished before the next begins, so the reads keep the order of the
    // file.
    const int kind = reader.U8(), channelCount = reader.U8(), channelBits = reader.U8();
    const bool isFloat = reader.U8() != 0;
    const int bytesPerPixel = reader.U8();
    if (kind > BlockBc7Srgb) return false;
    if (kind != PlainPixels) {
        SetupColorFormatARGB8(format);
        format.kind = uint8_t(kind);
        // Bits for each pixel: DXT1 packs 4 x 4 pixels into 8 bytes, which makes 4.
        format.bitDepth = kind == BlockDxt1 ? 4 : 8;
        return true;
    }
    // Whole channels need no masks, but the sizes must agree: 4 channels of 16 bits take 8 bytes.
    if (channelCount != 0 && channelBits != 0) {
        const bool known = channelBits == 8 || channelBits == 16 || channelBits == 32;
        if (!known || channelCount > 4 || bytesPerPixel != channelCount * channelBits / 8) return false;
        SetupColorFormatFromMasks(format, 0, 0, 0, 0, 0, channelCount, channelBits, isFloat);
        return true;
    }
    const int bitDepth = reader.U8();
    reader.Skip(2 + 4 + 4);        // widths and shifts follow from the masks
    std::array<uint32_t, 5> masks; // red, green, blue, alpha, unused
    for (uint32_t& mask : masks) mask = reader.U32();
    const bool hasPalette = bitDepth == 8 && bytesPerPixel == 1;
    // Only depths of 16, 24 and 32 bits pass here; 15 bits in 2 bytes are refused.
    if (!hasPalette && (bitDepth != bytesPerPixel * 8 || bytesPerPixel < 2 || bytesPerPixel > 4))
        return false;
    // With a palette, the setup runs for 32 bits, the size of a palette entry; the depth and size
    // of the pixels themselves are put right below.
    SetupColorFormatFromMasks(format, hasPalette ? 32 : bitDepth, masks[0], masks[1], masks[2], masks[3]);
    if (!hasPalette) return true;
    format.bitDepth = 8;
    format.bytesPerPixel = 1;
    // A damaged value still becomes an index that fits in a byte: -1 gives 0, 1000 gives 255.
    format.maxPaletteIndex = std::clamp(reader.I32(), 0, 255);
    for (PaletteEntry& entry : format.palette) entry = std::bit_cast<PaletteEntry>(reader.U32());
    return true;
}

} // namespace

bool LoadBgraImage(std::span<const uint8_t> file, BaseImage& image) {
    ByteReader reader(file);
    reader.Skip(4);
    const uint32_t depths = reader.U32();
    const int64_t width = reader.I32(), height = reader.I32();
    // All four channels must have the same depth. With 2 bytes a channel, the loop below takes
    // bytes 1, 3, 5 and so on.
    const int channelBytes = depths == 0x08080808 ? 1 : depths == 0x10101010 ? 2 : 0;
    if (channelBytes == 0 || width <= 0 || height <= 0 || width > MaxImageSide || height > MaxImageSide)
        return false;
    // The sides are bounded by now, so the product can't overflow. An empty result ends the load
    // before pixels are allocated.
    const std::span<const uint8_t> samples = reader.Bytes(uint64_t(width * height * 4 * channelBytes));
    SetupColorFormatARGB8(image.format);
    if (samples.empty() || !AllocateBaseImage(image, width, height, 0, false)) return false;
    // Of 16 bits the high byte counts, which comes last.
    for (int64_t i = 0; i < width * height * 4; ++i)
        image.pixels[i] = samples[size_t((i + 1) * channelBytes - 1)];
    return true;
}

bool LoadDbimImage(std::span<const uint8_t> file, BaseImage& image) {
    ByteReader reader(file);
    reader.Skip(4);
    const int32_t width = reader.I32(), height = reader.I32(), pitch = reader.I32();
    int32_t mipMapCount = reader.I32();
    const int32_t imageCount = reader.I32();
    const uint32_t dataStart = reader.U32(), dataSize = uint32_t(reader.U64());
    if (!ReadFormat(reader, image.format)) return false;
    // Asked after `ReadFormat`, so that its reads are covered too.
    if (!reader.ok() || width <= 0 || height <= 0 || width > MaxImageSide || height > MaxImageSide)
        return false;
    if (mipMapCount < 0 || mipMapCount > 17 || (imageCount != 0 && imageCount != 1 && imageCount != 6))
        return false;

    // Whoever reads the image relies on as many bytes as its header promises.
    const bool packed = image.format.IsCompressed();
    if (!packed && pitch < int64_t(width) * image.format.bytesPerPixel) return false;
    // For example, 3 pixels of 3 bytes take 9 bytes; a pitch of 12 means padding.
    const bool padded = !packed && pitch != int64_t(width) * image.format.bytesPerPixel;
    if (padded) mipMapCount = std::min(mipMapCount, 1); // nothing tells where the smaller levels lie
    const int64_t picture = packed ? GetBlockDataSize(image.format.kind, width, height, mipMapCount)
                            : padded
                                ? int64_t(pitch) * height
                                : GetPlainDataSize(width, height, image.format.bytesPerPixel, mipMapCount);
    // An image count of 0 stands for one image.
    const int64_t needed = picture * std::max(imageCount, 1);
    reader.Seek(dataStart);
    const std::span<const uint8_t> data = reader.Bytes(dataSize);
    // Keeps all the data, even beyond what is needed. Only the byte count is passed on, so the
    // dimensions are set by hand below.
    if (int64_t(data.size()) < needed || !AllocatePixels(image, int64_t(data.size()), false)) return false;
    std::ranges::copy(data, image.pixels);
    image.width = width;
    image.height = height;
    image.pitch = pitch;
    image.mipMapCount = mipMapCount;
    image.imageCount = imageCount;
    return true;
}

} // namespace ReRuv
