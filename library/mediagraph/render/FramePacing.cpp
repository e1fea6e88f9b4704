/*
 * Paces video frames from running averages of frame spacing, drawing time and earliness, and
 * collects figures on how punctual they were. `Decide` first updates the reference duration and
 * the recent earliness, then either drops the frame or passes it to `DrawAtOnce` or `Schedule`,
 * which store when it is drawn. `NoteDrawTime` feeds measured drawing times back, so slow drawing
 * affects later frames. `QualityOf` changes nothing and reads the averages as the previous frame
 * left them, which is why it has to come before `Decide`.
 */
#include "library/mediagraph/render/FramePacing.h"

#include <algorithm>

namespace ReRuv {
namespace {

// Fifty seconds are 500,000,000 units of 100 ns, which still fits in 32 bits.
int32_t Limited(REFERENCE_TIME time) { return int32_t(std::clamp(time, -50 * OneSecond, 50 * OneSecond)); }

// One step of a running average.
int64_t Towards(int64_t average, int64_t value) { return (3 * average + value) / 4; }

// a × b ÷ c with an exact product. The result is limited to 64 bits.
int64_t MulDivInt64(int64_t a, int64_t b, int64_t c) {
    return int64_t(std::clamp<__int128>(static_cast<__int128>(a) * b / c, INT64_MIN, INT64_MAX));
}

// Starts at the first power of two whose square is not below the input and refines it with
// Newton's method. For 10 it starts at 4, and (16 + 10) / 8 gives 3, which the further steps keep.
int32_t IntegerSqrt(int32_t square) {
    if (square > 1 << 30) return 1 << 15;
    if (square <= 0) return 0;
    int64_t root = 1;
    while (root * root < square) root *= 2;
    for (int step = 0; step < 3; ++step) root = (root * root + square) / (2 * root);
    return int32_t(root);
}

} // namespace

int32_t FramePacing::Proportion(int32_t lateness) const {
    constexpr int64_t Normal = 1000, Least = 500, Most = 2000, Margin = 2 * OneMillisecond;
    if (averageDuration < 0) return Normal;
    // Each millisecond of lateness takes one off: 30 ms late gives 970. From 500 ms on it stays at
    // 500.
    if (lateness > 0) return int32_t(std::max(Normal - lateness / OneMillisecond, Least));
    if (averageEarliness <= Margin || lateness >= -Margin) return Normal;
    // Besides choosing the limit, this keeps the divisor below positive.
    if (averageEarliness >= averageDuration) return Most;
    return int32_t(
        std::min(Normal * (averageDuration / (averageDuration - averageEarliness + Margin)), Most));
}

Quality FramePacing::QualityOf(const Frame& frame) const {
    const int32_t lateness = Limited(frame.now - frame.start);
    // Drawing counts as the load once it takes at least half of the frame spacing, for example 20
    // ms at 40 ms per frame.
    const bool drawingIsTheLoad = averageDuration >= 0 && averageDuration <= 2 * averageDrawTime;
    return {.type = drawingIsTheLoad ? Quality::Flood : Quality::Famine,
            .proportion = Proportion(lateness),
            .late = lateness + averageDrawTime / 2,
            .timeStamp = frame.now};
}

// Starts the average anew when the frame rate has really changed.
void FramePacing::FollowDuration(int32_t duration) {
    // Compared with the reference, not with the average, because catching up changes the average.
    // At 40 ms a change of up to 1.25 ms is ignored.
    const int64_t tolerance = referenceDuration / 32;
    if (duration > referenceDuration + tolerance || duration < referenceDuration - tolerance)
        averageDuration = referenceDuration = duration;
}

// A late frame clears the earliness, and a less early one or a jump replaces it. If a frame is
// even earlier, the old value only shrinks by an eighth, for example from -80 ms to -70 ms.
void FramePacing::FollowEarliness(int32_t lateness, bool jumps) {
    if (lateness > 0)
        earliness = 0;
    else if (lateness >= earliness || jumps)
        earliness = lateness;
    else
        earliness -= earliness / 8;
}

FramePacing::Decision FramePacing::Decide(const Frame& frame) {
    const int32_t lateness = Limited(frame.now - frame.start);
    const int64_t duration = int32_t(frame.stop - frame.start);
    // Must be read before `droppedLast` is overwritten below: here it still tells about the
    // previous frame.
    const bool jumps = (frame.qualityAccepted && frame.isDiscontinuity) || droppedLast;
    FollowDuration(int32_t(duration));
    FollowEarliness(lateness, jumps);
    const REFERENCE_TIME sinceDrawn = frame.now - lastDrawn;
    const int32_t interval = int32_t(std::min(sinceDrawn, OneSecond));

    const bool drawingIsSlow = 3 * averageDrawTime > averageDuration;
    // At 40 ms per frame, the limit is 160 ms if upstream reacts to reports, otherwise 20 ms.
    const bool isTooLate = frame.qualityAccepted ? lateness > 4 * duration : 2 * lateness >= duration;
    // After more than a second without a drawn frame, even a late one is kept, so the picture
    // doesn't freeze for good.
    droppedLast = drawingIsSlow && isTooLate && averageEarliness <= DrawLead && sinceDrawn <= OneSecond;

    const bool mustCatchUp = averageDuration > duration + duration / 16 && lateness > -10 * duration;
    if (!droppedLast && (jumps || mustCatchUp) && lateness >= -900 * OneMillisecond)
        return DrawAtOnce(frame, lateness, interval);

    averageEarliness = Towards(averageEarliness, std::max(-lateness, 0));
    return droppedLast ? Decision{} : Schedule(frame, lateness, interval);
}

FramePacing::Decision FramePacing::DrawAtOnce(const Frame& frame, int32_t lateness, int32_t interval) {
    averageEarliness = Towards(averageEarliness, 0);
    averageDuration = Towards(averageDuration, interval);
    // Remembers how early this frame is drawn, so that `Schedule` can move the following ones
    // forward too.
    earliness = std::min(earliness, lateness);
    lastDrawn = frame.now;
    return {Decision::Now, frame.start, lateness, interval};
}

// After frames that were drawn early, the next ones return to their own times step by step.
FramePacing::Decision FramePacing::Schedule(const Frame& frame, int32_t lateness, int32_t interval) {
    averageDuration = int32_t(frame.stop - frame.start);
    // `earliness` is 0 or below, so this only moves the start forward, by one frame duration at
    // most.
    const REFERENCE_TIME start = frame.start + std::max<int64_t>(earliness, -averageDuration);
    if (lateness >= 0) {
        lastDrawn = frame.now;
        return {Decision::Now, start, lateness, interval};
    }
    // `lastDrawn` becomes the planned time, not the current one, so the next interval is measured
    // from there.
    const REFERENCE_TIME before = std::exchange(lastDrawn, start);
    return {Decision::AtStart, start, Limited(start - frame.start), Limited(start - before)};
}

// Single draws that take very long don't count: they say nothing about the others.
void FramePacing::NoteDrawTime(int32_t time) {
    // With an average of 10 ms, a first draw of 100 ms is ignored, but a second one counts,
    // because it is below twice the last.
    if (time < 2 * averageDrawTime || time < 2 * lastDrawTime)
        averageDrawTime = Towards(averageDrawTime, time);
    lastDrawTime = time;
}

void FramePacing::NoteDirectDraw() {
    averageDrawTime = 0;
    // Half a second lets the next measured time count at once if it is below one second.
    lastDrawTime = OneSecond / 2;
}

int32_t FrameStatistics::RecordLateness(int32_t lateness, int32_t interval) {
    constexpr int64_t Most = 1000;
    if (drawn > 1) latenessSums.Add(std::clamp(lateness / OneMillisecond, -Most, Most));
    if (const int64_t pause = interval / OneMillisecond; drawn > 2)
        intervalSums.Add(pause < 0 ? Most : std::min(pause, Most));
    return ++drawn;
}

int32_t FrameStatistics::StatDeviation(int32_t count, const Sums& sums) {
    // Avoids a division by zero in the lines below. The values 2, 4 and 6 give (56 - 144 / 3) / 2
    // = 4, so the deviation is 2.
    if (count <= 1) return 0;
    return IntegerSqrt(int32_t((sums.squares - MulDivInt64(sums.plain, sums.plain, count)) / (count - 1)));
}

} // namespace ReRuv
