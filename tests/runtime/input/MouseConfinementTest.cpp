#include "runtime/input/MouseConfinement.h"

#include "platform/desktop/InputDevices.h"
#include "runtime/base/GameIni.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

namespace {

struct WatchedMouse : Platform::InputDevices {
    std::pair<int, int> confinedTo;
    std::vector<Platform::PadInfo> pads;

    WatchedMouse() { Platform::SetDevices(this); }
    ~WatchedMouse() override { Platform::SetDevices(nullptr); }
    void ConfineCursor(int width, int height) override { confinedTo = {width, height}; }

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
    test.game.values.screenWidth = 320, test.game.values.screenHeight = 240;
    const struct {
        int inWindow, allowed, mode;
        bool confined;
    } steps[] = {{1, 1, 5, true},   {1, 1, 0, false}, {1, 1, -1, false}, {1, 1, 1, true},
                 {0, 1, -1, false}, {1, 1, -1, true}, {1, 0, -1, false}};
    for (const auto& step : steps) {
        test.game.settings.windowModeFlag = step.inWindow;
        confinement.allowed = step.allowed;
        confinement.ConfineMouse(step.mode);
        EXPECT_EQ(mouse.confinedTo, step.confined ? std::pair(320, 240) : std::pair(0, 0)) << &step - steps;
    }
}

} // namespace
