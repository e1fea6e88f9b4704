#include "library/sound/SoundApi.h"
#include "library/sound/SoundLevels.h"
#include "runtime/data/Database.h"
#include "runtime/presentation/sound/MidiPlayer.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/presentation/state/WindowTransitionState.h"
#include "runtime/shell/GameIni.h"
#include "tests/support/SoundWriter.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <fstream>

namespace Tarnel {
namespace {

using namespace TestSupport;

constexpr int FrameSamples = 735; // at 60 frames a second
constexpr int WaveHeader = 44;

// The same value all the time, so that what is heard is the volume. Silent files are told apart by their tone.
TestSupport::Sound Level(int16_t value, int frames) {
    return {2, 44100, std::vector<int16_t>(size_t(frames) * 2, value)};
}

class SoundManagerTest : public testing::Test {
protected:
    SoundManagerTest() {
        setenv("SDL_AUDIODRIVER", "none", 1);
        ReRuv::InitializeSoundSystem();
        GameWriter writer;
        writer.basicData.settingWords[15] = 312;
        const auto list = [&](SystemTable table, std::vector<Table::Row> rows) {
            rows.resize(rows.size() + 10); // spare ones
            writer.system[table].rows = std::move(rows);
        };
        list(Music, {{"Loud", {"loud.wav", 100, 100}}, {"Half", {"half.wav", 0, 200, 500}}, {"Midi", {"song.mid"}}});
        list(BackgroundSounds, {{"Wind", {"half.wav", 100}}});
        list(SoundEffects, {{"Click", {"click.wav", 100}}, {"Missing", {"missing.wav"}}});
        Write(writer);
        Add("loud.wav", WaveFile(Level(16000, 88200)));
        Add("half.wav", WaveFile(Level(8000, 88200)));
        Add("click.wav", WaveFile(Level(4000, 10 * FrameSamples)));
    }
    ~SoundManagerTest() override {
        game.game.sound.Reset();
        ReRuv::TerminateSoundSystem();
    }

    void Write(const GameWriter& writer) {
        ASSERT_TRUE(game.Write(writer));
        LoadDatabases();
        game.game.basicData = writer.basicData;
        RecordSpareSoundSlots(game.game.windows);
    }
    void Add(const std::string& name, const FileBytes& bytes) {
        std::ofstream(game.game.values.dataFolderPath + name, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    }

    // One frame of the game. Gives what the left side said at its end.
    int Frame() {
        sound.UpdateFades();
        std::vector<float> mix(FrameSamples * 2);
        EXPECT_EQ(ReRuv::PullMixedSound(mix), 0);
        return int(std::lround(mix[mix.size() - 2] * 32768));
    }
    int Frames(int count) {
        int last = 0;
        while (count-- > 0) last = Frame();
        return last;
    }
    static int Heard(int sample, int volume) { // percent
        return int(std::lround(float(sample) * ReRuv::LevelFactor(ReRuv::LevelOfVolume(volume * 5 / 2, false))));
    }

    TestGame game;
    SoundManager& sound = game.game.sound;
    SystemState& state = game.game.state;
};

TEST_F(SoundManagerTest, MusicFadesOverIntoTheNext) {
    sound.Play(SoundBgm, 0, 0, 0, -1);
    EXPECT_NEAR(Frames(3), Heard(16000, 100), 1);
    EXPECT_EQ(state.currentBgmFile, "loud.wav");

    sound.Play(SoundBgm, 1, 60, 0, -1);
    EXPECT_NEAR(Frames(31), Heard(16000, 50) + Heard(8000, 49), 2);
    EXPECT_NEAR(Frames(31), Heard(8000, 100), 1);
    EXPECT_EQ(sound.CountLoadedSounds(), 1); // the old one is released
}

} // namespace
} // namespace Tarnel
