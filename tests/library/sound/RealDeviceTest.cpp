// The device's thread, the streaming thread and the mixer together.
#include "library/core/LibThread.h"
#include "library/sound/SoundServices.h"
#include "library/sound/WaveFile.h"
#include "library/sound/output/OutputChoice.h"
#include "platform/system/Files.h"
#include "tests/library/sound/SoundSystemRun.h"
#include "tests/support/RecordedAudio.h"

namespace ReRuv {
namespace {

using namespace Authoring;

// No byte of it is 0, so that the silence of a late stream can be taken out.
Sound Counting(int frames) {
    Sound sound;
    for (int i = 0; i < 2 * frames; ++i)
        sound.samples.push_back(int16_t((1 + i / 255 % 100) << 8 | (1 + i % 255)));
    return sound;
}

TEST(RealDevices, PlayAStreamOfSeveralPassesToItsEnd) {
    const struct {
        OutputSettings settings;
        std::string device;
    } cases[] = {{{.waveOutRequested = true}, "disk"},
                 {{.wasapiExclusive = true}, "hwRecorder"},
                 {{.asioRequested = true}, "hwRecorder"}};
    const Sound sound = Counting(10000);
    for (const auto& [settings, device] : cases) {
        SCOPED_TRACE(device);
        const TestSupport::RecordedAudio recorded;
        SetSoundOutputSettings(settings);
        ASSERT_EQ(InitializeSoundSystem(), 0);
        EXPECT_EQ(SoundOutput()->device->Name(), device);
        const int handle = CreateSoundHandleRecord(false, false);
        AddStreamSoundFromMemImage({.dataType = DecodedFromMemory}, WaveFile(sound), 3, handle);
        EXPECT_EQ(PlaySoundHandle(handle, PlayToEnd, 1), 0);
        EXPECT_EQ(IsSoundHandlePlaying(handle), 0);
        const Platform::AudioDevice& open = *SoundOutput()->device;
        for (const int64_t end = open.HeardFrames(); open.HeardFrames() < end + 4 * open.PeriodFrames();)
            SleepMilliseconds(1);
        TerminateSoundSystem();

        FileBytes played = Platform::ReadWholeFile(recorded.path).value();
        std::erase(played, 0);
        const std::span<const uint8_t> pass = BytesOfSamples(sound.samples);
        ASSERT_EQ(played.size(), 4 * pass.size());
        for (size_t i = 0; i < played.size(); ++i) ASSERT_EQ(played[i], pass[i % pass.size()]) << i;
    }
}

TEST(RealDevices, KeepTheTimeWhereNothingCanBeHeard) {
    for (const char* name : {"dummy", "no such driver"}) {
        const TestSupport::EnvironmentSetting driver("SDL_AUDIODRIVER", name);
        SetSoundOutputSettings(Voices);
        ASSERT_EQ(InitializeSoundSystem(), 0);
        EXPECT_EQ(SoundOutput()->output, &SilentOutput());
        const int music =
            LoadSoundHandleFromMemImage({.dataType = DecodedFromMemory}, WaveFile(Counting(441'000)), 1);
        PlaySoundHandle(music, PlayLooping, 1);
        PlaySoundHandle(CreateSoundHandleFromMemImage(WaveFile(Counting(4410)), 1), PlayToEnd, 1);
        EXPECT_GE(GetSoundHandleCurrentTime(music), 70);
        TerminateSoundSystem();
    }
}

} // namespace
} // namespace ReRuv
