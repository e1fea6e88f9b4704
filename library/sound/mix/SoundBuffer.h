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

    void Play(bool loop); // from where it stands
    void Stop();
    void PlayToTheEnd(); // a looping sound stops there
    bool IsPlaying() const;

    // While the player is busy with other windows. What is held back still counts as playing.
    void HoldBack(bool held);

    bool SetPosition(int64_t frame); // false, and nothing changes, from the end on
    int64_t GetPosition() const;     // what is heard now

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

    int64_t Queued() const; // frames that wait to be mixed
    int64_t Mixed() const;  // frames since it was emptied
    int64_t Heard() const;  // those of them that have left the device
    bool HasEnded() const;  // everything was played, and nothing more will come

    // There must be room for the frames. The first gives those that it took.
    int64_t Feed(SoundConverter& converter, int64_t frames);
    void Feed(std::span<const int16_t> samples);
    void EndHere();          // nothing follows what is queued
    void Cut(int64_t place); // forgets what is queued behind this place, counted as `Mixed`
    void Empty();

private:
    StreamBuffer(std::shared_ptr<Mixer> mixer, std::shared_ptr<WaveData> ring, bool is3D);
    std::span<int16_t> Room(int64_t frames); // at most so many, in one piece
    void Queue(int64_t frames);              // that were written there

    std::shared_ptr<WaveData> ring;
    int64_t writePosition = 0; // only the feeder moves it
};

} // namespace ReRuv
