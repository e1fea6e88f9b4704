// A synthesiser for standard MIDI messages. Its instruments come from the system's sound font.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace Platform {

class MidiSynth {
public:
    static std::string SoundFont();                         // its path; empty when there is none
    static std::unique_ptr<MidiSynth> Open(int sampleRate); // takes 0.1 s; null without a sound font
    ~MidiSynth();

    // The instruments of a large or compressed sound font are read from the disk when they are first chosen,
    // unless `LoadInstrument` has done so before.
    static constexpr int DrumBank = 128;
    void LoadInstrument(int bank, int program);

    // One complete message with its status byte; from 0xF0 on it is a system message.
    void Send(std::span<const uint8_t> message);
    void Reset(); // takes 0.01 s; silent at once, all settings as at the start

    void Render(std::span<float> interleaved); // stereo

private:
    struct State;
    explicit MidiSynth(std::unique_ptr<State> made);
    std::unique_ptr<State> state;
};

} // namespace Platform
