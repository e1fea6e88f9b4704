// How the program starts, fails to start, and starts again.
#include "authoring/ArchiveWriter.h"
#include "library/graphics/Screen.h"
#include "platform/system/Files.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/shell/LoadingScreen.h"
#include "tests/runtime/shell/SmallGame.h"
#include "tests/support/VirtualDesktop.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

using namespace Tarnel;
using namespace ShellTests;

namespace {

// Starts games made by SmallGame under conditions that hinder or change a start: removed data,
// links, archives, other desktops, absent drivers and restarts. Some tests prepare a GameRun with
// callbacks for chosen frames and then call Play, whose record tells frames, dialogs and exit
// status. Where the whole process matters, PlayIn runs the built program through the shell and
// gives its status and output back as an Outcome. It sets no number of frames, so a script in the
// game has to end a start that succeeds.
struct Outcome {
    int status = 0;
    std::string output;
};

// The real program, in a folder that holds a game.
Outcome PlayIn(const std::string& folder, const std::string& variables, const std::string& words = "") {
    const Authoring::TemporaryFolder other;
    // The parts are joined unquoted, so a caller can use `$PATH`, options of env such as -u, or a
    // pipe. After a pipe, the redirection and the status belong to its last command. A program
    // that hangs is ended after 300 seconds with status 124. PLAYER_PROGRAM needs an absolute
    // path, because the shell changes folder first.
    const std::string command = "cd " + folder + " && timeout 300 env " + variables +
                                " '" PLAYER_PROGRAM "' " + words + " >" + other.path + "/output 2>&1";
    const int status = std::system(command.c_str());
    return {WEXITSTATUS(status), ReadText(other.path + "/output")};
}

TEST(Start, SaysWhatIsMissingAndEndsWithAFailure) {
    for (const char* missing : {"Data", "Data/BasicData/CommonEvent.dat", "Data/Map"}) {
        GameRun run(SmallGame());
        // The count shows that the path was there; otherwise a renamed file would leave the game
        // whole and the test would try nothing.
        ASSERT_GT(std::filesystem::remove_all(run.Folder() + "/" + missing), 0u) << missing;
        const GameRecord played = run.Play(60);
        EXPECT_LE(played.frames, 1) << missing;
        EXPECT_EQ(played.exitStatus, 1) << missing;
        ASSERT_EQ(played.dialogs.size(), 1u) << missing;
        // Reads as an implication: the full path has to appear only when Data itself is gone. The
        // std::string makes this compare letters, not pointers.
        EXPECT_TRUE(missing != std::string("Data") || Has(played.dialogs[0], run.Folder() + "/Data/"));
    }
}

TEST(Start, SaysHowToOpenDataBehindALink) {
    const struct {
        // `target` is a path below `elsewhere`, while `link` and `beside` are names in the game's
        // folder.
        const char *link, *target, *beside;
        bool canBeOpened;
    } cases[] = {{"Data", "/Data", nullptr, true},
                 {"Data.kelv", "/Data.kelv", nullptr, true},
                 {"Data", "/nothing", nullptr, false},
                 {"Data.kelv", "/Data.kelv", "Data", false}}; // with a folder beside it, no link is followed
    const Authoring::TemporaryFolder elsewhere;
    ASSERT_TRUE(SmallGame().Write(elsewhere.path + "/Data"));
    ASSERT_TRUE(Authoring::PackFolder(elsewhere.path + "/Data", elsewhere.path + "/Data.kelv",
                                      {.keyVersion = 314, .scrambled = false}));
    for (const auto& [link, target, beside, canBeOpened] : cases) {
        GameRun run(SmallGame());
        std::filesystem::remove_all(run.Folder() + "/Data");
        std::filesystem::create_symlink(elsewhere.path + target, run.Folder() + "/" + link);
        if (beside) std::filesystem::create_directory(run.Folder() + "/" + beside);
        // The first try has no arguments and must be refused. Its message has to advise "-f Data"
        // in just those cases where the second try, with these arguments, plays.
        const GameRecord refused = run.Play(5);
        ASSERT_EQ(refused.dialogs.size(), 1u) << link;
        EXPECT_EQ(Has(refused.dialogs[0], "-f Data"), canBeOpened) << refused.dialogs[0];
        run.arguments = {"-f", "Data"};
        EXPECT_EQ(run.Play(5).frames, canBeOpened ? 5 : 0) << link << target;
    }
}

// There is no ArchiveKeys.ini beside the test program.
TEST(Start, NeedsAKeyOnlyForArchivesThatAreKeyed) {
    for (const bool keyed : {false, true}) {
        GameRun run(SmallGame());
        const std::string data = run.Folder() + "/Data";
        ASSERT_TRUE(Authoring::PackFolder(data, data + ".kelv", {.keyVersion = 314, .scrambled = keyed}));
        std::filesystem::remove_all(data);
        const GameRecord played = run.Play(5);
        // `keyed` counts as 0 or 1: the unscrambled archive has to play with status 0 and no
        // dialog, the scrambled one to end with status 1 and one dialog.
        EXPECT_EQ(played.exitStatus, keyed);
        ASSERT_EQ(played.dialogs.size(), size_t(keyed));
        EXPECT_TRUE(!keyed || (Has(played.dialogs[0], "ArchiveKeys.ini") && Has(played.dialogs[0], "12=")));
    }
}

TEST(Start, OpensArchivesInTheDataFolderOnlyWhenTheyAreOfOneKnownKind) {
    constexpr int noArchive = -1;
    const struct {
        int keyVersionOfMaps;
        std::vector<std::string> named; // the error message must name these
    } cases[] = {
        {314, {}}, {300, {"BasicData.kelv", "Map.kelv"}}, {77, {"Map.kelv"}}, {noArchive, {"Data/Map.kelv"}}};
    // BasicData stays at 314 throughout. Maps of 300 disagree with it, and both are named; maps of
    // 77, or a file that is no archive, put the blame on the maps alone.
    for (const auto& [keyVersion, named] : cases) {
        GameRun run(SmallGame());
        for (const auto& [name, version] : {std::pair{"BasicData", 314}, {"Map", keyVersion}}) {
            const std::string folder = run.Folder() + "/Data/" + name;
            ASSERT_TRUE(version == noArchive
                            ? Platform::WriteWholeFile(folder + ".kelv", "something else")
                            : Authoring::PackFolder(folder, folder + ".kelv",
                                                    {.keyVersion = uint16_t(version), .scrambled = false}));
            std::filesystem::remove_all(folder);
        }
        const GameRecord played = run.Play(5);
        EXPECT_EQ(played.frames, named.empty() ? 5 : 0) << keyVersion;
        ASSERT_EQ(played.dialogs.size(), size_t(!named.empty())) << keyVersion;
        for (const std::string& name : named) EXPECT_TRUE(Has(played.dialogs[0], name)) << played.dialogs[0];
    }
}

TEST(Start, TakesSixteenColourBitsOnSuchADesktop) {
    const TestSupport::VirtualDesktop desktop(800, 600, 16);
    GameRun run(SmallGame());
    AddImages(run);
    run.At(5, [] { EXPECT_EQ(ReRuv::GetScreenColorBits(), 16); });
    run.MarkPicture(5);
    const GameRecord played = run.Play(6);
    // Shifting by 8 brings green into the low byte. Sixteen bits leave green only five or six of
    // them, so 0xA0 comes back nearly, not exactly.
    EXPECT_NEAR(played.pictures.at(5).pixels[20] >> 8 & 255, 0xA0, 8)
        << "the game's green field must be seen";
}

TEST(Start, TakesTheScaleOfTheGameAndBoundsTheScreen) {
    constexpr int scaleByte = 32;
    // A scale of 0 counts as 1. The last size is bounded to whole multiples of its scale: 3825 is
    // 15 times 255 and 2805 is 11 times 255, the largest that fit into 3840 by 2880.
    const struct {
        uint8_t chipSize, scale;
        int screenScale, width, height;
    } cases[] = {
        {32, 0, 1, 640, 480}, {32, 3, 3, 1920, 1440}, {204, 2, 2, 3840, 2880}, {32, 255, 255, 3825, 2805}};
    for (const auto& wanted : cases) {
        Authoring::GameWriter game = SmallGame();
        game.basicData.settingBytes[0] = wanted.chipSize;
        game.basicData.settingBytes[scaleByte] = wanted.scale;
        GameRun run(game);
        // Capturing `wanted` by reference holds because Play runs the callback within the same
        // turn of the loop.
        run.At(1, [&] {
            const GameValues& values = Game().values;
            EXPECT_EQ(std::tuple(values.screenScale, values.screenWidth, values.screenHeight),
                      std::tuple(wanted.screenScale, wanted.width, wanted.height));
        });
        EXPECT_EQ(run.Play(2).frames, 2);
    }
}

TEST(Start, ShowsTheLoadingPictureWithItsGauge) {
    constexpr uint32_t blue = 0xFF0000FF, red = 0xFFFF0000;
    Authoring::GameWriter game = SmallGame();
    game.basicData.texts[9] = "loading.png";
    game.basicData.texts[10] = "gauge.png";
    game.basicData.settingWords[19] = 20;
    game.basicData.settingWords[20] = 30;
    game.basicData.settingBytes[33] = 1; // fades in, and stays at the end
    GameRun run(game);
    Authoring::WritePicture(run.Folder() + "/Data/loading.png", {640, 480, std::vector(640 * 480, blue)});
    Authoring::WritePicture(run.Folder() + "/Data/gauge.png", {100, 10, std::vector(100 * 10, red)});
    // The gauge is 10 pixels high, so the red pixels divided by 10 give its drawn width: 37
    // percent of 100 pixels makes 370 / 10 = 37.
    const auto gaugeLength = [&](const Picture& screen) {
        return std::count(screen.pixels.begin(), screen.pixels.end(), red) / 10;
    };
    run.MarkPicture(0);
    run.At(5, [&] {
        LoadLoadingImages();
        DrawLoadingScreen(37);
        EXPECT_EQ(gaugeLength(Authoring::ScreenPicture()), 37);
        // A negative value draws the picture faded: -50 leaves half of blue's 255, about 128.
        DrawLoadingScreen(-50);
        EXPECT_NEAR(Authoring::ScreenPicture().pixels[0] & 255, 128, 2);
        FreeLoadingImages();
    });
    const Picture last = run.Play(6).pictures.at(0);
    EXPECT_EQ(last.pixels[0], blue);
    EXPECT_EQ(last.pixels[30 * 640 + 20], red);
    EXPECT_EQ(gaugeLength(last), 100);
}

TEST(Start, NamesALoadingPictureThatIsMissingAndGoesOn) {
    GameRun run(SmallGame());
    run.At(5, [] {
        Game().basicData.texts[10] = "gauge<LIGHT>.png";
        // Taken before the load, so that the difference counts only what LoadLoadingImages itself
        // puts on the screen.
        DrawLoadingScreen(0);
        const Picture black = Authoring::ScreenPicture();
        LoadLoadingImages();
        EXPECT_GT(Differences(Authoring::ScreenPicture(), black), 100);
    });
    EXPECT_EQ(run.Play(6).frames, 6);
}

TEST(Start, PlaysWithoutADriverForOpenGlButNotUnseen) {
    const TestSupport::VirtualDesktop desktop;
    const struct {
        std::string variables;
        int status;
        std::string output;
    } cases[] = {{"LIBGL_ALWAYS_SOFTWARE=1 LIBGL_DRIVERS_PATH=/nonexistent GALLIUM_DRIVER=none", 0,
                  "renderer: software"},
                 {"-u SDL_VIDEODRIVER DISPLAY=:555", 1, "DISPLAY=:555"}};
    for (const auto& wanted : cases) {
        // The script has to end the game by itself: if it did not, timeout would turn the 0 wanted
        // in the first case into 124.
        const GameRun run(SmallGame({{.args = {175}}}));
        AddImages(run);
        const Outcome played = PlayIn(run.Folder(), wanted.variables, "Test_Of_Main");
        EXPECT_EQ(played.status, wanted.status) << wanted.variables;
        EXPECT_TRUE(Has(played.output, wanted.output)) << played.output;
    }
}

// The files named "libcurl.so.4" are no libraries. When the player tries to load one, its error names the
// path.
TEST(Start, LoadsNoLibraryOfTheGame) {
    const Authoring::TemporaryFolder game, other;
    SmallGame({{.args = {260, 2, 0}, .texts = {"http://127.0.0.1:1/", "x"}}, {.args = {175}}})
        .Write(game.path + "/Data");
    for (const std::string& folder : {game.path, other.path})
        Platform::WriteWholeFile(folder + "/libcurl.so.4", "no library");
    // An empty entry in LD_LIBRARY_PATH means the current folder, which PlayIn sets to the game's,
    // so all three values name the same place.
    for (const auto& searched : {std::string(":"), std::string("."), game.path})
        EXPECT_FALSE(Has(PlayIn(game.path, "LD_LIBRARY_PATH=" + searched).output, "libcurl.so.4"))
            << searched;
    // The counterpart: a folder outside the game is still searched, which also proves that the
    // false library would be noticed above.
    EXPECT_TRUE(
        Has(PlayIn(game.path, "LD_LIBRARY_PATH=:" + other.path).output, other.path + "/libcurl.so.4"));
}

// Nothing changes for the browser that it starts: a program that writes to nobody ends there with status 141.
TEST(Start, OutlivesTheReaderOfItsOutput) {
    const Authoring::TemporaryFolder folder;
    const std::string browser = folder.path + "/xdg-open", status = folder.path + "/status";
    SmallGame({{.args = {260, 0, -4}, .texts = {"http://127.0.0.1/"}},
               {.args = {180, 10}},
               {.args = {220, 0, 1}},
               {.args = {175}}})
        .Write(folder.path + "/Data");
    // The inner shell ends itself by SIGPIPE, signal 13, and 128 + 13 is the 141 that is written.
    // Were the signal ignored in the child, kill would do nothing and 0 would be written.
    Platform::WriteWholeFile(browser, "#!/bin/sh\nsh -c 'kill -PIPE $$'\necho $? >" + status + "\n");
    std::filesystem::permissions(browser, std::filesystem::perms::owner_all);
    // `true` ends without reading, so the player's output loses its reader. The status would be
    // that of `true`, so the files are checked instead.
    PlayIn(folder.path, "PATH=" + folder.path + ":$PATH", "Test_Of_Main 2>&1 | true");
    EXPECT_TRUE(Platform::FileExists(folder.path + "/Save/SaveData01.sav"));
    // The browser runs apart from the player and may write its status after PlayIn has returned.
    EXPECT_TRUE(TestSupport::Eventually([&] { return ReadText(status) == "141\n"; }));
}

// The game counts its starts in a save, and restarts until there were three. Each start opens a web address.
TEST(Start, ComesAgainWithTheSameArgumentsAfterARestart) {
    const Authoring::TemporaryFolder folder;
    // The counter is loaded, raised by 1 and saved. At 1 and 2 the branch is taken and restarts
    // the game; at 3 it is skipped, save 2 is written and the game ends.
    SmallGame({{.args = {260, 0, -4}, .texts = {"http://127.0.0.1/"}},
               {.args = {221, FirstVariable, 1, FirstVariable}},
               {.args = {121, FirstVariable, 1, 0, 1 << 8}},
               {.args = {222, FirstVariable, 1, FirstVariable}},
               {.args = {111, 1, FirstVariable, 2, 3}},
               {.args = {401, 1}},
               {.args = {1001}, .indent = 1},
               {.args = {499}},
               {.args = {220, 0, 2}},
               {.args = {175}}})
        .Write(folder.path + "/Other");
    Platform::WriteWholeFile(folder.path + "/Game.ini", "SoftModeFlag=1");
    const auto start = std::chrono::steady_clock::now();
    // Only -f leads to the data in Other, so a restart that lost its arguments would fail. The
    // PATH leaves no browser to be found.
    EXPECT_EQ(PlayIn(folder.path, "PATH=/nonexistent", "-f Other").status, 0);
    EXPECT_TRUE(Platform::FileExists(folder.path + "/Save/SaveData02.sav"))
        << "the program must have started a third time";
    // Three starts open three addresses, and the second and third each have to wait for their
    // turn, which makes at least two seconds.
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::seconds(2))
        << "at most one address a second may be opened";
}

} // namespace
