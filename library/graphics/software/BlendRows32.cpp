// Rows of 32-bit pixels, four at a time. Every result is exact to the last bit, the top byte included.
#include "library/graphics/software/BlendRows.h"
#include "library/graphics/software/DrawState.h"
#include "library/graphics/software/PixelLanes.h"

#include <array>
#include <utility>

namespace ReRuv {
namespace {

constexpr uint32_t TopByte = 0xFF000000;

// These move d towards x by a weight of one, two or three factors, each a 256th: d + floor((x - d) * weight). One
// factor of each weight may be 256. Products of two factors come as one.
Lanes Move(Lanes d, Lanes x, Lanes factor) { return ((d << 8) + (x - d) * factor) >> 8; }

Lanes DifferenceHigh(Lanes d, Lanes x, Lanes factors) { // floor((x - d) * factors / 65536)
    const Lanes isNegative = Lanes(SignedLanes(x) < SignedLanes(d));
    return MultiplyHigh(x - d, factors) - (factors & isNegative);
}

Lanes MoveByTwo(Lanes d, Lanes x, Lanes factors) { return d + DifferenceHigh(d, x, factors); }

Lanes MoveByThree(Lanes d, Lanes x, Lanes factors, Lanes third) {
    const Lanes high = DifferenceHigh(d, x, factors), low = (x - d) * factors;
    return ((d << 8) + high * third + MultiplyHigh(low, third)) >> 8;
}

// Adds three channels at once. The lowest bits of green and red are not added but joined, and take the carry of the
// channel below; the top byte becomes the carry of red.
Pixels AddPixels(Pixels d, Pixels term) {
    const Pixels sum = (d & 0xFEFEFF) + (term & 0xFEFEFF);
    const Pixels carry = sum & 0x1010100;
    return (carry - (carry >> 8)) | ((d | term) & 0x10100) | sum;
}

Pixels SubtractPixels(Pixels d, Pixels term) {
    const Pixels difference = (d | 0x1010100) - (term & 0xFEFEFEFF);
    const Pixels noBorrow = difference & 0x1010100;
    return difference & (noBorrow - (noBorrow >> 8));
}

template <BlendRule::Mode mode, BlendRule::Source source, bool hasGraph, bool hasBright>
class Row32 {
public:
    explicit Row32(const BlendRule& rule)
        : param(EightLanes(uint16_t(rule.param))), key(FourPixels(rule.key)),
          inverted(FourPixels(rule.inverted ? ColorBits : 0)), leftOut(FourPixels(rule.paintsClear ? 0 : ~0u)),
          bright(FirstTwo(Bytes(FourPixels(rule.bright)))) {}

    static void Paint(const BlendRule& rule, void* target, const uint32_t* from, const uint8_t* weights, int count) {
        auto* to = static_cast<uint32_t*>(target);
        const Row32 row(rule);
        const Pixels color = FourPixels(*from);
        int i = 0;
        for (; i + 4 <= count; i += 4) {
            const Pixels pixels = source == BlendRule::Solid ? color : LoadPixels(from + i);
            if constexpr (source == BlendRule::Translucent && mode != BlendRule::Multiply)
                if (AreClear(pixels)) continue;
            StorePixels(to + i, row.Combine(LoadPixels(to + i), pixels, hasGraph ? weights + i : nullptr));
        }
        if (i < count) row.PaintLast(to + i, source == BlendRule::Solid ? from : from + i, weights + i, count - i);
    }

private:
    static constexpr bool HasAlpha = source == BlendRule::Weighted || source == BlendRule::Translucent;
    static constexpr bool HasParam = mode != BlendRule::Copy && mode != BlendRule::Multiply;
    static constexpr int Factors = HasParam + HasAlpha + hasGraph;

    static bool AreClear(Pixels pixels) {
        using Halves = uint64_t __attribute__((vector_size(16)));
        const auto halves = Halves(pixels);
        return ((halves[0] | halves[1]) & 0xFF000000FF000000) == 0;
    }

    void PaintLast(uint32_t* to, const uint32_t* from, const uint8_t* weights, int count) const {
        uint32_t target[4] = {}, pixels[4] = {};
        uint8_t pixelWeights[4] = {};
        for (int i = 0; i < count; ++i) {
            target[i] = to[i];
            pixels[i] = from[source == BlendRule::Solid ? 0 : i];
            if (hasGraph) pixelWeights[i] = weights[i];
        }
        StorePixels(target, Combine(LoadPixels(target), LoadPixels(pixels), pixelWeights));
        for (int i = 0; i < count; ++i) to[i] = target[i];
    }

