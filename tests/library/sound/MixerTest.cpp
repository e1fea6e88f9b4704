/*
 * Checks the arithmetic of the mixer with samples whose values tell their own index, so a mixed
 * value shows which frame was played and what was added to it. Buffers are attached to one shared
 * mixer, are played and then mixed by hand in blocks of chosen length. The volume formulas, the
 * peak limiter and the writing of device formats are tested directly, without that mixer.
 */
#include "library/sound/mix/PeakLimiter.h"
#include "library/sound/mix/SoundBuffer.h"
#include "library/sound/mix/WriteFrames.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

namespace ReRuv {
namespace {

constexpr int MixRate = 44100;
const auto mixer = std::make_shared<Mixer>(OwnRules, MixRate);

// Sample i has the value i + 1 on the left side, and ten times as much on the right.
std::shared_ptr<WaveData> Steps(int frames, int sampleRate = MixRate) {
    // The right value fits into 16 bits up to frame 3276.
    auto data = std::make_shared<WaveData>();
    data->format = {2, sampleRate};
    for (int i = 1; i <= frames; ++i)
        data->samples.insert(data->samples.end(), {int16_t(i), int16_t(i * 10)});
    return data;
}

std::vector<double> Mix(int frames, int side = 0) {
    std::vector<float> out(size_t(frames) * 2);
    mixer->Mix(out);
    std::vector<double> heard;
    // Scales back to 16-bit values. The factor is a power of two, so small whole numbers and their
    // halves can be compared exactly.
    for (size_t i = size_t(side); i < out.size(); i += 2) heard.push_back(double(out[i]) * 32768);
    return heard;
}

TEST(Mixing, PlaysOnceOrRoundAndRoundAtAnySpeed) {
    const struct {
        // A frequency of 0 means the rate of the samples, any other takes its place: 132300 Hz
        // steps three frames at a time and hears 1, 4, 3, 2.
        int sampleRate, hertz;
        bool loop;
        // Half steps lie between two samples. After the last one, a single play fades towards
        // silence (4, 2, 0), while a loop moves towards its first sample (4, 2.5, 1).
        std::vector<double> heard;
        int64_t position;
    } cases[] = {
        {44100, 0, false, {1, 2, 3, 4, 0, 0, 0}, 4},
        {44100, 0, true, {1, 2, 3, 4, 1, 2, 3}, 3},
        {22050, 0, false, {1, 1.5, 2, 2.5, 3, 3.5, 4, 2, 0}, 4},
        {22050, 0, true, {1, 1.5, 2, 2.5, 3, 3.5, 4, 2.5, 1}, 0},
        {22050, 44100, true, {1, 2, 3, 4, 1}, 1},
        {44100, 132300, true, {1, 4, 3, 2, 1}, 3},
    };
    for (const auto& [sampleRate, hertz, loop, heard, position] : cases) {
        SoundBuffer buffer(mixer, Steps(4, sampleRate));
        buffer.Apply({.frequency = hertz});
        buffer.Play(loop);
        EXPECT_EQ(Mix(int(heard.size())), heard) << sampleRate << " " << hertz << " " << loop;
        EXPECT_EQ(buffer.IsPlaying(), loop);
        EXPECT_EQ(buffer.GetPosition(), position);
    }
}

TEST(Mixing, AddsOverlappingSoundsOfSharedSamples) {
    const auto data = Steps(100);
    SoundBuffer first(mixer, data), second(mixer, data);
    first.Play(false);
    Mix(10);
    second.Play(false);
    // The first sound is at its eleventh sample when the second begins, which gives 11 + 1, 12 + 2
    // and 13 + 3.
    EXPECT_EQ(Mix(3), (std::vector<double>{12, 14, 16}));
    first.Stop();
    EXPECT_EQ(Mix(2), (std::vector<double>{4, 5}));
    first.Play(false); // continues where it stopped
    EXPECT_EQ(Mix(1), std::vector<double>{14 + 6});
}

struct PeriodicDevice : Platform::AudioDevice {
    PeriodicDevice() { periodFrames = 1024; }
    // Nothing is pulled by the device itself. The test mixes by hand and moves the clock below.
    void Start(Pull) override {}
    int64_t HeardFrames() const override { return heard; }
    bool IsLost() const override { return false; }

