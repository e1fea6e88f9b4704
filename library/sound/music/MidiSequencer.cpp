/*
 * Walks through the time-ordered events of a piece with one index and one position in
 * microseconds. `Start` sets both and sends the settings that lie before them; each `Advance`
 * sends what has become due and, at the end, lets `GoRound` jump back or stop. A null piece means
 * stopped, and it also ends the loop in `Advance`.
 */
#include "library/sound/music/MidiSequencer.h"

#include <algorithm>
#include <array>

namespace ReRuv {
namespace {

bool IsNote(std::span<const uint8_t> message) { return message[0] < 0xA0; }
// A note-on with velocity 0 ends a note, so it doesn't count.
bool StartsNote(std::span<const uint8_t> message) {
    return (message[0] & 0xF0) == 0x90 && message.back() != 0;
}

// Events at exactly this time are included; after the last one it gives the number of events.
size_t FirstEventFrom(const MidiPiece& piece, int64_t time) {
    return size_t(std::ranges::lower_bound(piece.events, time, {}, &MidiEvent::time) - piece.events.begin());
}

} // namespace

void MidiSequencer::Start(std::shared_ptr<const MidiPiece> given, const MidiPlay& how, const Send& send) {
    piece = std::move(given);
    keyShift = how.keyShift;
    loop = how.loop;
    const int64_t start = std::clamp<int64_t>(how.position, 0, piece->length);
    position = double(start);
    next = FirstEventFrom(*piece, start);
    SendSettings(send);
}

void MidiSequencer::SendSettings(const Send& send) const {
    for (size_t i = 0; piece && i < next; ++i)
        if (const auto message = piece->Message(piece->events[i]); !IsNote(message)) send(message);
}

void MidiSequencer::Advance(double microseconds, const Send& send) {
    constexpr int MostNewNotes = 256; // no synthesiser has more voices, and each takes time from the mix
    constexpr int MostMessages = 512; // the rest waits for the next call
    if (!piece) return;
    position += microseconds;
    int newNotes = 0, messages = 0;
    while (piece) {
        for (; next < piece->events.size() && double(piece->events[next].time) <= position; ++next) {
            const MidiEvent& event = piece->events[next];
            // Beyond the limit a note is dropped for good, while the messages that end notes still
            // go out.
            if (StartsNote(piece->Message(event)) && ++newNotes > MostNewNotes) continue;
            if (++messages > MostMessages) {
                position = std::min(position, double(piece->length)); // skips missed loops
                return;
            }
            SendEvent(event, send);
        }
        if (position < double(piece->length)) return;
        GoRound(send);
    }
}

void MidiSequencer::SendEvent(const MidiEvent& event, const Send& send) const {
    const std::span<const uint8_t> message = piece->Message(event);
    const bool hasKey = message[0] < 0xB0 && message.size() == 3;
    // On the drum channel the key chooses the instrument, so it isn't shifted.
    if (!hasKey || keyShift == 0 || (message[0] & 15) == MidiDrumChannel) return send(message);
    const int key = message[1] + keyShift;
    // Key 120 with a shift of 12 would be 132, which MIDI doesn't have: neither its start nor its
    // end is sent.
    if (key >= 0 && key < 128) send(std::array{message[0], uint8_t(key), message[2]});
}

void MidiSequencer::GoRound(const Send& send) {
    constexpr uint8_t Controller = 0xB0, AllNotesOff = 123;
    constexpr int64_t ShortestLoop = 10'000; // microseconds; a piece without length would loop forever
    for (uint8_t channel = 0; channel < MidiChannelCount; ++channel) {
        const uint8_t status = Controller | channel;
        send(std::array<uint8_t, 3>{status, AllNotesOff, 0});
        send(std::array<uint8_t, 3>{status, MidiPedal, 0}); // or notes that it holds would ring on
        if (const uint8_t down = piece->loopPedals[channel]) send(std::array{status, MidiPedal, down});
    }
    const int64_t loopLength = piece->length - piece->loopStart;
    if (!loop || loopLength < ShortestLoop) return Stop();
    // Keeps the overshoot: with a length of 60 s and a loop start at 20 s, 60.001 s becomes 20.001
    // s.
    position -= double(loopLength);
    next = FirstEventFrom(*piece, piece->loopStart);
}

} // namespace ReRuv
