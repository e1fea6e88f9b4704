/*
 * Checks sounds that are decoded while they play: loops, seeks, streams of several sources and
 * ends. For encoded files the reference is the whole file decoded in one go, and PlaceInLoop tells
 * which of its frames is due at a given time. Tests of several sources use constant values
 * instead, so that the order and length of what is heard can be listed. Positions are in bytes and
 * times in milliseconds, while most lengths here are in frames.
 */
#include "authoring/SoundWriter.h"
#include "authoring/TemporaryFolder.h"
#include "library/files/MemoryStream.h"
#include "library/sound/convert/SoundConverter.h"
#include "platform/system/Files.h"
#include "tests/library/sound/SoundSystemRun.h"

namespace ReRuv {
namespace {

using namespace Authoring;

struct LoopedFile {
    const char* name;
    FileBytes bytes;
    int difference = 0; // allowed after a jump, where Opus and AAC are never exact
};

// The same tones in many formats, with rates and channel counts that differ. The tests therefore
// set the playing frequency to 44100, so that one decoded frame meets one mixed frame.
std::vector<LoopedFile> LoopedFiles() {
    const Sound sound = RisingTones(60000), mono = RisingTones(60000, 1), fast = RisingTones(60000, 2, 48000),
                slow = RisingTones(60000, 2, 8000); // takes more pages in Ogg
    Sound thin = RisingTones(60000, 2, 24000);
    thin.bitRate = 8000; // a frame may need data from 85 earlier ones
    return {{"WAVE", WaveFile(sound)},
            {"mono WAVE", WaveFile(mono)},
            {"Vorbis", EncodeSound("ogg", "libvorbis", sound)},
            {"Opus", EncodeSound("ogg", "libopus", fast), 30},
            {"MP3", EncodeSound("mp3", "libmp3lame", sound)},
            {"thin MP3", EncodeSound("mp3", "libmp3lame", thin)},
            {"ADPCM", EncodeSound("wav", "adpcm_ms", sound)},
            {"WMA", EncodeSound("asf", "wmav2", sound)},
            {"AAC", EncodeSound("ipod", "aac", sound), 30},
            {"raw AAC", EncodeSound("adts", "aac", sound)},
            {"FLAC", EncodeSound("flac", "flac", sound)},
            {"FLAC in Ogg", EncodeSound("ogg", "flac", slow)},
            {"WebM", EncodeSound("webm", "libvorbis", sound)}};
}

class Streams : public SoundSystemRun {
protected:
    // Runs after the base class has started the system. Handles that these tests make without load
    // parameters are thereby decoded while they play.
    Streams() { SetSoundLoadDataType(DecodedFromMemory); }
};

// The position of a looping sound after `frames`.
int64_t PlaceInLoop(int64_t frames, LoopArea loop) {
    // The end itself is not played. In a loop from 12345 to 45678, frame 45678 is 12345 again, and
    // frame 50000 is 12345 + 4322 = 16667. The loop must not be empty, or the remainder would
    // divide by 0.
    return frames < loop.end ? frames : loop.start + (frames - loop.end) % (loop.end - loop.start);
}

TEST_F(Streams, LoopWithoutASeamInEveryFormatAfterASeekAndAtAnyTempo) {
    const LoopArea loop{12345, 45678};
    for (const LoopedFile& file : LoopedFiles()) {
        SCOPED_TRACE(file.name);
        // Frames of this full decoding are what the stream has to deliver, also right after a
        // jump.
        const auto whole = SoundConverter::Open(CreateMemoryStream(file.bytes))->DecodeAll(1'000'000);
        const int channels = whole->format.channels;
        const int handle = CreateSoundHandleFromMemImage(file.bytes, 1);
        ASSERT_EQ(SetSoundHandleLoopAreaSamples(loop.start, loop.end, handle), 0);

        // From 0 the loop's end is crossed twice in 100000 frames. From 44100 it comes after only
        // 1578 frames, so the jump follows closely on the seek. At triple speed there are eight
        // jumps.
        for (const auto& [start, speed] : {std::pair<int64_t, int>{0, 1}, {44100, 1}, {0, 3}}) {
            SCOPED_TRACE(testing::Message() << "from " << start << ", speed " << speed);
            // Comes first, because a handle that still plays can't be started again without a
            // restart.
            StopSoundHandle(handle);
            SetSoundHandleFrequency(44100 * speed, handle); // one or three samples for each one of the mix
            ASSERT_EQ(SetSoundHandleCurrentPosition(start * channels * 2, handle), 0);
            // The 0 keeps the position that was just set; 1 would go back to the beginning.
            ASSERT_EQ(PlaySoundHandle(handle, PlayLooping, 0), 0);
            const std::vector<int> heard = Pull(100000);
            for (int64_t i = 0; i < 100000; ++i) {
                const int64_t place = PlaceInLoop(start + i * speed, loop);
                const int16_t* frame = &whole->samples[size_t(place * channels)];
                ASSERT_NEAR(heard[size_t(i * 2)], frame[0], file.difference) << i;
                // The last channel is the right side, or in a mono file the same sample as on the
                // left.
                ASSERT_NEAR(heard[size_t(i * 2 + 1)], frame[channels - 1], file.difference) << i;
            }
            const int64_t now = PlaceInLoop(start + 100000 * speed, loop) * channels * 2;
            EXPECT_EQ(GetSoundHandleCurrentPosition(handle), now);
        }
        DeleteSoundHandle(handle);
    }
}

TEST_F(Streams, GoRoundAsAWholeInEveryFormat) {
    for (const LoopedFile& file : LoopedFiles()) {
        SCOPED_TRACE(file.name);
        const auto whole = SoundConverter::Open(CreateMemoryStream(file.bytes))->DecodeAll(1'000'000);
        const int handle = CreateSoundHandleFromMemImage(file.bytes, 1);
        SetSoundHandleFrequency(44100, handle);
        PlaySoundHandle(handle, PlayLooping, 1);
        // More than two rounds of 60000 frames. The length is taken from the decoded file, since a
        // codec may add or drop frames.
        const std::vector<int> heard = Pull(150000);
        for (int64_t i = 0; i < 150000; ++i)
            ASSERT_NEAR(heard[size_t(i * 2)],
                        whole->samples[size_t(i % whole->FrameCount() * whole->format.channels)],
                        file.difference)
                << i;
        DeleteSoundHandle(handle);
    }
}

// This format can't jump, so going back to frame 700'000 means decoding from the start. That work
// has to be spread over many steps and not done in one, which would interrupt the sound.
TEST_F(Streams, ThatCannotJumpGoRoundWithoutDecodingTheirOpeningAtOnce) {
    struct CountedFile : MemoryStream {
        using MemoryStream::MemoryStream;
        size_t Read(std::span<uint8_t> out) override {
            // Counts the bytes asked for, which may be more than the file still has.
            bytesRead += out.size();
            return MemoryStream::Read(out);
        }
        // Atomic, because the stream may be read on another thread than the test's.
        std::atomic<size_t> bytesRead = 0;
    };
    const FileBytes file = EncodeSound("wav", "adpcm_ms", RisingTones(1'000'000));
    auto stream = std::make_unique<CountedFile>(FileBytes(file));
    // Taken before the stream is handed over, as the pointer is empty afterwards. The handle must
    // stay alive for as long as this is used.
    CountedFile& counted = *stream;
    const int handle = CreateSoundHandleRecord(false, false);
    ASSERT_EQ(AddSreamSound({.dataType = DecodedFromDisk}, std::move(stream), 0, handle), 0);
    ASSERT_EQ(SetSoundHandleLoopPosSamples(700'000, handle), 0);
    PlaySoundHandle(handle, PlayLooping, 1);
    for (int step = 0; step < 4000; ++step) { // three times through the loop
        // Counts anew for every 10 ms. Decoding the opening at once would read about 70 percent of
        // the file in a single step, well above the allowed half.
        counted.bytesRead = 0;
        Pull(441);
        ASSERT_LT(counted.bytesRead, file.size() / 2) << step;
    }
}

// Each source holds a value of its own, so that one can hear which of them plays.
class SourceTest : public SoundSystemRun {
protected:
    static int Add(int handle, const Sound& sound, int repeatCount, int dataType = DecodedFromMemory) {
        return AddStreamSoundFromMemImage({.dataType = dataType}, WaveFile(sound), repeatCount, handle);
    }

    // The values that are heard, in their order, each with its length.
    using Order = std::vector<std::pair<int, int>>;
    Order Hear(int frames) {
        Order heard;
        const std::vector<int> samples = Pull(frames);
        for (size_t i = 0; i < samples.size(); i += 2) {
            // Starts a new entry whenever the left side changes, so the samples 1, 1, 2 become {1,
            // 2} and {2, 1}.
            if (heard.empty() || heard.back().first != samples[i]) heard.push_back({samples[i], 0});
            ++heard.back().second;
        }
        return heard;
    }

    // Made after the base class's constructor, so the system already runs.
    const int handle = CreateSoundHandleRecord(false, false);
};

// Repeats count for playing but not for the total: 700 + 500 + 300 = 1500 samples, of which the
// middle 500 are heard twice.
TEST_F(SourceTest, PlayOneAfterTheOther) {
    ASSERT_EQ(Add(handle, Constant(1, 700), 0), 0);
    ASSERT_EQ(PrepareStreamSound(handle), 0); // as if no other source followed
    ASSERT_EQ(Add(handle, Constant(2, 500), 1, DecodedWhole), 0);
    EXPECT_EQ(Add(handle, Constant(9, 10, 22050), 0), -1); // another sample rate
    // Also closes the list of sources, unlike the calls for memory images above.
    ASSERT_EQ(AddSreamSound({}, CreateMemoryStream(WaveFile(Constant(3, 300))), 0, handle), 0);
    EXPECT_EQ(Add(handle, Constant(9, 10), 0), -1);                // the stream takes no more sources
    EXPECT_EQ(Add(Load(Constant(9, 10)), Constant(9, 10), 0), -1); // this handle is no stream
    EXPECT_EQ(GetSoundHandleTotalSamples(handle), 1500);

    PrepareStreamSound(handle);
    PlaySoundHandle(handle, PlayOnce, 1);
    EXPECT_EQ(Hear(3000), (Order{{1, 700}, {2, 1000}, {3, 300}, {0, 1000}}));
    EXPECT_EQ(IsSoundHandlePlaying(handle), 0);

    PlaySoundHandle(handle, PlayLooping, 1);
    // With several sources a loop goes round all of them and begins again with the first.
    EXPECT_EQ(Hear(2700), (Order{{1, 700}, {2, 1000}, {3, 300}, {1, 700}}));
    // Positions and loop points are refused for a stream of several sources.
    EXPECT_EQ(SetSoundHandleCurrentPosition(0, handle), -1);
    EXPECT_EQ(SetSoundHandleLoopPosSamples(0, handle), -1);
}

TEST_F(SourceTest, ComeFromFilesAndPlayOnWhenNoRestartIsAskedFor) {
    const TemporaryFolder folder;
    const std::string path = folder.path + "/a.wav";
    Platform::WriteWholeFile(path, WaveFile(Constant(1, 700)));
    ASSERT_EQ(LoadSoundFileIntoHandle({}, handle, path, 1), 0);
    EXPECT_EQ(AddStreamSoundFromFile({}, path, 0, handle), -1); // not a stream yet
    // The loaded sound becomes the first source, so with the file added below there are 1400
    // frames.
    ASSERT_EQ(ConvertSoundHandleToStream(handle), 0);
    EXPECT_EQ(AddStreamSoundFromFile({}, folder.path + "/none.wav", 0, handle), -1);
    ASSERT_EQ(AddStreamSoundFromFile({.dataType = DecodedFromDisk}, path, 0, handle), 0);

    EXPECT_EQ(PlaySoundHandle(handle, PlayOnce, 0), 0);
    Hear(400);
    EXPECT_EQ(PlaySoundHandle(handle, PlayLooping, 0), -1);
    EXPECT_EQ(Add(handle, Constant(9, 10), 0), -1); // not possible while it plays
    // The refused calls didn't disturb the sound: 400 of the 1400 frames were heard before, and
    // the other 1000 follow without a break.
    EXPECT_EQ(Hear(1100), (Order{{1, 1000}, {0, 100}}));
}

TEST_F(SourceTest, OneBufferServesOneStreamAtATime) {
    Add(handle, Constant(1, 50000), 0);
    const int second =
        LoadSoundHandleFromMemImage({.dataType = DecodedFromMemory}, WaveFile(Constant(2, 50000)), 1, handle);
    PlaySoundHandle(handle, PlayLooping, 1);
    Hear(1000);
    PlaySoundHandle(second, PlayLooping, 1);
    // Starting the second stream has stopped the first, which keeps its place: 1000 mono frames
    // are 2000 bytes.
    EXPECT_EQ(IsSoundHandlePlaying(handle), 0);
    EXPECT_EQ(GetSoundHandleCurrentPosition(handle), 2000);
    DeleteSoundHandle(handle); // must not stop the second stream, which uses the same buffer
    EXPECT_EQ(Hear(100), (Order{{2, 100}}));
}

// Neither the repeats nor the looping may keep an empty source going forever.
TEST_F(SourceTest, ThatGiveNothingEnd) {
    ASSERT_EQ(Add(handle, Constant(1, 0), 255), 0);
    PlaySoundHandle(handle, PlayLooping, 1);
    Hear(100);
    EXPECT_EQ(IsSoundHandlePlaying(handle), 0);
}

TEST_F(Streams, TakeANewLoopEndWhileTheyPlay) {
    const Sound sound = RisingTones(20000);
    const int handle = CreateSoundHandleFromMemImage(WaveFile(sound), 1);
    SetSoundHandleLoopPosSamples(1000, handle);
    PlaySoundHandle(handle, PlayLooping, 1);
    // Far more than this is decoded already, even beyond the end of the loop.
    Pull(500);
    // What was decoded beyond frame 5000 has to be thrown away. Otherwise frame 5000 would be
    // heard after 4500 more frames, where frame 1000 is due.
    ASSERT_EQ(SetSoundHandleLoopEndSamples(5000, handle), 0);
    const std::vector<int> heard = Pull(10000);
    for (int64_t i = 0; i < 10000; ++i)
        ASSERT_EQ(heard[size_t(i * 2)], sound.samples[size_t(PlaceInLoop(500 + i, {1000, 5000}) * 2)]) << i;
}

TEST_F(Streams, TakeTheirLoopInMilliseconds) {
    const int handle = CreateSoundHandleFromMemImage(WaveFile(RisingTones(44100)), 1);
    const auto timeAfter = [&](int milliseconds) {
        PlaySoundHandle(handle, PlayLooping, 1);
        // A millisecond has 44.1 frames, and multiplying first keeps the result exact: 350 ms are
        // 15435 frames.
        Pull(milliseconds * 441 / 10);
        return GetSoundHandleCurrentTime(handle);
    };
    ASSERT_EQ(SetSoundHandleLoopAreaMs(100, 300, handle), 0);
    // 50 ms past the end at 300 is 50 ms after the start at 100. With the end at 200, 220 ms lead
    // to 120.
    EXPECT_EQ(timeAfter(350), 150);
    ASSERT_EQ(SetSoundHandleLoopEndMs(200, handle), 0);
    EXPECT_EQ(timeAfter(220), 120);
    // -1 puts the end back to that of the sound, here 1000 ms, so 1050 ms lead to 150.
    ASSERT_EQ(SetSoundHandleLoopEndMs(-1, handle), 0);
    EXPECT_EQ(timeAfter(1050), 150);
}

TEST_F(Streams, EndAfterTheRunningPass) {
    const int handle = CreateSoundHandleFromMemImage(WaveFile(RisingTones(3000)), 1);
    SetSoundHandleLoopPosSamples(0, handle);
    PlaySoundHandle(handle, PlayLooping, 1);
    Pull(4000);
    // The 1 lets the running pass finish. After 4000 of 3000 frames a round, 2000 are left, so the
    // sound still plays after 1990 and has ended after 20 more, back at time 0.
    StopSoundHandle(handle, 1);
    Pull(1990);
    EXPECT_EQ(IsSoundHandlePlaying(handle), 1);
    Pull(20);
    EXPECT_EQ(IsSoundHandlePlaying(handle), 0);
    EXPECT_EQ(GetSoundHandleCurrentTime(handle), 0);
}

} // namespace
} // namespace ReRuv
