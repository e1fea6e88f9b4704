/*
 * Turns packed colours into tones and sets brightness and blending for the two passes of
 * `DrawToned`: the first darkens the image, the second adds light to it.
 */
#include "runtime/presentation/images/TonedDraw.h"

#include "runtime/presentation/images/PictureColour.h"

#include <cstdlib>

namespace Tarnel {
namespace {

// With full light, a tone of -55 gives 200 in the dark pass (base 255) and 0 in the bright one
// (base 0); a tone of 50 gives 255 and 50.
void SetBright(int base, const Tone& tone, const Tone& light) {
    const auto channel = [&](size_t i) { return std::clamp(base + tone[i], 0, 255) * light[i] / 255; };
    ReRuv::SetBrightColor(channel(0), channel(1), channel(2));
}

} // namespace

double ColourStrength(int32_t colour, size_t channel) {
    return (ColourChannels(colour)[channel] - 100) * 2.55;
}

// Starts at twice the strength and falls evenly to 0, so half way through it equals the plain
// strength.
double FlashTone(int32_t colour, size_t channel, int left, int total) {
    return left > 0 ? ColourStrength(colour, channel) * 2 * left / std::max(total, 1) : 0;
}

double BlinkTone(int32_t colour, size_t channel, int mode, int phase, int period) {
    if (period <= 0) return 0;
    // Widened to 64 bits so that the subtraction can't overflow. With period 10, mode 0 gives 10,
    // 0, 10 at phases 0, 10, 20.
    const int64_t shown = mode == 0   ? std::abs(int64_t(phase) - period)
                          : mode == 1 ? int64_t(period) - phase
                                      : 0;
    return ColourStrength(colour, channel) * 2 * double(shown) / period;
}

int DrawBlendOf(int setting) {
    static constexpr std::array<int, 5> Blends = {ReRuv::BlendAlpha, ReRuv::BlendAdd, ReRuv::BlendSubtract,
                                                  ReRuv::BlendWeightedMultiply, ReRuv::BlendInverseAlpha};
    return setting >= 0 && setting < int(Blends.size()) ? Blends[setting] : ReRuv::BlendNone;
}

void TonedLook::UseForDarkPart() const {
    ReRuv::SetBlendModeAndParam(blend, opacity);
    SetBright(255, tone, light);
}

void TonedLook::UseForBrightPart() const {
    ReRuv::SetBlendModeAndParam(ReRuv::BlendAdd, opacity);
    SetBright(0, tone, addedLight);
}

} // namespace Tarnel
