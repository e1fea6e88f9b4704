// A game is saved and played on. Then the program starts anew, shows a title that does things of its own, and
// loads the save: the player must see and hear the same.
#include "authoring/SoundWriter.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "tests/runtime/shell/SmallGame.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

using namespace Tarnel;
using namespace ShellTests;

namespace {

// The kind is joined by OR with the other bits of a sound command's second argument. PlayFile and
// LoadFile differ in nothing but the lowest bit of that argument.
constexpr int Music = 0, Background = 1 << 4;

EventCommand PlayFile(int kind, const std::string& file) {
    return {.args = {140, 2 << 24 | kind, 0, 0, 0}, .texts = {file}};
}
EventCommand LoadFile(int kind, const std::string& file) {
    return {.args = {140, 2 << 24 | kind | 1, 0, 0, 0}, .texts = {file}};
}
EventCommand FadeOut(int kind) { return {.args = {140, 0xFFFF << 8 | kind, 30}}; }
EventCommand Wait(int frames) { return {.args = {180, frames}}; }
// The number also sets the place: image 1 lands at 40, image 7 at 280. Images shown together so
// start at different places, and one left over from the title shows up in the comparison.
EventCommand ShowImage(int number, const std::string& file, int columns = 1) {
    return {.args = {150, 0, number, 0, columns, 1, 1, 255, 40 * number, 60, 100, 0}, .texts = {file}};
}
EventCommand ShowText(int number, const std::string& text) {
    return {.args = {150, 2 << 4, number, 0, 1, 1, 1, 255, 40 * number, 200, 100, 0}, .texts = {text}};
}
// The upper right corner is fixed at 640, so the place where the text begins follows from its
// measured width. A text measured in the title's font after a load would be shifted in the
// picture.
EventCommand EndTextAtTheEdge(int number, const std::string& text) {
    constexpr int UpperRight = 3 << 12;
    return {.args = {150, 2 << 4 | UpperRight, number, 0, 1, 1, 1, 255, 640, 240, 100, 0}, .texts = {text}};
}
EventCommand SetFont(const std::string& family) { return {.args = {122, 9900062, 0}, .texts = {family}}; }
EventCommand Join(int member) { return {.args = {270, 1, member}, .texts = {"hero.png"}}; }
EventCommand Transfer(int map, int x, int y) { return {.args = {130, -1, x, y, map, 0}}; }
// Both name save 1. The second argument chooses between writing with 0 and loading with 1.
const EventCommand Save = {.args = {220, 0, 1}}, Load = {.args = {220, 1, 1}};

// The first map, and a larger one that saves as soon as it is entered.
Authoring::GameWriter TwoMaps() {
    Authoring::GameWriter game = SmallGame();
    game.basicData.settingBytes[3] = 1; // plays MIDI files
    EventPage saving;
    saving.conditions.triggerKind = TriggerParallel;
    // The wait is longer than the 260 frames of a run, so the event doesn't come round to Save
    // again and write over the file later.
    saving.commands = Authoring::Script({Save, Wait(10000)});
    game.AddMap("Cave", {.header = {.width = 50, .height = 40},
                         .layers = Authoring::FilledLayers(50, 40, 6),
                         .events = {{.id = 0, .pages = {saving}}}});
    return game;
}

// Sounds whose samples are all equal, and a tune of one second.
void AddSounds(const GameRun& run) {
    // With equal samples the loudness doesn't depend on the position in the file, so two runs may
    // be at different points of a sound and still measure the same. The three levels differ, which
    // tells a wrong sound from the right one.
    for (const auto& [name, value] : {std::pair{"town", 8000}, {"wind", 3000}, {"title", 5000}}) {
        const Authoring::Sound sound{2, 44100, std::vector<int16_t>(44100, int16_t(value))};
        Platform::WriteWholeFile(run.Folder() + "/Data/" + name + ".wav", Authoring::WaveFile(sound));
    }
    // The length must be given because the text contains zero bytes. Without it the string would
    // end before the first of them.
    const std::string tune(
        "MThd\0\0\0\6\0\0\0\1\0\x60MTrk\0\0\0\xF\0\xC0\x10\0\x90\x3C\x64\x60\x80\x3C\0\x60\xFF\x2F\0", 37);
    Platform::WriteWholeFile(run.Folder() + "/Data/tune.mid", std::vector<uint8_t>(tune.begin(), tune.end()));
}

// The end of a run, reduced to two values that can be compared between runs.
struct Scene {
    Picture picture;
    double loudness = 0; // root mean square of the last second
};

// The party walks a little and the script runs. Then everything has time to come to rest.
Scene PlayScript(GameRun& run, const CommandList& script) {
    // The script starts at frame 90 and the last second is measured, which leaves about 110 frames
    // for waits, fades and loading to finish.
    constexpr int frames = 260;
    run.recordSound = true;
    run.Hold(KeyRight, 10, 60);
    // The key is let go at frame 70, so the party has 20 frames to come to a stand. The script is
    // held by reference, which works because Play returns before PlayScript does.
    run.At(90, [&] { StartInterpreter(Game().interpreter, Authoring::Script(script), -1, 0); });
    run.MarkPicture(frames - 1);
    const GameRecord played = run.Play(frames);
    // Two runs that fail in the same way would look and sound alike, so errors have to be ruled
    // out here.
    EXPECT_EQ(played.errors, std::vector<std::string>());
    // The recording holds the left and right samples in turn, hence two values for each of the
    // 44100 steps.
    constexpr int second = 2 * 44100;
    const double energy = std::transform_reduce(played.sound.end() - second, played.sound.end(), 0.0,
                                                std::plus(), [](double value) { return value * value; });
    return {played.pictures.at(frames - 1), std::sqrt(energy / second)};
}

} // namespace

