// A movie whose decoder only gives the frame that it is asked for. This class adds the clock, which says
// which frame is due, the sound in step with the clock, the loop and the end.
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

    // How many frames may be decoded at one update. More would hold up the game, and since the clock runs on
    // meanwhile, the next update would need even more. A movie that needs more falls behind its clock.
    int MostFramesAtOnce() const;

    virtual int GetCurrentFrame() const = 0;
    virtual void Advance(int step) = 0;    // at most `step` frames forwards; never past the last one
    virtual bool SeekFrame(int frame) = 0; // false: nothing changed
    // True: in a looping movie the sound loops by itself. False: it restarts with each pass of the video.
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
