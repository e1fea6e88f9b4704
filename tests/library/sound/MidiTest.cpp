/*
 * Follows MIDI music from the bytes of a file to the sound. Small files are put together in
 * memory, read into a piece of timed messages and compared as text; the sequencer is then moved on
 * by hand while a callback collects what it sends. The last tests play music through handles or an
 * output and judge the loudness and pitch of the pulled sound, so they are skipped where no sound
 * font is found.
 */
#include "library/core/HandleTable.h"
#include "library/sound/music/MidiOutput.h"
#include "library/sound/music/MusicHandles.h"
#include "tests/library/sound/SoundSystemRun.h"

#include <string>

namespace ReRuv {
namespace {

using Bytes = std::vector<uint8_t>;

Bytes MidiFile(const std::vector<Bytes>& tracks, uint16_t division = 100) {
    // The header holds format 1, the number of tracks and the division, each with the high byte
    // first. The number of tracks and the track lengths are written into a single byte, so both
    // must stay below 256.
    Bytes file = {'M',
                  'T',
                  'h',
                  'd',
                  0,
                  0,
                  0,
                  6,
                  0,
                  1,
                  0,
                  uint8_t(tracks.size()),
                  uint8_t(division >> 8),
                  uint8_t(division)};
    for (const Bytes& track : tracks) {
        file.insert(file.end(), {'M', 'T', 'r', 'k', 0, 0, 0, uint8_t(track.size())});
        file.insert(file.end(), track.begin(), track.end());
    }
    return file;
}

// Lines such as "50 90 3c 64": the time in milliseconds and the bytes of the message.
std::string Text(const MidiPiece& piece) {
    std::string text;
    for (const MidiEvent& event : piece.events) {
        text += std::to_string(event.time / 1000);
        for (const uint8_t byte : piece.Message(event)) {
            // A space, two digits and the closing zero just fit.
            char digits[4];
            std::snprintf(digits, sizeof digits, " %02x", byte);
            text += digits;
        }
        text += "\n";
    }
    return text;
}

TEST(MidiFiles, MergeTheirTracksAndFollowTheTempo) {
    // With 100 ticks a quarter note, a tick lasts 5 ms up to tick 100 and 2.5 ms after it. The
    // tempo of this track must hold for the other tracks too.
    const Bytes tempo = {0,   0xFF, 0x51, 3, 0x07, 0xA1, 0x20, // 500 ms a quarter note
                         100, 0xFF, 0x51, 3, 0x03, 0xD0, 0x90, // 250 ms
                         0,   0xFF, 0x2F, 0};
    // The key 60 ends at tick 50, which is 250 ms. The pair 0x81, 0x48 is a delay of 128 + 72 =
    // 200 ticks, so the key 62 ends at 500 + 200 * 2.5 = 1000 ms. The end mark 100 ticks later
    // gives the length of 1250 ms.
    const Bytes notes = {0,  0x90, 60, 100, 50,  60, 0, // the second event leaves out its status byte
                         50, 0xFF, 1,  1,   'x', 0,  62, 100, 0x81, 0x48, 0x80, 62, 0, 100, 0xFF, 0x2F, 0};
    const auto piece = ReadMidiFile(MidiFile({tempo, notes, {10, 0xF0, 2, 0x7E, 0xF7, 0, 0xB0, 111, 0}}));
    ASSERT_TRUE(piece);
    EXPECT_EQ(Text(*piece),
              "0 90 3c 64\n50 f0 7e f7\n50 b0 6f 00\n250 90 3c 00\n500 90 3e 64\n1000 80 3e 00\n");
    EXPECT_EQ(piece->length, 1'250'000);
    // Controller 111 marks where the loop starts, here at tick 10.
    EXPECT_EQ(piece->loopStart, 50'000);
    // The high byte 0xE7 is -25 as a signed number and means frames a second. With 40 ticks each,
    // 100 ticks last 100 ms.
    EXPECT_EQ(ReadMidiFile(MidiFile({{100, 0x90, 1, 1}}, 0xE728))->length, 100'000); // 25 frames of 40 ticks
}

TEST(MidiFiles, PassOverMessagesThatAreMeantForCables) {
    // The skipped messages have none, two and one data bytes. A wrong count would shift the delays
    // and notes behind them. As no tempo is given, 100 ticks last 500 ms.
    const Bytes track = {0, 0xFE, 0, 0xF2, 1, 2, 0, 0xF1, 1, 0, 0x90, 60, 127, 100, 0x80, 60, 64};
    EXPECT_EQ(Text(*ReadMidiFile(MidiFile({track}))), "0 90 3c 7f\n500 80 3c 40\n");
}

TEST(MidiFiles, SurviveDamage) {
    const Bytes whole = MidiFile(
        {{0, 0xFF, 0x51, 3, 7, 1, 2, 0, 0x90, 60, 100, 0xF0, 1, 0xF7, 0, 0xB0, 111, 0, 50, 0x80, 60, 0}});
    // A file may be refused or accepted. An accepted one is also played for ten seconds, as bad
    // times and loops would only show there.
    const auto use = [](const Bytes& file) {
        auto piece = ReadMidiFile(file);
        if (!piece) return;
        MidiSequencer sequencer;
        size_t sent = 0;
        const auto count = [&](std::span<const uint8_t> message) { sent += message.size(); };
        sequencer.Start(std::make_shared<MidiPiece>(std::move(*piece)), {.position = 10, .keyShift = 3},
                        count);
        for (int i = 0; i < 100; ++i) sequencer.Advance(100'000, count);
    };
    for (size_t i = 0; i < whole.size(); ++i) {
        use({whole.begin(), whole.begin() + std::ptrdiff_t(i)});
        // Goes through the 255 other values of this byte.
        for (int change = 1; change < 256; ++change) {
            Bytes damaged = whole;
            damaged[i] ^= uint8_t(change);
            use(damaged);
        }
    }
}

TEST(MidiSequencer, ShiftsKeysButNotDrumsAndGoesRoundFromTheLoopStart) {
    auto piece = std::make_shared<MidiPiece>(
        *ReadMidiFile(MidiFile({{0,    0xB0, 64, 100, 0,    0xC0, 5, 0,  0x90, 60, 1, 20, 0xB0, 111,  0, 0,
                                 0x90, 126,  1,  0,   0x99, 40,   1, 20, 0x80, 60, 0, 0,  0xFF, 0x2F, 0}})));
    std::vector<Bytes> sent;
    const auto keep = [&](std::span<const uint8_t> message) {
        // The end of the piece sends control changes to other channels too. They are left out, so
        // that the lists below show only those of the first channel.
        const bool isOfIdleChannel = message[0] > 0xB0 && message[0] < 0xC0;
        if (!isOfIdleChannel) sent.push_back({message.begin(), message.end()});
    };
    MidiSequencer sequencer;
    // Settings from before the start position are sent, notes are not.
    sequencer.Start(piece, {.position = 50'000, .keyShift = 2}, keep);
    EXPECT_EQ(sent, (std::vector<Bytes>{{0xB0, 64, 100}, {0xC0, 5}}));
    sent.clear();
    sequencer.Advance(60'000, keep);
    // The other note would be shifted beyond the highest key.
    EXPECT_EQ(sent, (std::vector<Bytes>{{0xB0, 111, 0}, {0x99, 40, 1}}));
    sent.clear();
    // The time goes from 110 to 205 ms and passes the end at 200 ms. The remaining 5 ms count from
    // the loop start at 100 ms, hence 105 ms below.
    sequencer.Advance(95'000, keep);
    // At the end all notes stop, also those that the pedal holds. Then it is where it was at the loop start.
    EXPECT_EQ(
        sent,
        (std::vector<Bytes>{
            {0x80, 62, 0}, {0xB0, 123, 0}, {0xB0, 64, 0}, {0xB0, 64, 100}, {0xB0, 111, 0}, {0x99, 40, 1}}));
    EXPECT_EQ(sequencer.Position(), 105'000);
}

TEST(MidiSequencer, StartsOnlySoManyNotesAtOnce) {
    auto piece = std::make_shared<MidiPiece>();
    // An event is a time, an offset into these bytes and a size. The message at offset 3 has
    // velocity 0 and so ends the note.
    piece->bytes = {0x90, 60, 100, 0x90, 60, 0};
    piece->events.assign(10000, {0, 0, 3});
    piece->events.push_back({0, 3, 3});
    piece->length = 1'000'000;
    int starts = 0, ends = 0;
    const auto count = [&](std::span<const uint8_t> message) { ++(message[2] ? starts : ends); };
    MidiSequencer sequencer;
    sequencer.Start(piece, {}, count);
    sequencer.Advance(1000, count);
    // Starts beyond the limit are dropped, but the end behind them must still be sent.
    EXPECT_EQ(starts, 256);
    EXPECT_EQ(ends, 1);

    piece->events.assign(1000, {0, 3, 3}); // messages that are no note must not be dropped
    ends = 0;
    // The events were replaced, so the sequencer begins anew before it moves on.
    sequencer.Start(piece, {}, count);
    sequencer.Advance(1000, count);
    // One step sends only a part of them, and the next step sends the rest.
    EXPECT_LT(ends, 1000);
    sequencer.Advance(1000, count);
    EXPECT_EQ(ends, 1000);
}

class MusicHandles : public SoundSystemRun {
protected:
    void SetUp() override {
        // Skipping here keeps the body of the test from running.
        if (!MidiOutput::IsAvailable()) GTEST_SKIP() << "this machine has no sound font for MIDI";
    }

    // The loudest sample of some tenths of a second. The message step runs after each tenth.
    int Listen(int tenths) {
        int most = 0;
        while (tenths-- > 0) {
            // The rate is read anew for each tenth, so the time stays right after a test has
            // changed it.
            most = std::max(most, Loudest(Pull(audio.ownFormat.sampleRate / 10)));
            ProcessSoundSystem();
        }
        return most;
    }

    // An organ note of a tenth of a second, in a piece that lasts one second.
    const Bytes tune =
        MidiFile({{0, 0xC0, 16, 0, 0x90, 69, 127, 20, 0x80, 69, 0, 0x81, 0x34, 0xFF, 0x2F, 0}});
};

TEST_F(MusicHandles, PlayEndAndRepeat) {
    for (const MidiMode mode : {MidiMode::Mci, MidiMode::DirectMusic}) {
        Restart({.midiMode = mode});
        const int music = CreateMusicHandleFromMemImage(tune), idle = CreateMusicHandleFromMemImage(tune);
        for (const bool repeat : {false, true}) {
            ASSERT_EQ(PlayMusicHandle(music, repeat), 0);
            // The note sounds in the first tenth only. The next call hears the silent rest, and
            // the five tenths after it cross the end at one second, where only a repeated piece
            // sounds again.
            EXPECT_GT(Listen(8), 500);
            EXPECT_LT(Listen(1), 100);
            EXPECT_EQ(Listen(5) > 500, repeat);
            EXPECT_EQ(IsMusicHandlePlaying(music), repeat);
        }
        EXPECT_EQ(IsMusicHandlePlaying(idle), 0);
        DeleteHandle(idle);
        EXPECT_EQ(IsMusicHandlePlaying(music), 1);
        EXPECT_EQ(StopMusicHandle(music), 0);
        // Twelve tenths are longer than a pass, so a piece that went on would be heard.
        EXPECT_EQ(Listen(12), 0);

        PlayMusicHandle(music, true);
        StopPlayingMusic();
        EXPECT_EQ(Listen(1), 0);
        EXPECT_EQ(StopMusicHandle(music), -1);
    }
    EXPECT_EQ(CreateMusicHandleFromMemImage(Bytes(50)), -1);
}

TEST_F(MusicHandles, APausedOutputIsSilentAndKeepsItsPlace) {
    const auto output = MidiOutput::Open();
    const std::function<void(bool)> ways[] = {[&](bool paused) { output->SetPaused(paused); },
                                              PauseSoundSystem};
    for (const auto& pause : ways) {
        ASSERT_TRUE(output->Play(std::make_shared<MidiPiece>(ReadMidiFile(tune).value()), {}));
        pause(true);
        EXPECT_EQ(Listen(3), 0);
        EXPECT_EQ(output->Position(), 0);
        pause(false);
        // The note lasts just a tenth of a second. Had the time gone on during the pause, there
        // would be nothing left to hear.
        EXPECT_GT(Listen(1), 500);
    }
}

TEST_F(MusicHandles, KeepPitchAndTempoOnADeviceOfAnotherRate) {
    const int music =
        CreateMusicHandleFromMemImage(MidiFile({{0, 0xC0, 79, 100, 0x90, 69, 127, 100, 0x80, 69, 0}}));
    PlayMusicHandle(music, false);
    Listen(3);
    // The change comes after 0.3 s, while the note lasts from 0.5 to 1 s. If the piece kept
    // counting frames at the old rate, the note would come too early.
    audio.ownFormat.sampleRate = 192'000;
    Platform::NoteAudioDeviceChange();
    ProcessSoundSystem();
    EXPECT_LT(Listen(1), 10);
    Listen(2);
    // The instrument is an ocarina, which has few overtones.
    EXPECT_NEAR(PitchOf(Pull(57600), 192'000), 440, 10);
    Listen(2);
    EXPECT_EQ(IsMusicHandlePlaying(music), 0);
}

} // namespace
} // namespace ReRuv
