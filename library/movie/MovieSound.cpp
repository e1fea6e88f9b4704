/*
 * Loads and plays the sound that belongs to a movie. `MovieSound` owns its handle, deletes it at
 * the end, and reads the length and frequency once on creation. Playing always sets a position
 * first, so the caller decides where sound and picture meet.
 */
#include "library/movie/MovieSound.h"

#include "library/sound/SoundApi.h"
#include "library/sound/convert/SoundConverter.h"

#include <algorithm>

namespace ReRuv {
namespace {

SoundLoadParams LoadParams(MovieSoundFormat format, SoundDataType dataType) {
    SoundLoadParams params;
    SetupDefaultSoundLoadParams(params);
    params.asynchronous = false; // the movie asks for its length at once
    params.olderVorbis = true;
    params.dataType = dataType;
    params.keptOnDeleteAll = true;
    params.ignoreLoopPoints = true; // the picture would not follow them
    // Skips all formats except the one that is asked for.
    params.skippedFormats = ~(format == MovieSoundFormat::Vorbis ? SkipVorbis : SkipMedia);
    return params;
}

} // namespace

int LoadMovieSound(std::string_view path, MovieSoundFormat format) {
    return CreateSoundHandleFromFile(LoadParams(format, DecodedFromDisk), path, 1);
}

int LoadMovieSound(std::span<const uint8_t> image, MovieSoundFormat format) {
    return LoadSoundHandleFromMemImage(LoadParams(format, DecodedFromMemory), image, nullptr, 1);
}

// A negative total time becomes a length of 0, with which `PlayFrom` starts nothing.
MovieSound::MovieSound(int soundHandle)
    : handle(soundHandle), length(std::max<int64_t>(GetSoundHandleTotalTime(handle), 0)),
      frequency(GetSoundHandleFrequency(handle)) {}

MovieSound::~MovieSound() { DeleteSoundHandle(handle); }

bool MovieSound::IsPlaying() const { return IsSoundHandlePlaying(handle) == 1; }

void MovieSound::PlayFrom(int64_t milliseconds, bool loops) {
    Stop();
    // With a length of 3000, a loop asked to start at 7500 begins at 1500. Without a loop, 7500 is
    // past the end and the sound stays silent.
    if (loops && length > 0) milliseconds %= length;
    if (milliseconds < length && SetSoundHandlePositionMs(milliseconds, handle) == 0)
        PlaySoundHandle(handle, loops ? PlayLooping : PlayOnce, 0);
}

void MovieSound::Stop() { StopSoundHandle(handle); }
void MovieSound::SetVolume(int volume) { SetSoundHandleVolumeDb(volume, handle); }

void MovieSound::SetRate(double rate) {
    const double hertz = frequency * rate; // 0 would mean the sound's own rate
    // Keeps the result between 1 and the largest int: at 44,100 Hz a rate of 1.5 gives 66,150, and
    // a rate of 0 gives 1.
    SetSoundHandleFrequency(hertz > 1 ? int(std::min<double>(hertz, INT32_MAX)) : 1, handle);
}

} // namespace ReRuv
