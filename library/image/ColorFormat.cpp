/*
 * Fills in the records that tell where each channel of a pixel lies. The setups pass their masks
 * to SetupColorFormatFromMasks, which clears the record, derives shifts and widths and has the
 * unused bits computed. Palette formats go the same way with the 32-bit masks of their entries and
 * get the size of their one-byte index afterwards. Code that changes a channel's mask by itself
 * has to call UpdateColorFormatUnusedMask again.
 */
#include "library/image/ColorFormat.h"

#include <bit>

namespace ReRuv {
namespace {

// A mask with a gap counts only its lowest run of bits.
ChannelBits BitsOf(uint32_t mask) {
    // Counting the trailing zeros of 0 would give 32, which is too far to shift a 32-bit number.
    if (mask == 0) return {};
    const int shift = std::countr_zero(mask);
    // 0x07E0 gives shift 5 and width 6.
    return {mask, uint8_t(shift), uint8_t(std::countr_one(mask >> shift))};
}

// Shifting by the full 32 bits is undefined, hence the separate case. A count of 16 gives 0xFFFF.
uint32_t LowBits(int count) { return count >= 32 ? ~0u : (1u << count) - 1; }

void SetupPalette(ColorFormat& format, bool alpha) {
    // Has to come first because it clears the record. With a depth of 32 the unused mask suits the
    // entries: it is 0xFF000000 without alpha.
    SetupColorFormatFromMasks(format, 32, 0xFF0000, 0xFF00, 0xFF, alpha ? 0xFF000000 : 0);
    format.bytesPerPixel = 1;
    format.bitDepth = 8;
    format.maxPaletteIndex = 255;
}

} // namespace

// `unused` and `maxPaletteIndex` aren't compared either.
bool ColorFormat::SameLayout(const ColorFormat& other) const {
    return kind == other.kind && channelCount == other.channelCount && channelBits == other.channelBits &&
           isFloat == other.isFloat && bytesPerPixel == other.bytesPerPixel && bitDepth == other.bitDepth &&
           red == other.red && green == other.green && blue == other.blue && alpha == other.alpha;
}

void SetupColorFormatFromMasks(ColorFormat& format, int bitDepth, uint32_t red, uint32_t green, uint32_t blue,
                               uint32_t alpha, int channelCount, int channelBits, bool isFloat) {
    format = {};
    // Masks and depth are ignored for a channel format and stay 0 in the record. Three channels of
    // 16 bits make 3 * 16 / 8 = 6 bytes a pixel.
    if (channelCount != 0 && channelBits != 0) {
        format.channelCount = uint8_t(channelCount);
        format.channelBits = uint8_t(channelBits);
        format.isFloat = isFloat;
        format.bytesPerPixel = uint8_t(channelCount * channelBits / 8);
        return;
    }
    format.bitDepth = uint8_t(bitDepth);
    format.bytesPerPixel = uint8_t(bitDepth / 8);
    format.red = BitsOf(red);
    format.green = BitsOf(green);
    format.blue = BitsOf(blue);
    format.alpha = BitsOf(alpha);
    UpdateColorFormatUnusedMask(format);
}

void UpdateColorFormatUnusedMask(ColorFormat& format) {
    const uint32_t used = format.red.mask | format.green.mask | format.blue.mask | format.alpha.mask;
    // The masks of X1R5G5B5 cover 0x7FFF of 0xFFFF, which leaves 0x8000.
    format.unused = BitsOf(LowBits(format.bitDepth) & ~used);
}

void SetupColorFormatARGB8(ColorFormat& format) {
    SetupColorFormatFromMasks(format, 32, 0xFF0000, 0xFF00, 0xFF, 0xFF000000);
}
void SetupColorFormatXRGB8(ColorFormat& format) {
    SetupColorFormatFromMasks(format, 32, 0xFF0000, 0xFF00, 0xFF, 0);
}
void SetupColorFormatABGR8(ColorFormat& format) {
    SetupColorFormatFromMasks(format, 32, 0xFF, 0xFF00, 0xFF0000, 0xFF000000);
}
void SetupColorFormatRGB24(ColorFormat& format) {
    SetupColorFormatFromMasks(format, 24, 0xFF0000, 0xFF00, 0xFF, 0);
}
void SetupColorFormatBGR24(ColorFormat& format) {
    SetupColorFormatFromMasks(format, 24, 0xFF, 0xFF00, 0xFF0000, 0);
}
void SetupColorFormatR5G6B5(ColorFormat& format) {
    SetupColorFormatFromMasks(format, 16, 0xF800, 0x07E0, 0x001F, 0);
}
void SetupColorFormatX1R5G5B5(ColorFormat& format) {
    SetupColorFormatFromMasks(format, 16, 0x7C00, 0x03E0, 0x001F, 0);
}

void SetupColorFormatPAL8(ColorFormat& format, bool alpha) {
    // Clears the palette too, so the entries can only be written after it.
    SetupPalette(format, alpha);
    for (int i = 0; i < 256; ++i)
        format.palette[i] = {uint8_t((i >> 5 & 3) * 85), uint8_t((i >> 3 & 7) * 255 / 7),
                             uint8_t((i & 7) * 255 / 7), uint8_t(alpha ? 255 : 0)};
}

void SetupColorFormatGrayPalette(ColorFormat& format) {
    SetupPalette(format, false);
    // Entry i is the gray of level i, so an index is its own brightness.
    for (int i = 0; i < 256; ++i) format.palette[i] = {uint8_t(i), uint8_t(i), uint8_t(i), 0};
}

void SetupColorFormatPaletteRGB(ColorFormat& format) { SetupPalette(format, false); }

} // namespace ReRuv
