// A standard MIDI file as one list of messages, each with its time.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace ReRuv {

constexpr int MidiChannelCount = 16, MidiDrumChannel = 9;
constexpr uint8_t MidiPedal = 64; // controller

struct MidiEvent {
    int64_t time = 0;             // microseconds at the written tempo
    uint32_t start = 0, size = 0; // place of the message in the piece's bytes
};

struct MidiPiece {
    std::vector<MidiEvent> events; // in the order of their time
    std::vector<uint8_t> bytes;
    int64_t length = 0; // microseconds
    // Where a looping piece continues after its end: at the first controller 111, which many authors use as a
    // loop marker.
    int64_t loopStart = 0;
    std::array<uint8_t, MidiChannelCount> loopPedals{}; // how far the pedal of each channel is down there

    std::span<const uint8_t> Message(const MidiEvent& event) const {
        return std::span(bytes).subspan(event.start, event.size);
    }
};

std::optional<MidiPiece> ReadMidiFile(std::span<const uint8_t> file); // nothing when it holds no MIDI data

} // namespace ReRuv
