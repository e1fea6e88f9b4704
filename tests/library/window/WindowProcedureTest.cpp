#include "library/window/WindowProcedure.h"
#include "library/graphics/Screen.h"
#include "library/input/InputCalls.h"
#include "library/start/Library.h"
#include "library/window/MainWindow.h"
#include "platform/desktop/Window.h"
#include "platform/desktop/WindowEvents.h"

#include <gtest/gtest.h>

#include <vector>

namespace ReRuv {
namespace {

using Kind = Platform::WindowEvent::Kind;

struct OpenLibrary : testing::Test {
    void SetUp() override {
        SetScreenMode(320, 240, 32, 60);
        SetWindowScaleRate(2, -1);
        SetWindowResizable(1, 1);
        ASSERT_EQ(InitLibrary(), 0);
        ProcessWindowMessages();
    }
    void TearDown() override { EndLibrary(); }

    static int Happens(Platform::WindowEvent event) {
        Platform::PostWindowEvent(std::move(event));
        return ProcessWindowMessages();
    }
};

TEST_F(OpenLibrary, OpensAtItsScaleAndFollowsChanges) {
    const auto size = [] {
        ProcessWindowMessages();
        const Platform::WindowPlace place = Platform::GetWindowPlace();
        return IntSize{place.width, place.height};
    };
    EXPECT_EQ(size(), (IntSize{640, 480}));
    SetWindowScaleRate(1.5, 0);
    EXPECT_EQ(size(), (IntSize{480, 360}));
    EXPECT_EQ(SetWindowStylePreset(12), -1);
}

TEST_F(OpenLibrary, TellsTheGameOfEverySystemCommandOnce) {
    static std::vector<int> commands;
    commands.clear();
    SetWindowMessageHook([](int command) { commands.push_back(command); });
    SendSystemCommand(MaximizeCommand);
    Happens({.kind = Kind::Maximized});
    EXPECT_TRUE(windowState.maximised);
    Happens({.kind = Kind::Restored});  // the player's doing
    Happens({.kind = Kind::Maximized}); // and again
    SendSystemCommand(RestoreCommand);
    Happens({.kind = Kind::Restored});
    EXPECT_FALSE(windowState.maximised);
    EXPECT_EQ(commands, (std::vector{MaximizeCommand, RestoreCommand, MaximizeCommand, RestoreCommand}));
    SetWindowMessageHook(nullptr);
}

TEST_F(OpenLibrary, CountsTheWheelAndForgetsItWhenItTurnsBack) {
    Happens({.kind = Kind::Wheel, .y = 250});
    EXPECT_EQ(TakeMouseWheelRotation(1), 2);
    EXPECT_EQ(windowState.wheel, 10);
    Happens({.kind = Kind::Wheel, .y = -120});
    EXPECT_EQ(TakeMouseWheelRotation(1), -1);
}

TEST_F(OpenLibrary, MeasuresTouchesInPixelsOfTheScreen) {
    std::vector<Platform::TouchPoint> fingers(20, {.id = 7, .x = 320, .y = 100});
    Happens({.kind = Kind::Touched, .touches = fingers});
    EXPECT_EQ(GetTouchPointCount(), 16);
    int x = 0, y = 0, id = 0;
    EXPECT_EQ(GetTouchPoint(0, &x, &y, &id, nullptr, nullptr), 0);
    EXPECT_EQ((std::vector{x, y, id}), (std::vector{160, 50, 7}));
    EXPECT_EQ(GetTouchPoint(16, &x, &y, &id, nullptr, nullptr), -1);
}

TEST_F(OpenLibrary, ALostFocusCountsAfterTheMessageStep) {
    windowState.keepRunning = true;
    EXPECT_EQ(Happens({.kind = Kind::Deactivated}), 0);
    EXPECT_FALSE(windowState.active);
    Happens({.kind = Kind::Activated});
    EXPECT_TRUE(windowState.active);
    windowState.keepRunning = false;
}

TEST_F(OpenLibrary, ClosingEndsTheProgram) {
    EXPECT_EQ(Happens({.kind = Kind::CloseAsked}), -1);
    EXPECT_TRUE(IsWindowCloseRequested(0));
    EXPECT_EQ(ProcessWindowMessages(), -1);
}

} // namespace
} // namespace ReRuv
