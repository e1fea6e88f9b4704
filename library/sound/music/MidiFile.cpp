/*
 * Turns the bytes of a MIDI file into one list of events with times in microseconds. The tracks
 * are read one after another, and their events and tempo changes are gathered in ticks. Both lists
 * are then sorted, because the conversion walks through them side by side and can't step back. A
 * tempo change in one track thus governs all of them. Lengths are cut to the bytes that are there,
 * so a file that breaks off still yields what could be read.
 */
#include "library/sound/music/MidiFile.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace ReRuv {
namespace {

constexpr uint8_t Meta = 0xFF, SystemExclusive = 0xF0, MoreExclusive = 0xF7;
constexpr uint8_t TimeCode = 0xF1, SongPosition = 0xF2, SongSelect = 0xF3;
constexpr uint8_t EndOfTrack = 0x2F, SetTempo = 0x51;
constexpr uint8_t LoopController = 111;

// Reads big-endian numbers. Past the end of the bytes everything is 0.
class MidiReader {
public:
    explicit MidiReader(std::span<const uint8_t> given) : bytes(given) {}

    bool IsAtEnd() const { return position >= bytes.size(); }
    uint8_t Peek() const { return IsAtEnd() ? 0 : bytes[position]; }
    uint8_t Byte() { return IsAtEnd() ? 0 : bytes[position++]; }
    uint32_t Number(int byteCount) {
        uint32_t number = 0;
        while (byteCount-- > 0) number = number << 8 | Byte();
        return number;
    }
    uint32_t VariableNumber() {
        uint32_t number = 0;
        // Seven bits come from each byte, and a set high bit means that another follows: 0x81 0x48
        // gives 1 * 128 + 72 = 200. Stops after four bytes even if the last one asks for more.
        for (int i = 0; i < 4; ++i) {
            const uint8_t byte = Byte();
            number = number << 7 | (byte & 0x7F);
            if (byte < 0x80) break;
        }
        return number;
    }
    std::span<const uint8_t> Bytes(size_t count) {
        const std::span<const uint8_t> part =
            bytes.subspan(position, std::min(count, bytes.size() - position));
        position += part.size();
        return part;
    }

private:
    std::span<const uint8_t> bytes;
    size_t position = 0;
};

struct TempoChange {
    int64_t tick = 0;
    int64_t microseconds = 500'000; // per quarter note
};

// Until `ConvertTimes`, all times are ticks.
class MidiFileReader {
public:
    std::optional<MidiPiece> Read(std::span<const uint8_t> file) {
        MidiReader reader(file);
        if (ChunkName(reader) != "MThd") return std::nullopt;
        // The header gets a reader of its own, so extra bytes in it are skipped, and one that is
        // too short gives a division of 0 and is refused.
        MidiReader header(reader.Bytes(reader.Number(4)));
        header.Number(4); // skips format and track count: all tracks are read
        division = header.Number(2);
        if (division == 0) return std::nullopt;
        while (!reader.IsAtEnd()) {
            const std::string_view name = ChunkName(reader);
            const std::span<const uint8_t> chunk = reader.Bytes(reader.Number(4));
            if (name == "MTrk") ReadTrack(MidiReader(chunk));
        }
        // Stable, so that events on the same tick keep their order within a track, and earlier
        // tracks come first.
        std::ranges::stable_sort(piece.events, {}, &MidiEvent::time);
        std::ranges::stable_sort(tempos, {}, &TempoChange::tick);
        ConvertTimes();
        return std::move(piece);
    }

private:
    static std::string_view ChunkName(MidiReader& reader) {
        const std::span<const uint8_t> name = reader.Bytes(4);
        return {reinterpret_cast<const char*>(name.data()), name.size()};
    }

