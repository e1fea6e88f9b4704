// Plays the sample game as a newcomer would: from the title to its end.
#include "runtime/map/GameMap.h"
#include "runtime/shell/GameGlobals.h"
#include "runtime/shell/KeyCodes.h"
#include "samples/first-steps/Game.h"
#include "tests/samples/Newcomer.h"

#include <gtest/gtest.h>

using namespace FirstSteps;
using TestSupport::GameRecord;
using TestSupport::GameRun;
using TestSupport::Newcomer;

namespace {

std::string WrittenGame() {
    static const TestSupport::TemporaryFolder folder;
    static const bool written = WriteGame(folder.path);
    EXPECT_TRUE(written);
    return folder.path;
}

enum TitleChoice { NewGame, ContinueGame, OtherLanguage, QuitGame };

} // namespace

TEST(FirstSteps, IsPlayedFromTitleToEnd) {
    GameRun run(WrittenGame());
    Newcomer player(run);
    player.Wait(30);
    player.Look("title");
    player.Choose(NewGame);
    player.Wait(40);
    player.Enter(); // the name that is there already
    player.Wait(60);
    player.Listen();
    player.Look("home");
    player.GoTo(9, 11); // the door
    player.Listen();
    player.TalkTo(1);
    player.Look("keeper");
    player.TalkTo(0);
    player.Choose(0);
    player.Listen();
    player.TalkTo(6);
    player.TalkTo(3);
    player.Choose(0);
    player.Listen();
    player.Choose(4);
    player.Listen();
    player.TalkTo(9);
    player.TalkTo(10);
    player.Look("stones");
    player.TalkTo(11);
    player.Wait(120);
    player.Look("stair");
    player.GoTo(30, 5);
    player.Listen();
    player.Look("sky");
    player.Touch(0);
    player.Touch(0);
    player.Touch(0);
    player.Look("back");
    player.TalkTo(1);
    player.Look("ending");
    const GameRecord played = player.Play();
    for (const auto& [name, picture] : player.looks) TestSupport::WritePicture("/tmp/fs/t-" + name + ".png", picture);
    EXPECT_EQ(player.stuckAt, "");
    for (const auto& text : played.texts) std::printf("%s\n--\n", text.c_str());
    for (const auto& text : played.errors) std::printf("ERROR %s\n--\n", text.c_str());
    std::printf("%d frames\n", played.frames);
}
