/*
 * Checks sounds whose samples the program can reach directly: stretching, converting, resampling,
 * loading and queueing them on a player. Some tests load such a sound, process it and read the
 * result through SamplesOf; others play one and measure the pitch and level of the mix. Pitch and
 * stretch rates given at loading go through ordinary sound handles, so their results are checked
 * by listening. Errors are expected as -1 and mostly concern formats that don't match or sizes
 * that can't work.
 */
#include "library/sound/soft/SoftSound.h"
#include "authoring/TemporaryFolder.h"
#include "library/core/HandleTable.h"
#include "library/sound/WaveFile.h"
#include "platform/system/Files.h"
#include "tests/library/sound/SoundSystemRun.h"

namespace ReRuv {
namespace {

using namespace Authoring;

class SoftSounds : public SoundSystemRun {
protected:
    static int LoadSoft(const Sound& sound) { return CreateSoftSoundHandleFromMemImage({}, WaveFile(sound)); }

    // Gives the samples themselves and not a copy, so tests can also write them. Sample must be
    // the type that the sound holds, since std::get throws for another one.
    template <class Sample>
    static std::vector<Sample>& SamplesOf(int handle) {
        return std::get<std::vector<Sample>>(GetSoftSoundWave(handle)->samples);
    }
};

// The stretch rate changes only the length and the pitch rate only the pitch. Lengths are rounded
// down: 22050 * 0.25 = 5512.5 gives 5512 frames. With both rates at 2, 400 Hz become 800 and the
// length doubles to 44100.
TEST_F(SoftSounds, ChangePitchAndLengthOfALoadApart) {
    const struct {
        std::optional<float> pitch, stretch;
        double hertz;
        int frames;
    } cases[] = {{{}, 1.5f, 400, 33075},  {{}, 0.5f, 400, 11025},   {{}, 0.25f, 400, 5512},
                 {{}, 1, 400, 22050},     {{}, 0.999f, 400, 22027}, {1.5f, {}, 600, 22050},
                 {0.75f, {}, 300, 22050}, {3, {}, 1200, 22050},     {2, 2, 800, 44100}};
    for (const auto& [pitch, stretch, hertz, frames] : cases) {
        SCOPED_TRACE(testing::Message() << pitch.value_or(0) << " " << stretch.value_or(0));
        const int handle = Play(Tone(400, 22050), {.pitchRate = pitch, .stretchRate = stretch}, PlayOnce);
        EXPECT_EQ(GetSoundHandleTotalSamples(handle), frames);
        // Stays within the first nine tenths, so the silence after the end doesn't lower the
        // measured pitch.
        const std::vector<int> heard = Pull(frames * 9 / 10);
        EXPECT_NEAR(PitchOf(heard), hertz, hertz / 40);
        EXPECT_NEAR(Loudest(heard), 10000, 300);
        DeleteSoundHandle(handle);
    }
    // A rate has to be finite and above 0; otherwise loading fails and no handle is made.
    for (const float rate : {0.0f, -1.0f, INFINITY, NAN}) {
        EXPECT_EQ(Load(Tone(400, 1000), {.pitchRate = rate}), -1) << rate;
        EXPECT_EQ(Load(Tone(400, 1000), {.stretchRate = rate}), -1) << rate;
    }
}

// Stretched by 2, the loop of 1000 to 3000 becomes 2000 to 6000. After 6500 frames the sound is
// 500 past the loop's start, at frame 2500, and a mono frame has 2 bytes.
TEST_F(SoftSounds, StretchTheLoopWithTheSound) {
    const int handle = Play(Tone(400, 10000), {.loop = {1000, 3000}, .stretchRate = 2});
    Pull(6500);
    EXPECT_EQ(GetSoundHandleCurrentPosition(handle), 2500 * 2);
}

TEST_F(SoftSounds, StretchByWholePeriods) {
    Sound tone = Tone(100, 441);
    // At 100 Hz a period has exactly 441 frames. The index runs on into samples appended earlier,
    // which gives 21 identical periods.
    for (int i = 0; i < 20 * 441; ++i) tone.samples.push_back(tone.samples[size_t(i)]);
    const int source = LoadSoft(tone);
    for (const int frames : {14 * 441, 42 * 441}) {
        const int target = CreateSoftSoundHandle({.frames = frames, .sourceHandle = source});
        ASSERT_EQ(TimeStretchSoftSound(source, target), 0);
        // When whole periods are dropped or repeated, such a tone doesn't change at all, whether
        // it shrinks to 14 periods or grows to 42. Any other cut would show as a difference here.
        for (size_t i = 0; i < 12 * 441; ++i) ASSERT_EQ(SamplesOf<int16_t>(target)[i], tone.samples[i]) << i;
    }
    EXPECT_EQ(TimeStretchSoftSound(source, source), -1);
    for (const int frames : {0, 1, 7, 5000}) // too few samples a second for any period
        EXPECT_EQ(
            TimeStretchSoftSound(MakeSoftSound(2, 8, 50, 100, false), MakeSoftSound(2, 8, 50, frames, false)),
            0);
}

TEST_F(SoftSounds, ConvertAndResampleTheirSamples) {
    const int floats = MakeSoftSound(3, 0, 8000, 1, true), shorts = MakeSoftSound(3, 16, 8000, 1, false),
              bytes = MakeSoftSound(3, 8, 8000, 1, false);
    SamplesOf<float>(floats) = {1, -1, 0};
    // Full scale doesn't fit exactly: 1 would be 32768 and is held at 32767, while -1 reaches
    // -32768.
    EXPECT_EQ(ConvertSoftSoundFloatToPcm(floats, shorts), 0);
    EXPECT_EQ(ConvertSoftSoundFloatToPcm(floats, bytes), 0);
    // Overwrites the floats that the conversions above read, so it comes after them. Bytes have
    // their zero at 127: 255 becomes 128 / 128 = 1 and 0 becomes -127 / 128, so -1 doesn't survive
    // the way there and back.
    EXPECT_EQ(ConvertSoftSoundPcmToFloat(bytes, floats), 0);
    EXPECT_EQ(SamplesOf<int16_t>(shorts), (std::vector<int16_t>{32767, -32768, 0}));
    EXPECT_EQ(SamplesOf<uint8_t>(bytes), (std::vector<uint8_t>{255, 0, 127}));
    EXPECT_EQ(SamplesOf<float>(floats), (std::vector<float>{1, -127.0f / 128, 0}));
    // A plain copy doesn't convert, so 8 bits into 16 are refused.
    EXPECT_EQ(CopySoftSoundData(bytes, shorts), -1);
    EXPECT_EQ(MakeSoftSound(1, 24, 8000, 1, false), -1);
    EXPECT_EQ(MakeSoftSound(2, 16, 8000, int64_t(1) << 32, false), -1);

    const int tone = LoadSoft(Tone(1000, 2000)), longer = MakeSoftSound(1, 16, 44100, 3000, false);
    ASSERT_EQ(ResampleSoftSound(tone, longer), 0);
    // 2000 frames spread over 3000 lower the pitch by 1.5.
    const Sound lower = Tone(1000 / 1.5, 3000);
    // The first and last 200 frames are left out. Neighbouring samples of this tone differ by up
    // to about 950, so a tolerance of 60 also fixes the position to less than a sample.
    for (size_t i = 200; i < 2800; ++i)
        ASSERT_NEAR(SamplesOf<int16_t>(longer)[i], lower.samples[i + 1], 60) << i;
    EXPECT_EQ(ResampleSoftSound(tone, tone), -1);
    EXPECT_EQ(ResampleSoftSound(tone, MakeSoftSound(1, 16, 44100, 0, false)), -1);
}

TEST_F(SoftSounds, KeepTheBytesOfAFileOfEightBits) {
    const TemporaryFolder folder;
    const std::string path = folder.path + "/a.wav";
    const FileBytes format{1, 0, 1, 0, 0x40, 0x1F, 0, 0, 0x40, 0x1F, 0, 0, 1, 0, 8, 0},
        bytes{0, 127, 128, 255};
    Platform::WriteWholeFile(path, BuildWaveFileImage(format, bytes));
    // The samples stay 8 bits wide and are compared exactly, both ends of the range included.
    EXPECT_EQ(SamplesOf<uint8_t>(CreateSoftSoundHandleFromFile({}, path)), bytes);
    EXPECT_EQ(CreateSoftSoundHandleFromFile({}, folder.path + "/none.wav"), -1);
}

// A player without data keeps waiting instead of stopping. The second pass shows this, as it
// queues the sound again without another start.
TEST_F(SoftSounds, PlayWhatIsQueuedAndWaitWhenTheyRunDry) {
    const Sound sound = RisingTones(60000);
    const int data = LoadSoft(sound),
              player = CreateSoftSoundHandle({.isPlayer = true, .sourceHandle = data});
    EXPECT_EQ(AddSoftSoundPlayerData(player, LoadSoft(Constant(1, 10))), -1); // mono, unlike the player
    ASSERT_EQ(StartSoftSoundPlayer(player), 0);
    for (int pass = 0; pass < 2; ++pass) {
        ASSERT_EQ(AddSoftSoundPlayerData(player, data), 0);
        PauseSoundSystem(true);
        // Nothing queued is used up during a pause, so the whole sound still follows without a
        // missing sample.
        EXPECT_EQ(Loudest(Pull(100)), 0);
        PauseSoundSystem(false);
        EXPECT_EQ(IsSoftSoundPlayerEnded(player), 0);
        EXPECT_TRUE(std::ranges::equal(Pull(60000), sound.samples));
        EXPECT_EQ(Loudest(Pull(100)), 0);
        EXPECT_EQ(IsSoftSoundPlayerEnded(player), 1);
    }
    EXPECT_EQ(StopSoftSoundPlayer(player), 0);
    // After a stop, new data alone doesn't make the player sound again.
    AddSoftSoundPlayerData(player, data);
    EXPECT_EQ(Loudest(Pull(100)), 0);
    // A player is no soft sound, so the calls for those refuse its handle; it is deleted with the
    // general DeleteHandle.
    EXPECT_EQ(GetSoftSoundSampleCount(player), -1);
    EXPECT_EQ(DeleteSoftSoundHandle(player), -1);
    EXPECT_EQ(DeleteHandle(player), 0);
    EXPECT_EQ(DeleteSoftSoundHandle(data), 0);
}

} // namespace
} // namespace ReRuv
