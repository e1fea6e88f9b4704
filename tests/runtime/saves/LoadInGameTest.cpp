/*
 * Runs small games for a set number of frames and checks that a script can load a save or a
 * recording in the middle of play. Each test writes a game, plans actions for certain frames and
 * then plays it. The actions set the variable `Order`, and a common event that waits for its value
 * gives the command. What was loaded must then show in the variables and the player's place, and
 * in the first test also on the screen.
 */
#include "authoring/GameRun.h"
#include "authoring/GameWriter.h"
#include "platform/system/Files.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/SaveStream.h"
#include "runtime/data/Scramble.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/saves/SaveFormat.h"

#include <gtest/gtest.h>

using namespace Tarnel;
using namespace Authoring;

namespace {

constexpr int32_t Order = 2'000'000, Kept = 2'000'001;
enum { SaveOrder = 1, LoadOrder = 2 };

Authoring::Picture Stripes(int width, int height) {
    Authoring::Picture picture{width, height, {}};
    // The colour changes after every five columns: column 7 gives 7 / 5 = 1, which is odd, so it
    // gets 0xFF60A060.
    for (int i = 0; i < width * height; ++i)
        picture.pixels.push_back(i % width / 5 % 2 ? 0xFF60A060 : 0xFF203040);
    return picture;
}

// A common event that saves or loads by itself when the variable `Order` asks for it.
CommonEvent SaveCommand(int32_t operation, int32_t slot = 1) {
    // The event waits for `operation + 1`, so that 0 can mean no request. Its script puts `Order`
    // back to 0 before the command, so a request runs once and the save holds none.
    return {.condition = 0x21,
            .conditionAddress = Order,
            .conditionValue = operation + 1,
            .commands = Script({{.args = {121, Order, 0, 0, 0}}, {.args = {220, operation, slot}}})};
}

TEST(LoadInGame, TheScriptThatLoadsGivesWayToTheLoadedGame) {
    GameWriter written;
    written.basicData.texts[7] = "hero.png";
    written.tileSets[0].fileNames[0] = "tiles.png";
    written.tileSets[0].tileFlags.resize(64);
    written.tileSets[0].tileTags.resize(64);
    written.commonEvents = {{}, SaveCommand(SaveOrder - 1), SaveCommand(LoadOrder - 1)};
    written.StartAt(
        written.AddMap("Field", {.header = {.width = 20, .height = 15}, .layers = FilledLayers(20, 15, 5)}),
        4, 5);

    GameRun run(written);
    WritePicture(run.Folder() + "/Data/tiles.png", Stripes(256, 512));
    WritePicture(run.Folder() + "/Data/hero.png", Stripes(96, 128));
    const auto set = [](int32_t order, int32_t kept) {
        return [=] {
            Game().variables.SetIntVariable(Order, order);
            Game().variables.SetIntVariable(Kept, kept);
        };
    };
    // Only the save of frame 30 holds 42; later the running game has 7 and then 8. The start at 4
    // is an x of 8, as the player's place counts in half tiles.
    run.MarkPicture(29);
    run.At(30, set(SaveOrder, 42));
    run.At(35, set(0, 7));
    run.At(36, [] { Game().player.x = 20; });
    run.MarkPicture(40);
    run.At(50, set(LoadOrder, 8));
    run.At(60, [] {
        EXPECT_EQ(Game().variables.GetIntVariable(Kept), 42);
        EXPECT_EQ(Game().player.x, 8);
    });
    run.MarkPicture(100);
    const GameRecord played = run.Play(110);
    EXPECT_EQ(played.errors, std::vector<std::string>());
    EXPECT_EQ(played.dialogs, std::vector<std::string>());
    EXPECT_EQ(played.variables.variableBlocks[0][1], 42);
    EXPECT_NE(played.pictures.at(40).pixels, played.pictures.at(29).pixels)
        << "the player must have moved away before the load";
    EXPECT_EQ(played.pictures.at(100).pixels, played.pictures.at(29).pixels);
}

// A save of the running game with a recording: a seed, then 40 frames in which the right key is held.
void WriteSaveWithRecording(const std::string& path) {
    constexpr uint8_t hasRecording = 1, seedCode = 250, right = 8;
    std::vector<uint8_t> file = MakeSaveFile(CopyLiveGame());
    // Scrambling a second time restores the plain bytes. With its three seeds at 0 the file is
    // read as it stands, so a recording can be added without a new checksum.
    Scramble(std::span(file).subspan(SaveHeaderSize), {file[0], file[3], file[9]});
    file[0] = file[3] = file[9] = 0;
    SaveWriter writer;
    writer.Bytes(std::span(file).first(file.size() - 2)); // without the empty recording and the last mark
    writer.U8(hasRecording), writer.I32(2);
    writer.U8(seedCode), writer.I32(1234);
    writer.U8(40), writer.U8(right);
    writer.U8(file.back());
    Platform::WriteWholeFile(path, writer.Data());
}

TEST(LoadInGame, TheRecordingOfASavePlaysFromTheTitleOn) {
    constexpr int32_t replayOperation = 2, ownName = 3'000'000;
    GameWriter written;
    written.commonEvents = {{}, SaveCommand(replayOperation, ownName)};
    written.StartAt(written.AddMap("Field", {.header = {.width = 20, .height = 15}}), 4, 5);
    GameRun run(written);
    run.At(10, [&] {
        WriteSaveWithRecording(run.Folder() + "/run.sav");
        // Changed only after the save was written, so a y of 20 later on would mean that the old
        // game still runs.
        Game().player.y = 20;
        Game().variables.SetStringVariable(ownName, "run.sav");
        Game().variables.SetIntVariable(Order, replayOperation + 1);
    });
    run.At(45, [] {
        EXPECT_TRUE(Game().values.replayPlayback);
        EXPECT_EQ(Game().player.y, 10) << "the recording must play in a new game";
        EXPECT_GT(Game().player.x, 8);
    });
    EXPECT_EQ(run.Play(46).errors, std::vector<std::string>());
}

} // namespace
