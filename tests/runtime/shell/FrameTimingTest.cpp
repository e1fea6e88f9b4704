/*
 * Checks the pacing of frames on an invented clock, so that no test really waits. ScriptedLoop
 * plays the part of the game loop: it asks NextFrame how long to wait and whether to draw, moves
 * its clock there, reports the beginning and the drawing of the frame, and then adds the cost of
 * the frame. Rates, skipped frames and the longest step are read from that clock, which counts in
 * microseconds.
 */
#include "runtime/shell/FrameTiming.h"

#include <gtest/gtest.h>

#include <utility>

using Tarnel::FrameTiming;

namespace {

// A game loop on a clock of its own. Each frame costs what the test says.
struct ScriptedLoop {
    explicit ScriptedLoop(int frameFactor) : timing(frameFactor, 0) {}

    FrameTiming timing;
    int64_t nowUs = 0, lastUs = 0;
    int extraWaitMs = 0, measuredFps = 0;
    int drawn = 0, skipped = 0, longestSkip = 0;
    int64_t longestUs = 0; // between the starts of two frames

    void Run(int frames, int costMs) {
        // The count of skips in a row starts anew with each call, while the totals and maxima in
        // the fields go on until a test resets them.
        for (int i = 0, skips = 0; i < frames; ++i) {
            const FrameTiming::Wait wait = timing.NextFrame(nowUs, measuredFps, extraWaitMs);
            // A target that has already passed means no wait. The clock must not go back to it.
            nowUs = std::max(nowUs, wait.untilUs);
            // The exchange stores the new start and hands back the previous one, so the difference
            // is the step between two frames.
            longestUs = std::max(longestUs, nowUs - std::exchange(lastUs, nowUs));
            timing.FrameBegins(nowUs, 1);
            if (wait.draw) timing.FrameWasDrawn();
            skips = wait.draw ? 0 : skips + 1;
            longestSkip = std::max(longestSkip, skips);
            ++(wait.draw ? drawn : skipped);
            nowUs += costMs * 1000;
        }
    }
    // The average over the whole span, waits and costs included: 600 frames in 10 seconds give 60.
    double Fps(int frames, int costMs) {
        const int64_t start = nowUs;
        Run(frames, costMs);
        return frames * 1e6 / double(nowUs - start);
    }
};

} // namespace

TEST(FrameTiming, KeepsTheRateOfTheGame) {
    struct Case {
        int frameFactor, measuredFps;
        double fps;
    };
    for (const Case& rate : {Case{1, 0, 60}, Case{1, 60, 60}, Case{2, 30, 30}, Case{3, 20, 20.1}}) {
        ScriptedLoop loop(rate.frameFactor);
        loop.measuredFps = rate.measuredFps;
        // A frame costs 3 ms, far less than the 16.7 ms between frames at 60 a second, so the rate
        // comes from the waits.
        EXPECT_NEAR(loop.Fps(600, 3), rate.fps, 0.2) << rate.frameFactor << " " << rate.measuredFps;
        EXPECT_EQ(loop.skipped, 0);
    }
}

TEST(FrameTiming, FindsBackToEvenStepsAfterALongFrame) {
    for (const int frameFactor : {1, 2}) {
        ScriptedLoop loop(frameFactor);
        loop.Run(30, 3);
        loop.Run(1, 120);
        loop.Run(6, 3); // the loop must catch up
        // Forgets the long frame and the catching up, so that the limit below applies to the 60
        // frames that follow. For a factor of 1 the even step is 16667 us, just under the limit of
        // 17000.
        loop.longestUs = 0;
        EXPECT_NEAR(loop.Fps(60, 3), 60.0 / frameFactor, 0.5);
        EXPECT_LE(loop.longestUs, frameFactor * 17'000);
    }
}

// Frames of 40 ms can't keep up with 60 a second, so drawing is left out for a part of them. Two
// skips in a row would make the picture stand still for longer.
TEST(FrameTiming, SkipsOnlyEverySecondFrameWhileTheGameIsSlow) {
    ScriptedLoop loop(1);
    loop.Run(60, 3);
    loop.Run(60, 40);
    EXPECT_GE(loop.skipped, 25);
    EXPECT_EQ(loop.longestSkip, 1);

    loop.skipped = 0;
    loop.Run(2, 3); // what is left of the slow spell
    EXPECT_NEAR(loop.Fps(300, 3), 60, 0.5);
    EXPECT_LE(loop.skipped, 1);
}

TEST(FrameTiming, ForgetsAJumpOfTheClock) {
    for (const int measuredFps : {0, 60}) {
        ScriptedLoop loop(1);
        loop.measuredFps = measuredFps;
        loop.Run(60, 3);
        // The product exceeds 32 bits, so the first factor has to be 64 bits wide.
        loop.nowUs += int64_t(30) * 24 * 3600 * 1'000'000; // the machine slept for a month
        loop.Run(4, 3);
        EXPECT_NEAR(loop.Fps(300, 3), 60, 0.5) << measuredFps;
    }
}

TEST(FrameTiming, WaitsLongerWhenAScriptAsksForIt) {
    for (const int measuredFps : {0, 60}) {
        ScriptedLoop loop(1);
        loop.measuredFps = measuredFps;
        loop.Run(60, 5);
        const int64_t before = loop.nowUs;
        loop.extraWaitMs = 400;
        loop.Run(1, 5);
        EXPECT_NEAR(double(loop.nowUs - before) / 1000, 400, 20) << measuredFps;
        // NextFrame takes the request by reference and uses it up. Otherwise the following frames
        // would wait again.
        EXPECT_LE(loop.extraWaitMs, 0);
    }
}

// 1000 frames within 5 seconds leave 5 ms for each, of which the frame itself costs 1 ms. The
// frames must all be played, but only about every fourth is drawn.
TEST(FrameTiming, WindsAReplayForward) {
    FrameTiming timing(1, 0);
    int64_t now = 0;
    int drawn = 0;
    for (int frame = 0; frame < 1000; ++frame) {
        const FrameTiming::Wait wait = timing.NextFrameWithin(5, now);
        now = std::max(now, wait.untilUs);
        timing.FrameBegins(now, 1);
        drawn += wait.draw;
        now += 1000;
    }
    EXPECT_NEAR(double(now) / 1e6, 5, 0.1); // 200 frames a second, of which a screen shows 50 to 60
    EXPECT_NEAR(drawn, 250, 20);
}
