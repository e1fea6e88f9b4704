/*
 * Counts frames in half-second windows and adds the real time between calls to the play time. It
 * has to run once per frame, since each call counts as one.
 */
#include "runtime/shell/FrameCounters.h"

#include "library/core/Time.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/ShellState.h"

namespace Tarnel {
namespace {

constexpr int WindowMs = 500; // frames are counted over two such windows

// Dropping the sign bit keeps the difference right across the overflow: from 0x7FFFFFFF to 0 is 1
// ms.
int ElapsedMs(int from, int to) { return (to - from) & 0x7FFFFFFF; } // the clock overflows to 0

} // namespace

void UpdateFrameCounters() {
    GameValues& values = Game().values;
    SystemState& state = Game().state;
    FrameCount& count = Game().shellState.frameCount;
    const int now = ReRuv::GetSystemMilliseconds();
    if (!count.running) {
        count.running = true;
        count.windowStart = values.playSecondStartTick = now;
    }
    ++count.frames;
    if (ElapsedMs(count.windowStart, now) >= WindowMs) {
        count.lastWindows = {count.frames, count.lastWindows[0]};
        count.frames = 0;
        count.windowStart = now;
    }
    const int elapsed = ElapsedMs(values.playSecondStartTick, now);
    state.playTimeSeconds += elapsed / 1000;
    state.playTimeRemainderMs = elapsed % 1000;
    // Carries the rest over: after 1250 ms one second is added, and the next call measures from
    // 250 ms ago.
    values.playSecondStartTick = now - state.playTimeRemainderMs;
    state.measuredFps = count.lastWindows[0] + count.lastWindows[1];
}

} // namespace Tarnel
