// Moves the channels of pixels from one layout of bits to another, and gives them their alpha.
#pragma once

#include "library/image/ConvertBlit.h"
#include "library/image/PixelLoops.h"

#include <array>
#include <cstdint>

namespace ReRuv::Convert {

using Unaligned::Pixel;

constexpr uint32_t Highest(int width) { return width >= 32 ? ~0u : (1u << width) - 1; }

// The layout of the numbers that stand for a format's pixels on their way.
const ColorFormat& NumbersOf(const ColorFormat& format);

// From 16-bit layouts to wider ones. Some pairs have always kept their own rounding, and games show it.
enum class Widening {
    Proportional, // the brightest stays the brightest
    ZeroBits,     // new low bits are 0
    RepeatLowest, // one new low bit repeats the old one
};

// One channel on its way. Where new low bits are none or 0 that is a shift, else a table of the results.
struct ChannelMove {
    uint32_t mask = 0;
    int right = 0, left = 0;
    bool useTable = false;
    std::array<uint32_t, 1024> table;

    void Setup(const ChannelBits& from, const ChannelBits& to, Widening widening);
    uint32_t Of(uint32_t pixel) const {
        return useTable ? table[pixel >> right & mask] : (pixel & mask) >> right << left;
    }
};

class PixelMap {
public:
    PixelMap(const ColorFormat& from, const ColorFormat& to, const ConvertOptions& options);

    // `alpha` holds pixels of the alpha image. Both places may be the same.
    void Run(const Pixel* in, Pixel* out, int count, const uint32_t* alpha) const;

private:
    template <bool Keyed>
    VECTOR_LOOPS void RunShifts(const Pixel* in, Pixel* out, int count) const;

    std::array<ChannelMove, 4> channels;
    ChannelMove alphaImageRed;
    uint32_t constant = 0;
    bool usesTables = false, keyed = false, hasAlphaImage = false;
    uint32_t colorMask = 0, key = 0, alphaMask = 0;
};

} // namespace ReRuv::Convert
