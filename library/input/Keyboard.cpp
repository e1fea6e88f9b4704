#include "library/core/LibraryState.h"
#include "library/core/MainThread.h"
#include "library/input/InputCalls.h"
#include "library/input/InputState.h"
#include "library/window/MainWindow.h"
#include "library/window/WindowProcedure.h"
#include "platform/desktop/InputDevices.h"

#include <algorithm>

namespace ReRuv {
namespace {

bool running = false;
bool updating = false;
Platform::HeldKeys heldKeys{};

// They stay down by themselves, or report strange things on Japanese keyboards.
constexpr int CapsLock = 58, Kana = 112, Kanji = 148;

int FirstHeldKey() {
    for (int key = 0; key < 256; ++key)
        if (heldKeys[size_t(key)] && key != CapsLock && key != Kana && key != Kanji) return key;
    return 0;
}

} // namespace

bool PrepareInputCall() {
    WaitUntilActive();
    if (running) return true;
    if (!IsMainWindowClosed()) InitializeInputSystem();
    return false;
}

int InitializeInputSystem() {
    if (running) return 0;
    running = true;
    return Input_Win_SetupJoypads();
}

int TerminateInputSystem() {
    if (running) Platform::Devices().Close();
    running = false;
    heldKeys = {};
    return 0;
}

int UpdateKeyboardStateGuarded(int processMessagesFirst) {
    if (updating || !IsMainThread()) return 0;
    updating = true;
    const bool goOn = !processMessagesFirst || ProcessWindowMessagesCore() == 0;
    if (goOn) heldKeys = Platform::Devices().Keys();
    updating = false;
    return goOn;
}

int CheckKeyDown(int key) {
    if (!PrepareInputCall() || key < 0 || key > 255) return 0;
    UpdateKeyboardStateGuarded(1);
    return heldKeys[size_t(key)] != 0;
}

int GetKeyboardStateAll(std::array<uint8_t, 256>& keys) {
    keys.fill(0);
    if (!PrepareInputCall()) return 0;
    UpdateKeyboardStateGuarded(1);
    std::transform(heldKeys.begin(), heldKeys.end(), keys.begin(), [](uint8_t held) { return held != 0; });
    return 0;
}

int CheckAnyInput(int devices) {
    if (!windowState.mainWindow) return -1;
    if (!PrepareInputCall()) return 0;
    if (devices & 1) {
        UpdateKeyboardStateGuarded(1);
        if (const int key = FirstHeldKey()) return key;
    }
    if (devices & 2 && IsAnyJoypadPressed()) return -1;
    if (devices & 4 && windowState.active && IsCursorInClientArea() && GetMouseButtonBits()) return -1;
    return 0;
}

} // namespace ReRuv
