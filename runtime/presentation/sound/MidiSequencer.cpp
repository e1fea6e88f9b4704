#include "runtime/presentation/sound/MidiSequencer.h"

#include <algorithm>
#include <array>

namespace Tarnel {
namespace {

constexpr int ChannelCount = 16, DrumChannel = 9;

bool IsNote(std::span<const uint8_t> message) { return message[0] < 0xA0; }

} // namespace

void MidiSequencer::Start(std::shared_ptr<const MidiPiece> given, int64_t start, int shift,
                          const Send& send) {
    piece = std::move(given);
    keyShift = shift;
    position = double(std::clamp<int64_t>(start, 0, piece->length));
    for (next = 0; next < piece->events.size() && double(piece->events[next].time) < position; ++next)
        if (const auto message = piece->Message(piece->events[next]); !IsNote(message)) send(message);
}

void MidiSequencer::Advance(double microseconds, const Send& send) {
    if (!piece) return;
    position += microseconds;
    while (piece) {
        for (; next < piece->events.size() && double(piece->events[next].time) <= position; ++next)
            SendEvent(piece->events[next], send);
        if (position < double(piece->length)) return;
        GoRound(send);
    }
}

void MidiSequencer::SendEvent(const MidiEvent& event, const Send& send) const {
    const std::span<const uint8_t> message = piece->Message(event);
    const bool hasKey = message[0] < 0xB0 && message.size() == 3;
    if (!hasKey || keyShift == 0 || (message[0] & 15) == DrumChannel) return send(message);
    const int key = message[1] + keyShift;
    if (key >= 0 && key < 128) send(std::array{message[0], uint8_t(key), message[2]});
}

void MidiSequencer::GoRound(const Send& send) {
    constexpr uint8_t Controller = 0xB0, AllNotesOff = 123;
    constexpr int64_t ShortestLoop = 10'000; // microseconds; a piece without length would go round for ever
    for (int channel = 0; channel < ChannelCount; ++channel)
        send(std::array{uint8_t(Controller | channel), AllNotesOff, uint8_t(0)});
    const int64_t loopLength = piece->length - piece->loopStart;
    if (loopLength < ShortestLoop) return Stop();
    position -= double(loopLength);
    const auto first = std::ranges::lower_bound(piece->events, piece->loopStart, {}, &MidiEvent::time);
    next = size_t(first - piece->events.begin());
}

} // namespace Tarnel
