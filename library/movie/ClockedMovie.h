// A movie whose decoder only gives the frame that it is asked for. This adds the clock that says which one is
// due, the sound in step with it, the loop and the end.
#pragma once

#include "library/movie/MovieClock.h"
#include "library/movie/MoviePath.h"
#include "library/movie/MovieSound.h"

namespace ReRuv {

class ClockedMovie : public MoviePath {
public:
    MovieInfo GetInfo() const override { return info; }
    void Play(bool loops) override;
    bool Pause() override;
    bool Seek(int milliseconds) override;
    void SetVolume(int volume) override { sound.SetVolume(volume); }
    void SetPlayRate(double rate) override;
    MovieProgress UpdateFrame() override;

protected:
    ClockedMovie(const MovieInfo& info, double frameRate, int soundHandle);

    // How many frames may be decoded at one update. More would hold up the game, and as its clock runs on
    // meanwhile, the next update would have to do even more. A film that needs them falls behind.
    int MostFramesAtOnce() const;

    virtual int GetCurrentFrame() const = 0;
    virtual void Advance(int step) = 0;    // forwards, perhaps less far; never past the last frame
    virtual bool SeekFrame(int frame) = 0; // false: nothing changed
    // True: such a sound runs its own loop. Else it starts again with each pass of the picture.
    virtual bool SoundOutlastsVideo() const { return false; }

    int64_t SoundLength() const { return sound.Length(); }

private:
    bool SoundLoopsByItself() const { return loops && SoundOutlastsVideo(); }
    bool SoundIsOver() const;
    void StartSound();
    int DueFrame();

    MovieInfo info;
    MovieClock clock;
    MovieSound sound;
    bool loops = false;
};

} // namespace ReRuv
