/*
 * Starts the sound system on a fake audio device under many settings and checks which output it
 * opens, with what format and period, and how the mix then sounds. A test sets what the fake
 * device accepts and which format it has, restarts the system, and then reads the open request or
 * pulls mixed frames. Devices are opened during a start or a ProcessSoundSystem call, so changes
 * to the fake device have to come before that call. The later tests cover a lost device, a
 * captured mix and the beep.
 */
#include "authoring/TemporaryFolder.h"
#include "library/sound/Beep.h"
#include "library/sound/SoundCapture.h"
#include "library/sound/SoundServices.h"
#include "library/sound/output/OutputChoice.h"
#include "platform/audio/MidiSynth.h"
#include "platform/media/SoundReader.h"
#include "platform/system/Files.h"
#include "tests/library/sound/SoundSystemRun.h"

namespace ReRuv {
namespace {

using namespace Authoring;
using Platform::AudioAccess;
using Platform::AudioRequest;
using Platform::SampleType;

class SoundOutputs : public SoundSystemRun {};

// A text such as "WASAPI own: first 48000 Int24 256": output, rules, card, rate, sample type and period.
std::string Describe(const AudioRequest* request) {
    // With no output there may be no request either, so this return has to come before request is
    // used.
    if (!SoundOutput()) return "none";
    const ChosenOutput& chosen = *SoundOutput();
    const Platform::AudioFormat& format = chosen.device->Format();
    // Indexed by the number of the sample type, so the order here must follow the enumerators of
    // SampleType.
    constexpr const char* Types[] = {"Int16", "Int24", "Int24In32", "Int32", "Float"};
    std::ostringstream text;
    // Silence replaces the name of the output but not its rules. A refused XAudio2 therefore reads
    // "silent voices", and refused default settings read "silent own".
    text << (request->access == AudioAccess::Silent ? "silent" : chosen.output->name)
         << (chosen.rules == &OwnRules     ? " own: "
             : chosen.rules == &VoiceRules ? " voices: "
                                           : " buffers: ")
         << request->card << (request->card.empty() ? "" : " ") << format.sampleRate << " "
         << Types[int(format.type)] << " " << request->periodFrames;
    return text.str();
}

// Each case tells the fake device what to refuse and names the output that the fallbacks must end
// at. With only 16-bit formats accepted, for example, the Int32 request of WASAPI fails and
// DirectSound with Int16 is taken.
TEST_F(SoundOutputs, AreChosenBySettingsAndRefusals) {
    using Accepts = bool (*)(const AudioRequest&);
    const Accepts all = [](const AudioRequest&) { return true; };
    const Accepts noCard = [](const AudioRequest& request) { return request.access != AudioAccess::Direct; };
    const Accepts only16Bits = [](const AudioRequest& request) {
        return request.format.type == SampleType::Int16;
    };
    const Accepts onlySilence = [](const AudioRequest& request) {
        return request.access == AudioAccess::Silent;
    };
    // Accepts a single format, which is not the 48000 that its case asks for, so the search has to
    // go on to other rates and types.
    const Accepts studio = [](const AudioRequest& request) {
        return request.format == Platform::AudioFormat{96000, 2, SampleType::Int24In32};
    };
    // Periods follow the rate: XAudio2 has 1024 frames at 44100 and 1024 * 48000 / 44100 = 1114 at
    // 48000, rounded down. The exclusive WASAPI wish of 50'000 gives 240 frames at 48000, which is
    // 5 ms.
    const struct {
        OutputSettings settings;
        Accepts accepts;
        std::string chosen;
    } cases[] = {
        {{}, all, "WASAPI own: 48000 Int32 441"},
        {{.wasapi = {{.period = 1}}}, all, "WASAPI own: 48000 Int32 132"},
        {{}, only16Bits, "DirectSound buffers: 44100 Int16 1024"},
        {Voices, all, "XAudio2 voices: 44100 Float 1024"},
        {{.wasapiSkipped = true, .xaudio2Selected = true, .masteringSampleRate = 48000},
         all,
         "XAudio2 voices: 48000 Float 1114"},
        {Voices, only16Bits, "DirectSound buffers: 44100 Int16 1024"},
        {Voices, onlySilence, "silent voices: 44100 Float 441"},
        {{}, onlySilence, "silent own: 44100 Float 441"},
        {{}, [](const AudioRequest&) { return false; }, "none"},
        {{.wasapiExclusive = true}, all, "WASAPI own: first 44100 Int16 256"},
        {{.wasapiExclusive = true, .wasapi = {{48000, 50'000}}}, all, "WASAPI own: first 48000 Int16 240"},
        {{.wasapiExclusive = true, .wasapi = {{48000, 0}}}, studio, "WASAPI own: first 96000 Int24In32 64"},
        {{.wasapiExclusive = true}, noCard, "WASAPI own: 48000 Int32 441"},
        {{.waveOutRequested = true}, all, "MME waveOut own: 44100 Int16 1470"},
        {{.waveOutRequested = true, .waveOut = {{22050, 500}}}, all, "MME waveOut own: 22050 Int16 500"},
        {{.asioRequested = true, .waveOutRequested = true}, all, "ASIO own: first 48000 Int32 256"},
        {{.asioRequested = true, .asio = {{.period = 9999}}, .asioDriverIndex = 7},
         all,
         "ASIO own: second 48000 Int32 512"},
        {{.asioRequested = true, .asio = {{.period = 0}}, .asioDriverIndex = -1},
         all,
         "ASIO own: first 48000 Int32 64"},
        {{.asioRequested = true, .waveOutRequested = true}, noCard, "MME waveOut own: 44100 Int16 1470"},
    };
    // The numbers of a card are its smallest, largest and preferred period. An ASIO wish of 0
    // becomes 64 on the first card, 9999 becomes 512 on the second, and no wish gives 256. The
    // driver index is limited as well: 7 ends at the second card and -1 at the first.
    audio.cards = {{"first", 64, 2048, 256}, {"second", 32, 512, 128}};
    audio.ownFormat = {48000, 2, SampleType::Int32};
    for (const auto& [settings, accepts, chosen] : cases) {
        // Has to be set before Restart, which opens the device and so asks this function.
        audio.accepts = accepts;
        const int result = Restart(settings);
        EXPECT_EQ(Describe(audio.OpenRequest()), chosen);
        // A silent device still counts as a successful start; the start fails only where no
        // request at all is accepted.
        EXPECT_EQ(result, chosen == "none" ? -1 : 0);
    }

    // The skip leaves the test here, so the cases above have run on every machine.
    if (Platform::MidiSynth::SoundFont().empty()) GTEST_SKIP() << "this machine has no sound font for MIDI";
    const OutputSettings directMusic = {.midiMode = MidiMode::DirectMusic, .xaudio2Selected = true};
    Restart(directMusic);
    EXPECT_EQ(Describe(audio.OpenRequest()), "DirectSound8 buffers: 44100 Int16 1024");
    // The same refusal gives a silent device in the cases above, but with DirectMusic the start
    // fails instead.
    audio.accepts = onlySilence;
    EXPECT_EQ(Restart(directMusic), -1);
}

// The choice of output is fixed while the system runs: switching and a second start both return -1
// until TerminateSoundSystem has been called.
TEST_F(SoundOutputs, AreSwitchedOnlyBeforeTheStart) {
    Restart({.waveOutRequested = true});
    EXPECT_EQ(SetEnableXAudio2(1), -1);
    EXPECT_EQ(InitializeSoundSystem(), -1);
    // Fails because of the waveOut output and not because of the null pointer, since the same null
    // is accepted below with XAudio2.
    EXPECT_EQ(Sound_Win_GetReverbPreset(nullptr, 0), -1);
    TerminateSoundSystem();
    EXPECT_EQ(SetEnableXAudio2(1), 0);
    InitializeSoundSystem();
    EXPECT_STREQ(SoundOutput()->output->name, "XAudio2");
    EXPECT_EQ(Sound_Win_GetReverbPreset(nullptr, 29), 0);
    // Presets are counted from 0, so 29 is the last one and 30 is refused.
    EXPECT_EQ(Sound_Win_GetReverbPreset(nullptr, 30), -1);
}

// Volumes are hundredths of a decibel with 10000 as full level. 9000 is -10 dB and turns 10000
// into 3162; a pan of 600 takes another 6 dB from the left, which leaves 1585. 10600 would be +6
// dB, or 19953, but the buffers don't go above full level. Only the voices heed the volume of a
// single channel, where 8000 is -20 dB and gives 1000.
TEST_F(SoundOutputs, PlayTheSameSettingsByTheirOwnRules) {
    const struct {
        OutputSettings settings;
        std::vector<int> panned, raised, uneven; // left and right side
        int64_t framesAtTripleSpeed;
        int afterPeak;
    } cases[] = {{OwnMixing, {1585, 3162}, {19953, 19953}, {10000, 10000}, 300, 8192},
                 {Voices, {1585, 3162}, {19953, 19953}, {10000, 1000}, 200, 10000},
                 {Buffers, {1584, 3162}, {10000, 10000}, {10000, 10000}, 300, 10000}};
    for (const auto& [settings, panned, raised, uneven, framesAtTripleSpeed, afterPeak] : cases) {
        Restart(settings);
        SCOPED_TRACE(SoundOutput()->output->name);
        // 2000 samples on two channels are 1000 frames, all of one value, so a level can be read
        // from a single frame wherever the loop stands.
        const int handle = Play({2, 44100, std::vector<int16_t>(2000, 10000)});
        const auto expectHeard = [&](const std::vector<int>& expected) {
            const std::vector<int> heard = Pull(1);
            for (const size_t side : {0, 1}) EXPECT_NEAR(heard[side], expected[side], 3);
        };
        SetSoundHandleVolumeDb(9000, handle);
        SetSoundHandlePan(600, handle);
        expectHeard(panned);
        SetSoundHandlePan(0, handle);
        SetSoundHandleVolumeDb(10600, handle);
        expectHeard(raised);
        SetSoundHandleVolumeDb(10000, handle);
        SetSoundHandleChannelVolume(1, 8000, handle);
        expectHeard(uneven);

        SetSoundHandleFrequency(3 * 44100, handle);
        // Starts the count at 0, so the position after 100 mixed frames shows the real speed: 300
        // frames at triple speed, but 200 with the voices, which stop at double speed.
        SetSoundHandleCurrentPosition(0, handle);
        Pull(100);
        // The position is in bytes, and a frame of two 16-bit samples has 4 of them.
        EXPECT_EQ(GetSoundHandleCurrentPosition(handle) / 4, framesAtTripleSpeed);

        // One frame of 30000 on top of the running 10000 makes 40000, which is over the limit. Own
        // mixing scales the sum by 32768 / 40000 = 0.8192 and is still that quiet one frame later,
        // hence 8192. The others are back at 10000 at once.
        Play(Constant(30000, 1), {}, PlayOnce);
        EXPECT_GE(Pull(1)[0], 32767);
        EXPECT_NEAR(Pull(1)[0], afterPeak, 3);
    }
}

// A second is pulled at each rate, 44100 and then 96000 frames, so the time has to advance by 1000
// ms in both halves. Without resampling for the new device the pitch would be off by 96000 /
// 44100.
TEST_F(SoundOutputs, KeepPitchAndPlaceOnADeviceOfAnotherRate) {
    const int handle = Play(Tone(1000, 3 * 44100), {.dataType = DecodedFromMemory});
    EXPECT_NEAR(PitchOf(Pull(44100)), 1000, 2);
    audio.ownFormat = {96000, 6, SampleType::Int24};
    Platform::NoteAudioDeviceChange();
    // The change is only noted by the call before; the new device is opened in this step.
    ProcessSoundSystem();
    EXPECT_EQ(GetSoundHandleCurrentTime(handle), 1000);
    EXPECT_NEAR(PitchOf(Pull(96000), 96000), 1000, 2);
    EXPECT_NEAR(double(GetSoundHandleCurrentTime(handle)), 2000, 1);
}

// Sounds keep running on the silent device: the 4410 frames pulled there are 100 ms, and the real
// device has to take over at exactly that time.
TEST_F(SoundOutputs, GoOnInSilenceUntilADeviceIsBack) {
    const int handle = Play(Constant(100, 44100));
    audio.accepts = [](const AudioRequest& request) { return request.access == AudioAccess::Silent; };
    audio.LoseDevice();
    ProcessSoundSystem();
    EXPECT_EQ(audio.OpenRequest()->access, AudioAccess::Silent);
    Pull(4410);
    audio.accepts = {};
    Platform::NoteAudioDeviceChange();
    ProcessSoundSystem();
    EXPECT_EQ(audio.OpenRequest()->access, AudioAccess::Shared);
    EXPECT_EQ(GetSoundHandleCurrentTime(handle), 100);
    EXPECT_EQ(Pull(1)[0], 100);
}

TEST_F(SoundOutputs, AreCapturedAsAWaveFile) {
    // The constructor has already started the system at another rate, so the restart below is
    // needed for this one. With device and sound both at 48000 nothing is resampled, and the
    // samples can be compared exactly.
    audio.ownFormat.sampleRate = 48000;
    Restart(OwnMixing);
    const TemporaryFolder folder;
    const Sound sound = RisingTones(20000, 2, 48000);
    ASSERT_EQ(StartSoundCaptureFile(folder.path + "/heard.wav"), 0);
    Play(sound);
    Pull(20000);
    ASSERT_EQ(FinishSoundCaptureFile(), 0);
    EXPECT_EQ(FinishSoundCaptureFile(), -1);

    const FileBytes file = Platform::ReadWholeFile(folder.path + "/heard.wav").value();
    // 46 bytes precede the samples, and each frame takes 4, which makes 80046 in all.
    EXPECT_EQ(file.size(), 46 + 20000 * 4u);
    const auto reader = Platform::SoundReader::Open(Platform::MediaBytesOf(file));
    ASSERT_TRUE(reader);
    EXPECT_EQ(reader->SampleRate(), 48000);
    EXPECT_EQ(reader->FrameCount(), 20000);
    std::vector<int16_t> samples(sound.samples.size());
    reader->Read(samples);
    EXPECT_EQ(samples, sound.samples);
}

// A second tone replaces the first. If the old one went on, the pitch would miss the limit of 1
// Hz, or the level would exceed 16384, which is half of full scale.
TEST_F(SoundOutputs, BeepOneToneAtATime) {
    for (const int hertz : {440, 1234, 3000, 100}) {
        ASSERT_EQ(PlayBeep(hertz), 0);
        // Skips what was mixed ahead before the new tone, so that only the new one is measured.
        Pull(1500);
        const std::vector<int> heard = Pull(44100);
        EXPECT_NEAR(PitchOf(heard), hertz, 1);
        EXPECT_NEAR(Loudest(heard), 16384, 10);
    }
    PauseSoundSystem(true);
    EXPECT_EQ(Loudest(Pull(100)), 0);
    PauseSoundSystem(false);
    StopBeep();
    // The beep ends with a delay: some of the tone is still heard within these 1500 frames, and
    // nothing after them.
    EXPECT_GT(Loudest(Pull(1500)), 10000);
    EXPECT_EQ(Loudest(Pull(100)), 0);
    EXPECT_EQ(PlayBeep(0), -1);
}

} // namespace
} // namespace ReRuv
