// Music and long sounds: up to three sources, one after the other, decoded piece by piece while they play.
// Where a source ends, or at its loop end, the next piece comes from wherever the music goes on, so loops
// have no seam.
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
    int repeatCount = 0;   // after the first time
    bool fromDisk = false; // it is decoded further ahead then
    int64_t loopStart = 0, loopEnd = -1;

    void LoopFrom(int64_t frame); // without end; -1: it plays once
    bool HasLoopEnd() const { return loopEnd > loopStart; }
};

class SoundStream {
public:
    static constexpr size_t MostSources = 3;

    // The first source decides the format. A `sharer` of the same kind lends its buffer: when one of the two
    // starts, the other stops.
    SoundStream(std::shared_ptr<Mixer> mixer, SoundStreamSource first, bool is3D = false,
                const SoundStream* sharer = nullptr);
    ~SoundStream();
    SoundStream(const SoundStream&) = delete;

    int AddSource(SoundStreamSource source); // 0, or -1 after a line in the log

    void Prepare(); // decodes the beginning now, unless the buffer is in use
    // The buffer, filled, for the caller to set volume and speed and to start it. Null when it plays already
    // and shall not start again. `loop`: after the last source comes the first one.
    StreamBuffer* PrepareSoundBuffer(bool loop, bool restart);
    void Refill(); // every few milliseconds while it plays
    void CycleReverb() { buffer.CycleReverb(); }
    void Stop();
    void LeaveBuffer(); // stops and keeps only its place; for good before the stream is given up
    void FinishPass();  // it ends where it would go round
    bool IsPlaying() const;

    int Seek(int64_t frame); // -1 and no change outside of the sound, or with several sources
    int64_t PlayedFrames() const;
    int64_t TotalFrames() const;

    // For streams with one source; -1 clears. An end that doesn't lie behind the start counts as none.
    int SetLoopStart(int64_t frame);
    int SetLoopEnd(int64_t frame);

    const WaveFormat& Format() const { return format; }
    StreamBuffer* OwnBuffer() const; // null while it is not ours

private:
    // What streams with one buffer have in common.
    struct Channel {
        Channel(std::shared_ptr<Mixer> mixer, WaveFormat format, bool fromDisk, bool is3D);

        const int64_t step, lead; // frames to be decoded at once, and ahead of what is heard
        StreamBuffer buffer;
        std::recursive_mutex lock; // for all of them; the device's thread never takes it
        SoundStream* user = nullptr;
    };
    // What was fed from this place on, counted as `fed`, belongs to another position of the sound.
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
    int pass = 0;                  // through the current source
    int64_t fed = 0;               // frames since the buffer was emptied
    std::deque<Jump> jumps = {{}}; // the first one holds now

    bool started = false;   // the buffer holds our sound
    bool looping = false;   // from the last source to the first
    bool finishing = false; // no source is repeated any more
    bool cameRound = false; // the last source has ended once
    bool ended = false;     // and nothing followed
};

} // namespace ReRuv