    int64_t heard = 0;
};

// Each sound is a single frame of value 1, so two that start together show up as a 2.
TEST(Mixing, EffectsKeepTheirDistancesOnADeviceWithLongPeriods) {
    constexpr int Distance = 3675, Nearly = 128, Count = 10;
    PeriodicDevice device;
    mixer->SetDevice(&device);
    SoundBuffer effect(mixer, Steps(1)), layer(mixer, Steps(1));
    std::vector<double> mixed;
    for (; device.heard < Count * Distance; ++device.heard) {
        // A whole period is mixed at once. Sounds that simply began at the next period would lie
        // 3072 or 4096 frames apart, far more than 128 away from 3675.
        if (device.heard % device.PeriodFrames() == 0)
            for (const double sample : Mix(device.PeriodFrames())) mixed.push_back(sample);
        const int64_t moment = device.heard % Distance;
        if (moment > 1) continue;
        // The layer starts one frame after the effect and must still land on the same mixed frame.
        SoundBuffer& started = moment == 0 ? effect : layer;
        started.SetPosition(0);
        started.Play(false);
    }
    StreamBuffer music(mixer, {1, MixRate}, 10);
    music.Feed(std::array<int16_t, 1>{7});
    music.Play(true);
    EXPECT_EQ(Mix(1)[0], 7) << "a jump in music must leave no gap";
    music.Stop();
    effect.SetPosition(0);
    effect.Play(false);
    EXPECT_EQ(Mix(1)[0], 1) << "nor must an effect in place of another sound";
    // In the second round the layer is stopped before any of it has been mixed.
    for (int i = 0; i < 2; ++i) {
        layer.Stop();
        layer.SetPosition(0);
        layer.Play(false);
    }
    effect.SetPosition(0);
    effect.Play(false);
    EXPECT_EQ(Mix(1)[0], 0)
        << "effects that are begun anew while they sound, or start with one, belong to a series";
    // The mixer outlives this device, and the assertion below can leave the test early, so it is
    // detached first.
    mixer->SetDevice(nullptr);

    std::vector<int> begins;
    for (int i = 0; i < std::ssize(mixed); ++i)
        if (mixed[size_t(i)] == 2) begins.push_back(i); // both layers
    ASSERT_EQ(begins.size(), Count);
    for (size_t i = 1; i < Count; ++i) EXPECT_NEAR(begins[i] - begins[i - 1], Distance, Nearly) << i;
}

TEST(Mixing, VolumeAndPanLowerTheSides) {
    const struct {
        // Both are hundredths of a decibel: -1000 is ten to the power of -0.5. A positive pan
        // lowers the left side, a negative one the right.
        int level, pan;
        double left, right;
    } cases[] = {{0, 0, 1, 1},      {-1000, 0, 0.316228, 0.316228}, {SilentLevel, 0, 0, 0},
                 {-20000, 0, 0, 0}, {0, 600, 0.501187, 1},          {0, -600, 1, 0.501187},
                 {0, 20000, 0, 1}};
    for (const auto& [level, pan, left, right] : cases) {
        const StereoGain gain = GainOf(level, std::clamp(pan, -MostPan, MostPan));
        EXPECT_NEAR(gain.left, left, 1e-6) << level << " " << pan;
        EXPECT_NEAR(gain.right, right, 1e-6) << level << " " << pan;
    }
    // Without a bound this would be ten to the power of 45, too large for a float.
    EXPECT_TRUE(std::isfinite(LevelFactor(90000)));
    // 5000 * log10(100 / 255) is -2032.7, and with a factor of 1000 it is -406.5; the fraction is
    // cut off. Volume 1 would come to about -12033 and already counts as silence.
    EXPECT_EQ(LevelOfVolume(100, false), -2032);
    EXPECT_EQ(LevelOfVolume(100, true), -406);
    EXPECT_EQ(LevelOfVolume(255, false), 0);
    EXPECT_EQ(LevelOfVolume(0, false), SilentLevel);
    EXPECT_EQ(LevelOfVolume(1, false), SilentLevel);
}

TEST(Mixing, PeaksComeDownToTheLimitAndTheVolumeRecovers) {
    constexpr int Recovery = 100;
    PeakLimiter limiter(Recovery);
    std::vector<float> quiet(20, 0.5f);
    limiter.Process(quiet);
    EXPECT_EQ(quiet, std::vector<float>(20, 0.5f));

    std::vector<float> loud(2 * (Recovery + 20), 0.5f);
    // This peak needs half the volume. Both sides of the frame get the same factor, so the right
    // one falls to 0.25.
    loud[0] = -2;
    limiter.Process(loud);
    EXPECT_FLOAT_EQ(loud[0], -1);
    EXPECT_FLOAT_EQ(loud[1], 0.25f);
    // The samples are interleaved, so this is frame 50 of 100, where the factor is back at 0.75.
    EXPECT_NEAR(loud[Recovery], 0.375f, 0.003f); // half of the volume has come back
    EXPECT_FLOAT_EQ(loud[2 * Recovery + 2], 0.5f);
}

TEST(Mixing, WritesEveryFormatOfADevice) {
    using Platform::SampleType;
    // The two frames are (1, -0.5) and (0.25, 0.25). Full volume is cut to the highest number of
    // the format. A single channel gets the mean of both sides, 0.25 each time, and a third one
    // stays silent.
    const struct {
        Platform::AudioFormat format;
        std::vector<uint8_t> bytes;
    } cases[] = {
        {{.type = SampleType::Int16}, {0xFF, 0x7F, 0, 0xC0, 0, 0x20, 0, 0x20}},
        {{.type = SampleType::Int16, .planar = true}, {0xFF, 0x7F, 0, 0x20, 0, 0xC0, 0, 0x20}},
        {{.channels = 3, .type = SampleType::Int16}, {0xFF, 0x7F, 0, 0xC0, 0, 0, 0, 0x20, 0, 0x20, 0, 0}},
        {{.type = SampleType::Int24}, {0xFF, 0xFF, 0x7F, 0, 0, 0xC0, 0, 0, 0x20, 0, 0, 0x20}},
        {{.channels = 1, .type = SampleType::Int24In32}, {0, 0, 0x20, 0, 0, 0, 0x20, 0}},
        {{.channels = 1, .type = SampleType::Int32}, {0, 0, 0, 0x20, 0, 0, 0, 0x20}},
        {{.channels = 1, .type = SampleType::Float}, {0, 0, 0x80, 0x3E, 0, 0, 0x80, 0x3E}},
    };
    for (const auto& [format, bytes] : cases) {
        // The filling shows any byte that is left unwritten, such as those of the silent channel.
        std::vector<uint8_t> written(bytes.size(), 0x55);
        WriteFrames(std::array{1.0f, -0.5f, 0.25f, 0.25f}, format.type,
                    Platform::SilentBlock(format, written.data(), 2));
        EXPECT_EQ(written, bytes);
    }
}

} // namespace
} // namespace ReRuv
