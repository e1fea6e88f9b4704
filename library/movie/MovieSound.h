// The sound of a movie: a stream of the sound engine over the movie's own bytes. A movie that has none gets
// one that is silent and over at once.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace ReRuv {

enum class MovieSoundFormat { Vorbis, PlatformMedia };

// A sound handle that outlives "delete all", or -1.
int LoadMovieSound(std::string_view path, MovieSoundFormat format);
int LoadMovieSound(std::span<const uint8_t> image, MovieSoundFormat format);

class MovieSound {
public:
    explicit MovieSound(int soundHandle); // takes it over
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
