/*
 * Turns colours into pixel values and back. MakeColorValue and SplitColorValue work on numbers
 * alone, while GetBaseImagePixel and SetBaseImagePixel find the pixel in memory, treat
 * floating-point channels one by one and leave mask formats to those two. Both unpack a DXT image
 * in place first, so even reading a pixel can change the format and memory of the image.
 * GetBaseImagePixelARGB is a shorter way for pixels of 2 to 4 bytes; its caller has to keep the
 * coordinates inside the image.
 */
#include "library/image/ColorValue.h"

#include "library/core/Math.h"
#include "library/image/BaseImage.h"
#include "library/image/BlockCompression.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <span>

namespace ReRuv {
namespace {

// Takes the entry with the smallest squared distance, the first one among equals. Levels of 0 to
// 255 are at most 3 * 255 * 255 = 195075 apart, below the starting value, so some entry is found.
uint32_t NearestPaletteIndex(const ColorFormat& format, int red, int green, int blue) {
    int best = 0, bestDistance = 0xFFFFFF;
    for (int i = 0; i < 256; ++i) {
        const PaletteEntry& entry = format.palette[i];
        const int r = entry.red - red, g = entry.green - green, b = entry.blue - blue;
        const int distance = r * r + g * g + b * b;
        if (distance >= bestDistance) continue;
        best = i;
        bestDistance = distance;
    }
    return uint32_t(best);
}

uint32_t PutLevel(const ChannelBits& channel, int level) {
    // Keeps the highest bits of the level: 200 in 5 bits is 200 >> 3 = 25, and a shift of 11 makes
    // it 0xC800. Only the low 8 bits of a level count, so 256 acts as 0. A missing channel adds
    // nothing, as its mask is 0.
    return uint32_t(level & 255) >> (8 - std::min<int>(channel.width, 8)) << channel.shift & channel.mask;
}

int TakeLevel(const ChannelBits& channel, uint32_t pixel) {
    if (channel.width == 0) return 0;
    if (channel.width == 8) return int(channel.Of(pixel));
    // Scales so that the highest value gives 255: 25 in 5 bits becomes 25 * 255 / 31 = 205. The 64
    // bits leave room for wide channels times 255, and the cap is for masks with gaps, whose
    // values can exceed what their width allows.
    const uint64_t highest = (uint64_t(1) << channel.width) - 1;
    return int(std::min<uint64_t>(channel.Of(pixel), highest) * 255 / highest);
}

uint32_t ReadPixel(const uint8_t* at, int bytes) {
    // Starts at 0 because fewer than 4 bytes may be copied. The copy also works at addresses that
    // aren't multiples of 4, as pixels of 3 bytes have.
    uint32_t pixel = 0;
    std::memcpy(&pixel, at, size_t(bytes));
    return pixel;
}

float ReadFloatChannel(const uint8_t* at, int bits) {
    if (bits == 16) return HalfToFloat(uint16_t(ReadPixel(at, 2)));
    return std::bit_cast<float>(ReadPixel(at, 4));
}

void WriteFloatChannel(uint8_t* at, int bits, float value) {
    const uint32_t number = bits == 16 ? FloatToHalf(value) : std::bit_cast<uint32_t>(value);
    std::memcpy(at, &number, size_t(bits / 8));
}

// Channels of 16 or 32 bits that hold whole numbers fail this test, and the pixel functions then
// return -1.
bool HasReadableFloats(const ColorFormat& format) {
    return format.isFloat && (format.channelBits == 16 || format.channelBits == 32);
}

int* LevelOf(ColorLevels& levels, int channel) {
    return std::array{&levels.red, &levels.green, &levels.blue, &levels.alpha}[size_t(channel)];
}

} // namespace

uint32_t MakeColorValue(const ColorFormat& format, int red, int green, int blue, int alpha) {
    // Has to come before the palette case: a format with a single channel of 8 bits also has one
    // byte a pixel. Red goes into the lowest byte, so it comes first in memory.
    if (format.channelBits == 8) {
        const std::array levels{red, green, blue, alpha};
        uint32_t value = 0;
        for (int i = 0; i < std::min<int>(format.channelCount, 4); ++i)
            value |= uint32_t(levels[i] & 255) << (8 * i);
        return value;
    }
    if (format.bytesPerPixel == 1) return NearestPaletteIndex(format, red, green, blue);
    // The unused bits are set, so black in X1R5G5B5 is 0x8000.
    return PutLevel(format.red, red) | PutLevel(format.green, green) | PutLevel(format.blue, blue) |
           PutLevel(format.alpha, alpha) | format.unused.mask;
}

// Needs a format with masks; for a channel format all four levels are 0.
ColorLevels SplitColorValue(const ColorFormat& format, uint32_t pixel) {
    return {TakeLevel(format.red, pixel), TakeLevel(format.green, pixel), TakeLevel(format.blue, pixel),
            TakeLevel(format.alpha, pixel)};
}

float HalfToFloat(uint16_t half) {
    if (half == 0) return 0;
    // The exponent is counted from 15 in a half and from 127 in a float, hence the 112: 0x3C00 has
    // exponent 15, which becomes 127, and the result is 1.0. Zero is handled above because its
    // exponent would become 112, a small number but not 0.
    return std::bit_cast<float>(uint32_t(half & 0x8000) << 16 | ((half >> 10 & 31u) + 112) << 23 |
                                uint32_t(half & 0x3FF) << 13);
}

uint16_t FloatToHalf(float value) {
    const uint32_t bits = std::bit_cast<uint32_t>(value);
    const int exponent = int(bits >> 23 & 255) - 112;
    // Numbers too small for a half become 0 and lose their sign.
    if (bits == 0 || exponent < 0) return 0;
    // The lower 13 bits of the fraction are cut off, not rounded.
    return uint16_t((bits >> 16 & 0x8000) | uint32_t(std::min(exponent, 31)) << 10 | (bits >> 13 & 0x3FF));
}

int GetBaseImagePixel(BaseImage& image, int x, int y, ColorLevels& levels) {
    if (DecompressBaseImageDXT(image) < 0 || !image.pixels || !image.Contains(x, y)) return -1;
    const ColorFormat& format = image.format;
    const uint8_t* at = image.At(x, y);
    if (format.IsChannelFormat()) {
        if (format.channelBits != 8 && !HasReadableFloats(format)) return -1;
        const int bytes = format.channelBits / 8;
        // Channels that the format lacks keep the levels the caller put in: with two channels,
        // blue and alpha stay untouched.
        for (int i = 0; i < std::min<int>(format.channelCount, 4); ++i)
            *LevelOf(levels, i) =
                format.channelBits == 8
                    ? at[i]
                    : TruncateToInt(ReadFloatChannel(at + i * bytes, format.channelBits) * 255);
        return 0;
    }
    // Channel formats have returned above, so a single byte is a palette index here.
    if (format.bytesPerPixel == 1) {
        const PaletteEntry& entry = format.palette[*at];
        levels = {entry.red, entry.green, entry.blue, entry.alpha};
        return 0;
    }
    if (format.bytesPerPixel < 2 || format.bytesPerPixel > 4) return -1;
    levels = SplitColorValue(format, ReadPixel(at, format.bytesPerPixel));
    return 0;
}

int SetBaseImagePixel(BaseImage& image, int x, int y, const ColorLevels& levels) {
    if (DecompressBaseImageDXT(image) < 0 || !image.pixels || !image.Contains(x, y)) return -1;
    const ColorFormat& format = image.format;
    uint8_t* at = image.At(x, y);
    if (format.IsWide()) {
        if (!HasReadableFloats(format)) return -1;
        const int bytes = format.channelBits / 8;
        // LevelOf gives out pointers that allow writing, so it needs a copy of the constant
        // `levels`.
        ColorLevels values = levels;
        for (int i = 0; i < std::min<int>(format.channelCount, 4); ++i)
            WriteFloatChannel(at + i * bytes, format.channelBits, float(*LevelOf(values, i)) / 255.0f);
        return 0;
    }
    if (format.bytesPerPixel < 1 || format.bytesPerPixel > 4) return 0;
    const uint32_t pixel = MakeColorValue(format, levels.red, levels.green, levels.blue, levels.alpha);
    // Copies only the bytes of this pixel, so the neighbour of a 3-byte pixel stays intact.
    std::memcpy(at, &pixel, format.bytesPerPixel);
    return 0;
}

uint32_t GetBaseImagePixelARGB(const BaseImage& image, int x, int y) {
    const ColorFormat& format = image.format;
    if (!image.pixels || format.bytesPerPixel < 2 || format.bytesPerPixel > 4) return 0;
    const uint32_t pixel = ReadPixel(image.At(x, y), format.bytesPerPixel);
    // Shifts instead of scaling as TakeLevel does: the highest 5-bit value gives 31 << 3 = 248,
    // not 255.
    const auto level = [pixel](const ChannelBits& channel) {
        return channel.width > 8 ? channel.Of(pixel) >> (channel.width - 8)
                                 : channel.Of(pixel) << (8 - channel.width);
    };
    // A format without alpha gives 0 here, not 255.
    const uint32_t alpha = format.alpha.width ? level(format.alpha) : 0;
    return alpha << 24 | level(format.red) << 16 | level(format.green) << 8 | level(format.blue);
}

int FindHighestPaletteIndexUsed(const BaseImage& image) {
    if (!image.format.IsPalette()) return -1;
    int highest = 0;
    // No index exceeds 255, so the rows after one that contains it needn't be read. An image
    // without rows gives 0, like one that uses only entry 0.
    for (int y = 0; y < image.height && highest < 255; ++y)
        for (const uint8_t index : std::span(image.Row(y), size_t(image.width)))
            highest = std::max<int>(highest, index);
    return highest;
}

} // namespace ReRuv
