// When the next frame is due and whether it is drawn. A pure rule over given clock values: the main loop does
// the waiting. While the game keeps up it runs on an even step; while it doesn't, late frames are updated but
// not drawn, never two in a row.
#pragma once

#include <array>
#include <cstdint>

namespace Tarnel {

class FrameTiming {
public:
    FrameTiming(int frameFactor, int64_t nowUs); // frame factor: 60 / frame rate

    struct Wait {
        int64_t untilUs = 0;
        bool draw = true;
    };
    // To be asked between two frames. `extraWaitMs` is what scripts ask for on top; it is used up here and
    // may go below 0 as a debt.
    Wait NextFrame(int64_t nowUs, int measuredFps, int& extraWaitMs);

    // In place of `NextFrame` while a replay is wound forward. Draws no more often than a screen can show.
    Wait NextFrameWithin(int periodMs, int64_t nowUs);

    void FrameBegins(int64_t nowUs, float drawRate); // the share of frames that the player wants drawn
    void FrameWasDrawn() { drawRateSum = 0; }

private:
    int periodMs, triplePeriodMs;
    int64_t startUs, lastDrawUs = 0;
    std::array<int, 3> recentMs; // length of the last frames, newest first
    float drawRateSum = 0;
    int64_t lagMs = 0;
    int skipped = 0; // frames skipped in a row
    bool draw = true;
};

} // namespace Tarnel
