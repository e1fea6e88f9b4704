// Moves the channels of pixels from one layout of bits to another, and gives them their alpha.
#pragma once

#include "library/image/ConvertBlit.h"
#include "library/image/PixelLoops.h"

#include <array>
#include <cstdint>

namespace ReRuv::Convert {

using Unaligned::Pixel;

constexpr uint32_t Highest(int width) { return width >= 32 ? ~0u : (1u << width) - 1; }

// The layout of the 32-bit numbers that a format's pixels become during a conversion.
const ColorFormat& NumbersOf(const ColorFormat& format);

// How a channel gets more bits when a 16-bit pixel becomes a wider one. Each pair of formats has its rule,
// which the colours of games depend on; beside an alpha image, or with red as alpha, it is always the first.
enum class Widening {
    Proportional, // the highest level stays the highest
    ZeroBits,     // new low bits are 0
    RepeatLowest, // one new low bit repeats the old one
};

// Converts one channel: by a shift if it gets no new low bits or only 0, else by a table of all results.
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

    // `alpha` holds pixels of the alpha image. `in` and `out` may be the same.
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
