// Decodes and times a movie, with its sound. There is one class for each way to do that. The movie's handle
// makes all calls, on the main thread; it also keeps the picture, and whether the movie plays and loops.
#pragma once

#include "library/movie/MovieFrameConversion.h"

#include <cstdint>

namespace ReRuv {

struct MovieOpenSettings {
    bool halfWidthAlpha = false; // the right half of each frame is the alpha of the left
    bool keepAlpha = false;      // uses the alpha of frames with 32 bits per pixel
    bool noPlaneGraphs = false;  // always convert to RGB
};

struct MovieInfo {
    int width = 0, height = 0;
    int frameCount = 0;
    int64_t frameTime = 0; // microseconds
};

struct MovieProgress {
    bool newFrame = false; // the frame that is due has changed since the last update
    bool ended = false;    // a movie that doesn't loop is at its end and has stopped
};

inline constexpr int FullMovieVolume = 10000; // each step below is a hundredth of a decibel

// A new path is paused on its first frame.
class MoviePath {
public:
    virtual ~MoviePath() = default;

    virtual MovieInfo GetInfo() const = 0;

    virtual void Play(bool loops) = 0; // only called while paused
    virtual bool Pause() = 0;          // only called while playing, right after an update; false: plays on
    virtual bool Seek(int milliseconds) = 0; // playing or paused as before; false: nothing changed
    virtual void SetVolume(int volume) = 0;
    virtual void SetPlayRate(double rate) = 0;
    virtual int Tell() = 0; // milliseconds, or -1; called right after an update

    // Moves on to the frame that is due, and restarts a loop at its end. Also called while paused.
    virtual MovieProgress UpdateFrame() = 0;
    // For a path that plays without updates: whether it has reached its end since the last one.
    virtual bool HasEndedUnseen() { return false; }

    // Puts the frame that is due into the picture, if there is one yet. Called after each new frame and each
    // seek, and whenever the picture is empty.
    virtual void RefreshImage(MoviePicture& picture, FrameForm wanted) = 0;
};

} // namespace ReRuv
