// Colour effects that pictures and characters share. A tone is what is added to red, green and blue.
#pragma once

#include "library/graphics/DrawSettings.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace Tarnel {

using Tone = std::array<int, 3>;

constexpr Tone FullLight = {255, 255, 255};

// What one channel of a packed colour (PictureColour.h) adds: as it is (-255 to 255), in a flash, in a blink.
double ColourStrength(int32_t colour, size_t channel);
double FlashTone(int32_t colour, size_t channel, int left, int total);
// Mode 0 goes back and forth over two periods, 1 fades over one.
double BlinkTone(int32_t colour, size_t channel, int mode, int phase, int period);

// The library's blend mode for a setting (0 to 4) of pictures, characters and fog; others mean no blending.
int DrawBlendOf(int setting);

struct TonedLook {
    int blend = ReRuv::BlendAlpha, opacity = 255;
    Tone tone{};
    // The brightness of the screen, for the first and for the second pass.
    Tone light = FullLight, addedLight = FullLight;

    bool HasBrightPart() const { return tone[0] > 0 || tone[1] > 0 || tone[2] > 0; }
    void UseForDarkPart() const;
    void UseForBrightPart() const;
};

// A draw can only darken, so the bright part of a tone is added by a second one. Ends without blending.
template <class Draw>
void DrawToned(const TonedLook& look, const Draw& draw) {
    look.UseForDarkPart();
    draw();
    if (look.HasBrightPart()) {
        look.UseForBrightPart();
        draw();
    }
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
}

} // namespace Tarnel
