// How the pixels of an image are laid out in memory. A pixel is one of these:
//  - a little-endian number of 1 to 4 bytes in which each channel has its bits (mask formats),
//  - one byte that chooses a palette entry,
//  - one number per channel, red first (channel formats: 8, 16 or 32 bits, whole or floating point),
//  - part of a compressed block of 4 x 4 pixels.
#pragma once

#include <array>
#include <cstdint>

namespace ReRuv {

enum PixelKind : uint8_t {
    PlainPixels = 0,
    BlockDxt1 = 1, // 8 bytes a block, all others 16
    BlockDxt2 = 2, // colours premultiplied
    BlockDxt3 = 3,
    BlockDxt4 = 4, // colours premultiplied
    BlockDxt5 = 5,
    BlockBc7 = 6,
    BlockBc7Srgb = 7,
};

struct ArgbPixel { // as a number 0xAARRGGBB
    uint8_t blue = 0, green = 0, red = 0, alpha = 0;
    bool operator==(const ArgbPixel&) const = default;
};
using PaletteEntry = ArgbPixel;

struct ChannelBits { // of one channel within a pixel; all 0 when the format lacks it
    uint32_t mask = 0;
    uint8_t shift = 0, width = 0;
    uint32_t Of(uint32_t pixel) const { return (pixel & mask) >> shift; }
    bool operator==(const ChannelBits&) const = default;
};

struct ColorFormat {
    uint8_t kind = PlainPixels;
    uint8_t channelCount = 0, channelBits = 0; // 0 except in channel formats
    bool isFloat = false;                      // channels of 16 or 32 bits hold floating point
    uint8_t bytesPerPixel = 0;
    uint8_t bitDepth = 0; // 8, 16, 24 or 32 for mask and palette formats, 0 for channel formats
    ChannelBits red, green, blue, alpha;
    ChannelBits unused; // bits that belong to no channel; they are always written as 1
    int32_t maxPaletteIndex = 0;
    std::array<PaletteEntry, 256> palette; // the masks of a palette format describe its entries

    bool IsChannelFormat() const { return channelCount != 0 && channelBits != 0; }
    bool IsPalette() const { return kind == PlainPixels && bytesPerPixel == 1 && !IsChannelFormat(); }
    bool IsCompressed() const { return kind != PlainPixels; }
    bool IsWide() const { return IsChannelFormat() && channelBits != 8; } // more than 8 bits a channel
    bool SameLayout(const ColorFormat& other) const;                      // all but the palette
};

// Each fills the whole record. Numbers are named from the highest bits down: ARGB8 is 0xAARRGGBB.
void SetupColorFormatARGB8(ColorFormat& format);
void SetupColorFormatXRGB8(ColorFormat& format);
void SetupColorFormatABGR8(ColorFormat& format);
void SetupColorFormatRGB24(ColorFormat& format); // bytes blue, green, red
void SetupColorFormatBGR24(ColorFormat& format); // bytes red, green, blue
void SetupColorFormatR5G6B5(ColorFormat& format);
void SetupColorFormatX1R5G5B5(ColorFormat& format);
// 3 bits of red, 3 of green, 2 of blue, red lowest.
void SetupColorFormatPAL8(ColorFormat& format, bool alpha);
void SetupColorFormatGrayPalette(ColorFormat& format);
void SetupColorFormatPaletteRGB(ColorFormat& format); // colours all black

// A mask format with these masks or, if a channel count and channel bits are given, a channel format.
void SetupColorFormatFromMasks(ColorFormat& format, int bitDepth, uint32_t red, uint32_t green, uint32_t blue,
                               uint32_t alpha, int channelCount = 0, int channelBits = 0,
                               bool isFloat = false);

void UpdateColorFormatUnusedMask(ColorFormat& format); // computes `unused` from the masks of the channels

} // namespace ReRuv
