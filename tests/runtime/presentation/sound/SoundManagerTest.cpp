/*
 * Plays music, background sound and effects through the game's sound manager and checks the
 * samples that come out. The fixture writes a small game with listed sounds, puts sound files into
 * its data folder and takes the output from a fake audio device, one game frame at a time. Several
 * of the files hold one constant sample, so a single number shows which sounds play and how loud
 * they are. Tests start sounds by entry number, by file name or by script command, and then let
 * frames pass before they compare levels, positions, entry numbers and the count of loaded sounds.
 */
#include "runtime/presentation/sound/SoundManager.h"
#include "authoring/FakeAudio.h"
#include "authoring/SoundWriter.h"
#include "library/files/ByteWriter.h"
#include "library/sound/SoundApi.h"
#include "library/sound/SoundLevels.h"
#include "library/sound/SoundSystem.h"
#include "library/sound/convert/SoundConverter.h"
#include "runtime/base/GameIni.h"
#include "runtime/data/Database.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/MoveRoutes.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/sound/MidiPlayer.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/variables/SystemVariables.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <functional>

namespace Tarnel {
namespace {

using namespace Authoring;
using namespace TestSupport;

// 44100 samples a second divided by 60 make 735 for each side.
constexpr int FrameSamples = 735; // at 60 frames a second
constexpr int AllDone = SoundManager::AllDone;
enum { BgmNumber = 1, BgsNumber, BgmPosition, BgsPosition, BgmLength, BgsLength }; // system values

// A sound whose samples are all equal, so that their level shows the volume.
FileBytes Level(int16_t value, int frames) {
    return WaveFile({2, 44100, std::vector<int16_t>(size_t(frames) * 2, value)});
}

// One quarter note of 500 ms, then silence until 1000 ms.
FileBytes Tune() {
    // Each event follows its delay in ticks. The header sets 96 ticks to a quarter note, which
    // lasts 500 ms where no tempo is given: the note ends at tick 96 and the track at tick 192,
    // which is 1000 ms.
    const FileBytes track = {0, 0xC0, 16, 0, 0x90, 60, 100, 96, 0x80, 60, 0, 96, 0xFF, 0x2F, 0};
    FileBytes file = {'M', 'T', 'h', 'd', 0,   0,   0,   6, 0, 0, 0,
                      1,   0,   96,  'M', 'T', 'r', 'k', 0, 0, 0, uint8_t(track.size())};
    file.insert(file.end(), track.begin(), track.end());
    return file;
}

// `audio` is declared before `game`, so it is built first and destroyed last. The lists written
// here fix numbers that tests expect: with six pieces of music and three effects, the first spare
// entries are 6 and 3. They are recorded after LoadDatabases because they come behind the listed
// rows.
class Sounds : public testing::Test {
protected:
    Sounds() {
        ReRuv::SetEnableXAudio2(1);
        ReRuv::InitializeSoundSystem();
        GameWriter writer;
        writer.basicData.settingWords[15] = 312; // data version
        // File, volume, tempo, start of the loop.
        writer.system[Music].rows = {
            {"Loud", {"loud.wav", 100, 0}},          {"Half", {"half.wav", 0, 0}},
            {"Tagged", {"tagged.ogg", 100, 300, 0}}, {"From", {"tagged.ogg", 100, 0, 500}},
            {"Tune", {"tune.mid", 100, 0, 0}},       {"Gone", {"gone.ogg"}}};
        writer.system[BackgroundSounds].rows = {{"Wind", {"half.wav", 100}}, {"Tune", {"tune.mid"}}};
        writer.system[SoundEffects].rows = {
            {"Click", {"click.wav", 50}}, {"Long", {"long.wav", 100}}, {"Gone", {"gone.wav"}}};
        EXPECT_TRUE(game.Write(writer));
        LoadDatabases();
        game.game.basicData = writer.basicData;
        game.game.commonEvents.events = writer.commonEvents;
        game.game.variables.Reset();
        game.game.session.runState = RunGame;
        game.game.interpreter.Setup(true);
        game.game.sound.RecordSpareSoundSlots();

        tagged = EncodeSound("ogg", "libvorbis", RisingTones(88200),
                             {{"LOOPSTART", "20000"}, {"LOOPLENGTH", "30000"}});
        Add("loud.wav", Level(16000, 88200));
        Add("half.wav", Level(8000, 88200));
        // Five frames long. Tests of effects count on it: a click that starts in frame 1 is over
        // after frame 5.
        Add("click.wav", Level(4000, 5 * FrameSamples));
        Add("tagged.ogg", tagged);
        Add("tune.mid", Tune());
    }
    ~Sounds() override {
        sound.Reset();
        ReRuv::TerminateSoundSystem();
    }

