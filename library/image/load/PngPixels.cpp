/*
 * Describes PNG pixels and converts unpacked rows to the layouts of the image: one byte for grey
 * and palette indices, BGR, or BGRA. `SetupPngFormat` chooses the layout before allocation, and
 * `ConvertPngRow` then fills one row at a time. Both decide by colour type and `HasColorKey`, and
 * they must agree, or rows would be written with the wrong pixel size. A transparent colour turns
 * grey and RGB into BGRA, because alpha needs a place.
 */
#include "library/image/load/PngPixels.h"
#include "library/image/PixelLoops.h"

#include <algorithm>
#include <cstring>

#ifdef __x86_64__
#include <tmmintrin.h>
#endif

namespace ReRuv {
namespace {

using Unaligned::Pixel;

// Samples of 16 bits come with the high byte first, and only that one counts.
constexpr int SampleBytes(const PngHeader& header) { return header.bitDepth == 16 ? 2 : 1; }

// The byte of the transparent colour that samples are compared with.
uint8_t TransparentLevel(const PngHeader& header, int channel) {
    // The colour takes 2 bytes a channel, high byte first. At 8 bits or fewer the value is in the
    // low one, so channel 2 is found at byte 5. Only valid once `HasColorKey` has checked the
    // length.
    return header.transparency[size_t(channel) * 2 + (header.bitDepth == 16 ? 0 : 1)];
}

int ColorKeySize(const PngHeader& header) { return header.colorType == PngRgb ? 6 : 2; }

// A chunk too short for its colour type counts as no transparent colour.
bool HasColorKey(const PngHeader& header) {
    return (header.colorType == PngGrey || header.colorType == PngRgb) &&
           int(header.transparency.size()) >= ColorKeySize(header);
}

VECTOR_LOOPS void RgbaToBgra(const Pixel* from, Pixel* to, int count) {
    for (int64_t i = 0; i < count; ++i) {
        const uint32_t pixel = from[i];
        // Green and alpha stay while red and blue change places: 0x80332211 becomes 0x80112233.
        to[i] = (pixel & 0xFF00FF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16;
    }
}

#ifdef __x86_64__
// Converts five pixels at a time and gives the number done. Each step writes one byte too many, which the
// next pixels overwrite.
__attribute__((target("ssse3"))) int RgbToBgrInFives(const uint8_t* from, uint8_t* to, int count) {
    // Reverses each group of three; the last index only carries a sixteenth byte along.
    const __m128i order = _mm_setr_epi8(2, 1, 0, 5, 4, 3, 8, 7, 6, 11, 10, 9, 14, 13, 12, 15);
    int i = 0;
    // Each step reads and writes 16 bytes but advances by 15. Asking for 6 remaining pixels, 18
    // bytes, keeps it within both rows: of 11 pixels, 10 are done here and one is left to the
    // caller.
    for (; i + 6 <= count; i += 5) {
        const __m128i pixels = _mm_loadu_si128(reinterpret_cast<const __m128i*>(from + 3 * i));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(to + 3 * i), _mm_shuffle_epi8(pixels, order));
    }
    return i;
}
#endif

void RgbToBgr(const uint8_t* from, uint8_t* to, int count) {
    int i = 0;
#ifdef __x86_64__
    // Determined once, at the first call. Without SSSE3 the loop below does the whole row.
    static const bool inFives = __builtin_cpu_supports("ssse3");
    if (inFives) i = RgbToBgrInFives(from, to, count);
#endif
    for (; i < count; ++i) {
        to[3 * i] = from[3 * i + 2];
        to[3 * i + 1] = from[3 * i + 1];
        to[3 * i + 2] = from[3 * i];
    }
}

void UnpackSamples(const uint8_t* from, uint8_t* to, int count, int bits, int factor) {
    const int perByte = 8 / bits, mask = (1 << bits) - 1;
    for (int i = 0; i < count; ++i) {
        // The leftmost sample sits in the highest bits. At 2 bits, the byte 0x1B holds 0, 1, 2, 3,
        // and a factor of 85 turns them into 0, 85, 170, 255.
        const int shift = 8 - bits * (i % perByte + 1);
        to[i] = uint8_t((from[i / perByte] >> shift & mask) * factor);
    }
}

void GreyWithKey(const PngHeader& header, const uint8_t* samples, uint8_t* to) {
    const int bits = std::min(header.bitDepth, 8), step = SampleBytes(header);
    const int perByte = 8 / bits, mask = (1 << bits) - 1, factor = 255 / mask;
    const int hole = TransparentLevel(header, 0);
    for (int i = 0; i < int(header.width); ++i, to += 4) {
        // Keeps the sample unscaled, because the transparent level is given in the file's own
        // depth. At 16 bits only the high bytes are compared.
        const int sample =
            bits == 8 ? samples[i * step] : samples[i / perByte] >> (8 - bits * (i % perByte + 1)) & mask;
        to[0] = to[1] = to[2] = uint8_t(sample * factor);
        to[3] = sample == hole ? 0 : 255;
    }
}

void RgbWithKey(const PngHeader& header, const uint8_t* samples, uint8_t* to) {
    const int step = SampleBytes(header);
    const uint8_t red = TransparentLevel(header, 0), green = TransparentLevel(header, 1),
                  blue = TransparentLevel(header, 2);
    for (int i = 0; i < int(header.width); ++i, samples += 3 * step, to += 4) {
        to[0] = samples[2 * step];
        to[1] = samples[step];
        to[2] = samples[0];
        // Compares what was just written, in BGR order. A match changes only the alpha; the colour
        // stays.
        to[3] = to[0] == blue && to[1] == green && to[2] == red ? 0 : 255;
    }
}

} // namespace

// Accepts just the pairs of colour type and depth that PNG allows.
bool PngHeader::IsValid() const {
    const auto isOneOf = [&](std::initializer_list<int> depths) {
        return std::find(depths.begin(), depths.end(), bitDepth) != depths.end();
    };
    switch (colorType) {
    case PngGrey: return isOneOf({1, 2, 4, 8, 16});
    case PngPalette: return isOneOf({1, 2, 4, 8});
    case PngRgb:
    case PngGreyAlpha:
    case PngRgba: return isOneOf({8, 16});
    default: return false;
    }
}

int PngHeader::BitsPerPixel() const {
    // Samples for each colour type, which must not exceed 6; the types 1 and 5 don't exist in PNG.
    // RGB of 16 bits gives 3 * 16 = 48.
    constexpr int Samples[] = {1, 0, 3, 1, 2, 0, 4};
    return Samples[colorType] * bitDepth;
}

bool SetupPngFormat(const PngHeader& header, ColorFormat& format) {
    if (header.colorType == PngPalette) {
        // Fails without a single whole entry, so the highest index set below can't be negative.
        if (header.palette.size() < 3) return false;
        SetupColorFormatPAL8(format, !header.transparency.empty());
        // Bytes after the last whole entry are dropped: 8 bytes make 2 entries.
        const size_t entries = std::min<size_t>(header.palette.size() / 3, 256);
        const auto alphaOf = [&](size_t entry) {
            if (header.transparency.empty()) return uint8_t(0);
            // The transparency chunk may be shorter than the palette; the entries after its end
            // are opaque.
            return entry < header.transparency.size() ? header.transparency[entry] : uint8_t(255);
        };
        for (size_t i = 0; i < entries; ++i) {
            const auto color = header.palette.subspan(i * 3, 3);
            // The file has red first, the palette blue.
            format.palette[i] = {color[2], color[1], color[0], alphaOf(i)};
        }
        format.maxPaletteIndex = int(entries) - 1;
    } else if (HasColorKey(header) || header.colorType == PngGreyAlpha || header.colorType == PngRgba) {
        SetupColorFormatARGB8(format);
    } else if (header.colorType == PngGrey) {
        SetupColorFormatGrayPalette(format);
    } else {
        SetupColorFormatRGB24(format);
    }
    return true;
}

// The fast decoder also passes rows that are still filtered, if samples have 8 bits and the pixel
// size stays the same. Those paths may only move bytes within a pixel; any arithmetic on them
// would spoil the unfiltering that follows.
void ConvertPngRow(const PngHeader& header, const uint8_t* samples, BaseImage& image, int y) {
    uint8_t* to = image.Row(y);
    const int width = image.width, step = SampleBytes(header);
    switch (header.colorType) {
    case PngGrey:
    case PngPalette:
        // Never true for a palette, whose transparency is in its entries.
        if (HasColorKey(header)) return GreyWithKey(header, samples, to);
        if (header.bitDepth < 8) {
            // Grey is stretched to the full range, so 15 of 4 bits becomes 15 * 17 = 255. Palette
            // indices must keep their value.
            const int factor = header.colorType == PngGrey ? 255 / ((1 << header.bitDepth) - 1) : 1;
            return UnpackSamples(samples, to, width, header.bitDepth, factor);
        }
        if (step == 1) {
            std::memcpy(to, samples, size_t(width));
            return;
        }
        for (int i = 0; i < width; ++i) to[i] = samples[2 * i];
        return;
    case PngGreyAlpha:
        for (int i = 0; i < width; ++i, samples += 2 * step, to += 4) {
            to[0] = to[1] = to[2] = samples[0];
            // `step` skips the grey sample, be it one byte or two.
            to[3] = samples[step];
        }
        return;
    case PngRgb:
        if (HasColorKey(header)) return RgbWithKey(header, samples, to);
        if (step == 1) return RgbToBgr(samples, to, width);
        for (int i = 0; i < width; ++i, samples += 6, to += 3) {
            to[0] = samples[4];
            to[1] = samples[2];
            to[2] = samples[0];
        }
        return;
    default:
        // RGBA; the other colour types have returned above.
        if (step == 1)
            return RgbaToBgra(reinterpret_cast<const Pixel*>(samples), reinterpret_cast<Pixel*>(to), width);
        for (int i = 0; i < width; ++i, samples += 8, to += 4) {
            to[0] = samples[4];
            to[1] = samples[2];
            to[2] = samples[0];
            to[3] = samples[6];
        }
    }
}

} // namespace ReRuv
