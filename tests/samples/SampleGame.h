// What the tests of the sample game share.
#pragma once

#include "samples/first-steps/Game.h"
#include "tests/samples/Newcomer.h"

#include <gtest/gtest.h>

namespace TestSupport {

using namespace FirstSteps;

inline std::string WrittenGame() {
    static const TemporaryFolder folder;
    static const bool written = WriteGame(folder.path);
    EXPECT_TRUE(written);
    return folder.path;
}

enum TitleChoice { NewGame, Continue, OtherLanguage };
enum NameChoice { OfferedName, OwnName };
enum MenuChoice { Save };
enum Villagers { MinaId, KeeperId, LukaId, MerchantId, FisherId, CatId, ChestId, MoonId = 9, WaveId, SunId };
constexpr int StarId = 0, Yes = 0, NoNap = 2, NothingMore = GoodsCount;
enum ShownPicture { SlotBackground = 39, Thanks = 85, MessageWindow = 90 };

// Starts a new game. Without a name, the player takes the one that is offered.
inline void BeginGame(Newcomer& player, const std::string& name = {}) {
    player.Wait(30);
    player.Look("title");
    player.Choose(NewGame);
    player.Choose(name.empty() ? OfferedName : OwnName);
    if (!name.empty()) player.Type(name);
    player.Wait(90);
    player.Listen();
}

} // namespace TestSupport
