/*
 * Checks that the settings survive reading, writing and reading again, and that the command line
 * is split into the right words. The settings tests put a Game.ini into a fresh TestGame and look
 * at the values that ReadGameIni stores in it. WriteGameIni works only after a read.
 */
#include "runtime/base/CommandLine.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

using namespace Tarnel;

TEST(GameIni, KeepsTheSettingsWithAnyLineEnds) {
    for (const std::string lineEnd : {"\n", "\r\n", "\r"}) {
        TestSupport::TestGame test;
        std::string text;
        // FrameSkip=10 is read as 1, the remark after SEandBGM=2 is ignored, and of the two
        // SEandBGM lines the first wins. The file names no value for f12Reset, which gets 1.
        for (const char* line : {"Start = 1", "FrameSkip=10", "WindowModeFlag=-1", "SEandBGM=2  # 0:SE",
                                 "SEandBGM=1", "Proxy=proxy.example", "ProxyPort=8080"})
            text += (text.empty() ? "" : lineEnd) + line;
        Platform::WriteWholeFile("Game.ini", text);

        // First it reads a file from an editor, then the one that the player wrote.
        for (const int start : {1, 0}) {
            EXPECT_EQ(ReadGameIni(), start);
            const GameIniSettings& settings = test.game.settings;
            EXPECT_EQ(settings.frameSkip, 1);
            EXPECT_EQ(settings.windowModeFlag, -1);
            EXPECT_EQ(settings.seAndBgm, 2);
            EXPECT_EQ(settings.f12Reset, 1);
            EXPECT_EQ(settings.proxy, "proxy.example");
            EXPECT_EQ(settings.proxyPort, "8080");
            // Writes Start as 0, which the second round expects, while all other settings must
            // stay.
            EXPECT_TRUE(WriteGameIni(0));
        }
    }
}

TEST(GameIni, IsNotWrittenBeforeItWasRead) {
    const TestSupport::TestGame test;
    Platform::WriteWholeFile("Game.ini", std::string_view("FrameSkip=2"));
    // The refused write must also leave the file alone: FrameSkip is still 2 when it is read
    // below.
    EXPECT_FALSE(WriteGameIni(0));
    ReadGameIni();
    EXPECT_EQ(test.game.settings.frameSkip, 2);
}

TEST(CommandLine, KnowsItsWords) {
    const StartOptions options = ReadCommandLine("  Test_Of_Main\t-f My/Data/ Use_Debug_Window");
    EXPECT_TRUE(options.testPlay);
    EXPECT_TRUE(options.debugWindow);
    EXPECT_EQ(options.dataFolder, "My/Data");

    // The word after -f is the name of a folder, even if it looks like an option.
    EXPECT_FALSE(ReadCommandLine("-f Test_Of_Main").testPlay);
    EXPECT_TRUE(ReadCommandLine("-f").dataFolder.empty());
    std::string words;
    for (int i = 0; i < 40; ++i) words += "word ";
    // A word that follows 40 others is no longer looked at.
    EXPECT_FALSE(ReadCommandLine(words + "Test_Of_Main").testPlay);
}
