/*
 * Turns elapsed system time into play time, and converts between play time and frame numbers. Play
 * time runs on only through `Tick`, so all reads between two ticks agree. `Start` and `Set` take a
 * new reference time, which keeps a pause from being counted.
 */
#include "library/movie/MovieClock.h"

#include "library/core/Math.h"
#include "library/core/Time.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int64_t FixedOne = 65536;
constexpr int64_t FixedSecond = 1'000'000 * FixedOne;

int64_t ToFixed(double value) {
    return value > 0 ? int64_t(std::min<double>(value * FixedOne, INT32_MAX)) : 0;
}

} // namespace

MovieClock::MovieClock(double framesPerSecond)
    : fixedFrameRate(std::max<int64_t>(ToFixed(framesPerSecond), 1)), fixedPlayRate(FixedOne) {}

int64_t MovieClock::FrameAt(int64_t time) const {
    return int64_t(MultiplyDivide(time, fixedFrameRate, FixedSecond));
}

int64_t MovieClock::StartOf(int64_t frame) const {
    // The division can land just before the frame. At 30 frames per second frame 1 begins at
    // 33,333.3, where `FrameAt(33333)` still gives 0, so the result is 33,334.
    const auto time = int64_t(MultiplyDivide(frame, FixedSecond, fixedFrameRate));
    return FrameAt(time) < frame ? time + 1 : time;
}

void MovieClock::Start() {
    running = true;
    lastClock = GetSystemMicroseconds();
}

void MovieClock::Tick() {
    if (!running) return;
    const uint64_t now = GetSystemMicroseconds();
    playTime += int64_t(MultiplyDivide(now - lastClock, fixedPlayRate, FixedOne));
    lastClock = now;
}

void MovieClock::Set(int64_t time) {
    playTime = time;
    lastClock = GetSystemMicroseconds();
}

void MovieClock::SetRate(double rate) {
    // Counts the time up to now at the old rate.
    Tick();
    const bool isOne = rate >= 0.999999999 && rate <= 1.0000000001;
    fixedPlayRate = isOne ? FixedOne : ToFixed(rate);
}

} // namespace ReRuv
