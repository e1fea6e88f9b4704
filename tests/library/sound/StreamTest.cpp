#include "library/sound/convert/SoundConverter.h"
#include "tests/library/sound/SoundSystemRun.h"
#include "tests/support/SoundWriter.h"

namespace ReRuv {
namespace {

using namespace TestSupport;

struct LoopedFile {
    const char* name;
    FileBytes bytes;
    int difference = 0; // Opus never gives quite the same samples again after a jump
};

std::vector<LoopedFile> LoopedFiles() {
    const Sound sound = RisingTones(60000), mono = RisingTones(60000, 1), fast = RisingTones(60000, 2, 48000);
    return {{"WAVE", WaveFile(sound)},
            {"mono WAVE", WaveFile(mono)},
            {"Vorbis", EncodeSound("ogg", "libvorbis", sound)},
            {"Opus", EncodeSound("ogg", "libopus", fast), 30},
            {"MP3", EncodeSound("mp3", "libmp3lame", sound)},
            {"ADPCM", EncodeSound("wav", "adpcm_ms", sound)}};
}

class Streams : public SoundSystemRun {
protected:
    Streams() { SetSoundLoadDataType(DecodedFromMemory); }
};

// Where a looping sound is after `frames`.
int64_t PlaceInLoop(int64_t frames, LoopArea loop) {
    return frames < loop.end ? frames : loop.start + (frames - loop.end) % (loop.end - loop.start);
}

TEST_F(Streams, LoopWithoutASeamInEveryFormatAfterASeekAndAtAnyTempo) {
    const LoopArea loop{12345, 45678};
    for (const LoopedFile& file : LoopedFiles()) {
        SCOPED_TRACE(file.name);
        const auto whole = SoundConverter::Open(OpenMemoryStream(file.bytes))->DecodeAll(1'000'000);
        const int channels = whole->format.channels;
        const int handle = CreateSoundHandleFromMemImage(file.bytes, 1);
        ASSERT_EQ(SetSoundHandleLoopAreaSamples(loop.start, loop.end, handle), 0);

        for (const auto& [start, speed] : {std::pair<int64_t, int>{0, 1}, {44100, 1}, {0, 3}}) {
            SCOPED_TRACE(testing::Message() << "from " << start << ", speed " << speed);
            StopSoundHandle(handle);
            SetSoundHandleFrequency(44100 * speed, handle); // one or three samples for each one of the mix
            ASSERT_EQ(SetSoundHandleCurrentPosition(start * channels * 2, handle), 0);
            ASSERT_EQ(PlaySoundHandle(handle, PlayLooping, 0), 0);
            const std::vector<int> heard = Pull(100000);
            for (int64_t i = 0; i < 100000; ++i) {
                const int64_t place = PlaceInLoop(start + i * speed, loop);
                const int16_t* frame = &whole->samples[size_t(place * channels)];
                ASSERT_NEAR(heard[size_t(i * 2)], frame[0], file.difference) << i;
                ASSERT_NEAR(heard[size_t(i * 2 + 1)], frame[channels - 1], file.difference) << i;
            }
            const int64_t now = PlaceInLoop(start + 100000 * speed, loop) * channels * 2;
            EXPECT_EQ(GetSoundHandleCurrentPosition(handle), now);
        }
        DeleteSoundHandle(handle);
    }
}

} // namespace
} // namespace ReRuv
