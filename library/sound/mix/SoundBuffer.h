// One playable piece of sound. Several of them may share their samples, so that a sound can overlap itself.
#pragma once

#include "library/sound/WaveFormat.h"
#include "library/sound/mix/OwnMixer.h"

#include <memory>

namespace ReRuv {

class SoundConverter;
class SoundStream;

class SoundBuffer {
public:
    explicit SoundBuffer(std::shared_ptr<const WaveData> shared);
    ~SoundBuffer();
    SoundBuffer(const SoundBuffer&) = delete;

    void Play(bool loop); // from where it stands
    void Stop();
    void PlayToTheEnd() { voice.loop = false; } // a looping sound stops there
    bool IsPlaying() const;

    // While the player is busy with other windows. What is held back still counts as playing.
    void HoldBack();
    void LetGo();

    bool SetPosition(int64_t frame); // false, and nothing changes, from the end on
    int64_t Position() const;

    void SetLevel(int level, int pan); // see SoundLevels.h
    void SetFrequency(int hertz);      // 0: as recorded
    int Frequency() const { return frequency ? frequency : data->format.sampleRate; }
    int Level() const { return level; }

protected:
    std::shared_ptr<const WaveData> data;
    MixerVoice voice;

private:
    int level = 0, pan = 0, frequency = 0;
    bool heldBack = false;
};

// A buffer that is fed while it plays.
class StreamBuffer : public SoundBuffer {
public:
    StreamBuffer(WaveFormat format, int64_t frames);

    int64_t Queued() const; // frames that wait to be played
    int64_t Heard() const;  // frames played since it was emptied
    bool HasEnded() const;  // everything was played, and nothing more will come

    int64_t Feed(SoundConverter& converter, int64_t frames); // frames taken; there must be room for them
    void EndHere();                                          // nothing follows what is queued
    void Cut(int64_t heard); // forgets what is queued behind this place, counted as `Heard`
    void Empty();

    SoundStream* user = nullptr; // streams may share a buffer, but only one at a time plays through it

private:
    explicit StreamBuffer(std::shared_ptr<WaveData> ring);
    std::shared_ptr<WaveData> ring;
    int64_t writePosition = 0; // only the feeder moves it
};

} // namespace ReRuv
