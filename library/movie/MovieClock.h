// The time of a movie and the frame that is due. It counts in whole microseconds and scales in 16.16 fixed
// point, so that no error builds up over hours.
#pragma once

#include <cstdint>

namespace ReRuv {

class MovieClock {
public:
    explicit MovieClock(double framesPerSecond);

    int64_t Time() const { return playTime; } // microseconds
    int64_t FrameAt(int64_t time) const;
    int64_t StartOf(int64_t frame) const; // the first time for which `FrameAt` gives this frame
    bool IsRunning() const { return running; }

    void Start();
    void Stop() { running = false; }
    void Tick(); // adds the time since the last call, at the play rate
    void Set(int64_t time);
    void GoBack(int64_t time) { playTime -= time; }
    void SetRate(double rate); // from now on; it never runs backwards

private:
    int64_t fixedFrameRate;
    int64_t fixedPlayRate;
    int64_t playTime = 0;
    uint64_t lastClock = 0;
    bool running = false;
};

} // namespace ReRuv
