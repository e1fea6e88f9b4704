#include "authoring/GameRun.h"
#include "authoring/GameWriter.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/map/GamePlayer.h"

#include <gtest/gtest.h>

using namespace Tarnel;
using namespace Authoring;

namespace {

constexpr int32_t Order = 2'000'000, Kept = 2'000'001;
enum { SaveOrder = 1, LoadOrder = 2 };

Picture Stripes(int width, int height) {
    Picture picture{width, height, {}};
    for (int i = 0; i < width * height; ++i)
        picture.pixels.push_back(i % width / 5 % 2 ? 0xFF60A060 : 0xFF203040);
    return picture;
}

// A common event that the game runs by itself when the order is given.
CommonEvent SaveCommand(int32_t operation) {
    return {.condition = 0x21,
            .conditionAddress = Order,
            .conditionValue = operation + 1,
            .commands = Script({{.args = {121, Order, 0, 0, 0}}, {.args = {220, operation, 1}}})};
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
    EXPECT_NE(played.pictures.at(40).pixels, played.pictures.at(29).pixels) << "the player stands elsewhere";
    EXPECT_EQ(played.pictures.at(100).pixels, played.pictures.at(29).pixels);
}

} // namespace
