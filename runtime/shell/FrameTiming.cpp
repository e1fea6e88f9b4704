/*
 * Turns the length of the last frame into the time of the next one and a decision to draw.
 * `FrameBegins` sets the start from which both `NextFrame` methods measure, so it belongs at the
 * start of each frame. `NextFrame` has two paths: a fixed pace while the measured rate is high
 * enough, and otherwise an account of the lag, which skips drawing to catch up.
 */
#include "runtime/shell/FrameTiming.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace Tarnel {
namespace {

constexpr double FrameMs = 16.6;
constexpr int EvenStepUs = 16'650; // 60 frames a second
constexpr int KeepsUpFps = 54;
constexpr int LongestFrameMs = 1'000'000; // limits the gap after the machine slept

int Elapsed(int64_t fromUs, int64_t toUs) {
    return int(std::clamp<int64_t>(toUs / 1000 - fromUs / 1000, 0, LongestFrameMs));
}

} // namespace

FrameTiming::FrameTiming(int frameFactor, int64_t nowUs)
    : periodMs(int(frameFactor * FrameMs + 0.5)), triplePeriodMs(int(frameFactor * FrameMs * 3 + 0.5)),
      startUs(nowUs) {
    recentMs.fill(periodMs);
}

FrameTiming::Wait FrameTiming::NextFrame(int64_t nowUs, int measuredFps, int& extraWaitMs) {
    const int frameMs = Elapsed(startUs, nowUs);
    recentMs = {frameMs, recentMs[0], recentMs[1]};

    if (measuredFps >= KeepsUpFps) {
        // A frame of 5 ms without extra wait leaves 11 ms. The result below is still never earlier
        // than one even step after the start.
        const int waitMs = std::max(0, std::exchange(extraWaitMs, 0) - frameMs + 16);
        if (drawRateSum >= 1) draw = true;
        lagMs = 0;
        return {std::max(nowUs + int64_t(waitMs) * 1000, startUs + EvenStepUs), draw};
    }

    const int overshoot = frameMs - periodMs;
    // After a skipped frame the lag starts afresh and may be negative; after a drawn one it only
    // grows.
    if (!draw)
        lagMs = overshoot;
    else if (overshoot > 0)
        lagMs += overshoot;

    int waitMs = 0;
    if (lagMs <= 0) {
        if (draw) { // timed over three frames, since whole milliseconds are too coarse for one
            // With a frame factor of 1, three frames last 50 ms: after 10, 17 and 17 ms, 6 ms are
            // left, within the limit of 17 - 10 = 7.
            waitMs = triplePeriodMs - std::accumulate(recentMs.begin(), recentMs.end(), 0);
            const int thirdMs = (triplePeriodMs + 2) / 3; // no frame waits longer than its own period
            waitMs = std::clamp(waitMs, 0, std::max(0, thirdMs - frameMs));
            // The wait counts as part of this frame, or the next sum would be too short.
            recentMs[0] += waitMs;
            extraWaitMs -= waitMs;
        }
        draw = true;
        skipped = 0;
    } else {
        // The first late frame is skipped; the second is drawn and its lag forgiven.
        draw = ++skipped > 1;
        if (draw) skipped = 0, lagMs = 0;
        // Lag counts as waiting already done: 8 ms of lag turn an extra wait of 20 ms into 12.
        const int paid = int(std::min<int64_t>(std::max(extraWaitMs, 0), lagMs));
        extraWaitMs -= paid;
        lagMs -= paid;
    }
    if (lagMs <= 0 && extraWaitMs > 0) waitMs += std::exchange(extraWaitMs, 0);
    return {nowUs + int64_t(waitMs) * 1000, draw};
}

FrameTiming::Wait FrameTiming::NextFrameWithin(int shortPeriodMs, int64_t nowUs) {
    draw = nowUs - lastDrawUs >= EvenStepUs;
    if (draw) lastDrawUs = nowUs;
    lagMs = 0;
    return {startUs + int64_t(shortPeriodMs) * 1000, draw};
}

void FrameTiming::FrameBegins(int64_t nowUs, float drawRate) {
    drawRateSum += drawRate;
    startUs = nowUs;
}

} // namespace Tarnel
