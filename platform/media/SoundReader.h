// Reads the sound of a file, also of a movie, through FFmpeg: interleaved 16-bit samples at the sound's own
// rate, in one channel or two. A frame is one sample of each channel.
//
// A sound file begins with its first decoded sample. The sound of a movie begins at the file's first time
// stamp, as the video does: if the sound starts later, silence comes first.
#pragma once

#include "platform/media/MediaBytes.h"

#include <memory>

namespace Platform {

class SoundReader {
public:
    static std::unique_ptr<SoundReader> Open(MediaBytes bytes); // null without a sound that we can decode
    virtual ~SoundReader() = default;

    virtual int Channels() const = 0;
    virtual int SampleRate() const = 0;
    virtual int64_t FrameCount() const = 0; // as the file says; -1 when it doesn't

    virtual int64_t Read(std::span<int16_t> out) = 0; // frames; fewer than asked only at the end
    // The next read begins exactly there, in a movie as exactly as its time stamps are. False beyond the end.
    virtual bool Seek(int64_t frame) = 0;
    virtual int64_t Position() const = 0;
    // False: a seek decodes everything up to its target, and a seek backwards starts at the file's beginning.
    virtual bool CanJump() const = 0;
};

} // namespace Platform
