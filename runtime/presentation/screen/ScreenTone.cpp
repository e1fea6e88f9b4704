// Tone and flash of the whole screen.
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/ScreenColor.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

// One frame is added, so even 0 frames give a count of 1. The limit leaves room for it: 32767 is
// cut to 32766 and comes out as 32767.
int16_t EffectFrames(int frames) { return int16_t(std::clamp(frames, 0, INT16_MAX - 1) + 1); }

void FillScreen(const std::array<int16_t, 3>& colour) {
    const auto level = [&](size_t channel) { return std::clamp<int>(colour[channel], 0, 255); };
    const uint32_t value = ReRuv::GetScreenColorValue(level(0), level(1), level(2));
    ReRuv::DrawBoxPrimitive(0, 0, Game().values.screenWidth, Game().values.screenHeight, value, true);
}

} // namespace

void SystemState::SetScreenToneTarget(int r, int g, int b, int frames) {
    // Starts from the tone now on show, so a change in the middle of another one doesn't jump.
    toneStart = toneCurrent;
    toneTarget = {int16_t(r), int16_t(g), int16_t(b)};
    toneRemaining = toneDuration = EffectFrames(frames);
}

void SystemState::StartScreenFlash(int r, int g, int b, int frames) {
    // Values are relative to white: 0 gives 255 and -255 gives 0. FillScreen clamps what falls
    // outside.
    flashColor = {int16_t(r + 255), int16_t(g + 255), int16_t(b + 255)};
    flashRemaining = flashDuration = EffectFrames(frames);
}

void SystemState::UpdateToneAndFlash() {
    const int step = Game().values.frameFactor;
    if (toneRemaining >= 0) {
        for (int i = 0; i < 3; ++i)
            toneCurrent[i] = int16_t(EasedValue(toneTarget[i], toneStart[i], toneRemaining, toneDuration));
        // Stops at 0 once, however large the step, so that one update eases with nothing left; -1
        // then ends the change. With 3 left and a step of 2, it goes 1, 0, -1.
        toneRemaining = int16_t(toneRemaining == 0 ? -1 : std::max(0, toneRemaining - step));
    }
    if (flashRemaining > 0) flashRemaining = int16_t(flashRemaining - step);

    if (!filterActive) return;
    for (ScreenFilter& filter : filters) {
        filter.colour.left = std::max(0, filter.colour.left - 1);
        filter.blur.left = std::max(0, filter.blur.left - 1);
    }
}

ScreenColour SystemState::ApplyScreenTone(ScreenTonePass pass) const {
    const auto& tone = toneCurrent;
    ScreenColour bright = {255, 255, 255};
    switch (pass) {
    case ScreenTonePass::Darken:
        // Brightness can only take light away, so positive channels are left to the Lighten pass.
        // A tone of (50, -20, 0) gives (255, 235, 255) here.
        for (int i = 0; i < 3; ++i) bright[i] += std::min<int>(tone[i], 0);
        if (tone[0] > 0 && tone[1] > 0 && tone[2] > 0) return bright;
        break;
    case ScreenTonePass::Lighten:
        ReRuv::SetBlendModeAndParam(ReRuv::BlendAdd, 255);
        ReRuv::SetBrightColor(255, 255, 255);
        // FillScreen clamps negative channels to 0, so they add nothing: (50, -20, 0) adds (50, 0,
        // 0).
        if (tone[0] > 0 || tone[1] > 0 || tone[2] > 0) FillScreen(tone);
        return bright;
    case ScreenTonePass::Neutral: break;
    }
    ReRuv::SetBrightColor(bright[0], bright[1], bright[2]);
    return bright;
}

void SystemState::DrawFlash() const {
    if (flashRemaining <= 0) return;
    // Fades with the frames left: 5 of 10 give an opacity of 127. The lower limit of 1 prevents a
    // division by zero.
    ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, flashRemaining * 255 / std::max<int>(flashDuration, 1));
    ReRuv::SetBrightColor(255, 255, 255);
    FillScreen(flashColor);
}

} // namespace Tarnel
