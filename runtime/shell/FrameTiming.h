// Decides when the next frame is due and whether it is drawn. It only calculates with the given times; the
// main loop does the waiting. A game that keeps up gets frames at an even pace. When it is too slow, late
// frames are updated but not drawn, though never two in a row.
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
    // Call between two frames. `extraWaitMs` is waiting time that scripts ask for in addition. The call uses
    // it up; it may become negative, which shortens later extra waits.
    Wait NextFrame(int64_t nowUs, int measuredFps, int& extraWaitMs);

    // Replaces `NextFrame` while a replay is wound forward. Draws at most 60 frames a second.
    Wait NextFrameWithin(int periodMs, int64_t nowUs);

    // When a game that was too slow keeps up again, it is drawn again after 1 / `drawRate` frames.
    void FrameBegins(int64_t nowUs, float drawRate);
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
