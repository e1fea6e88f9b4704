/*
 * Checks sound handles by what is heard from them: a test builds samples in memory, makes a handle
 * from them, plays it and pulls mixed frames, whose values show which samples were reached.
 * Pulling is also the clock, because a sound moves on only by the frames that are pulled, so
 * positions and ends can be expected exactly. Several tests repeat their steps for sounds decoded
 * whole and for those decoded while they play, as both must behave alike. The loop text reader is
 * checked on its own, without a sound system.
 */
#include "authoring/SoundWriter.h"
#include "authoring/TemporaryFolder.h"
#include "library/core/HandleTable.h"
#include "library/core/loading/AsyncLoad.h"
#include "library/files/FileStream.h"
#include "library/sound/SoundLoopFile.h"
#include "tests/library/sound/SoundSystemRun.h"
#include "tests/support/LogFolder.h"

#include <fstream>

namespace ReRuv {
namespace {

using namespace Authoring;

// Adds nothing to its base and only gives the tests their suite name, which reads as a sentence
// together with the name of a test.
class SoundHandles : public SoundSystemRun {};

// The samples are constant, so the mixed value divided by 100 tells how many buffers of the handle
// sound at the moment.
TEST_F(SoundHandles, OverlapAsOftenAsTheyHaveBuffers) {
    const int handle = CreateSoundHandleFromMemImage(WaveFile(Constant(100, 44100)), 3);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(PlaySoundHandle(handle, PlayOnce, 1), 0);
    EXPECT_EQ(Pull(1)[0], 300);
    EXPECT_EQ(PlaySoundHandle(handle, PlayOnce, 0), 0); // all buffers play already
    EXPECT_EQ(Pull(1)[0], 300);
    EXPECT_EQ(PlaySoundHandle(handle, PlayOnce, 1), 0); // restarts one of them
    // Two frames were pulled before, so the two older buffers reach their end at 2 + 44098 =
    // 44100. The restarted one began two frames later and has two frames left, which is why
    // exactly 100 remains.
    Pull(44098);
    EXPECT_EQ(Pull(1)[0], 100);
    StopSoundHandle(handle);
    EXPECT_EQ(IsSoundHandlePlaying(handle), 0);
}

TEST_F(SoundHandles, ThatLoopCanEndAfterTheRunningPass) {
    const int handle = Play(Constant(100, 1000));
    Pull(1500);
    // The second argument lets the current pass finish. At frame 1500 the second pass is half
    // done, so the next 500 frames must still sound up to the last one, and only then is the
    // handle stopped.
    StopSoundHandle(handle, 1);
    EXPECT_EQ(Pull(500).back(), 100);
    EXPECT_EQ(IsSoundHandlePlaying(handle), 0);
}

TEST_F(SoundHandles, SharedSamplesOutliveTheirFirstOwner) {
    const int handle = CreateSoundHandleFromMemImage(WaveFile(Constant(100, 1000)), 1);
    const int copy = DuplicateSoundHandle(handle, 1);
    // The copy has to keep the samples alive from here on, while the number of the deleted handle
    // must be refused.
    DeleteSoundHandle(handle);
    EXPECT_EQ(PlaySoundHandle(handle, PlayOnce, 1), -1);
    EXPECT_EQ(PlaySoundHandle(copy, PlayOnce, 1), 0);
    EXPECT_EQ(Pull(1)[0], 100);
    DeleteSoundHandle(copy);
    EXPECT_EQ(Pull(1)[0], 0);
}

TEST_F(SoundHandles, HeldBackSoundsGoOn) {
    const FileBytes file = WaveFile(Constant(100, 44100));
    const int playing = CreateSoundHandleFromMemImage(file, 1),
              stopped = CreateSoundHandleFromMemImage(file, 1);
    PlaySoundHandle(playing, PlayOnce, 1);
    PauseSoundSystem(true);
    EXPECT_EQ(Pull(1)[0], 0);
    // A paused system is silent, yet the handle still counts as playing. The other handle makes
    // sure that going on does not start a sound that was never played.
    EXPECT_EQ(IsSoundHandlePlaying(playing), 1);
    PauseSoundSystem(false);
    EXPECT_EQ(Pull(1)[0], 100);
    EXPECT_EQ(IsSoundHandlePlaying(stopped), 0);
}

// Setting a loop turns a sound that was decoded whole into one that is decoded while it plays.
// What was set on the old form has to be carried over to the new one.
TEST_F(SoundHandles, KeepTheirPlaceVolumeAndSpeedWhenTheyGetALoop) {
    const int handle = CreateSoundHandleFromMemImage(WaveFile(RisingTones(10000)), 3);
    SetSoundHandlePan(-300, handle);
    SetSoundHandleFrequency(22050, handle);
    SetSoundHandleVolumeDb(9000, handle);
    SetSoundHandlePositionMs(100, handle);
    ASSERT_EQ(SetSoundHandleLoopPosMs(50, handle), 0);
    // The position is in bytes: 100 ms at the 44100 Hz of the samples are 4410 frames of 4 bytes
    // each. The playing frequency of 22050 does not enter into it.
    EXPECT_EQ(GetSoundHandleCurrentPosition(handle), 4410 * 4);
    EXPECT_EQ(GetSoundHandlePan(handle), -300);
    EXPECT_EQ(GetSoundHandleFrequency(handle), 22050);
    EXPECT_EQ(GetSoundHandleChannelVolume(0, handle), 9000);
    EXPECT_EQ(DuplicateSoundHandle(handle, 1), -1); // it is now decoded while it plays

    // A loop must start and end inside the 10000 frames, whose last index is 9999, and must not be
    // empty.
    EXPECT_EQ(SetSoundHandleLoopPosSamples(10000, handle), -1);
    EXPECT_EQ(SetSoundHandleLoopEndSamples(10000, handle), -1);
    EXPECT_EQ(SetSoundHandleLoopAreaSamples(500, 500, handle), -1);
    EXPECT_EQ(SetSoundHandlePositionMs(60'000, handle), -1); // the position must not change
    EXPECT_EQ(GetSoundHandleCurrentTime(handle), 100);
}

TEST_F(SoundHandles, LongSoundsAndLoopsAreDecodedWhileTheyPlay) {
    // Only a sound that was decoded whole can be duplicated, so a failed copy reveals that it is
    // streamed.
    const auto isWhole = [](int handle) { return DuplicateSoundHandle(handle, 1) != -1; };
    // At 100 samples a second, 18000 samples last exactly 180 seconds, the longest sound that is
    // still decoded whole. One sample more makes it a stream.
    EXPECT_TRUE(isWhole(CreateSoundHandleFromMemImage(WaveFile(Constant(1, 180 * 100, 100)), 1)));
    EXPECT_FALSE(isWhole(CreateSoundHandleFromMemImage(WaveFile(Constant(1, 180 * 100 + 1, 100)), 1)));

    const FileBytes looped = EncodeSound("ogg", "libvorbis", RisingTones(9000), {{"LOOPSTART", "5"}});
    EXPECT_FALSE(isWhole(CreateSoundHandleFromMemImage(looped, 1)));
    // The setting belongs to no handle and acts on the loads that follow, so it is put back
    // afterwards.
    SetSoundLoadIgnoreLoopPoints(1);
    EXPECT_TRUE(isWhole(CreateSoundHandleFromMemImage(looped, 1)));
    SetSoundLoadIgnoreLoopPoints(0);
}

TEST_F(SoundHandles, FilesTakeTheirLoopFromTheTextBesideThem) {
    const TemporaryFolder folder;
    const Sound sound = RisingTones(9000);
    const FileBytes file = WaveFile(sound);
    // The temporary stream is closed at the end of the statement, so the data is on disk before a
    // handle reads it. Binary mode keeps bytes that look like line ends unchanged.
    std::ofstream(folder.path + "/a.wav", std::ios::binary)
        .write(reinterpret_cast<const char*>(file.data()), std::streamsize(file.size()));
    std::ofstream(folder.path + "/a_loop.txt") << "LOOPSTART=1000\r\nLOOPLENGTH=500\r\n";
    for (const int dataType : {DecodedWhole, DecodedFromMemory, DecodedFromDisk}) {
        const int handle = CreateSoundHandleFromFile({.dataType = dataType}, folder.path + "/a.wav", 1);
        PlaySoundHandle(handle, PlayLooping, 1);
        const std::vector<int> heard = Pull(2100);
        // The samples are stereo, so frame n has its left value at 2 * n. Frame 1400 lies before
        // the loop end at 1000 + 500 = 1500. Frame 2050 has gone back by 500 twice and must equal
        // frame 1050.
        EXPECT_EQ(heard[2 * 1400], sound.samples[2 * 1400]);
        EXPECT_EQ(heard[2 * 2050], sound.samples[2 * 1050]);
        DeleteSoundHandle(handle);
    }
    // The 9000 frames last 204.08 ms, of which whole milliseconds are given. The capital letters
    // must still find the same file.
    EXPECT_EQ(GetSoundHandleTotalTime(CreateBgmSoundHandle(folder.path + "/A.WAV")), 204);
    EXPECT_EQ(CreateBgmSoundHandle(folder.path + "/none.ogg"), -1);
}

TEST(LoopFile, GivesALoopOnlyWhenItIsComplete) {
    // A length is added to the start, so 1000 and 5000 give the end 6000. Without a loop both ends
    // keep their defaults: when the end is not behind the start, when it is missing, or when start
    // plus length overflows 64 bits.
    const struct {
        // The last text is UTF-16 with a byte order mark and contains zero bytes, so its size of
        // 44 is given: 2 for the mark, 24 for the first line and 18 for the second.
        std::string_view text;
        LoopArea loop;
    } cases[] = {
        {"LOOPSTART=1000\nLOOPLENGTH=5000\n", {1000, 6000}},
        {"my loop\nLOOPSTART = 44100\r\nLOOPEND = 88200", {44100, 88200}},
        {"LOOPSTART=1000\nLOOPEND=1000\n", {}},
        {"LOOPSTART=1000", {}},
        {"LOOPEND=1000\nLOOPSTART=5\n", {}},
        {"LOOPSTART=5\nLOOPLENGTH=9223372036854775807\n", {}},
        {std::string_view("\xFF\xFEL\0O\0O\0P\0S\0T\0A\0R\0T\0=\0001\0\n\0L\0O\0O\0P\0E\0N\0D\0=\0002\0", 44),
         {1, 2}},
    };
    for (const auto& [text, loop] : cases) {
        const LoopArea found = ReadLoopFile({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
        EXPECT_EQ(found.start, loop.start) << text;
        EXPECT_EQ(found.end, loop.end) << text;
    }
}

TEST_F(SoundHandles, StayOnlyWhenAskedTo) {
    const FileBytes file = WaveFile(Constant(1, 10));
    const int plain = CreateSoundHandleFromMemImage(file, 1);
    const int kept = LoadSoundHandleFromMemImage({.keptOnDeleteAll = true}, file, 1);
    DeleteAllSoundHandles();
    // The result -1 means that the handle is gone, 0 that it exists but does not play.
    EXPECT_EQ(IsSoundHandlePlaying(plain), -1);
    EXPECT_EQ(IsSoundHandlePlaying(kept), 0);
}

TEST_F(SoundHandles, TakeTheSettingsForTheNextPlayOnce) {
    for (const int dataType : {DecodedWhole, DecodedFromMemory}) {
        const int handle = Load(Constant(1000, 44100), {.dataType = dataType});
        // Level -2000 is a factor of 0.1, which makes 100 of 1000 on the right. The pan is limited
        // to 10000, which silences the left side.
        SetSoundHandleNextPlay({.levels = {-2000}, .pan = 20000, .frequency = 8000}, handle);
        PlaySoundHandle(handle, PlayOnce, 1);
        EXPECT_EQ(Pull(1), (std::vector{0, 100}));
        SetSoundHandleFrequency(22050, handle); // must leave the other settings alone
        EXPECT_EQ(GetSoundHandlePan(handle), 10000);
        // The second play has used up the one-time level and pan, but the frequency that was set
        // on the handle in between stays.
        PlaySoundHandle(handle, PlayOnce, 1);
        EXPECT_EQ(Pull(1), (std::vector{1000, 1000}));
        EXPECT_EQ(GetSoundHandleFrequency(handle), 22050);
        DeleteSoundHandle(handle);
    }
}

TEST_F(SoundHandles, DescribeThemselvesInTheLog) {
    Load(Constant(1, 77, 8000));
    Load(Constant(1, 77, 9000), {.dataType = DecodedFromMemory});
    DumpHandles();
    // The different sample rates tell the two entries apart, and the text around them is not
    // compared.
    for (const char* line : {" Type:Normal SamplePerSec:8000 BitsPerSample:16 Channels:1 Samples:77",
                             " Type:Stream SamplePerSec:9000 BitsPerSample:16 Channels:1"})
        EXPECT_NE(TestSupport::LoggedText().find(line), std::string::npos) << line;
}

TEST_F(SoundHandles, GoAtTheirEndWhenAskedTo) {
    const int handle = Play(Constant(1, 100), {}, PlayOnce);
    SetSoundHandleDeleteOnEnd(1, handle);
    // The first call comes before the end and must leave the handle alone. The second comes after
    // the 100 frames have been pulled.
    ProcessSoundSystem();
    EXPECT_EQ(IsSoundHandlePlaying(handle), 1);
    Pull(100);
    ProcessSoundSystem();
    EXPECT_EQ(IsSoundHandlePlaying(handle), -1);
}

TEST_F(SoundHandles, AreLoadedIntoARecordOrInTheBackground) {
    int record = -1;
    // The variable is handed over as well, so that deleting the handle can set it back to -1.
    record = CreateSoundHandleRecord(false, false, &record);
    EXPECT_EQ(PlaySoundHandle(record, PlayOnce, 1), -1);
    // A failed load must leave the record usable, as the next load goes into the same one.
    EXPECT_EQ(LoadSoundMemByMemImageBase({}, record, FileBytes(100), 1), -1);
    EXPECT_EQ(LoadSoundMemByMemImageBase({}, record, WaveFile(Constant(1, 123)), 1), 0);
    EXPECT_EQ(GetSoundHandleTotalSamples(record), 123);
    DeleteAllSoundHandles();
    EXPECT_EQ(record, -1);

    ASSERT_EQ(InitAsyncLoad(), 0);
    StartAsyncLoadThreads(4);
    const int good = Load(RisingTones(5000), {.loopMilliseconds = {10, 20}, .asynchronous = true});
    // The handle is given out before the data has been decoded, so the failure shows only when it
    // is played.
    const int bad = LoadSoundHandleFromMemImage({.asynchronous = true}, FileBytes(100), 1);
    EXPECT_NE(bad, -1);
    EXPECT_EQ(PlaySoundHandle(bad, PlayOnce, 1), -1);
    EXPECT_EQ(PlaySoundHandle(good, PlayLooping, 1), 0);
    Pull(1000);
    // The loop from 10 to 20 ms covers frames 441 to 882. After 1000 frames the sound has gone
    // back once by 441 frames.
    EXPECT_EQ(GetSoundHandleCurrentPosition(good), (1000 - 441) * 4);
    StopAsyncLoadThreads();
    EndAsyncLoad();
}

TEST_F(SoundHandles, TellThePlaceThatIsHeardNotTheOneThatIsMixed) {
    // Has to be set before the restart, which opens the output with it.
    audio.latency = 1000;
    Restart(OwnMixing);
    Pull(5000);
    for (const int dataType : {DecodedWhole, DecodedFromMemory}) {
        const int handle = Play(Constant(1, 2000, 22050), {.dataType = dataType});
        // The position must lag behind the mixer, which reaches the end of the loop first.
        for (const int frame : {0, 250, 750, 1250, 1750, 250}) {
            // At half the output rate, 1000 pulled frames advance the sound by 500. The first 500
            // are all still within the latency, so the place is 0; after 1500 only 500 have been
            // heard, which is frame 250. The last pull hears frame 2250, which is 250 in the next
            // pass.
            Pull(frame == 0 ? 500 : 1000);
            EXPECT_EQ(GetSoundHandleCurrentPosition(handle), frame * 2) << dataType;
        }
    }
}

} // namespace
} // namespace ReRuv
