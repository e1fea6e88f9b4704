// The sound system without a device, for one test.
#pragma once

#include "library/sound/SoundApi.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <vector>

namespace ReRuv {

class SoundSystemRun : public testing::Test {
protected:
    SoundSystemRun() {
        setenv("SDL_AUDIODRIVER", "none", 1);
        EXPECT_EQ(InitializeSoundSystem(), 0);
    }
    ~SoundSystemRun() override {
        SetSoundLoadDataType(DecodedWhole);
        EXPECT_EQ(TerminateSoundSystem(), 0);
    }

    // Interleaved, in the steps of 16-bit samples.
    static std::vector<int> Pull(int frames) {
        std::vector<float> mix(size_t(frames) * 2);
        EXPECT_EQ(PullMixedSound(mix), 0);
        std::vector<int> samples;
        for (const float sample : mix) samples.push_back(int(std::lround(sample * 32768)));
        return samples;
    }
};

} // namespace ReRuv
