/*
 * Checks that a graph looks the same whether its picture is loaded at once or asynchronously, and
 * that pending loads are finished by the message step or ended with the library. The fixture
 * writes a picture of three pixels, starts the library with software rendering and draws to the
 * back screen. Its destructor ends the library first and then expects no load request and no
 * tracked memory block, so both tests also check that nothing is left behind.
 */
#include "authoring/PictureFiles.h"
#include "authoring/TemporaryFolder.h"
#include "library/core/HandleTable.h"
#include "library/core/LibThread.h"
#include "library/core/loading/AsyncLoad.h"
#include "library/core/memory/TrackedMemory.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/start/Library.h"
#include "library/window/ActiveWait.h"

#include <gtest/gtest.h>

#include <functional>

namespace ReRuv {
namespace {

using namespace Authoring;

struct AsyncGraphs : testing::Test {
    TemporaryFolder folder;
    const Picture picture{3, 1, {0xFF102030, 0xFF405060, 0xFF708090}};

    AsyncGraphs() {
        Platform::SetCurrentFolder(folder.path);
        WritePicture(folder.path + "/picture.png", picture);
        SetUseHardwareRendering(false);
        EXPECT_EQ(InitLibrary(), 0);
        SetKeepRunningWhenInactive(1);
        SetDrawTarget(BackScreen);
    }
    ~AsyncGraphs() override {
        EndLibrary();
        SetAsyncLoadMode(false);
        SetKeepRunningWhenInactive(0);
        EXPECT_EQ(GetAsyncLoadRequestCount(), 0);
        EXPECT_EQ(GetTrackedBlockCount(), 0u);
    }
};

TEST_F(AsyncGraphs, LookTheSameWithTheModeOnAndOff) {
    const std::function<int()> loads[] = {
        [] { return LoadImageFileToGraph("picture.png"); },
        [] { return CreateGraphFromFileImage(Platform::ReadWholeFile("picture.png").value()); }};
    for (const bool mode : {false, true}) {
        SetAsyncLoadMode(mode);
        for (const auto& load : loads) {
            ClearDrawTarget();
            const int graph = load();
            EXPECT_EQ(IsHandleAsyncLoading(graph), mode);
            // Nothing waits for the load here: with the mode on the graph may still be pending,
            // and drawing must show the picture's pixels all the same.
            DrawGraphAt(0, 0, graph, false);
            EXPECT_TRUE(std::ranges::equal(picture.pixels, std::span(ScreenPicture().pixels.data(), 3)));
        }
        EXPECT_EQ(WaitHandleAsyncLoad(LoadBlendGraphFile("picture.png")), 0);
        EXPECT_EQ(WaitHandleAsyncLoad(LoadImageFileToGraph("missing.png")), -1);
    }
}

TEST_F(AsyncGraphs, AreFinishedByTheMessageStepOrEndWithTheLibrary) {
    SetAsyncLoadMode(true);
    const int graph = LoadImageFileToGraph("picture.png");
    while (IsHandleAsyncLoading(graph) == 1) ProcessWindowMessages(), SleepMilliseconds(1);
    EXPECT_EQ(WaitHandleAsyncLoad(graph), 0);
    // Every third load, 67 of the 200, is deleted at once, possibly while it is pending. The
    // others are left for EndLibrary in the destructor.
    for (int i = 0; i < 200; ++i) {
        const int pending = LoadImageFileToGraph("picture.png");
        if (i % 3 == 0) DeleteGraphHandle(pending);
    }
}

} // namespace
} // namespace ReRuv
