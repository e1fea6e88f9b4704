// Music and long sounds: up to three sources, one after the other, decoded piece by piece while they play.
// At the end of a source or of its loop, the next piece is decoded from the place where the music continues,
// so loops have no gap.
#pragma once

#include "library/sound/convert/SoundConverter.h"
#include "library/sound/mix/SoundBuffer.h"

#include <deque>
#include <mutex>
#include <vector>

namespace ReRuv {

struct SoundStreamSource {
    static constexpr int Endless = 255;

    std::unique_ptr<SoundConverter> converter;
    int repeatCount = 0;   // further passes after the first
    bool fromDisk = false; // such a source is decoded further ahead
    int64_t loopStart = 0, loopEnd = -1;

    void LoopFrom(int64_t frame); // repeats forever from this frame on; -1: plays once
    bool HasLoopEnd() const { return loopEnd > loopStart; }
};

class SoundStream {
public:
    static constexpr size_t MostSources = 3;

    // The first source decides the format. A `sharer` with the same format shares its buffer with the new
    // stream: when one of the two starts, the other stops.
    SoundStream(std::shared_ptr<Mixer> mixer, SoundStreamSource first, bool is3D = false,
                const SoundStream* sharer = nullptr);
    ~SoundStream();
    SoundStream(const SoundStream&) = delete;

    int AddSource(SoundStreamSource source); // 0, or -1 with a message in the log

    void Prepare(); // decodes the beginning now, unless the buffer is playing
    // The buffer, filled with the first samples, for the caller to set volume and speed and to start it.
    // Null without `restart` when it is already playing. With `loop`, the first source follows the last one.
    StreamBuffer* PrepareSoundBuffer(bool loop, bool restart);
    void Refill(); // every few milliseconds while it plays
    void CycleReverb() { buffer.CycleReverb(); }
    void Stop();
    // Stops, and frees the buffer for other streams; the position stays. The owner also calls this before it
    // drops the stream, since the streaming thread may still hold it.
    void LeaveBuffer();
    void FinishPass(); // ends where it would loop
    bool IsPlaying() const;

    int Seek(int64_t frame); // -1 and no change outside of the sound, or with several sources
    int64_t PlayedFrames() const;
    int64_t TotalFrames() const;

    // For streams with one source; -1 clears the loop point. An end that isn't after the start is ignored.
    int SetLoopStart(int64_t frame);
    int SetLoopEnd(int64_t frame);

    const WaveFormat& Format() const { return format; }
    StreamBuffer* OwnBuffer() const; // null while this stream doesn't use it

private:
    // What streams that share a buffer have in common.
    struct Channel {
        Channel(std::shared_ptr<Mixer> mixer, WaveFormat format, bool fromDisk, bool is3D);

        const int64_t step, lead; // frames decoded at once, and at most ahead of playback
        StreamBuffer buffer;
        std::recursive_mutex lock; // guards all of these streams; the device's thread never takes it
        SoundStream* user = nullptr;
    };
    // A point where decoding continued elsewhere: the buffer's frame `place`, counted like `fed`, is the
    // sound's frame `position`.
    struct Jump {
        int64_t place = 0, position = 0;
    };

    bool IsUser() const { return channel->user == this; }
    void AcquireBuffer();
    void FillFirst();
    void Rewind(int64_t frame);
    void Feed(int64_t frames);
    bool Advance();
    void JumpTo(int64_t frame);
    void End();
    void CutBehind(int64_t place);

    const WaveFormat format;
    const std::shared_ptr<Channel> channel;
    StreamBuffer& buffer = channel->buffer;

    std::vector<SoundStreamSource> sources;
    size_t current = 0;
    int pass = 0;                  // passes of the current source that are complete
    int64_t fed = 0;               // frames since the buffer was emptied
    std::deque<Jump> jumps = {{}}; // the first one applies to what is heard now

    bool started = false;   // the buffer holds samples of this stream
    bool looping = false;   // the first source follows the last one
    bool finishing = false; // no source is repeated any more
    bool cameRound = false; // the last source has ended once
    bool ended = false;     // everything has been decoded
};

} // namespace ReRuv
