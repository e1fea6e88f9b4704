/*
 * Reads pixels of many formats into 32-bit numbers, writes such numbers back, and converts single
 * pixels of formats with wide channels. `Fetch` and `Store` choose a loop by the kind of format
 * and then by its bytes per pixel. `ReadFloat` and `ReadWord` read one channel of either a narrow
 * or a wide pixel, going through `Fetch` for a narrow one. `WriteWide` and `ReadWideAsArgb` are
 * built on these two.
 */
#include "library/image/convert/PixelRows.h"

#include "library/image/ColorValue.h"
#include "library/image/convert/PixelMap.h"

#include <bit>
#include <cstring>

#ifdef __x86_64__
#include <tmmintrin.h>
#endif

namespace ReRuv::Convert {
namespace {

using Unaligned::Word;

// A pixel with 8 bits a channel. A single channel fills all four; two channels are repeated.
uint32_t ChannelsToArgb(const uint8_t* at, int count) {
    // One channel of 0x80 gives 0x80808080. The two channels 0x12 and 0x34 give 0x34123412, which
    // has the first in red and the second in green, where `Store` finds them again.
    switch (count) {
    case 1: return at[0] * 0x01010101u;
    case 2: return (at[0] | uint32_t(at[1]) << 8) * 0x00010001u;
    default: return PackColorARGB(at[0], at[1], at[2], count > 3 ? at[3] : 255);
    }
}

VECTOR_LOOPS void FetchWords(const Word* from, uint32_t* out, int count) {
    for (int64_t i = 0; i < count; ++i) out[i] = from[i];
}

#ifdef __x86_64__
// Converts four pixels at a time and gives the number done. It leaves the last few, since it would read past
// their end.
__attribute__((target("ssse3"))) int Fetch24InFours(const uint8_t* from, Pixel* out, int count) {
    // Each index picks a byte of the input and -1 gives a zero byte, so every three bytes become a
    // number whose top byte is 0.
    const __m128i spread = _mm_setr_epi8(0, 1, 2, -1, 3, 4, 5, -1, 6, 7, 8, -1, 9, 10, 11, -1);
    int i = 0;
    // Each load reads 16 bytes but uses 12, so at least six pixels, or 18 bytes, must remain. With
    // 10 pixels the loop runs at 0 and 4 and returns 8, and the caller does the other two.
    for (; i + 6 <= count; i += 4) {
        const __m128i packed = _mm_loadu_si128(reinterpret_cast<const __m128i*>(from + 3 * i));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(out + i), _mm_shuffle_epi8(packed, spread));
    }
    return i;
}
#endif

void Fetch24(const uint8_t* from, Pixel* out, int count) {
    int i = 0;
#ifdef __x86_64__
    // The processor is asked only once; the answer is kept for later calls.
    static const bool inFours = __builtin_cpu_supports("ssse3");
    if (inFours) i = Fetch24InFours(from, out, count);
#endif
    for (; i < count; ++i) out[i] = from[3 * i] | from[3 * i + 1] << 8 | from[3 * i + 2] << 16;
}

VECTOR_LOOPS void StoreWords(const uint32_t* from, Word* to, int count) {
    for (int64_t i = 0; i < count; ++i) to[i] = uint16_t(from[i]);
}

// Lets a channel number from 0 to 3 select red, green, blue or alpha in any format.
constexpr ChannelBits ColorFormat::*Channels[] = {&ColorFormat::red, &ColorFormat::green, &ColorFormat::blue,
                                                  &ColorFormat::alpha};

// One channel of a pixel as a float, in which 1 is the highest level; a missing channel is 1.
float ReadFloat(const ColorFormat& format, const uint8_t* at, int channel) {
    // A narrow pixel is fetched as a number first, so its channel bits must come from `NumbersOf`,
    // which describes that number.
    if (!format.IsWide()) {
        const ChannelBits& bits = NumbersOf(format).*Channels[channel];
        uint32_t pixel;
        Fetch(format, at, &pixel, 1);
        return bits.width ? float(bits.Of(pixel)) / float(Highest(bits.width)) : 1.0f;
    }
    if (channel >= format.channelCount) return 1.0f;
    if (!format.isFloat) return float(reinterpret_cast<const Word*>(at)[channel]) / 65535.0f;
    if (format.channelBits == 16) return HalfToFloat(reinterpret_cast<const Word*>(at)[channel]);
    return std::bit_cast<float>(uint32_t(reinterpret_cast<const Pixel*>(at)[channel]));
}

uint32_t FloatToLevel(float value, float highest) {
    // Cuts off instead of rounding: 0.5 with a highest level of 255 gives 127. Values above 1 give
    // the highest level, and negative ones and NaN give 0, so the cast stays in range.
    return value > 1 ? uint32_t(highest) : value > 0 ? uint32_t(value * highest) : 0;
}

uint16_t ReadWord(const ColorFormat& format, const uint8_t* at, int channel) {
    if (!format.IsWide()) {
        const ChannelBits& bits = NumbersOf(format).*Channels[channel];
        uint32_t pixel;
        Fetch(format, at, &pixel, 1);
        // Stretches the level to the full 16 bits: 16 of 31 becomes 16 * 65535 / 31 = 33824.
        return bits.width ? uint16_t(uint64_t(bits.Of(pixel)) * 65535 / Highest(bits.width)) : 65535;
    }
    if (format.isFloat) return uint16_t(FloatToLevel(ReadFloat(format, at, channel), 65535));
    return channel < format.channelCount ? reinterpret_cast<const Word*>(at)[channel] : 65535;
}

} // namespace