    Pixels Combine(Pixels d, Pixels pixels, const uint8_t* weights) const {
        const Pixels painted = Mix(d, pixels, weights);
        if constexpr (source == BlendRule::Keyed) return Choose(Pixels(pixels == key), d, painted);
        if constexpr (source == BlendRule::Translucent && mode >= BlendRule::Add && mode <= BlendRule::Multiply)
            return Choose(Pixels((pixels & TopByte) == 0) & leftOut, d, painted);
        return painted;
    }

    Pixels Mix(Pixels d, Pixels pixels, const uint8_t* weights) const {
        if constexpr (mode == BlendRule::Copy && Factors == 0 && !hasBright) return pixels;

        Lanes firstGraph{}, lastGraph{};
        if constexpr (hasGraph) {
            uint32_t four;
            std::memcpy(&four, weights, sizeof four);
            const Bytes each = Bytes(Pixels{four});
            const Bytes spread =
                __builtin_shufflevector(each, each, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3);
            firstGraph = FirstTwo(spread);
            lastGraph = LastTwo(spread);
        }
        const Bytes colors = Bytes(pixels ^ inverted), below = Bytes(d);
        const Pixels mixed = JoinLanes(MixTwo(FirstTwo(below), FirstTwo(colors), firstGraph),
                                       MixTwo(LastTwo(below), LastTwo(colors), lastGraph));
        if constexpr (mode == BlendRule::Add) return AddPixels(d, mixed);
        if constexpr (mode == BlendRule::Subtract) return SubtractPixels(d, mixed);
        const Pixels painted = (mixed & ColorBits) | (d & TopByte);
        if constexpr (mode == BlendRule::Copy && source == BlendRule::Translucent && !hasGraph && !hasBright)
            return Choose(Pixels((pixels & TopByte) == TopByte), pixels, painted);
        return painted;
    }

    // The new channels of two pixels; for Add and Subtract what is added or taken away.
    Lanes MixTwo(Lanes d, Lanes x, Lanes graph) const {
        Lanes alpha = SpreadTop(x), counts = alpha;
        if constexpr (source == BlendRule::Translucent) counts -= Lanes(alpha == 255); // 255 counts as 256
        if constexpr (hasBright) x = DivideBy255(x * bright);

        if constexpr (mode == BlendRule::Add || mode == BlendRule::Subtract) {
            x *= param;
            if constexpr (HasAlpha && hasGraph) return MultiplyHigh(x, counts * graph) >> 8;
            if constexpr (hasGraph) return MultiplyHigh(x, graph);
            if constexpr (!HasAlpha) return DivideBy255(x);
            const Lanes weighted = MultiplyHigh(x, alpha);
            if constexpr (source == BlendRule::Weighted) return weighted;
            const Lanes isOpaque = Lanes(alpha == 255);
            return (isOpaque & DivideBy255(x)) | (~isOpaque & weighted);
        }
        if constexpr (mode == BlendRule::Multiply) {
            x *= d;
            if constexpr (Factors == 0) return x >> 8;
            if constexpr (Factors == 2) return MultiplyHigh(x, counts * graph) >> 8;
            return MultiplyHigh(x, HasAlpha ? counts : graph);
        }
        if constexpr (mode == BlendRule::WeightedMultiply) x = (x * d) >> 8;
        if constexpr (Factors == 0) return x;
        if constexpr (Factors == 1) return Move(d, x, HasParam ? param : HasAlpha ? counts : graph);
        if constexpr (Factors == 3) return MoveByThree(d, x, param * counts, graph);
        if constexpr (!hasGraph) return MoveByTwo(d, x, param * counts);
        return MoveByTwo(d, x, (HasParam ? param : counts) * graph);
    }

    Lanes param;
    Pixels key, inverted, leftOut;
    Lanes bright;
};

constexpr int ModeCount = BlendRule::WeightedMultiply + 1, SourceCount = BlendRule::Translucent + 1;

template <size_t... index>
constexpr auto MakeRows(std::index_sequence<index...>) {
    return std::array{&Row32<BlendRule::Mode(index / 4 / SourceCount), BlendRule::Source(index / 4 % SourceCount),
                             bool(index & 1), bool(index & 2)>::Paint...};
}
constexpr auto Rows = MakeRows(std::make_index_sequence<ModeCount * SourceCount * 4>());

} // namespace

BlendRow ChooseBlendRow32(const BlendRule& rule) {
    return Rows[size_t((rule.mode * SourceCount + rule.source) * 4 + rule.hasGraph + 2 * rule.hasBright)];
}

} // namespace ReRuv