    void Add(const std::string& name, const FileBytes& bytes) {
        std::ofstream(game.game.values.dataFolderPath + name, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    }

    // The samples on the left side during one frame of the game.
    std::vector<int> Frame() {
        sound.UpdateFades();
        const std::vector<float> mix = audio.Pump(FrameSamples);
        std::vector<int> heard;
        // The mix alternates left and right, so 1470 values give 735 samples. The factor 32768
        // brings them back to the 16-bit scale of the files.
        for (size_t i = 0; i < mix.size(); i += 2) heard.push_back(int(std::lround(mix[i] * 32768)));
        return heard;
    }
    int Frames(int count) { // returns the last sample
        int last = 0;
        while (count-- > 0) last = Frame().back();
        return last;
    }
    // The script of this one command runs at once and no audio is pumped meanwhile, so sounds
    // stand still until the next frame.
    void Run(EventCommand command) {
        StartInterpreter(game.game.interpreter, Script({std::move(command)}), -1, -1);
        RunInterpreter(game.game.interpreter);
    }
    // The command writes the value into variable 2'000'000, from where it is read back, so a test
    // can't keep a number of its own there.
    int SystemValue(int kind) { // read as the variable-plus command does
        constexpr int32_t Variable = 2'000'000;
        Run({.args = {124, Variable, 3 << 12, kind}});
        return game.game.variables.GetIntVariable(Variable);
    }
    // Whole numbers take the percentage to the scale of LevelOfVolume: 100 gives 250, 50 gives 125
    // and 49 gives 122, as 245 / 2 is cut. The factor comes from the library itself, so tests
    // check which volume is chosen and not the curve.
    static int Heard(int sample, int percent) {
        return int(
            std::lround(float(sample) * ReRuv::LevelFactor(ReRuv::LevelOfVolume(percent * 5 / 2, false))));
    }

    FakeAudio audio;
    TestGame game;
    SoundManager& sound = game.game.sound;
    SystemState& state = game.game.state;
    FileBytes tagged;
};

// The list gives half.wav a volume of 0, yet it must be heard at 100 percent.
TEST_F(Sounds, MusicFadesOverIntoTheNext) {
    sound.Play(SoundBgm, 0, 0, 0, -1);
    EXPECT_NEAR(Frames(3), Heard(16000, 100), 1);
    EXPECT_EQ(state.currentBgmFile, "loud.wav");

    sound.Play(SoundBgm, 1, 60, 0, -1);
    // Halfway through the 60 steps both play: the old music has come down to 50 percent and the
    // new one has reached 49.
    EXPECT_NEAR(Frames(31), Heard(16000, 50) + Heard(8000, 49), 2);
    EXPECT_NEAR(Frames(31), Heard(8000, 100), 1);
    EXPECT_EQ(sound.CountLoadedSounds(), 1); // the old one is released

    game.game.values.frameFactor = 2; // 30 frames a second take half as many steps
    // The number -1 stops the music. Each frame now takes two steps, so the 60 are done after 30
    // frames: 16 leave about half, and 33 leave silence and no loaded sound.
    sound.Play(SoundBgm, -1, 60, 0, -1);
    EXPECT_NEAR(Frames(16), Heard(8000, 50), 2);
    EXPECT_EQ(Frames(17), 0);
    EXPECT_EQ(sound.CountLoadedSounds(), 0);
    EXPECT_EQ(state.currentBgm, -1);
}

// Each case takes a step every 30 frames. Fades take 60, so each step comes in the middle of one.
TEST_F(Sounds, WhatInterruptsAFadeGoesOnFromWhatIsHeard) {
    int kind = SoundBgm;
    const auto name = [&](const std::string& file, int position = 0) {
        // AllDone means that PlayFile has dealt with the request itself, as when the file already
        // plays. Another number is an entry that must still be played.
        const int number = sound.PlayFile(kind, 60, 0, 100, 100, position, file);
        if (number != AllDone) sound.Play(kind, number, 60, position, -1);
    };
    using Step = std::function<void()>;
    const Step wait = [] {};
    const Step loud = [&] { name("loud.wav"); }, half = [&] { name("half.wav"); };
    const Step anew = [&] { name("loud.wav", 500); }, listed = [&] { sound.Play(kind, 0, 60, 0, -1); };
    const Step stop = [&] { sound.Play(kind, -1, 60, 0, -1); };
    const Step soften = [&] { WriteSystemVariable(state, kind == SoundBgm ? 95 : 97, 70); };
    const Step mute = [&] { WriteSystemVariable(state, kind == SoundBgm ? 100 : 101, 0); };
    // The stop comes before the sound has been heard, so the fade must start from silence and not
    // from full volume.
    const Step startAndStop = [&] {
        sound.Play(kind, 0, 0, 0, -1);
        Frames(1); // in which it is still silent
        stop();
    };
    // A step works on what the one before it left. After `loud, wait, wait` the first fade is
    // over, so `half` starts from full volume and the step behind it cuts into the new fade.
    const std::vector<Step> cases[] = {{startAndStop},
                                       {loud, stop, half, loud},
                                       {listed, stop, listed, stop},
                                       {loud, wait, wait, half, half},
                                       {loud, wait, wait, half, listed, anew},
                                       {loud, soften, wait, wait, half, soften},
                                       {loud, mute, wait, wait},
                                       {loud, wait, wait, half, mute}};
    for (kind = SoundBgm; kind <= SoundBgs; ++kind)
        for (size_t number = 0; number < std::size(cases); ++number) {
            int before = 0, loudest = 0;
            for (size_t step = 0; step < cases[number].size(); ++step) {
                cases[number][step]();
                for (int frame = 0; frame < 30; ++frame) {
                    const int now = Frames(1);
                    EXPECT_NEAR(now, before, 1200) << kind << ' ' << number << ' ' << step << ' ' << frame;
                    // `before` takes the new sample inside the call. It isn't reset between steps,
                    // so the change from one step to the next is checked as well.
                    loudest = std::max(loudest, before = now);
                }
            }
            // Case 0 must stay quiet throughout. The others must have been heard, or their small
            // changes would prove nothing.
            EXPECT_EQ(loudest > 1000, number > 0);
            sound.Reset();
            state.currentBgm = state.currentBgs = -1;
            state.bgmVolume = state.bgsVolume = 100;
        }
}

TEST_F(Sounds, MusicLoopsAtItsTagsOrWhereTheListSays) {
    const auto whole =
        ReRuv::SoundConverter::Open(ReRuv::CreateMemoryStream(tagged))->DecodeAll(100000)->samples;
    // A tempo of 300 % must play at 200 %, as it did when these games were made.
    const struct { int number, speed, start, end; } cases[] = {{2, 2, 20000, 50000}, {3, 1, 22050, 50000}};
    // Entry 2 loops by its tags, from 20000 to 20000 + 30000 = 50000. Entry 3 names 500 ms in the
    // list, which is sample 22050; this replaces the tagged start, while the end stays.
    for (const auto& [number, speed, start, end] : cases) {
        sound.Play(SoundBgm, number, 0, 0, -1);
        Frames(3); // from silence to full volume
        int place = 3 * FrameSamples * speed;
        for (int frame = 0; frame < 80; ++frame)
            for (const int heard : Frame()) {
                ASSERT_NEAR(heard, Heard(whole[size_t(place) * 2], 100), 1) << number << " at " << place;
                // At the end the place goes back by the loop's length: for entry 2, 50000 becomes
                // 20000.
                if ((place += speed) >= end) place -= end - start;
            }
    }
}

TEST_F(Sounds, BackgroundSoundPlaysBesideTheMusic) {
    sound.Play(SoundBgm, 0, 0, 0, -1);
    // This volume and the one written as value 97 multiply: half of 40 percent gives the 20
    // expected at the end.
    state.bgsVolume = 40;
    sound.Play(SoundBgs, 0, 0, 0, -1);
    EXPECT_NEAR(Frames(3), Heard(16000, 100) + Heard(8000, 40), 2);
    WriteSystemVariable(state, 95, 60); // volume of the music in percent
    EXPECT_NEAR(Frames(6), Heard(16000, 60) + Heard(8000, 40), 2);
    WriteSystemVariable(state, 97, 50); // volume of the background sound in percent
    EXPECT_NEAR(Frames(6), Heard(16000, 60) + Heard(8000, 20), 2);

    // 15 frames, or 250 ms, have passed. 30 more at double speed add 1000 ms, and 1250 is still
    // below the file's 2000, so no loop disturbs the difference.
    const int before = SystemValue(BgsPosition);
    WriteSystemVariable(state, 98, 200); // twice as fast
    Frames(30);
    EXPECT_NEAR(SystemValue(BgsPosition) - before, 1000, 40);
}

// For effects the third argument is a delay in frames and the last one a tag. The number -1 stops
// the effects with that tag.
TEST_F(Sounds, EffectsOverlapWaitAndStopByTheirTag) {
    const int click = Heard(4000, 50);
    sound.Play(SoundEffect, 0, 0, 0, 7);
    sound.Play(SoundEffect, 0, 0, 0, 0);
    sound.Play(SoundEffect, 0, 3, 0, 8); // starts after 3 frames
    EXPECT_NEAR(Frames(1), 2 * click, 1);
    // Up to frame 4 the first two clicks still play, and the third has joined them. In frame 5 tag
    // 7 is gone and tag 0 plays its last frame.
    EXPECT_NEAR(Frames(3), 3 * click, 1);
    sound.StopSoundEffects(7);
    EXPECT_NEAR(Frames(1), 2 * click, 1);
    // Tag 0 has ended by itself, so frame 6 holds tag 8 alone. That click would last beyond frame
    // 7, so the silence there comes from the stop.
    sound.Play(SoundEffect, -1, 1, 0, 8); // stops in the frame after the next
    EXPECT_NEAR(Frames(1), click, 1);
    EXPECT_EQ(Frames(1), 0);

    state.seVolume = 0;
    sound.PlaySoundEffect(0);
    EXPECT_EQ(Frames(1), 0);
}

TEST_F(Sounds, AStopThatFallsDueLetsOtherTagsStart) {
    // Both wait two frames and fall due together, so the stop for tag 7 is handled in the same
    // frame as the start for tag 3.
    sound.Play(SoundEffect, -1, 2, 0, 7);
    sound.Play(SoundEffect, 0, 2, 0, 3);
    EXPECT_NEAR(Frames(4), Heard(4000, 50), 1);
}

TEST_F(Sounds, LongEffectsPlayAndLeaveTheOthersAlone) {
    // 18100 samples at 100 a second last 181 seconds, yet the file stays small.
    Authoring::Sound slow{1, 100, std::vector<int16_t>(181 * 100, 3000)};
    Add("long.wav", WaveFile(slow));
    sound.PlaySoundEffect(0);
    sound.PlaySoundEffect(1);
    EXPECT_NEAR(Frames(2), Heard(4000, 50) + Heard(3000, 100), 1);
}

TEST_F(Sounds, FilesPlayByName) {
    const auto play = [&](int kind, const std::string& text) {
        const int number = sound.PlayFile(kind, 0, 0, 100, 100, 0, text);
        if (number != AllDone) sound.Play(kind, number, 0, 0, 0);
        return number;
    };
    // The second line of the text is the volume, after either kind of line break. Entries 0 to 5
    // are listed, so the first file gets 6.
    EXPECT_EQ(play(SoundBgm, "loud.wav\r\n50"), 6); // the first spare entry
    EXPECT_NEAR(Frames(3), Heard(16000, 50), 1);
    EXPECT_EQ(play(SoundBgm, "loud.wav\n80"), AllDone); // only its volume changes
    EXPECT_NEAR(Frames(3), Heard(16000, 80), 1);
    EXPECT_EQ(play(SoundBgm, "half.wav"), 7);
    EXPECT_NEAR(Frames(3), Heard(8000, 100), 1);
    play(SoundBgs, "half.wav"); // plays beside the music
    EXPECT_NEAR(Frames(3), 2 * Heard(8000, 100), 2);
    play(SoundBgs, "");
    // Ten spare entries are used in turn: twelve plays take 3 to 12, then 3 and 4 again.
    for (int i = 0; i < 12; ++i) EXPECT_EQ(play(SoundEffect, "click.wav\n50"), 3 + i % 10);
    // The effect overlaps itself as often as it has buffers.
    EXPECT_NEAR(Frames(1), Heard(8000, 100) + 3 * Heard(4000, 50), 2);
    EXPECT_EQ(play(SoundBgm, "\n"), -1);
    EXPECT_EQ(Frames(8), 0);

    // A loaded game brings its music back like this.
    game.game.systemDatabase.WriteDatabaseString(SoundBgm + 1, 6, 0, "loud.wav");
    // The entry still has the volume of 50 from its first play. The 80 changed the sound that was
    // playing, but not the entry.
    sound.LoadSoundFile(SoundBgm, 6, "loud.wav");
    sound.Play(SoundBgm, 6, 0, 0, -1);
    EXPECT_NEAR(Frames(3), Heard(16000, 50), 1);

    // The turn goes on behind 7, the last entry taken, although 6 was played again by number.
    EXPECT_EQ(play(SoundBgm, "tagged.ogg"), 8);
    EXPECT_EQ(play(SoundBgm, "INITIALIZE"), AllDone);
    EXPECT_EQ(Frames(1), 0);
    EXPECT_EQ(sound.CountLoadedSounds(), 0);
    sound.Play(SoundBgm, 0, 0, 0, -1);
    EXPECT_GT(Frames(3), 0) << "listed sounds must still play after INITIALIZE";
    EXPECT_GE(play(SoundEffect, "click.wav"), 3) << "sounds from files must still take spare entries";
}

TEST_F(Sounds, AnEntryPlaysTheFileThatItNamesNow) {
    // Loads loud.wav ahead of time. The list then names half.wav, and what was loaded before must
    // not be used.
    sound.LoadSound(SoundBgm, 0);
    game.game.systemDatabase.WriteDatabaseString(SoundBgm + 1, 0, 0, "half.wav");
    sound.Play(SoundBgm, 0, 0, 0, -1);
    EXPECT_NEAR(Frames(3), Heard(8000, 100), 1);

    const auto list = [&](const char* file) { return sound.PlayFile(SoundBgm, 0, 0, 100, 100, 0, file); };
    sound.Play(SoundBgm, list("half.wav"), 0, 0, -1);
    // The half.wav that plays has entry 6 and these nine take 7 to 15. The call after them comes
    // round to 6 and must replace the file of a playing sound.
    for (int i = 0; i < 9; ++i) list("loud.wav"); // the next would take the entry that plays
    sound.Play(SoundBgm, list("loud.wav"), 0, 0, -1);
    EXPECT_NEAR(Frames(3), Heard(16000, 100), 1);
}

TEST_F(Sounds, ScriptsStartAtAPlaceAndAskWhereItIs) {
    // The second argument of command 140 holds the kind of sound from bit 4 and the way it is
    // named from bit 24. The fifth is the position in milliseconds.
    enum : int32_t { Bgs = 1 << 4, ByFile = 2 << 24 };
    const struct {
        EventCommand command;
        int asked, milliseconds;
    } steps[] = {
        {{.args = {140, 0, 0, 0, 500}}, BgmPosition, 500},
        {{.args = {140, 0, 0, 0, 1200}}, BgmPosition, 1200}, // the music that already plays
        {{.args = {140, 0, 0, 0, 0}}, BgmPosition, 1300},    // goes on
        {{.args = {140, Bgs, 0, 0, 700}}, BgsPosition, 700},
        {{.args = {140, ByFile, 0, 0, 900}, .texts = {"loud.wav"}}, BgmPosition, 900},
        {{.args = {140, ByFile, 0, 0, 300}, .texts = {"loud.wav"}}, BgmPosition, 300},
    };
    // Six frames, 100 ms, pass before each question, hence the 100 added below. The third step
    // finds the music at 1200 + 100 = 1300; a position of 0 must not send it back, so 1400 is
    // expected.
    for (const auto& [command, asked, milliseconds] : steps) {
        Run(command);
        EXPECT_GT(Frames(6), 0);
        EXPECT_NEAR(SystemValue(asked), milliseconds + 100, 20) << milliseconds;
    }
    EXPECT_EQ(std::pair(SystemValue(BgmNumber), SystemValue(BgsNumber)), std::pair(-1, 0));
    EXPECT_EQ(std::pair(SystemValue(BgmLength), SystemValue(BgsLength)), std::pair(2000, 2000));
    EXPECT_NEAR(Frames(1), Heard(16000, 100) + Heard(8000, 100), 2);

    // Asks for a file that isn't playing. Its 88200 samples last 2000 ms, and the loop tags don't
    // shorten that.
    Run({.args = {122, 2'000'000, 0x500}, .texts = {"<<GET_SOUNDTIME>>Data/tagged.ogg"}});
    EXPECT_EQ(game.game.variables.GetIntVariable(2'000'000), 2000);
}

TEST_F(Sounds, ScriptsLoadAheadReleaseAndStopByTag) {
    // The lowest bits choose between play, load and release; the kind starts at bit 4 and the
    // entry at bit 8. `Stop` fills the entry's sixteen bits, which stands for -1.
    enum : int32_t { Preload = 1, Release = 2, Effect = 2 << 4, Listed1 = 1 << 8, Stop = 0xFFFF << 8 };
    Run({.args = {140, 0}});
    Run({.args = {140, Preload | Listed1}});
    EXPECT_EQ(sound.CountLoadedSounds(), 2);
    Run({.args = {140, Release | Listed1}});
    Run({.args = {140, Release}});
    EXPECT_EQ(sound.CountLoadedSounds(), 1) << "a sound that plays must not be released";

    Run({.args = {140, Stop}});
    for (const int32_t tag : {5, 6}) Run({.args = {140, Effect, 0, 0, 0, 0, 0, tag}});
    Run({.args = {140, Effect | Stop, 0, 0, 0, 0, 0, 5}});
    EXPECT_NEAR(Frames(2), Heard(4000, 50), 1);
}

TEST_F(Sounds, MapsNameTheirMusicAndRoutesTheirEffects) {
    GameWriter writer;
    writer.system[Maps] = {.items = {{"File", ""}, {"Music", ""}, {"Background", 0}},
                           .rows = {{"Town", {"", "loud.wav\n50", 0}}}};
    writer.system[BackgroundSounds].rows = {{"Wind", {"half.wav", 100}}};
    writer.system[SoundEffects].rows = {{"Click", {"click.wav", 50}}};
    ASSERT_TRUE(game.Write(writer));
    LoadDatabases();
    sound.RecordSpareSoundSlots();
    game.game.map.mapId = 0;
    // The second visit asks for music that already plays. Twice 25 frames are 833 ms, so the
    // position passes 800 only if nothing was restarted; a restart would leave it near 417.
    for (int visit = 0; visit < 2; ++visit) {
        game.game.map.PlayMapMusic();
        EXPECT_NEAR(Frames(25), Heard(16000, 50) + Heard(8000, 100), 2);
    }
    EXPECT_GT(SystemValue(BgmPosition), 800) << "the music must have gone on";

    game.game.player.ForceMoveRoute({.commands = {{RouteSound, {0}}}});
    UpdateRoute(game.game.player, false);
    EXPECT_NEAR(Frames(2), Heard(16000, 50) + Heard(8000, 100) + Heard(4000, 50), 3);
}

TEST_F(Sounds, MistakesAreReportedAndTheGameGoesOn) {
    sound.Play(SoundBgm, 0, 0, 0, -1);
    Frames(3);
    // Four mistakes follow: a listed piece of music without a file, a MIDI tune as background
    // sound, a listed effect without a file and an unknown file name. The tune's file exists, yet
    // it must be refused here.
    sound.Play(SoundBgm, 5, 0, 0, -1);
    sound.Play(SoundBgs, 1, 0, 0, -1);
    sound.PlaySoundEffect(2);
    sound.PlayFile(SoundEffect, 0, 0, 100, 100, 0, "none.wav");
    EXPECT_EQ(game.reports.size(), 4u);
    EXPECT_EQ(Frames(3), 0); // the music from before has ended
}

TEST_F(Sounds, ThePlayersSettingsAreObeyed) {
    // 1 lets only effects be heard, 2 only music and 3 both.
    game.game.settings.seAndBgm = 1; // effects only
    sound.Play(SoundBgm, 0, 0, 0, -1);
    sound.PlaySoundEffect(0);
    EXPECT_NEAR(Frames(3), Heard(4000, 50), 1);
    EXPECT_EQ(state.currentBgm, 0); // remembered for when music is allowed again
    game.game.settings.seAndBgm = 2;
    sound.Play(SoundBgm, 1, 0, 0, -1);
    sound.PlaySoundEffect(0);
    EXPECT_NEAR(Frames(4), Heard(8000, 100), 1);

    game.game.settings.seAndBgm = 1;
    // A piece named by its file must be remembered too while music is off, so that Resume can
    // bring it to full volume.
    sound.Play(SoundBgm, sound.PlayFile(SoundBgm, 0, 0, 100, 100, 0, "loud.wav"), 0, 0, -1);
    game.game.settings.seAndBgm = 3;
    sound.Resume(SoundBgm); // as after a game was loaded
    EXPECT_NEAR(Frames(25), Heard(16000, 100), 1);
}

TEST_F(Sounds, MidiMusicPlaysRoundAndRoundAndFadesToo) {
    MidiPlayer& midi = game.game.midi;
    if (midi.LoadMidiPlayer() != 0) GTEST_SKIP() << "this machine has no sound font for MIDI";
    midi.OpenDevice(-1);
    game.game.values.midiAvailable = true;
    // A tune swings around 0, so its last sample says little. The peak over several frames is
    // compared instead.
    const auto loudest = [&](int frames) {
        int most = 0;
        while (frames-- > 0)
            for (const int sample : Frame()) most = std::max(most, std::abs(sample));
        return most;
    };
    sound.Play(SoundBgm, 4, 0, 0, -1);
    loudest(1);
    sound.Play(SoundBgm, -1, 60, 0, -1);
    EXPECT_LT(loudest(10), 100) << "a tune that was still silent must not be heard while it ends";

    sound.Play(SoundBgm, 4, 0, 0, -1);
    EXPECT_EQ(midi.GetSmfInformation(sound.currentMidiItem).length, 1000);
    EXPECT_GT(loudest(30), 500);
    EXPECT_NEAR(midi.GetPlayerStatus().position, 500, 2);
    // 30 frames brought the tune to 500 ms, where the note ends. These 25 reach 917 ms and let it
    // die away; the next five end at 1000 ms, where the tune starts again.
    loudest(25);
    EXPECT_LT(loudest(5), 200);          // the note is over
    EXPECT_GT(loudest(30), 500);         // the tune starts again
    sound.Play(SoundBgm, 4, 0, 200, -1); // starts at 200 ms
    EXPECT_EQ(midi.GetPlayerStatus().position, 200);

    WriteSystemVariable(state, 95, 0); // silent music must stand still
    loudest(10);
    const int stopped = SystemValue(BgmPosition);
    loudest(10);
    EXPECT_EQ(SystemValue(BgmPosition), stopped);
    WriteSystemVariable(state, 95, 100);
    loudest(10);
    EXPECT_GT(SystemValue(BgmPosition), stopped);

    // The second call finds the tune playing and changes it in place. Six frames at 200 percent
    // cover 200 ms, so it gets from 100 to 300. The length stays 1000, as it is counted in the
    // tune's own time.
    sound.Play(SoundBgm, sound.PlayFile(SoundBgm, 0, 0, 100, 100, 0, "./tune.mid"), 0, 0, -1);
    EXPECT_EQ(sound.PlayFile(SoundBgm, 0, 0, 100, 200, 100, "./tune.mid"), AllDone)
        << "the tune must go on at double speed from 100 ms";
    loudest(6);
    EXPECT_NEAR(SystemValue(BgmPosition), 300, 2);
    EXPECT_EQ(SystemValue(BgmLength), 1000);

    // The tune fades out while loud.wav comes in. After 40 frames the fade of 30 is over, so the
    // MIDI player must have stopped, with its position back at 0.
    sound.Play(SoundBgm, 0, 30, 0, -1);
    loudest(40);
    EXPECT_EQ(midi.GetPlayerStatus().position, 0);
    EXPECT_NEAR(Frames(1), Heard(16000, 100), 1);
}

} // namespace
} // namespace Tarnel
