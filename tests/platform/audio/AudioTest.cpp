#include "platform/audio/AudioDevice.h"
#include "platform/audio/MidiSynth.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>
#include <vector>

namespace Platform {
namespace {

// Sets a variable of the environment for one test.
struct Setting {
    Setting(const char* given, const std::string& value) : name(given) {
        if (const char* old = std::getenv(given)) before = old;
        setenv(name, value.c_str(), 1);
    }
    ~Setting() { before.empty() ? unsetenv(name) : setenv(name, before.c_str(), 1); }
    const char* name;
    std::string before;
};

TEST(AudioDevice, PlaysWhatItPullsAndStopsPullingWhenClosed) {
    const std::string path =
        std::filesystem::temp_directory_path() / ("tarnel-audio-" + std::to_string(getpid()));
    std::atomic<int> pulled = 0;
    {
        const Setting driver("SDL_AUDIODRIVER", "disk"),
            file("SDL_DISKAUDIOFILE", path); // SDL writes it down
        const auto device = AudioDevice::Open(44100, 512, [&](std::span<float> out) {
            for (float& sample : out) sample = float(pulled++);
        });
        ASSERT_TRUE(device);
        EXPECT_FALSE(device->IsLost());
        while (pulled < 5000) std::this_thread::yield();
    }
    const int atTheEnd = pulled;
    std::this_thread::sleep_for(std::chrono::milliseconds(30));
    EXPECT_EQ(pulled, atTheEnd);

    std::vector<float> written(std::filesystem::file_size(path) / sizeof(float));
    std::ifstream(path, std::ios::binary)
        .read(reinterpret_cast<char*>(written.data()), std::streamsize(written.size() * sizeof(float)));
    // The device may have begun with silence.
    const auto second = std::ranges::find(written, 1.0f);
    ASSERT_GT(written.end() - second, 2000);
    for (int i = 0; i < 2000; ++i) ASSERT_EQ(second[i], float(i + 1));
    std::filesystem::remove(path);
}

TEST(AudioDevice, KeepsTheTimeOnMachinesWithoutSound) {
    const Setting driver("SDL_AUDIODRIVER", "no such driver");
    std::atomic<int> pulls = 0;
    const auto device = AudioDevice::Open(44100, 512, [&](std::span<float>) { ++pulls; });
    ASSERT_TRUE(device);
    while (pulls < 3) std::this_thread::yield();
}

TEST(AudioDevice, IsNoneWhereTheEnvironmentSaysSo) {
    for (const char* name : {"none", "dummy"}) {
        const Setting driver("SDL_AUDIODRIVER", name);
        EXPECT_FALSE(AudioDevice::Open(44100, 512, [](std::span<float>) {}));
    }
}

TEST(MidiSynth, SoundsFromTheKeyDownToTheReset) {
    const auto synth = MidiSynth::Open(44100);
    if (!synth) GTEST_SKIP() << "no sound font here";
    std::vector<float> out(8820);
    const auto loudest = [&] {
        synth->Render(out);
        return std::abs(*std::ranges::max_element(out, {}, [](float sample) { return std::abs(sample); }));
    };
    EXPECT_LT(loudest(), 1e-4f);
    synth->Send(std::array<uint8_t, 3>{0x90, 60, 100});
    EXPECT_GT(loudest(), 0.01f);
    synth->Reset();
    EXPECT_LT(loudest(), 1e-3f);
    for (const std::vector<uint8_t>& odd :
         std::vector<std::vector<uint8_t>>{{}, {0x90}, {0xF0}, {0xF0, 0xF7}, {0x05}})
        synth->Send(odd);
}

} // namespace
} // namespace Platform
