// The sound of a movie, which the sound engine streams from the movie's own file. A movie without sound has
// an object that is silent and never playing.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace ReRuv {

enum class MovieSoundFormat { Vorbis, PlatformMedia };

// Return a sound handle, which `DeleteAllSoundHandles` keeps, or -1.
int LoadMovieSound(std::string_view path, MovieSoundFormat format);
int LoadMovieSound(std::span<const uint8_t> image, MovieSoundFormat format);

class MovieSound {
public:
    explicit MovieSound(int soundHandle); // takes over the handle, which may be -1
    MovieSound(const MovieSound&) = delete;
    ~MovieSound();

    int64_t Length() const { return length; } // milliseconds
    bool IsPlaying() const;

    void PlayFrom(int64_t milliseconds, bool loops); // beyond its end it is silent, unless it loops
    void Stop();
    void SetVolume(int volume);
    void SetRate(double rate);

private:
    int handle;
    int64_t length;
    int frequency;
};

} // namespace ReRuv