// Channel formats are tested first because the size of a pixel alone doesn't tell them from
// palette or packed formats. In the other formats one byte is an index into the palette.
void Fetch(const ColorFormat& format, const uint8_t* from, uint32_t* out, int count) {
    if (format.IsChannelFormat())
        for (int i = 0; i < count; ++i)
            out[i] = ChannelsToArgb(from + i * format.bytesPerPixel, format.channelCount);
    else if (format.bytesPerPixel == 1)
        for (int i = 0; i < count; ++i) out[i] = std::bit_cast<uint32_t>(format.palette[from[i]]);
    else if (format.bytesPerPixel == 2)
        FetchWords(reinterpret_cast<const Word*>(from), out, count);
    else if (format.bytesPerPixel == 3)
        Fetch24(from, out, count);
    else
        std::memcpy(out, from, size_t(count) * 4);
}

// Undoes `Fetch`, except that a one-byte format gets the low byte of the number as it is. No
// palette is searched, so the numbers must already be indexes there.
void Store(const ColorFormat& format, const uint32_t* from, uint8_t* to, int count) {
    if (format.IsChannelFormat()) // the numbers are ARGB8
        for (int i = 0; i < count; ++i)
            for (int channel = 0; channel < format.channelCount; ++channel)
                *to++ = uint8_t(from[i] >> (channel == 3 ? 24 : 16 - 8 * channel));
    else if (format.bytesPerPixel == 1)
        for (int i = 0; i < count; ++i) to[i] = uint8_t(from[i]);
    else if (format.bytesPerPixel == 2)
        StoreWords(from, reinterpret_cast<Word*>(to), count);
    else if (format.bytesPerPixel == 3)
        for (int i = 0; i < count; ++i, to += 3) {
            to[0] = uint8_t(from[i]);
            to[1] = uint8_t(from[i] >> 8);
            to[2] = uint8_t(from[i] >> 16);
        }
    else
        std::memcpy(to, from, size_t(count) * 4);
}

// Whole numbers keep their upper byte, so 0xABCD becomes 0xAB. Floats are scaled straight to 255,
// since a detour over 16 bits would differ: 0.999 gives 254 here, but 65469 >> 8 = 255.
uint32_t ReadWideAsArgb(const ColorFormat& format, const uint8_t* at) {
    std::array<int, 4> levels;
    for (int i = 0; i < 4; ++i)
        levels[i] =
            format.isFloat ? int(FloatToLevel(ReadFloat(format, at, i), 255)) : ReadWord(format, at, i) >> 8;
    return PackColorARGB(levels[0], levels[1], levels[2], levels[3]);
}

// Writes as many channels as the target has, in the order red, green, blue, alpha. Those that the
// source lacks are written at the highest level.
void WriteWide(const ColorFormat& to, uint8_t* target, const ColorFormat& from, const uint8_t* source) {
    for (int i = 0; i < to.channelCount; ++i)
        if (!to.isFloat)
            reinterpret_cast<Word*>(target)[i] = ReadWord(from, source, i);
        else if (to.channelBits == 16)
            reinterpret_cast<Word*>(target)[i] = FloatToHalf(ReadFloat(from, source, i));
        else
            reinterpret_cast<Pixel*>(target)[i] = std::bit_cast<uint32_t>(ReadFloat(from, source, i));
}

} // namespace ReRuv::Convert
