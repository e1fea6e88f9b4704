// Start and end of input, and the window events that it needs.
#include "library/core/Log.h"
#include "library/core/WindowListeners.h"
#include "library/input/InputState.h"
#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"

#include <algorithm>

namespace ReRuv {

InputDeviceState inputState;

namespace {

using Kind = Platform::WindowEvent::Kind;
namespace Key = Platform::Key;

bool running = false;
bool directInput = false;

template <class Action>
void ForAllTaps(Action action) {
    action(inputState.keyTaps);
    action(inputState.mouseTaps);
    for (JoypadRecord& pad : inputState.pads) action(pad.taps);
}

void TakeEvent(const Platform::WindowEvent& event) {
    switch (event.kind) {
    case Kind::KeyDown:
        if (!event.repeated && event.key != Key::None) inputState.keyTaps.Add(event.key);
        break;
    case Kind::MouseDown: inputState.mouseTaps.Add(event.button); break;
    case Kind::PadButtonDown: // pads also report to programs in the background
        if (IsMainWindowActive() && size_t(event.number) < inputState.pads.size())
            inputState.pads[size_t(event.number)].taps.Add(event.button);
        break;
    case Kind::Wheel:
        TurnWheel(inputState.wheel, event.y);
        TurnWheel(inputState.horizontalWheel, event.x);
        break;
    case Kind::DevicesChanged:
        Input_Win_SetupJoypads();
        LogText("ジョイパッドの初期化は正常に終了しました\n");
        break;
    case Kind::Touched: TakeTouches(event.touches); break;
    default: break;
    }
}

void TakeActivation(bool active) {
    // Drops the presses that switched to another program.
    if (!active) ForAllTaps([](Taps& taps) { taps = {}; });
    Input_Win_ReacquireDevices();
    Input_Win_RefreshRumble();
}

void TakeNotice(int number, int64_t held, int64_t) {
    if (number == ExtraKeyNotice) inputState.extraKeyHeld = held == 1;
}

constexpr WindowListener Listener{.activation = TakeActivation, .notice = TakeNotice, .event = TakeEvent};

// Ignores keys that stay down by themselves or report wrong states on Japanese keyboards.
int FirstHeldKey() {
    const Taps::Bits held = ReadKeys(InputCall::AnyInput);
    for (int key = 0; key < int(held.size()); ++key)
        if (held[size_t(key)] && key != Key::CapsLock && key != Key::Kana && key != Key::Kanji) return key;
    return inputState.extraKeyHeld ? Key::F10 : Key::None;
}

bool IsPressed(JoypadRecord& pad) { return ReadPadBits(pad, InputCall::AnyInput) != 0; }

} // namespace

int SetUseDirectInput(int flag) {
    directInput = flag != 0;
    return 0;
}

bool UsesDirectInput() { return directInput; }

int InitializeInputSystem() {
    if (running) return 0;
    running = true;
    return Input_Win_Initialize();
}

int TerminateInputSystem() {
    if (!running) return 0;
    running = false;
    return Input_Win_Terminate();
}

int Input_Win_Initialize() {
    inputState = {};
    AddWindowListener(Listener);
    if (directInput) LogText("DirectInput関係初期化処理\n");
    Input_Win_SetupJoypads();
    if (!directInput) LogFormat("パッドの数は %d 個です", int(inputState.pads.size()));
    LogText(directInput ? "DirectInput 関連の初期化は正常に終了しました\n" : "入力関連の初期化をしました\n");
    return 0;
}

int Input_Win_Terminate() {
    LogText(directInput ? "DirectInput 関連の終了処理... 完了\n" : "入力関連の終了処理... 完了\n");
    RemoveWindowListener(Listener);
    Platform::Devices().Close();
    inputState = {};
    return 0;
}

// Devices are shared with other programs, so none must be acquired again. Only the known states are out of
// date.
int Input_Win_ReacquireDevices() {
    for (JoypadRecord& pad : inputState.pads) pad.lastPoll = -1;
    inputState.lastKeyPoll = -1;
    UpdateKeyboardStateGuarded(0);
    return 0;
}

void EndInputFrame() {
    ForAllTaps([](Taps& taps) { taps.EndFrame(); });
}

bool PrepareInputCall() {
    WaitUntilActive();
    if (running) return true;
    if (!IsMainWindowClosed()) InitializeInputSystem();
    return false;
}

int CheckAnyInput(int devices) {
    if (!GetMainWindow()) return -1;
    if (!PrepareInputCall()) return 0;
    if (devices & AnyKey)
        if (const int key = FirstHeldKey()) return key;
    if (devices & AnyPad && std::ranges::any_of(inputState.pads, IsPressed)) return -1;
    const bool mouseCounts = devices & AnyMouseButton && IsMainWindowActive() && IsCursorInClientArea();
    return mouseCounts && ReadMouseButtons(InputCall::AnyInput) ? -1 : 0;
}

} // namespace ReRuv
