#include "library/movie/ClockedMovie.h"

#include <algorithm>

namespace ReRuv {

ClockedMovie::ClockedMovie(const MovieInfo& info, double frameRate, int soundHandle)
    : info(info), clock(frameRate), sound(soundHandle) {}

// Each start sets the sound to the clock's time, so that they don't drift apart over many pauses.
void ClockedMovie::StartSound() { sound.PlayFrom(clock.Time() / 1000, SoundLoopsByItself()); }

void ClockedMovie::Play(bool wantsLoop) {
    if (wantsLoop != loops && clock.FrameAt(clock.Time()) >= info.frameCount)
        clock.Set(clock.StartOf(GetCurrentFrame())); // a time past the end would now mean another frame
    loops = wantsLoop;
    StartSound();
    clock.Start();
}

bool ClockedMovie::Pause() {
    sound.Stop();
    clock.Stop();
    return true;
}

bool ClockedMovie::Seek(int milliseconds) {
    const int64_t time = int64_t(std::max(milliseconds, 0)) * 1000;
    // Includes a frame that begins within this millisecond, so that a position from `Tell` finds its frame.
    const int64_t frame = clock.FrameAt(time + 999);
    if (frame >= info.frameCount || !SeekFrame(int(frame))) return false;
    clock.Set(std::max(time, clock.StartOf(frame)));
    if (clock.IsRunning()) StartSound();
    return true;
}

int ClockedMovie::MostFramesAtOnce() const {
    constexpr int64_t MostPixels = MostMoviePixels / 2, Least = 2;
    return int(std::max(MostPixels / (int64_t(info.width) * info.height), Least));
}

void ClockedMovie::SetPlayRate(double rate) {
    clock.SetRate(rate);
    sound.SetRate(rate);
}

// The frame to show now. At the end of a pass, a looping movie begins the next one here.
int ClockedMovie::DueFrame() {
    const int64_t frame = clock.FrameAt(clock.Time());
    if (!loops || frame < info.frameCount) return int(std::min<int64_t>(frame, info.frameCount - 1));
    if (SoundLoopsByItself()) return int(frame % info.frameCount);
    clock.GoBack(clock.StartOf(frame - frame % info.frameCount));
    StartSound();
    return int(clock.FrameAt(clock.Time()));
}

// Without a device a sound never comes to its end, and the movie must not wait for that.
bool ClockedMovie::SoundIsOver() const {
    constexpr int64_t LongestDelay = 250; // milliseconds that a device may lag behind
    return !sound.IsPlaying() || clock.Time() / 1000 > sound.Length() + LongestDelay;
}

MovieProgress ClockedMovie::UpdateFrame() {
    if (!clock.IsRunning()) return {};
    clock.Tick();
    const int due = DueFrame(), current = GetCurrentFrame();
    if (due > current) Advance(due - current);
    if (due < current) SeekFrame(due);
    if (due != current) return {.newFrame = true};

    const bool ended = !loops && current == info.frameCount - 1 && SoundIsOver();
    if (ended) clock.Stop();
    return {.ended = ended};
}

} // namespace ReRuv
