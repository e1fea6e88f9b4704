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

class SoundStream {
public:
    static constexpr int Endless = 255; // repeat count
    static constexpr size_t MostSources = 3;

    SoundStream() = default;
    ~SoundStream();
    SoundStream(const SoundStream&) = delete;

    // 0, or -1 after a line in the log. Sources from the disk are decoded further ahead. The first source
    // decides the format and makes the buffer, or shares that of another stream of this format.
    int AddSource(std::unique_ptr<SoundConverter> converter, int repeatCount, bool fromDisk = false,
                  const SoundStream* sharer = nullptr);

    // The buffer, filled, for the caller to set volume and speed and to start it. Null when it plays already
    // and shall not start again. `loop`: after the last source comes the first one.
    StreamBuffer* PrepareToPlay(bool loop, bool restart);
    void Refill(); // every few milliseconds while it plays
    void Stop();
    void LeaveBuffer(); // stops and keeps only its place; for good before the stream is given up
    void FinishPass();  // it ends where it would go round
    bool IsPlaying() const { return IsUser() && buffer->IsPlaying(); }

    int Seek(int64_t frame); // -1 and no change outside of the sound, or with several sources
    int64_t PlayedFrames() const;
    int64_t TotalFrames() const;

    // For streams with one source; -1 clears. An end that doesn't lie behind the start counts as none.
    int SetLoopStart(int64_t frame);
    int SetLoopEnd(int64_t frame);

    const WaveFormat& Format() const { return sources.front().converter->Format(); }
    StreamBuffer* OwnBuffer() const { return IsUser() ? buffer.get() : nullptr; }

private:
    struct Source {
        std::unique_ptr<SoundConverter> converter;
        int repeatCount = 0;
        int64_t loopStart = 0, loopEnd = -1;

        bool HasLoopEnd() const { return loopEnd > loopStart; }
    };
    // What was fed from one place on belongs to another place of the sound.
    struct Jump {
        int64_t heard = 0, position = 0;
    };

    bool IsUser() const { return buffer->user == this; }
    void TakeBuffer();
    void Rewind(int64_t frame);
    void Feed(int64_t frames);
    bool Advance();
    void JumpTo(int64_t frame);
    void End();
    void CutBehind(int64_t heard);

    mutable std::recursive_mutex lock; // the device's thread never takes it
    std::vector<Source> sources;
    size_t current = 0;
    int pass = 0;                  // through the current source
    int64_t fed = 0;               // frames since the buffer was emptied
    std::deque<Jump> jumps = {{}}; // the first one holds now

    std::shared_ptr<StreamBuffer> buffer;
    int64_t step = 0, lead = 0; // frames to be decoded at once, and ahead of what is heard

    bool started = false;   // the buffer holds our sound
    bool looping = false;   // from the last source to the first
    bool finishing = false; // no source is repeated any more
    bool cameRound = false; // the last source has ended once
    bool ended = false;     // and nothing followed
};

} // namespace ReRuv