    void ReadTrack(MidiReader track) {
        // A tempo has at most 24 bits, so ticks times tempo stay below 2^62.
        constexpr int64_t LastTick = int64_t(1) << 38; // later times would not fit
        int64_t tick = 0;
        uint8_t lastStatus = 0; // a channel message may omit the status of the one before
        while (!track.IsAtEnd()) {
            tick = std::min(tick + track.VariableNumber(), LastTick);
            // Done before the message is known, so that the wait ahead of the end of a track
            // counts towards the length.
            piece.length = std::max(piece.length, tick);
            // A byte below 0x80 is left unread here, because it is already content: after 0x90 60
            // 100, the bytes 60 0 make another 0x90 message once their wait is read.
            const uint8_t status = track.Peek() >= 0x80 ? track.Byte() : lastStatus;
            if (status == Meta) {
                const uint8_t kind = track.Byte();
                MidiReader content(track.Bytes(track.VariableNumber()));
                if (kind == EndOfTrack) return;
                if (kind == SetTempo) tempos.push_back({tick, content.Number(3)});
            } else if (status == SystemExclusive || status == MoreExclusive) {
                const std::span<const uint8_t> content = track.Bytes(track.VariableNumber());
                if (status == SystemExclusive) Add(tick, status, content);
            } else if (status >= 0x80 && status < SystemExclusive) {
                lastStatus = status;
                // True for 0xC0 to 0xDF, program change and channel pressure; other channel
                // messages have two bytes.
                const bool hasOneByte = (status & 0xE0) == 0xC0;
                const std::span<const uint8_t> content = track.Bytes(hasOneByte ? 1 : 2);
                if ((status & 0xF0) == 0xB0 && content.size() == 2 && content[0] == LoopController &&
                    loopTick < 0)
                    loopTick = tick;
                Add(tick, status, content);
            } else if (status > SystemExclusive) { // skipped: only meant for live connections
                track.Bytes(status == SongPosition ? 2 : status == TimeCode || status == SongSelect ? 1 : 0);
            } else {
                track.Byte(); // nonsense: look for the next status
            }
        }
    }

    void Add(int64_t tick, uint8_t status, std::span<const uint8_t> content) {
        // The event holds an offset and a length, which stay valid while `bytes` grows. The status
        // is written out even where the file omitted it.
        piece.events.push_back({tick, uint32_t(piece.bytes.size()), uint32_t(content.size() + 1)});
        piece.bytes.push_back(status);
        piece.bytes.insert(piece.bytes.end(), content.begin(), content.end());
    }

    // The ticks must rise from call to call.
    int64_t ToMicroseconds(int64_t tick) {
        while (nextTempo < tempos.size() && tempos[nextTempo].tick <= tick) {
            // The time up to the change must be worked out with the old tempo, before `quarter` is
            // replaced. With 480 ticks a quarter and a change from 500,000 to 250,000 at tick 960,
            // the base is 1,000,000, and tick 1440 falls at 1,250,000.
            base = {tempos[nextTempo].tick, TimeSinceBase(tempos[nextTempo].tick)};
            quarter = tempos[nextTempo++].microseconds;
        }
        return TimeSinceBase(tick);
    }
    int64_t TimeSinceBase(int64_t tick) const {
        constexpr uint32_t FilmTime = 0x8000; // minus the frames per second, then ticks per frame
        const int64_t ticks = tick - base.tick;
        if (division & FilmTime) {
            // A division of 0xE728 means 256 - 231 = 25 frames of 40 ticks, so 1000 ticks a
            // second; tempo changes have no effect then.
            const int64_t perSecond = int64_t(256 - (division >> 8)) * std::max<int64_t>(division & 0xFF, 1);
            return base.microseconds + ticks * 1'000'000 / perSecond;
        }
        return base.microseconds + ticks * quarter / division;
    }

    void ConvertTimes() {
        const int64_t lastTick = piece.length;
        for (MidiEvent& event : piece.events) {
            // The loop start is converted just before the first event at or after it, which keeps
            // the ticks rising. The exchange makes this happen once and ends the noting of pedals
            // below.
            if (loopTick >= 0 && loopTick <= event.time)
                piece.loopStart = ToMicroseconds(std::exchange(loopTick, -1));
            const std::span<const uint8_t> message = piece.Message(event);
            if (loopTick >= 0 && message.size() == 3 && (message[0] & 0xF0) == 0xB0 &&
                message[1] == MidiPedal)
                piece.loopPedals[message[0] & 15] = message[2];
            event.time = ToMicroseconds(event.time);
        }
        // Comes last because no event lies beyond this tick.
        piece.length = ToMicroseconds(lastTick);
    }

    MidiPiece piece;
    std::vector<TempoChange> tempos;
    uint32_t division = 0; // ticks per quarter note, or film time
    int64_t loopTick = -1;

    TempoChange base{0, 0}; // tick and time of the last tempo change
    int64_t quarter = 500'000;
    size_t nextTempo = 0;
};

} // namespace

// A new reader for each file, because the tempo and loop state is used up by one run.
std::optional<MidiPiece> ReadMidiFile(std::span<const uint8_t> file) { return MidiFileReader().Read(file); }

} // namespace ReRuv
