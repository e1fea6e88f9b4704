// Blends rows of 32-bit pixels, a whole vector at a time. The results are exact to the last bit, the top byte
// included. Each file that includes this instantiates it for its own vector size.
#pragma once

#include "library/graphics/software/BlendRows.h"
#include "library/graphics/software/PixelLanes.h"

#include <array>
#include <cstddef>
#include <utility>

namespace ReRuv {

template <int Size, BlendRule::Mode mode, BlendRule::Source source, bool hasGraph, bool hasBright>
class Row32 {
    using V = Vectors<Size>;
    using Pixels = typename V::Pixels;
    using Lanes = typename V::Lanes;
    using SignedLanes = typename V::SignedLanes;

    static constexpr int Count = Size / 4;
    static constexpr uint32_t Color = 0xFFFFFF, TopByte = 0xFF000000;
    static constexpr bool HasAlpha = source == BlendRule::Weighted || source == BlendRule::Translucent;
    static constexpr bool HasParam = mode != BlendRule::Copy && mode != BlendRule::Multiply;
    static constexpr int Factors = HasParam + HasAlpha + hasGraph;
    static constexpr bool CopiesOpaque =
        mode == BlendRule::Copy && source == BlendRule::Translucent && !hasGraph && !hasBright;

public:
    static void Paint(const BlendRule& rule, void* target, const uint32_t* from, const uint8_t* weights,
                      int count) {
        auto* to = static_cast<uint32_t*>(target);
#ifdef __x86_64__
        // The processor's own fill instruction doesn't read the old pixels, which pays off for long rows.
        if (mode == BlendRule::Copy && source == BlendRule::Solid && count >= 65536) {
            size_t left = size_t(count);
            __asm__ volatile("rep stosl" : "+D"(to), "+c"(left) : "a"(*from) : "memory");
            return;
        }
#endif
        const Row32 row(rule);
        const Pixels color = Pixels{} + *from;
        ptrdiff_t i = 0; // as wide as an address, or each step would convert it
        for (const ptrdiff_t last = ptrdiff_t(count) - Count; i <= last; i += Count) {
            const Pixels pixels = source == BlendRule::Solid ? color : Load(from + i);
            if constexpr (source == BlendRule::Translucent && mode != BlendRule::Multiply)
                if (V::HasNone(pixels, Pixels{} + TopByte)) continue;
            if constexpr (CopiesOpaque)
                if (V::HasAll(pixels, Pixels{} + TopByte)) {
                    Store(to + i, pixels);
                    continue;
                }
            Store(to + i, row.Combine(Load(to + i), pixels, hasGraph ? weights + i : nullptr));
        }
        if (i == count) return;
        const int rest = int(count - i);
        uint8_t lastWeights[Count] = {};
        for (int j = 0; hasGraph && j < rest; ++j) lastWeights[j] = weights[i + j];
        const Pixels pixels = source == BlendRule::Solid ? color : V::LoadSome(from + i, rest);
        V::StoreSome(to + i, row.Combine(V::LoadSome(to + i, rest), pixels, lastWeights), rest);
    }

private:
    explicit Row32(const BlendRule& rule)
        : param(Lanes{} + uint16_t(rule.param)), bright(V::Low(Pixels{} + rule.bright)),
          key(Pixels{} + rule.key), inverted(Pixels{} + (rule.inverted ? Color : 0)),
          leftOut(Pixels{} + (rule.paintsClear ? 0 : ~0u)) {}

    static Pixels Load(const uint32_t* from) {
        Pixels pixels;
        std::memcpy(&pixels, from, sizeof pixels);
        return pixels;
    }
    static void Store(uint32_t* to, Pixels pixels) { std::memcpy(to, &pixels, sizeof pixels); }

    static Pixels Choose(Pixels mask, Pixels whereSet, Pixels elsewhere) {
        return (mask & whereSet) | (~mask & elsewhere);
    }

    static Lanes ColorLanes() { return V::Low(Pixels{} + Color) * 0x101; }

    static Lanes DivideBy255(Lanes value) { return V::MultiplyHigh(value, Lanes{} + uint16_t(0x8081)) >> 7; }

    // `Move`, `MoveByTwo` and `MoveByThree` return d + floor((x - d) * weight). The weight is a product of
    // one, two or three factors in 256ths, one of which may be 256. `factors` is the product of two of them.
    static Lanes Move(Lanes d, Lanes x, Lanes factor) { return ((d << 8) + (x - d) * factor) >> 8; }

    static Lanes DifferenceHigh(Lanes d, Lanes x, Lanes factors) { // floor((x - d) * factors / 65536)
        const Lanes isNegative = Lanes(SignedLanes(x) < SignedLanes(d));
        return V::MultiplyHigh(x - d, factors) - (factors & isNegative);
    }
    static Lanes MoveByTwo(Lanes d, Lanes x, Lanes factors) { return d + DifferenceHigh(d, x, factors); }
    static Lanes MoveByThree(Lanes d, Lanes x, Lanes factors, Lanes third) {
        const Lanes high = DifferenceHigh(d, x, factors), low = (x - d) * factors;
        return ((d << 8) + high * third + V::MultiplyHigh(low, third)) >> 8;
    }