// Each case gives two scripts: one for the game that saves, one for the title of the next start,
// which ends in a load. The first run plays on after its save, so both runs are compared at rest
// and not at the moment of saving.
TEST(Continue, GivesBackTheGameThatWasSaved) {
    const struct {
        const char* name;
        CommandList game, title;
    } cases[] = {
        {"everything at once",
         {SetFont("DejaVu Serif"), Join(2), Join(3), ShowImage(1, "tiles.png", 4),
          ShowImage(2, "hero.png", 3), ShowText(3, "Saved"), EndTextAtTheEdge(4, "Measured in its font"),
          PlayFile(Music, "town.wav"), PlayFile(Background, "wind.wav"), Save},
         {SetFont("DejaVu Sans Mono"), ShowImage(1, "hero.png", 2), ShowImage(7, "tiles.png", 8),
          ShowText(8, "Title"), PlayFile(Music, "title.wav"), Wait(5), LoadFile(Background, "title.wav"),
          FadeOut(Music), Wait(30), Load}},
        {"the title's music still fades",
         {PlayFile(Music, "town.wav"), Save},
         {PlayFile(Music, "title.wav"), Wait(5), FadeOut(Music), Wait(10), Load}},
        {"the title's background sound fades",
         {PlayFile(Background, "wind.wav"), Save},
         {PlayFile(Background, "title.wav"), Wait(5), FadeOut(Background), Wait(10), Load}},
        {"the title has loaded a file",
         {PlayFile(Music, "town.wav"), Save},
         {LoadFile(Music, "title.wav"), Load}},
        {"the saved music is a MIDI file",
         {PlayFile(Music, "tune.mid"), Save},
         {PlayFile(Music, "title.wav"), Wait(5), FadeOut(Music), Wait(10), Load}},
        {"the map saves when it is entered", {Join(2), Join(3), Transfer(1, 9, 8)}, {Load}},
    };
    for (const auto& [name, game, title] : cases) {
        SCOPED_TRACE(name);
        GameRun run(TwoMaps());
        AddImages(run);
        AddSounds(run);
        const Scene before = PlayScript(run, game);
        // The second run starts from the folder of the first and so finds its save there. It has
        // its own start of the program, and nothing but the files connects the two.
        GameRun next(run.Folder());
        const Scene after = PlayScript(next, title);
        EXPECT_EQ(Differences(before.picture, after.picture), 0);
        // The tolerance is small beside the sounds: the quietest, 3000 of 32768, is about 0.09 at
        // full volume.
        EXPECT_NEAR(before.loudness, after.loudness, 0.002);
    }
}

// The same transfer is played with and without the lock. Its goal at 40, 30 lies far from the
// first map's view, so a view that stayed locked in its old place would give another picture.
TEST(Player, IsInSightOnANewMapWhenTheViewIsLocked) {
    const EventCommand lock = {.args = {281, 2}};
    std::vector<Scene> scenes;
    for (const CommandList& script : {CommandList{Transfer(1, 40, 30)}, {lock, Transfer(1, 40, 30)}}) {
        GameRun run(TwoMaps());
        AddImages(run);
        scenes.push_back(PlayScript(run, script));
    }
    EXPECT_EQ(Differences(scenes[0].picture, scenes[1].picture), 0);
}
