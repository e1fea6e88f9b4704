// Blends rows of 16-bit pixels: red, green and blue fields of 5, 6 and 5 bits, each computed at its own
// width.
#include "library/graphics/software/BlendRows.h"
#include "library/graphics/software/PixelFields.h"

#include <array>
#include <cstddef>

namespace ReRuv {
namespace {

// Without factors the product is 1 and `bits` is 0, a weight of exactly one. A factor of 255 stays
// just below one.
struct Weight { // a product of factors in 256ths; `bits` is 8 for each factor
    int64_t product = 1;
    int bits = 0;
    void Add(uint32_t factor) { product *= factor, bits += 8; }
};

// The shift rounds down, for negative differences too: from 10 towards 5 with a factor of 128,
// -640 >> 8 is -3, which gives 7.
int MoveTowards(int d, int x, const Weight& weight) {
    return d + int((x - d) * weight.product >> weight.bits);
}

// Adds three fields at once without wrapping. Bits 5 and 11 are kept out of the sum to catch the
// carries of blue and green. Blue 20 + 15 gives 0x23; its carry 0x20 becomes 0x20 - 1 = 31 and
// fills the field, and also stays as green's lowest bit.
uint32_t AddWords(uint32_t d, uint32_t term) {
    const uint32_t sum = (d & 0xF7DF) + (term & 0xF7DF);
    const uint32_t carry = sum & 0x10820;
    return (carry - (carry >> 5)) | ((d | term) & 0x0820) | sum;
}

// Bits 5, 11 and 16 are guards that a borrowing field uses up. Blue 10 - 12 leaves 0x2A - 0xC =
// 0x1E without its guard, so the mask clears blue to 0.
uint32_t SubtractWords(uint32_t d, uint32_t term) {
    const uint32_t difference = (d | 0x10820) - (term & 0xF7DF);
    const uint32_t noBorrow = difference & 0x10820;
    return difference & (noBorrow - (noBorrow >> 5));
}

// Returns the new field, or for Add and Subtract only the amount, which `Paint` then applies to
// the whole word.
template <BlendRule::Mode mode>
int MixField(const BlendRule& rule, const PixelField& field, uint32_t target, uint32_t pixel,
             const Weight& weight) {
    const int d = field.Of(target), bright = int(rule.bright >> field.brightShift & 0xFF),
              param = int(rule.param);
    const auto brightened = [&](int value) { return rule.hasBright ? value * bright / 255 : value; };
    const int color = field.Of(rule.inverted ? ~pixel : pixel);
    const int x = brightened(color);

    if constexpr (mode == BlendRule::Add || mode == BlendRule::Subtract) {
        // Without a blend graph, alpha is applied before the bright colour.
        const int term = rule.hasGraph ? int(x * weight.product >> weight.bits)
                                       : brightened(int(color * weight.product >> weight.bits));
        return term * param / 255;
    }
    // The shift divides by 32 or 64, so even 31 times 31 gives 30.
    if constexpr (mode == BlendRule::Multiply)
        return int(x * d * weight.product >> (field.width + weight.bits));
    if constexpr (mode == BlendRule::Copy) return MoveTowards(d, x, weight);

    const int towards = mode == BlendRule::WeightedMultiply ? x * d >> field.width : x;
    // Without other factors a parameter of 255 reaches `towards` exactly. Below, it counts as 255
    // / 256.
    if (weight.bits == 0) return d + (towards - d) * param / 255;
    Weight all = weight;
    all.Add(rule.param);
    // In this one case, the product for green keeps more bits.
    if (mode == BlendRule::WeightedMultiply && field.width == 6 && !rule.hasBright && !rule.hasGraph)
        return d + int((x * d / 2 - 32 * d) * all.product >> 21);
    return MoveTowards(d, towards, all);
}

template <BlendRule::Mode mode>
void Paint(const BlendRule& rule, void* target, const uint32_t* from, const uint8_t* weights, int count) {
    auto* to = static_cast<uint16_t*>(target);
    const bool hasAlpha = rule.source == BlendRule::Weighted || rule.source == BlendRule::Translucent;
    for (int i = 0; i < count; ++i) {
        const uint32_t pixel = from[rule.source == BlendRule::Solid ? 0 : i], alpha = Fields16.AlphaOf(pixel);
        if (rule.source == BlendRule::Keyed && pixel == rule.key) continue;
        if (rule.source == BlendRule::Translucent && alpha == 0 && !rule.paintsClear) continue;

        Weight weight;
        // An opaque Translucent pixel adds no factor, so Copy replaces the target exactly;
        // Weighted copies 31 over 0 as 31 * 255 >> 8 = 30.
        if (hasAlpha && !(rule.source == BlendRule::Translucent && alpha == 255)) weight.Add(alpha);
        if (rule.hasGraph) weight.Add(weights[i]);

        uint32_t word = 0;
        for (const PixelField& field : Fields16.colors)
            word |= uint32_t(MixField<mode>(rule, field, to[i], pixel, weight)) << field.shift;
        if (mode == BlendRule::Add) word = AddWords(to[i], word);
        if (mode == BlendRule::Subtract) word = SubtractWords(to[i], word);
        // Narrowing drops bit 16, where `AddWords` leaves the carry of red.
        to[i] = uint16_t(word);
    }
}

// Indexed by `BlendRule::Mode`, so the order must match the enum.
constexpr std::array Rows = {&Paint<BlendRule::Copy>,     &Paint<BlendRule::Blend>,
                             &Paint<BlendRule::Add>,      &Paint<BlendRule::Subtract>,
                             &Paint<BlendRule::Multiply>, &Paint<BlendRule::WeightedMultiply>};

} // namespace

BlendRow ChooseBlendRow16(const BlendRule& rule) { return Rows[size_t(rule.mode)]; }

} // namespace ReRuv