    // Adds three channels at once, each up to 255. The lowest bits of green and red aren't added but combined
    // with OR, also with the carry of the channel below. The top byte becomes the carry of red.
    static Pixels Add(Pixels d, Pixels term) {
        const Pixels sum = (d & 0xFEFEFF) + (term & 0xFEFEFF), carry = sum & 0x1010100;
        return (carry - (carry >> 8)) | ((d | term) & 0x10100) | sum;
    }
    static Pixels Subtract(Pixels d, Pixels term) {
        const Pixels difference = (d | 0x1010100) - (term & 0xFEFEFEFF), noBorrow = difference & 0x1010100;
        return difference & (noBorrow - (noBorrow >> 8));
    }

    Pixels Combine(Pixels d, Pixels pixels, const uint8_t* weights) const {
        const Pixels painted = Mix(d, pixels, weights);
        if constexpr (source == BlendRule::Keyed) return Choose(Pixels(pixels == key), d, painted);
        if constexpr (source == BlendRule::Translucent && mode >= BlendRule::Add &&
                      mode <= BlendRule::Multiply)
            return Choose(Pixels((pixels & TopByte) == 0) & leftOut, d, painted);
        return painted;
    }

    Pixels Mix(Pixels d, Pixels pixels, const uint8_t* weights) const {
        if constexpr (mode == BlendRule::Copy && Factors == 0 && !hasBright) return pixels;
        Pixels graph{};
        if constexpr (hasGraph) graph = V::Spread(weights);
        const Pixels colors = pixels ^ inverted;
        const Pixels mixed = V::Join(MixHalf(V::Low(d), V::Low(colors), V::Low(graph)),
                                     MixHalf(V::High(d), V::High(colors), V::High(graph)));
        if constexpr (mode == BlendRule::Add) return Add(d, mixed);
        if constexpr (mode == BlendRule::Subtract) return Subtract(d, mixed);
        if constexpr (CopiesOpaque) return mixed;
        return (mixed & Color) | (d & TopByte);
    }

    // Returns the new channels of half of the pixels; for Add and Subtract, the amount to add or subtract.
    Lanes MixHalf(Lanes d, Lanes x, Lanes graph) const {
        const Lanes alpha = V::SpreadTop(x);
        Lanes counts = alpha;
        const Lanes isOpaque = Lanes(alpha == 255);
        if constexpr (source == BlendRule::Translucent) counts -= isOpaque; // 255 counts as 256
        if constexpr (CopiesOpaque)
            return Move(d, x, counts & (isOpaque | ColorLanes())); // only opaque pixels copy their top byte
        if constexpr (hasBright) x = DivideBy255(x * bright);

        if constexpr (mode == BlendRule::Add || mode == BlendRule::Subtract) {
            x *= param;
            if constexpr (HasAlpha && hasGraph) return V::MultiplyHigh(x, counts * graph) >> 8;
            if constexpr (hasGraph) return V::MultiplyHigh(x, graph);
            if constexpr (!HasAlpha) return DivideBy255(x);
            const Lanes weighted = V::MultiplyHigh(x, alpha);
            if constexpr (source == BlendRule::Weighted) return weighted;
            return (isOpaque & DivideBy255(x)) | (~isOpaque & weighted);
        }
        if constexpr (mode == BlendRule::Multiply) {
            x *= d;
            if constexpr (Factors == 0) return x >> 8;
            if constexpr (Factors == 2) return V::MultiplyHigh(x, counts * graph) >> 8;
            return V::MultiplyHigh(x, HasAlpha ? counts : graph);
        }
        if constexpr (mode == BlendRule::WeightedMultiply) x = (x * d) >> 8;
        if constexpr (Factors == 0) return x;
        if constexpr (Factors == 1) return Move(d, x, HasParam ? param : HasAlpha ? counts : graph);
        if constexpr (Factors == 3) return MoveByThree(d, x, param * counts, graph);
        if constexpr (!hasGraph) return MoveByTwo(d, x, param * counts);
        return MoveByTwo(d, x, (HasParam ? param : counts) * graph);
    }

    Lanes param, bright;
    Pixels key, inverted, leftOut;
};

template <int Size>
struct Rows32 {
    static constexpr size_t ModeCount = BlendRule::WeightedMultiply + 1,
                            SourceCount = BlendRule::Translucent + 1;

    template <size_t... index>
    static constexpr auto Make(std::index_sequence<index...>) {
        return std::array{
            &Row32<Size, BlendRule::Mode(index / 4 / SourceCount), BlendRule::Source(index / 4 % SourceCount),
                   bool(index & 1), bool(index & 2)>::Paint...};
    }
    static constexpr auto All = Make(std::make_index_sequence<ModeCount * SourceCount * 4>());

    static BlendRow Choose(const BlendRule& rule) {
        return All[(size_t(rule.mode) * SourceCount + rule.source) * 4 + rule.hasGraph +
                   2 * size_t(rule.hasBright)];
    }
};

} // namespace ReRuv
