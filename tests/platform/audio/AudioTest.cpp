#include "platform/audio/AudioDevice.h"
#include "platform/audio/MidiSynth.h"
#include "tests/support/RecordedAudio.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <thread>
#include <utility>

namespace Platform {
namespace {

TEST(AudioDevice, PullsWhileItIsOpenAndHearsNoMoreThanThat) {
    const TestSupport::RecordedAudio recorded;
    for (const AudioAccess access : {AudioAccess::Shared, AudioAccess::Direct, AudioAccess::Silent}) {
        // Declared before the device, so that it outlives the callback, which holds a reference to
        // it. It is atomic because the callback may run on another thread.
        std::atomic<int64_t> pulled = 0;
        auto device = AudioDevice::Open({access, "hwRecorder", {48000, 2, SampleType::Int16}, false, 480});
        ASSERT_TRUE(device);
        EXPECT_EQ(device->PeriodFrames(), 480);
        device->Start([&](const AudioBlock& block) { pulled += block.frames; });
        // Runs until 2000 frames are heard, a little more than four periods of 480. The exchange
        // keeps the last position in before, so the position can be seen never to go back.
        for (int64_t heard = 0; heard < 2000; std::this_thread::yield()) {
            const int64_t before = std::exchange(heard, device->HeardFrames());
            ASSERT_GE(heard, before);
            // heard was read before pulled, so frames that are pulled in between can't make this
            // fail.
            ASSERT_LE(heard, pulled);
        }
        EXPECT_FALSE(device->IsLost());
        // Closing the device must end the pulling: the count taken just afterwards may not grow
        // during the next 30 ms.
        device.reset();
        const int64_t atTheEnd = pulled;
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        EXPECT_EQ(pulled, atTheEnd);
    }
}

TEST(AudioDevice, ACardRefusesWhatItCannotPlayOrOffersItsOwn) {
    const TestSupport::RecordedAudio recorded;
    const std::vector<AudioCard> cards = AudioCards();
    ASSERT_EQ(cards.size(), 1u);
    // The request leaves the format at its default, which this card refuses with direct access.
    // With takesOwnFormat the same request succeeds, and the device tells which format it chose.
    AudioRequest floats = {.access = AudioAccess::Direct, .card = cards[0].name};
    EXPECT_FALSE(AudioDevice::Open(floats));
    floats.takesOwnFormat = true;
    EXPECT_EQ(AudioDevice::Open(floats)->Format().type, SampleType::Int32);
    floats.card = "hwNone";
    EXPECT_FALSE(AudioDevice::Open(floats));
}

TEST(AudioDevice, NotesOutputsThatComeOrGo) {
    const auto device = AudioDevice::Open({.access = AudioAccess::Silent});
    // SDL announces the devices it finds at its start as added ones. Those events must be through
    // before the first check.
    SDL_PumpEvents();
    EXPECT_FALSE(TakeAudioDeviceChange()) << "the devices that were there before are no change";
    // The microphone comes first, so a change that it set by mistake shows up in its own round and
    // is not taken for that of the output.
    for (const bool isMicrophone : {true, false}) {
        SDL_Event event{.adevice = {.type = SDL_AUDIODEVICEADDED, .iscapture = isMicrophone}};
        SDL_PushEvent(&event);
        EXPECT_EQ(TakeAudioDeviceChange(), !isMicrophone);
    }
}

TEST(MidiSynth, SoundsFromTheKeyDownToTheReset) {
    const auto synth = MidiSynth::Open(44100);
    if (!synth) GTEST_SKIP() << "this machine has no sound font for MIDI";
    // 8820 floats are 4410 stereo frames, a tenth of a second.
    std::vector<float> out(8820);
    const auto loudest = [&] {
        synth->Render(out);
        // The projection finds the sample farthest from zero but returns it with its sign, hence
        // the second abs.
        return std::abs(*std::ranges::max_element(out, {}, [](float sample) { return std::abs(sample); }));
    };
    EXPECT_LT(loudest(), 1e-4f);
    // Key 60 goes down on channel 0 with a velocity of 100.
    synth->Send(std::array<uint8_t, 3>{0x90, 60, 100});
    EXPECT_GT(loudest(), 0.01f);
    synth->Reset();
    // The limit is twenty times that of the silence at the start, which leaves room for a faint
    // remainder after the reset.
    EXPECT_LT(loudest(), 2e-3f);
    // Nothing is expected of these but that Send survives them: no bytes, a status without data, a
    // system message without an end, one without content, and data without a status.
    for (const std::vector<uint8_t>& odd :
         std::vector<std::vector<uint8_t>>{{}, {0x90}, {0xF0}, {0xF0, 0xF7}, {0x05}})
        synth->Send(odd);
}

// A piece that begins with a reset sends it at each return to its beginning.
TEST(MidiSynth, AResetMakesNoClick) {
    const auto synth = MidiSynth::Open(44100);
    if (!synth) GTEST_SKIP() << "this machine has no sound font for MIDI";
    constexpr uint8_t Program = 0xC0, Controller = 0xB0, Organ = 19;
    synth->Send(std::array{Program, Organ});
    // Controllers 91 and 93 set the depth of reverb and chorus. At their highest they add a tail
    // that a reset could cut off.
    for (const uint8_t echo : {91, 93}) synth->Send(std::array{Controller, echo, uint8_t(127)});
    for (uint8_t key = 40; key < 60; key += 5) synth->Send(std::array<uint8_t, 3>{0x90, key, 127});
    std::array<float, 2 * 64> out{};
    // out[126] is the left sample of the last of 64 frames. After 500 blocks, about 0.7 s, the
    // loop goes on until this sample is far from zero, since a cut there would be a clear step. It
    // gives up after 1000 blocks.
    for (int i = 0; i < 500 || (i < 1000 && std::abs(out[126]) < 0.3f); ++i) synth->Render(out);
    const float before = out[126];
    ASSERT_GE(std::abs(before), 0.3f);
    // This is the GS reset. The byte before 0xF7 is its checksum: 0x40 + 0x7F = 0xBF, and 0x41
    // fills that up to 0x100, a multiple of 128.
    synth->Send(std::array<uint8_t, 11>{0xF0, 0x41, 0x10, 0x42, 0x12, 0x40, 0, 0x7F, 0, 0x41, 0xF7});
    synth->Render(out);
    // out[0] follows directly on the sample kept in before, so their distance is the size of the
    // step.
    EXPECT_NEAR(out[0], before, 0.1f);
}

using Messages = std::vector<std::vector<uint8_t>>;

// The loudness of a snare drum, or of what sounds in its place, in four steps of 0.15 s.
std::array<float, 4> HearSnare(MidiSynth& synth, uint8_t channel, const Messages& before = {}) {
    // The reset comes first because the cases share one synthesizer: neither notes nor drum
    // settings of the last case may reach this one.
    synth.Reset();
    for (const auto& message : before) synth.Send(message);
    // The low four bits of the status are the channel, so channel 9 gives 0x99. Key 38 is the
    // snare on a drum channel and an ordinary note on others.
    synth.Send(std::array<uint8_t, 3>{uint8_t(0x90 | channel), 38, 100});
    std::array<float, 4> loudness;
    for (float& loudest : loudness) {
        std::vector<float> out(2 * 6615);
        synth.Render(out);
        loudest = std::ranges::max(out);
    }
    return loudness;
}

TEST(MidiSynth, ADrumIsHeardOnce) {
    const auto synth = MidiSynth::Open(44100);
    if (!synth) GTEST_SKIP() << "this machine has no sound font for MIDI";
    const auto snare = HearSnare(*synth, 9);
    // A drum that was struck again or held on would be about as loud in the second step as in the
    // first.
    EXPECT_LT(snare[1], snare[0] / 5);
}

TEST(MidiSynth, DrumsFollowTheRulesThatAPieceChooses) {
    const auto synth = MidiSynth::Open(44100);
    if (!synth) GTEST_SKIP() << "this machine has no sound font for MIDI";
    // The first message switches XG on. The second makes a part a drum part by GS, and its
    // checksum is 0x10, since 0x40 + 0x1A + 0x15 + 1 = 0x70 and 0x80 - 0x70 = 0x10.
    const std::vector<uint8_t> xg = {0xF0, 0x43, 0x10, 0x4C, 0, 0, 0x7E, 0, 0xF7},
                               gsDrumsOn11 = {0xF0, 0x41, 0x10, 0x42, 0x12, 0x40, 0x1A, 0x15, 1, 0x10, 0xF7};
    // Channels count from 0 here, so 10 is the one that musicians call 11. The same bank 127 and
    // program 0 give drums after the XG message and a melody without it. The last step that
    // HearSnare measures, from 0.45 to 0.6 s, tells a drum that has died away from a note that
    // still sounds.
    const struct {
        const char* name;
        uint8_t channel;
        Messages before;
        bool isDrum;
    } cases[] = {
        {"a second drum part by GS", 10, {gsDrumsOn11}, true},
        {"and by XG", 10, {xg, {0xBA, 0, 127}, {0xCA, 0}}, true},
        {"a melody after an XG piece", 10, {{0xBA, 0, 127}, {0xCA, 0}}, false},
        {"drums of an XG piece that chooses bank 0", 9, {xg, {0xB9, 0, 0}, {0xB9, 32, 0}, {0xC9, 0}}, true}};
    // The other instrument is a piano, which goes on.
    for (const auto& [name, channel, before, isDrum] : cases)
        EXPECT_EQ(HearSnare(*synth, channel, before).back() < 0.01f, isDrum) << name;
}

} // namespace
} // namespace Platform
