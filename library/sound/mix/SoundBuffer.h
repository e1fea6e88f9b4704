// One playable piece of sound. Several of them may share their samples, so that a sound can overlap itself.
#pragma once

#include "library/sound/mix/Mixer.h"

#include <memory>

namespace ReRuv {

class SoundConverter;

class SoundBuffer {
public:
    SoundBuffer(std::shared_ptr<Mixer> mixer, std::shared_ptr<const WaveData> shared, bool is3D = false);
    ~SoundBuffer();
    SoundBuffer(const SoundBuffer&) = delete;

    void Play(bool loop); // from the current position
    void Stop();
    void PlayToTheEnd(); // ends the loop: the sound stops at its end
    bool IsPlaying() const;

    // Pauses the sound while the window is in the background. It still counts as playing.
    void HoldBack(bool held);

    bool SetPosition(int64_t frame); // false, and no change, at the end or beyond
    int64_t GetPosition() const;     // the frame that is heard now

    void Apply(const PlaySettings& wanted);
    const PlaySettings& Settings() const { return settings; }
    bool Is3D() const { return is3D; }

    // Every few milliseconds: ends the echo of a 3-D sound three seconds after it has stopped.
    void CycleReverb();

protected:
    const std::shared_ptr<Mixer> mixer;
    const std::shared_ptr<const WaveData> data;
    MixerVoice voice;

private:
    const bool is3D;
    PlaySettings settings;
    bool heldBack = false;
    std::optional<double> stoppedAt; // in the mixer's seconds
};

// A buffer that is fed while it plays.
class StreamBuffer : public SoundBuffer {
public:
    StreamBuffer(std::shared_ptr<Mixer> mixer, WaveFormat format, int64_t frames, bool is3D = false);

    int64_t Queued() const; // frames waiting to be mixed
    int64_t Mixed() const;  // frames mixed since it was emptied
    int64_t Heard() const;  // how many of these have been heard
    bool HasEnded() const;  // everything was played, and nothing more will come

    // The caller makes sure that the frames fit. The first returns how many frames the converter had.
    int64_t Feed(SoundConverter& converter, int64_t frames);
    void Feed(std::span<const int16_t> samples);
    void EndHere();          // the sound ends after the queued frames
    void Cut(int64_t place); // drops queued frames after this place, counted like `Mixed`
    void Empty();

private:
    StreamBuffer(std::shared_ptr<Mixer> mixer, std::shared_ptr<WaveData> ring, bool is3D);
    std::span<int16_t> Room(int64_t frames); // free space for at most so many, without a wrap
    void Queue(int64_t frames);              // passes frames that were written to `Room` to the mixer

    std::shared_ptr<WaveData> ring;
    int64_t writePosition = 0; // only for the thread that feeds
};

} // namespace ReRuv
