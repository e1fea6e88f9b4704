/*
 * Checks when the mouse is kept inside the picture. WatchedMouse takes the place of the real input
 * devices and notes the rectangle last given to ConfineCursor, which is empty once the mouse is
 * free. The window must have its new size before the steps, because the rectangle depends on it.
 */
#include "runtime/input/MouseConfinement.h"

#include "library/graphics/Screen.h"
#include "library/start/Library.h"
#include "platform/desktop/InputDevices.h"
#include "platform/desktop/Window.h"
#include "runtime/base/GameIni.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

namespace {

struct WatchedMouse : Platform::InputDevices {
    ReRuv::IntRect confinedTo;
    std::vector<Platform::PadInfo> pads;

    WatchedMouse() { Platform::SetDevices(this); }
    ~WatchedMouse() override { Platform::SetDevices(nullptr); }
    void ConfineCursor(int left, int top, int width, int height) override {
        confinedTo = {left, top, left + width, top + height};
    }

    Platform::HeldKeys Keys() override { return {}; }
    Platform::MouseState Mouse() override { return {}; }
    void MoveMouse(int, int) override {}
    void ShowCursor(bool) override {}
    const std::vector<Platform::PadInfo>& ListPads() override { return pads; }
    bool ReadGamepad(int, Platform::GamepadState&) override { return false; }
    bool ReadStick(int, Platform::StickState&) override { return false; }
    void StopRumble(int) override {}
    void Close() override {}
};

TEST(MouseConfinement, NeedsAWindowTheGamesLeaveAndThePlayersWish) {
    TestSupport::TestGame test;
    WatchedMouse mouse;
    Tarnel::MouseConfinement confinement;
    ReRuv::SetScreenMode(320, 240, 32, 60);
    ASSERT_EQ(ReRuv::InitLibrary(), 0);
    ReRuv::ProcessWindowMessages(); // the window has its own size first
    Platform::SetWindowWish({.width = 400, .height = 240}); // with black bars beside the picture
    ReRuv::ProcessWindowMessages();
    const struct {
        int inWindow, allowed, mode;
        bool confined;
    } steps[] = {{1, 1, 5, true},   {1, 1, 0, false}, {1, 1, -1, false}, {1, 1, 1, true},
                 {0, 1, -1, false}, {1, 1, -1, true}, {1, 0, -1, false}};
    // The steps build on each other: mode -1 keeps the last wish. So the mouse stays free in step
    // 2 after the 0, and is confined again in step 5 by the 1 of step 3.
    for (const auto& step : steps) {
        test.game.settings.windowModeFlag = step.inWindow;
        confinement.allowed = step.allowed;
        confinement.ConfineMouse(step.mode);
        // A picture 320 wide in a window of 400 leaves bars of 40 on both sides, so it reaches
        // from 40 to 360.
        EXPECT_EQ(mouse.confinedTo, step.confined ? ReRuv::IntRect(40, 0, 360, 240) : ReRuv::IntRect())
            << &step - steps;
    }
    ReRuv::EndLibrary();
}

} // namespace
