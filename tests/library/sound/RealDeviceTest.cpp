// The device's thread, the streaming thread and the mixer at work together.
#include "library/core/LibThread.h"
#include "library/core/LibraryState.h"
#include "library/sound/SoundServices.h"
#include "library/sound/WaveFile.h"
#include "library/sound/output/OutputChoice.h"
#include "platform/system/Files.h"
#include "tests/library/sound/SoundSystemRun.h"
#include "tests/support/RecordedAudio.h"

#include <sched.h>
#include <thread>

namespace ReRuv {
namespace {

using namespace Authoring;

// None of its bytes is 0, so the silence that fills a gap can be removed from the recording.
Sound Counting(int frames) {
    Sound sound;
    // The high byte runs from 1 to 100 and the low byte from 1 to 255. Sample 300, for example,
    // has 1 + 300 / 255 = 2 above and 1 + 300 % 255 = 46 below. The pattern repeats only after
    // 25500 samples, so a lost or doubled piece shows up.
    for (int i = 0; i < 2 * frames; ++i)
        sound.samples.push_back(int16_t((1 + i / 255 % 100) << 8 | (1 + i % 255)));
    return sound;
}

// The rest of the library isn't started, so waiting calls run only the sound's part of the message step.
class RealDevices : public testing::Test {
    void SetUp() override {
        // The comma drops the result of ProcessSoundSystem, so the step returns 0 whatever happens
        // in it.
        SetLibraryServices({.lockedMessageStep = [] { return ProcessSoundSystem(), 0; }});
    }
    // The services are global, so they are emptied again for the tests that follow.
    void TearDown() override { SetLibraryServices({}); }
};

// A repeat count of 3 means four passes, so 10000 frames of 4 bytes must arrive as 160000 bytes,
// in order and without loss. Gaps of silence are allowed, because zeros are removed before the
// comparison.
TEST_F(RealDevices, PlayAStreamOfSeveralPassesToItsEnd) {
    const struct {
        OutputSettings settings;
        std::string device;
    } cases[] = {{{.waveOutRequested = true}, "disk"},
                 {{.wasapiExclusive = true}, "hwRecorder"},
                 {{.asioRequested = true}, "hwRecorder"}};
    const Sound sound = Counting(10000);
    for (const auto& [settings, device] : cases) {
        SCOPED_TRACE(device);
        // Made anew for each output, so that a recording holds a single run.
        const TestSupport::RecordedAudio recorded;
        SetSoundOutputSettings(settings);
        ASSERT_EQ(InitializeSoundSystem(), 0);
        EXPECT_EQ(SoundOutput()->device->Name(), device);
        const int handle = CreateSoundHandleRecord(false, false);
        AddStreamSoundFromMemImage({.dataType = DecodedFromMemory}, WaveFile(sound), 3, handle);
        // PlayToEnd returns only when the stream has ended, which is why the handle no longer
        // plays on the next line.
        EXPECT_EQ(PlaySoundHandle(handle, PlayToEnd, 1), 0);
        EXPECT_EQ(IsSoundHandlePlaying(handle), 0);
        const Platform::AudioDevice& open = *SoundOutput()->device;
        // The end of the stream is not yet the end at the device, which still has mixed frames
        // waiting. Four more periods let them reach the recording before the system is closed.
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

// Whether the driver plays nothing or doesn't exist, the system has to start on the silent output
// and still let time pass at its normal speed.
TEST_F(RealDevices, KeepTheTimeWhereNothingCanBeHeard) {
    for (const char* name : {"dummy", "no such driver"}) {
        // Has to be in place before the start, when the driver is looked up.
        const TestSupport::EnvironmentSetting driver("SDL_AUDIODRIVER", name);
        SetSoundOutputSettings(Voices);
        ASSERT_EQ(InitializeSoundSystem(), 0);
        EXPECT_EQ(SoundOutput()->output, &SilentOutput());
        const int music =
            LoadSoundHandleFromMemImage({.dataType = DecodedFromMemory}, WaveFile(Counting(441'000)), 1);
        PlaySoundHandle(music, PlayLooping, 1);
        // Waits for the end of 4410 frames, which is 100 ms. The music has to advance meanwhile,
        // and 70 leaves room for coarse timing. If time stood still, this call would not come
        // back.
        PlaySoundHandle(CreateSoundHandleFromMemImage(WaveFile(Counting(4410)), 1), PlayToEnd, 1);
        EXPECT_GE(GetSoundHandleCurrentTime(music), 70);
        TerminateSoundSystem();
    }
}

// The temporary jthread is joined at the end of its statement, so the test doesn't finish before
// the thread does. A failed ASSERT leaves only the lambda.
TEST_F(RealDevices, AreFedByTheMessageStepOnOneProcessor) {
    // A thread of its own, so that the other tests can still use every processor.
    std::jthread([] {
        cpu_set_t one{};
        CPU_SET(sched_getcpu(), &one);
        // New threads inherit this setting, so it comes before the start, and threads that the
        // system creates from here share the one processor.
        ASSERT_EQ(sched_setaffinity(0, sizeof one, &one), 0);
        SetSoundOutputSettings(Voices);
        ASSERT_EQ(InitializeSoundSystem(), 0);
        const int music =
            LoadSoundHandleFromMemImage({.dataType = DecodedFromMemory}, WaveFile(Counting(88'200)), 1);
        PlaySoundHandle(music, PlayOnce, 1);
        // The music lasts 2 seconds. The limit of 2000 steps of at least 10 ms keeps a stuck sound
        // from hanging the test, and the check after the loop then fails.
        for (int step = 0; step < 2000 && IsSoundHandlePlaying(music) == 1; ++step) {
            ProcessSoundSystem();
            SleepMilliseconds(10);
        }
        EXPECT_EQ(IsSoundHandlePlaying(music), 0);
        TerminateSoundSystem();
    });
}

} // namespace
} // namespace ReRuv
