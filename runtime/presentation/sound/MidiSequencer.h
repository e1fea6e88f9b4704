// Plays a MIDI piece round and round: says which messages are due.
#pragma once

#include "runtime/presentation/sound/MidiFile.h"

#include <functional>
#include <memory>

namespace Tarnel {

class MidiSequencer {
public:
    using Send = std::function<void(std::span<const uint8_t> message)>;

    // From a place on, in microseconds. What was set before it is sent at once, without the notes.
    void Start(std::shared_ptr<const MidiPiece> piece, int64_t position, int keyShift, const Send& send);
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
};

} // namespace Tarnel
