// A sound system on a fake device, for one test.
#pragma once

#include "authoring/FakeAudio.h"
#include "authoring/SoundWriter.h"
#include "library/sound/SoundApi.h"
#include "library/sound/SoundSystem.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

namespace ReRuv {

// Selects WASAPI with the library's own mixing. The two below skip WASAPI: Voices then takes
// XAudio2, and Buffers, which doesn't select it, ends at DirectSound.
constexpr OutputSettings OwnMixing = {};
constexpr OutputSettings Voices = {.wasapiSkipped = true, .xaudio2Selected = true};
constexpr OutputSettings Buffers = {.wasapiSkipped = true};

inline Authoring::Sound Constant(int16_t value, int frames, int sampleRate = 44100) {
    return {1, sampleRate, std::vector<int16_t>(size_t(frames), value)};
}

// Mono at 44100 with a peak of 10000, which leaves headroom for raised volumes.
inline Authoring::Sound Tone(double hertz, int frames) {
    Authoring::Sound sound{1, 44100, {}};
    for (int i = 0; i < frames; ++i)
        sound.samples.push_back(int16_t(10000 * std::sin(2 * std::numbers::pi * hertz * i / 44100)));
    return sound;
}

// The pitch of the left side, from how often it rises through 0.
inline double PitchOf(const std::vector<int>& heard, int sampleRate = 44100) {
    int waves = 0;
    // Counts steps from below 0 to 0 or above, comparing a frame with the one before it. 441 such
    // steps in 44100 frames give 441 Hz, so one second resolves 1 Hz. At least one frame is needed
    // for the division.
    for (size_t i = 2; i < heard.size(); i += 2) waves += heard[i - 2] < 0 && heard[i] >= 0;
    return waves * double(sampleRate) / double(heard.size() / 2);
}

inline int Loudest(const std::vector<int>& heard, size_t side = 0) {
    int most = 0;
    for (size_t i = side; i < heard.size(); i += 2) most = std::max(most, std::abs(heard[i]));
    return most;
}

// Starts the default output for each test and closes the system afterwards.
class SoundSystemRun : public testing::Test {
protected:
    SoundSystemRun() { EXPECT_EQ(Restart(OwnMixing), 0); }
    ~SoundSystemRun() override { TerminateSoundSystem(); }

    static int Restart(const OutputSettings& settings) {
        // Settings and a new start are only accepted while the system is closed, so this comes
        // first.
        TerminateSoundSystem();
        SetSoundOutputSettings(settings);
        return InitializeSoundSystem();
    }

    // Samples of both sides in turn, in 16-bit levels.
    std::vector<int> Pull(int frames) {
        std::vector<int> samples;
        // Full scale is 32768 and doesn't fit into int16_t, hence int.
        for (const float sample : audio.Pump(frames)) samples.push_back(int(std::lround(sample * 32768)));
        return samples;
    }

    static int Load(const Authoring::Sound& sound, const SoundLoadParams& params = {}) {
        return LoadSoundHandleFromMemImage(params, Authoring::WaveFile(sound), 1);
    }
    // Loops unless told otherwise. The last argument of PlaySoundHandle starts the sound from its
    // beginning.
    static int Play(const Authoring::Sound& sound, const SoundLoadParams& params = {},
                    int playType = PlayLooping) {
        const int handle = Load(sound, params);
        EXPECT_EQ(PlaySoundHandle(handle, playType, 1), 0);
        return handle;
    }

    // As a member it is built before the constructor's body starts the system, and it is destroyed
    // after the destructor has closed it.
    Authoring::FakeAudio audio;
};

} // namespace ReRuv
