// Decides when a video frame is drawn: at once, at its time or not at all. This depends on how late it is,
// how long drawing takes and whether the filters upstream react to quality reports. A negative lateness means
// that the frame is early.
#pragma once

#include "library/mediagraph/interfaces/Filters.h"

namespace ReRuv {

class FramePacing {
public:
    static constexpr REFERENCE_TIME DrawLead = 8 * OneMillisecond; // frames are drawn this much early

    struct Frame {
        REFERENCE_TIME start = 0, stop = 0, now = 0; // stream times; `start` and `stop` less `DrawLead`
        bool isDiscontinuity = false;
        bool qualityAccepted = false; // the filters upstream react to lateness
    };
    struct Decision {
        enum { Now, AtStart, Drop } when = Drop;
        REFERENCE_TIME start = 0;
        int32_t lateness = 0, interval = 0; // expected when it is drawn; `interval`: since the last frame
    };

    Quality QualityOf(const Frame& frame) const; // report for upstream; call it before `Decide`
    Decision Decide(const Frame& frame);

    void NoteDrawTime(int32_t time);
    void NoteDirectDraw(); // a frame was drawn by other means

private:
    int32_t Proportion(int32_t lateness) const;
    void FollowDuration(int32_t duration);
    void FollowEarliness(int32_t lateness, bool jumps);
    Decision DrawAtOnce(const Frame& frame, int32_t lateness, int32_t interval);
    Decision Schedule(const Frame& frame, int32_t lateness, int32_t interval);

    bool droppedLast = false;
    int64_t averageDrawTime = 0, lastDrawTime = 0;
    int32_t earliness = 0;        // earliness of recent frames, 0 or below
    int64_t averageEarliness = 0; // 0 or above
    int64_t averageDuration = -1; // from one drawn frame to the next
    int64_t referenceDuration = 0;
    REFERENCE_TIME lastDrawn = -1000;
};

// Statistics on how punctual the drawn frames were, in milliseconds. The first frames are left out, because
// the start delays them.
class FrameStatistics {
public:
    int32_t RecordLateness(int32_t lateness, int32_t interval); // returns the number of drawn frames

    int32_t FramesDrawn() const { return drawn; }
    int32_t AverageLateness() const { return drawn > 1 ? int32_t(latenessSums.plain / (drawn - 1)) : 0; }
    int32_t LatenessDeviation() const { return StatDeviation(drawn - 1, latenessSums); }
    int32_t IntervalDeviation() const { return StatDeviation(drawn - 2, intervalSums); }

private:
    struct Sums {
        int64_t plain = 0, squares = 0;
        void Add(int64_t value) {
            plain += value;
            squares += value * value;
        }
    };
    static int32_t StatDeviation(int32_t count, const Sums& sums);

    int32_t drawn = 0;
    Sums latenessSums, intervalSums;
};

} // namespace ReRuv
