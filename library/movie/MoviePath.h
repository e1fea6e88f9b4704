// One way to decode and time a movie, with its sound. The movie's handle keeps whether it plays and loops,
// and the picture; it makes all calls, on the main thread.
#pragma once

#include "library/movie/MovieFrameConversion.h"

#include <cstdint>

namespace ReRuv {

struct MovieOpenSettings {
    bool halfWidthAlpha = false; // the right half of each frame is the alpha of the left
    bool keepAlpha = false;      // of frames that arrive with 32 bits a pixel
    bool noPlaneGraphs = false;  // always convert to colours
};

struct MovieInfo {
    int width = 0, height = 0;
    int frameCount = 0;
    int64_t frameTime = 0; // microseconds
};

struct MovieProgress {
    bool newFrame = false; // another frame is due than at the last update
    bool ended = false;    // a movie that runs once is over, and the path has come to rest
};

inline constexpr int FullMovieVolume = 10000; // each step below is a hundredth of a decibel

// It begins at rest on its first frame.
class MoviePath {
public:
    virtual ~MoviePath() = default;

    virtual MovieInfo GetInfo() const = 0;

    virtual void Play(bool loops) = 0; // only called at rest
    virtual bool Pause() = 0;          // only called while it runs, right after an update; false: it runs on
    virtual bool Seek(int milliseconds) = 0; // it runs or rests as before; false: nothing changed
    virtual void SetVolume(int volume) = 0;
    virtual void SetPlayRate(double rate) = 0;
    virtual int Tell() = 0; // milliseconds, or -1; called right after an update

    // Moves on to the frame that is due and starts a loop again. Also called at rest.
    virtual MovieProgress UpdateFrame() = 0;
    // For a path that runs by itself: whether it came to its end since the last update.
    virtual bool HasEndedUnseen() { return false; }

    // Puts the frame that is due into the picture, if there is one yet. Called after each new frame and each
    // seek, and whenever else the picture holds none.
    virtual void RefreshImage(MoviePicture& picture, FrameForm wanted) = 0;
};

} // namespace ReRuv
