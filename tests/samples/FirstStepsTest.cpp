// Plays the sample game as a newcomer would.
#include "runtime/shell/KeyCodes.h"
#include "samples/first-steps/Game.h"
#include "tests/support/GameRun.h"

#include <gtest/gtest.h>

using namespace FirstSteps;
using TestSupport::GameRecord;
using TestSupport::GameRun;

namespace {

std::string WrittenGame() {
    static const TestSupport::TemporaryFolder folder;
    static const bool written = WriteGame(folder.path);
    EXPECT_TRUE(written);
    return folder.path;
}

} // namespace

TEST(FirstSteps, ShowsItsTitle) {
    GameRun run(WrittenGame());
    const GameRecord played = run.Play(60);
    EXPECT_EQ(played.errors, std::vector<std::string>());
    ASSERT_EQ(played.texts.size(), 1u);
    EXPECT_NE(played.texts[0].find("New game"), std::string::npos);
}
