// Which output the sound system tries first. Each is named for the service that games know; ASIO and
// exclusive WASAPI take a sound card for themselves, the others go through the sound server.
#pragma once

#include <optional>

namespace ReRuv {

enum class MidiMode { Mci, DirectMusic, DirectMusicStereo };

struct OutputSettings {
    struct Wish {
        int sampleRate = 44100;
        int period = -1; // WASAPI: in 100 ns; the others: in frames. Negative: the usual one
    };

    MidiMode midiMode = MidiMode::Mci;
    bool asioRequested = false, waveOutRequested = false;
    bool wasapiSkipped = false, wasapiExclusive = false;
    bool xaudio2Selected = false;

    std::optional<Wish> asio, waveOut, wasapi;
    int asioDriverIndex = 0;
    int masteringSampleRate = 44100; // for XAudio2
};

} // namespace ReRuv
