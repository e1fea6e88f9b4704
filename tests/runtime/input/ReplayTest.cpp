/*
 * Checks the random numbers of the game and the recording of input that goes with them. A replay
 * stores runs of equal frames and, in between, the random seed expected at that point, so playback
 * can tell when the two part. FromBlock loads a recording from raw bytes.
 */
#include "runtime/base/GameRandom.h"
#include "runtime/data/SaveStream.h"
#include "runtime/input/ReplayRecorder.h"
#include "runtime/shell/LiveGame.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

using namespace Tarnel;

namespace {

constexpr uint8_t UpAndConfirm = 0x11;

ReplayRecorder FromBlock(std::vector<uint8_t> bytes, bool& ok) {
    SaveReader reader(bytes);
    ReplayRecorder recorder;
    recorder.ReadFromSave(reader);
    ok = reader.ok();
    return recorder;
}

} // namespace

TEST(GameRandom, GivesTheSequenceOfItsSeed) {
    LiveGame game;
    SetGameRandomSeed(1);
    // Each value is the one before times 16807, modulo 2^31 - 1: 16807 squared is 282475249.
    for (const uint32_t value : {16807u, 282475249u, 1622650073u}) EXPECT_EQ(GameRandom(), value);
    for (int i = 0; i < 100'000; ++i) ASSERT_LE(GameRandom(), 2'000'000'000u);
    // A seed of 0 would give only zeros in a generator that multiplies, so another one has to be
    // taken.
    SetGameRandomSeed(0);
    EXPECT_NE(GameRandomSeed(), 0u);
}

TEST(Replay, PlaysBackWhatWasRecorded) {
    const TestSupport::TestGame test;
    SetGameRandomSeed(77);
    ReplayRecorder recorder(GameRandomSeed());
    std::vector<ReplayFrame> frames(700);
    for (size_t i = 0; i < frames.size(); ++i) {
        frames[i].directions = {i > 20 && i<600, i % 7 == 0, false, i> 650};
        frames[i].buttons[1] = i > 300;
        recorder.RecordFrame(frames[i]);
    }
    recorder.AddSeedEntry(1); // ends the last run of equal frames

    // Moves the seed away from 77, so that the next call has something to restore.
    GameRandom();
    recorder.SetRecordedSeed();
    EXPECT_EQ(GameRandomSeed(), 77u);
    for (size_t i = 0; i < frames.size(); ++i) {
        const ReplayFrame played = recorder.PlayFrame();
        ASSERT_EQ(played.directions, frames[i].directions) << i;
        ASSERT_EQ(played.buttons, frames[i].buttons) << i;
    }
    EXPECT_FALSE(test.game.values.replayPlaybackEnd);
    recorder.PlayFrame();
    EXPECT_TRUE(test.game.values.replayPlaybackEnd);
    EXPECT_EQ(test.reports.size(), 1u);
}

TEST(Replay, ReadsTheBlockOfASave) {
    const TestSupport::TestGame test;
    bool ok = false;
    // Behind the 1 stands the count of 2 entries, each a run length and its buttons: 3 frames with
    // 0x11, then 2 with nothing.
    ReplayRecorder recorder = FromBlock({1, 2, 0, 0, 0, 3, UpAndConfirm, 2, 0}, ok);
    EXPECT_TRUE(ok);
    for (int frame = 0; frame < 5; ++frame) EXPECT_EQ(recorder.PlayFrame().buttons[0], frame < 3);

    FromBlock({1, 0, 0, 0, 0}, ok).SetRecordedSeed(); // an empty recording has no seed
    EXPECT_TRUE(ok);
    for (const std::vector<uint8_t>& damaged :
         {std::vector<uint8_t>{1}, {1, 255, 255, 255, 255}, {1, 255, 255, 255, 127}, {1, 2, 0, 0, 0, 3}}) {
        FromBlock(damaged, ok).PlayFrame();
        EXPECT_FALSE(ok);
    }
}

TEST(Replay, NoticesThatTheRandomNumbersWentAnotherWay) {
    const TestSupport::TestGame test;
    for (const bool matches : {true, false}) {
        std::vector<uint8_t> block = {1, 12, 0, 0, 0};
        for (int run = 0; run < 10; ++run) block.insert(block.end(), {1, 0});
        // 251 is no run length here but announces a seed of four bytes, 5. With the ten runs
        // before it and the one behind, that makes 12 entries but 11 frames.
        block.insert(block.end(), {251, 5, 0, 0, 0, 1, 0});
        bool ok = false;
        ReplayRecorder recorder = FromBlock(block, ok);
        SetGameRandomSeed(matches ? 5 : 6);
        for (int frame = 0; frame < 11; ++frame) recorder.PlayFrame();
        EXPECT_EQ(test.reports.size(), matches ? 0u : 1u);
    }
}
