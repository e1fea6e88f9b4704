// Plays one MIDI piece at a time into the mix, with the system's sound font. Call it on the main thread. It
// takes the synthesiser out of the mix for slow work, so that other sounds go on.
#pragma once

#include "library/sound/mix/Mixer.h"
#include "library/sound/music/MidiSequencer.h"
#include "platform/audio/MidiSynth.h"

namespace ReRuv {

class MidiOutput : private MusicSource {
public:
    static bool IsAvailable();                 // there is a sound font
    static std::unique_ptr<MidiOutput> Open(); // null while the sound system is not running
    explicit MidiOutput(std::shared_ptr<Mixer> mixer);
    ~MidiOutput() override;

    bool Play(std::shared_ptr<const MidiPiece> piece, const MidiPlay& how); // false without a synthesiser
    void Stop();
    void SetPaused(bool paused); // a new piece is not paused
    void SetTempo(double factor);
    void SetVolume(float factor);

    bool IsPlaying() const;   // a piece that doesn't loop ends by itself
    int64_t Position() const; // microseconds; 0 without a piece

private:
    struct Performance {
        std::unique_ptr<Platform::MidiSynth> synth; // null before the first piece
        MidiSequencer sequencer;
        std::shared_ptr<const MidiPiece> piece; // null after `Stop`; stays after its end, for the last notes
        bool paused = false;

        MidiSequencer::Send Sender() const;
    };

    Performance TakeOut();
    void PutIn(Performance prepared);
    void SetSampleRate(int sampleRate) override;
    void AddTo(std::span<float> interleaved) override;

    const std::shared_ptr<Mixer> mixer;
    mutable std::mutex lock; // guards the members below
    Performance performance;
    int sampleRate;
    double tempo = 1;
    float volume = 1;
    PeakLimiter limiter; // many instruments together may be too loud for the mix
};

} // namespace ReRuv
