// Plays a MIDI piece: sends its messages when they are due.
#pragma once

#include "library/sound/music/MidiFile.h"

#include <functional>
#include <memory>

namespace ReRuv {

struct MidiPlay {
    int64_t position = 0; // microseconds
    int keyShift = 0;     // semitones
    bool loop = true;     // else it stops at the end
};

class MidiSequencer {
public:
    using Send = std::function<void(std::span<const uint8_t> message)>;

    // All messages before the start position are sent at once, except for notes.
    void Start(std::shared_ptr<const MidiPiece> piece, const MidiPlay& how, const Send& send);
    void SendSettings(const Send& send) const; // sends them again, up to the current position
    void Stop() { piece.reset(); }
    bool IsStarted() const { return piece != nullptr; }

    void Advance(double microseconds, const Send& send);
    int64_t Position() const { return int64_t(position); } // microseconds

private:
    void SendEvent(const MidiEvent& event, const Send& send) const;
    void GoRound(const Send& send);

    std::shared_ptr<const MidiPiece> piece;
    size_t next = 0; // event
    double position = 0;
    int keyShift = 0;
    bool loop = true;
};

} // namespace ReRuv
