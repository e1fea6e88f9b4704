/*
 * Starts and ends the Live2D part with different core libraries and checks that neither a failure
 * nor a regular end leaves memory, functions or models behind. Failed starts are judged by their
 * return value, the tracked block count and the log text they add. Successful ones run on a card
 * screen for each of the two Direct3D versions. The search for an installed core is tested in a
 * child process, whose exit code carries the answer.
 */
#include "authoring/TemporaryFolder.h"
#include "library/core/Log.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/live2d/Core.h"
#include "library/live2d/Live2D.h"
#include "tests/support/CardScreen.h"
#include "tests/support/LogFolder.h"

#include <gtest/gtest.h>

using namespace ReRuv;

namespace {

const std::string Loaded = "Live2DCubismCore.dll の読み込みに成功しました\r\n";

// Expects a start to fail without a trace, and returns what it has logged, without the times.
std::string FailedStart(const std::string& corePath) {
    // Both are noted before the start, so earlier blocks and log lines do not count.
    const size_t blocks = GetTrackedBlockCount(), logged = TestSupport::LoggedText().size();
    Live2D_SetCorePath(corePath);
    EXPECT_EQ(Live2D_Start(), -1);
    EXPECT_EQ(GetTrackedBlockCount(), blocks);
    EXPECT_EQ(Live2D_CoreFunction("csmGetVersion"), nullptr);
    EXPECT_EQ(DeleteAllLive2DModelHandles(), -1);

    std::istringstream lines(TestSupport::LoggedText().substr(logged));
    std::string text;
    // Cuts each line after its first colon, where the time ends, so the one in "Error : ..."
    // survives. getline() takes the line feed but leaves the carriage return, so adding "\n"
    // restores the line's end.
    for (std::string line; std::getline(lines, line);) text += line.substr(line.find(':') + 1) + "\n";
    return text;
}

TEST(Live2D, AFailedStartLeavesNothingAndSaysWhy) {
    SetLogEnabled(true);
    EXPECT_EQ(FailedStart(""), "");
    EXPECT_EQ(FailedStart("/nowhere.so"), "Live2DCubismCore.dll の読み込みに失敗しました\r\n");
    // This core loads but lacks a function, so the success message comes first and the start must
    // then undo the loading.
    EXPECT_EQ(FailedStart(INCOMPLETE_CORE),
              Loaded + "Error : Live2D API _csmGetPartIds@4\t\t\t\t\tを取得できませんでした\r\n");
    EXPECT_EQ(FailedStart(WHOLE_CORE), Loaded); // the library loads, but there is no graphics card
}

TEST(Live2D, RunsOnEachGraphicsCardAndEndsWithoutATrace) {
    for (const int api : {Direct3D9Api, Direct3D11Api}) {
        const TestSupport::CardScreen screen(api, {64, 48});
        ActiveBackend()->Upkeep(true); // frees what the change of the screen mode would free, too
        const size_t blocks = GetTrackedBlockCount();
        Live2D_SetCorePath(WHOLE_CORE);
        ASSERT_EQ(Live2D_Start(), 0) << api;
        EXPECT_NE(Live2D_CoreFunction("csmGetVersion"), nullptr);

        const int model = Live2DModels().Create();
        ASSERT_NE(Live2DModels().Find(model), nullptr);
        // A change of the screen mode deletes the models, so the handle made above must no longer
        // be found.
        ASSERT_EQ(Graphics_Screen_ChangeMode(32, 32, -1, false, -1), 0);
        EXPECT_EQ(Live2DModels().Find(model), nullptr);

        ASSERT_GE(Live2DModels().Create(), 0); // `Live2D_End` must delete this one
        EXPECT_EQ(Live2D_End(), 0);
        EXPECT_EQ(GetTrackedBlockCount(), blocks);
        EXPECT_EQ(Live2D_CoreFunction("csmGetVersion"), nullptr);
        EXPECT_EQ(Live2DIds(), nullptr);
        EXPECT_FALSE(Live2DModels().IsRegistered());
    }
}

// Run by the next test in a new process, with a library search path of its choice.
TEST(Live2D, DISABLED_FindsTheInstalledCore) {
    Live2D_SetCorePath("");
    EXPECT_EQ(Live2D_LoadCore(), 0);
    Live2D_UnloadCore();
}

TEST(Live2D, TakesNoCoreFromTheGamesFolder) {
    const Authoring::TemporaryFolder folder, other;
    std::filesystem::copy_file(WHOLE_CORE, folder.path + "/libLive2DCubismCore.so");
    const auto finds = [](const std::string& current, const std::string& searched) {
        // The loader reads LD_LIBRARY_PATH when a process starts, so a new one is needed. The path
        // of the executable is resolved here, because in the shell /proc/self/exe would name
        // another program.
        const std::string command =
            "cd '" + current + "' && LD_LIBRARY_PATH='" + searched + "' '" +
            std::filesystem::canonical("/proc/self/exe").string() +
            "' --gtest_also_run_disabled_tests --gtest_filter='*FindsThe*' >/dev/null 2>&1";
        return std::system(command.c_str()) == 0;
    };
    EXPECT_TRUE(finds(other.path, folder.path));
    EXPECT_FALSE(finds(folder.path, ""));
    // The empty entry after the colon means the current folder to the loader, so it must not lead
    // to the core either.
    EXPECT_FALSE(finds(folder.path, "/usr/lib:"));
    // Naming the current folder outright does not help: the same search path succeeded above from
    // another folder.
    EXPECT_FALSE(finds(folder.path, folder.path));
}

} // namespace
