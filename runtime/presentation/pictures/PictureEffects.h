// The effects that scripts run on a picture on top of its place and colour. Timers count updated frames.
#pragma once

#include "runtime/presentation/images/PictureColour.h"
#include "runtime/presentation/state/EasedValues.h"

namespace Tarnel {

struct ColourBurst {
    int32_t colour = 0, total = 0, left = 0;
};

struct PictureSwing {
    int32_t amplitudeX = 0, amplitudeY = 0;
    int32_t count = 0; // half-swings left; from 100000 up without end
    int32_t halfPeriod = 0, timer = 0;
};

struct ColourBlink {
    int32_t colour = 0, period = 0, phase = 0;
    int32_t mode = 0; // 0 back and forth, 1 saw-tooth
};

struct SizePulse {
    int32_t amplitudeX = 0, amplitudeY = 0; // percent of zoom
    int32_t timer = 0, period = 0, pause = 0;
};

struct PatternAnimation {
    int32_t first = 0, last = 0;
    int32_t countdown = 0, stepLength = 0; // frames; no step length: no animation
    int32_t mode = 0;                      // 0 once, 1 loop, 2 there and back, -2 on its way back
    int32_t current = 0;
};

struct PictureEffects {
    ColourBurst flash; // at its brightest when it starts
    ColourBurst wave;  // rises and falls
    EasedValues<3> colour{{100, 100, 100}};
    EasedValues<2> offset;
    PictureSwing swing;
    EasedValues<3> zoomPoint{{0, 0, 100}}; // x, y, percent
    ColourBlink blink;
    SizePulse pulse;
    PatternAnimation pattern;
    EasedValues<2> turnedOffset; // turns and grows with the picture
    EasedValues<2> zoom{{100, 100}};
    EasedValues<1> angle, opacity; // added to those of the picture
};

int MovieVolume(int percent); // 0 to 10000, with the game's music volume applied

} // namespace Tarnel
