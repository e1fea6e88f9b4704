/*
 * Creates images in ordinary memory and fills, copies and loads them. MemImgSetup settles format,
 * pitch and pixel size in a shared block that every view points to, and the fill, copy and load
 * functions refuse an image without that block. Colour formats come from one table that is built
 * once, so two images have the same layout when they refer to the same entry. Functions that write
 * pixels first clear the shared sideBuffersValid flag, because data derived from the old pixels no
 * longer fits; only a load that covers the whole image renews it.
 */
#include "library/graphics/software/SoftwareImage.h"

#include "library/graphics/software/BlendRows.h"
#include "library/graphics/software/SideBuffers.h"
#include "library/image/ColorValue.h"
#include "library/image/ConvertBlit.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

namespace ReRuv {
namespace {

// Both the alignment of own pixel memory, in bytes, and the spare room that is allocated to reach
// it.
constexpr size_t CacheLine = 64;
// Palette and alpha images don't use this table; MemImgSetup gives them 1 and 4 bytes.
constexpr std::array PixelSizes = {2, 4, 1, 2}; // by format

int defaultFormat = Rgb32;

// DefaultFormat is below the range, so it must be replaced by a real format before this test.
bool IsKnown(int format) { return format >= Rgb16 && format <= Grey16; }
bool HasColors(int format) { return format == Rgb16 || format == Rgb32; }

ColorFormat MakeFormat(int format, bool alpha, bool palette) {
    ColorFormat result;
    if (!HasColors(format)) { // every channel is the whole pixel
        const uint8_t bits = format == Grey8 ? 8 : 16;
        const ChannelBits channel{bits == 8 ? 0xFFu : 0xFFFFu, 0, bits};
        result.bytesPerPixel = bits / 8;
        result.bitDepth = bits;
        result.red = result.green = result.blue = result.alpha = channel;
        return result;
    }
    // Rgb16 with alpha needs 32 bits, since 5-6-5 already fills the lower 16 and alpha goes above
    // them.
    const int bitDepth = palette ? 8 : format == Rgb16 && !alpha ? 16 : 32;
    const auto& [colors, alphaShift] = FieldsOf(format);
    SetupColorFormatFromMasks(result, bitDepth, colors[0].Mask(), colors[1].Mask(), colors[2].Mask(),
                              alpha ? 0xFFu << alphaShift : 0);
    return result;
}

const ColorFormat& FormatOf(const SoftwarePixels& pixels) {
    return *MemImgGetColorFormat(pixels.format, pixels.alpha, pixels.palette);
}

// Palette colours are kept as raw pixels of the image's format, with the entry's alpha ignored and
// 255 passed instead.
uint32_t PaletteColor(int format, PaletteEntry entry) {
    return FieldsOf(format).FromRgb(PackColorARGB(entry.red, entry.green, entry.blue, 255));
}

// Clipping changes a rectangle that reaches outside the image, so an unchanged one lies within it.
bool Holds(const BaseImage& image, const IntRect& rect) {
    return ClipRect(rect, {0, 0, image.width, image.height}) == rect;
}

} // namespace

int MemImgDefaultFormat() { return defaultFormat; }
// Affects later setups only: an image stores the format that was found for it, not DefaultFormat.
void MemImgSetDefaultFormat(int format) { defaultFormat = format; }

// Reads 1, 2 or 4 bytes and leaves the rest 0, which relies on little-endian order. A palette
// image yields the index, not the colour. The position isn't checked.
uint32_t SoftwareImage::RawPixel(int x, int y) const {
    uint32_t pixel = 0;
    std::memcpy(&pixel, At(x, y), size_t(shared->bytesPerPixel));
    return pixel;
}

const ColorFormat* MemImgGetColorFormat(int format, bool alpha, bool palette) {
    static const auto formats = [] {
        std::array<ColorFormat, 16> all;
        // Four entries per format: bit 0 of the index is alpha, bit 1 is palette. Rgb32 with alpha
        // is entry 1 * 4 + 1 = 5.
        for (int i = 0; i < 16; ++i) all[size_t(i)] = MakeFormat(i / 4, i & 1, i & 2);
        return all;
    }();
    return IsKnown(format) ? &formats[size_t(format * 4 + alpha + 2 * palette)] : nullptr;
}

int MemImgSetup(SoftwareImage& image, int width, int height, const SoftwareImageSetup& setup) {
    const int format = setup.format == DefaultFormat ? defaultFormat : setup.format;
    if (MemImgIsValid(image) || width < 1 || height < 1 || !IsKnown(format)) return -1;
    // Everything is prepared in a separate block and assigned at the end, so a failed setup leaves
    // the image as it was.
    auto pixels = std::make_shared<SoftwarePixels>();
    pixels->size = {width, height};
    pixels->format = format;
    // Grey images silently lose palette and alpha, and a palette rules out alpha.
    pixels->palette = setup.palette && HasColors(format);
    pixels->alpha = setup.alpha && HasColors(format) && !pixels->palette;
    pixels->transparentColor = setup.transparentColor;
    pixels->bytesPerPixel = pixels->palette ? 1 : pixels->alpha ? 4 : PixelSizes[size_t(format)];
    pixels->keepsSideBuffers = setup.sideBuffers && HasColors(format);
    // One colour for every possible byte, so no index can reach past the end.
    if (pixels->palette) pixels->colors.resize(256);

    const int64_t row = int64_t(width) * pixels->bytesPerPixel;
    // Five Rgb32 pixels take 20 bytes and get a pitch of 32.
    const int64_t pitch = setup.pitch == -1 ? (row + 15) / 16 * 16 : setup.pitch;
    // In 64 bits, and with the pitch checked first, the product with the height can't overflow.
    if (pitch < row || pitch > INT32_MAX || pitch * height > MaxImageBytes) return -1;
    pixels->pitch = int(pitch);
    // For the pitch of 32 above, bit_ceil(20) is 32 and the log is 5. Ten pixels take 40 bytes
    // with a pitch of 48, which isn't 64, so the log stays -1. A pitch from the caller only has to
    // be a power of two.
    if (uint64_t(pitch) == std::bit_ceil(uint64_t(setup.pitch == -1 ? row : pitch)))
        pixels->pitchLog2 = std::countr_zero(uint64_t(pitch));
    uint8_t* memory = setup.memory;
    if (!memory) { // aligned, so that stores don't cross cache lines
        pixels->memory.reset(static_cast<uint8_t*>(TrackedCalloc(size_t(pitch * height) + CacheLine)));
        if (!pixels->memory) return -1;
        memory = pixels->memory.get();
        // Adds the distance to the next boundary: an address 16 past one moves on by 48. This is
        // at most 63 bytes, within the spare room. `memory` in the block keeps the original
        // address for freeing.
        memory += -reinterpret_cast<uintptr_t>(memory) % CacheLine;
    }
    pixels->origin = memory;
    image = {width, height, memory, std::move(pixels)};
    return 0;
}

int MemImgSetupPlain(SoftwareImage& image, int width, int height, int format) {
    // Setup refuses an image that is in use, so this view is dropped first. Other views keep the
    // old pixels; if the setup fails, this image stays empty.
    image = {};
    return MemImgSetup(image, width, height, {.format = format});
}

// Only `shared` is reset. The size and pixel pointer keep their old values, so test with
// MemImgIsValid before using them.
void MemImgRelease(SoftwareImage& image) { image.shared.reset(); }
bool MemImgIsValid(const SoftwareImage& image) { return image.shared != nullptr; }

void MemImgMakeSubImage(SoftwareImage& sub, const SoftwareImage& parent, int x, int y, int width,
                        int height) {
    if (!MemImgIsValid(parent) || x < 0 || y < 0 || width < 0 || height < 0) return;
    // Added in 64 bits, as x + width could overflow an int. A width or height of 0 passes and
    // gives an empty view.
    if (int64_t(x) + width > parent.width || int64_t(y) + height > parent.height) return;
    sub = {width, height, parent.At(x, y), parent.shared};
}

void MemImgFillRect(SoftwareImage& image, const IntRect* rect, uint32_t pixel) {
    if (!MemImgIsValid(image)) return;
    // The flag belongs to the whole image, so filling a sub-image also invalidates it for all
    // other views.
    image.shared->sideBuffersValid = false;
    const IntRect whole{0, 0, image.width, image.height}, filled = rect ? ClipRect(*rect, whole) : whole;
    const SoftwarePixels& shared = *image.shared;
    static const BlendRow fillRow = ChooseBlendRow32({.mode = BlendRule::Copy, .source = BlendRule::Solid});
    // The width test keeps an empty clip result from becoming a huge count in the casts below.
    for (int y = filled.top; y < filled.bottom && filled.Width() > 0; ++y) {
        uint8_t* row = image.At(filled.left, y);
        if (shared.bytesPerPixel == 4)
            fillRow({}, row, &pixel, nullptr, filled.Width());
        else if (shared.bytesPerPixel == 2)
            std::fill_n(reinterpret_cast<uint16_t*>(row), filled.Width(), uint16_t(pixel));
        else
            std::memset(row, int(pixel & 0xFF), size_t(filled.Width()));
    }
}

int MemImgCopyRect(SoftwareImage& to, const SoftwareImage& from, const IntRect* rect, int x, int y) {
    if (!MemImgIsValid(to) || !MemImgIsValid(from)) return -1;
    const IntRect whole{0, 0, from.width, from.height}, wanted = rect ? ClipRect(*rect, whole) : whole;
    // The part that lands inside the target.
    const int64_t left = std::max<int64_t>(wanted.left, int64_t(wanted.left) - x);
    const int64_t top = std::max<int64_t>(wanted.top, int64_t(wanted.top) - y);
    const int64_t right = std::min<int64_t>(wanted.right, int64_t(wanted.left) - x + to.width);
    const int64_t bottom = std::min<int64_t>(wanted.bottom, int64_t(wanted.top) - y + to.height);
    if (left >= right || top >= bottom) return -1;
    const IntRect part{int(left), int(top), int(right), int(bottom)};
    // With x = -3, a source 10 wide and a target 5 wide, columns 3 to 7 are copied and land at -3
    // + 3 = 0.
    const IntPoint at{int(x + left - wanted.left), int(y + top - wanted.top)};

    const SoftwarePixels& source = *from.shared;
    SoftwarePixels& target = *to.shared;
    target.sideBuffersValid = false;
    const ColorFormat &sourceFormat = FormatOf(source), &targetFormat = FormatOf(target);
    // Comparing addresses is enough, as both refer to the one format table. Equal formats are
    // copied as raw bytes, so between palette images only indices move and the target keeps its
    // own colours.
    if (&sourceFormat != &targetFormat)
        return ConvertColorFormatBlt({to.pixels, target.pitch, targetFormat}, at.x, at.y,
                                     {from.pixels, source.pitch, sourceFormat}, part);
    const size_t rowSize = size_t(part.Width()) * size_t(source.bytesPerPixel);
    for (int row = 0; row < part.Height(); ++row)
        std::memmove(to.At(at.x, at.y + row), from.At(part.left, part.top + row), rowSize);
    return 0;
}

int MemImgLoadBaseImage(SoftwareImage& to, const BaseImage& image, const BaseImage* alphaImage,
                        const IntRect& from, int x, int y, bool keyed) {
    if (!MemImgIsValid(to) || from.IsEmpty() || !Holds(image, from) ||
        (alphaImage && !Holds(*alphaImage, from)))
        return -1;
    // Unlike MemImgCopyRect, a load isn't clipped: it fits completely or is refused.
    if (x < 0 || y < 0 || int64_t(x) + from.Width() > to.width || int64_t(y) + from.Height() > to.height)
        return -1;
    SoftwarePixels& shared = *to.shared;
    shared.sideBuffersValid = false;
    const TargetPixels target{to.pixels, shared.pitch, FormatOf(shared)};
    if (!HasColors(shared.format))
        return ConvertColorFormatBlt(target, x, y, image, from, {.clearColor = true, .alphaFromRed = true});

    ConvertOptions options;
    if (alphaImage) options.alphaImage = *alphaImage;
    options.keyToAlpha = keyed && !shared.palette;
    // The transparent colour is a raw pixel of the target's format, so it is split into channels
    // before it can serve as an ARGB key.
    const ColorLevels key = SplitColorValue(FormatOf(shared), shared.transparentColor);
    options.colorKey = PackColorARGB(key.red, key.green, key.blue, 0);
    const int result = ConvertColorFormatBlt(target, x, y, image, from, options);
    if (result < 0) return result;
    if (shared.palette) {
        std::ranges::transform(image.format.palette, shared.colors.begin(),
                               [&](PaletteEntry entry) { return PaletteColor(shared.format, entry); });
        // For a palette target the result is the highest index used: 15 gives a count of 16.
        shared.colorCount = result + 1;
    }
    // Without alpha, the latest load decides for the whole image whether draws may leave out the
    // transparent colour.
    if (!shared.alpha) shared.transparent = keyed;
    // Compared with the size of the whole image, not of the view, so loading into a smaller
    // sub-image leaves the side buffers invalid.
    if (IntSize{from.Width(), from.Height()} == shared.size) RefreshSideBuffers(to);
    return result;
}

} // namespace ReRuv
