#include "library/window/WindowProcedure.h"

#include "library/core/Time.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenScaling.h"
#include "library/input/InputCalls.h"
#include "library/sound/SoundSystem.h"
#include "library/textinput/TypedText.h"
#include "library/window/MainWindow.h"
#include "library/window/WindowWishes.h"
#include "platform/desktop/InputDevices.h"
#include "platform/desktop/WindowEvents.h"

#include <algorithm>

namespace ReRuv {
namespace {

using Kind = Platform::WindowEvent::Kind;

WindowMessageHook messageHook = nullptr;

void TellHook(int command) {
    if (messageHook) messageHook(command);
}

// A turn in the other direction drops what was left of the old one.
void TurnWheel(int delta) {
    const bool turnedBack = int64_t(windowState.wheel) * delta < 0;
    windowState.wheel = turnedBack ? delta : windowState.wheel + delta;
}

void Maximized() {
    windowState.minimised = false;
    if (windowState.windowModeFlag) {
        if (!maximizeWanted) TellHook(MaximizeCommand); // the player's doing
        maximizeWanted = windowState.maximised = true;
        SendWindowForm();
    }
    ReadWindowPlace();
}

void Restored() {
    const bool wasMaximised = windowState.maximised;
    windowState.minimised = windowState.maximised = false;
    if (wasMaximised && maximizeWanted) {
        TellHook(RestoreCommand);
        maximizeWanted = false;
    }
    ReadWindowPlace();
    SendWindowForm();
}

void Exposed() {
    if (!windowState.mainWindow || GetDrawTarget() != BackScreen) return;
    windowState.inPaint = true;
    RepaintScreen();
    windowState.inPaint = false;
}

void Touched(const Platform::WindowEvent& event) {
    TouchInput touches;
    touches.time = int64_t(GetSystemMilliseconds()) * 1000;
    touches.count = int(std::min(event.touches.size(), touches.points.size()));
    for (int i = 0; i < touches.count; ++i) {
        const Platform::TouchPoint& finger = event.touches[size_t(i)];
        TouchInput::Point& point = touches.points[size_t(i)];
        point.id = int32_t(finger.id);
        ScreenToImagePoint(windowState.clientRect.left + finger.x, windowState.clientRect.top + finger.y,
                           &point.x, &point.y);
    }
    AddTouchInputData(touches);
}

// At once, or after the running message step.
void QueueActivation(bool active) {
    const int capacity = int(windowState.activationQueue.size());
    if (!windowState.messageStepRunning || windowState.beingCreated ||
        windowState.activationCount >= capacity)
        return Window_ProcessActivation(active);
    const int place = (windowState.activationRead + windowState.activationCount++) % capacity;
    windowState.activationQueue[size_t(place)] = active;
}

void Handle(const Platform::WindowEvent& event) {
    switch (event.kind) {
    case Kind::CloseAsked: CloseMainWindow(); break;
    case Kind::Moved:
    case Kind::Resized: ReadWindowPlace(); break;
    case Kind::ResizeEnded: FollowPlayerSize(); break;
    case Kind::Minimized: windowState.minimised = true; break;
    case Kind::Maximized: Maximized(); break;
    case Kind::Restored: Restored(); break;
    case Kind::Activated: QueueActivation(true); break;
    case Kind::Deactivated: QueueActivation(false); break;
    case Kind::Exposed: Exposed(); break;
    case Kind::KeyDown:
        TypeKey(event.key);
        if (event.character) TypeControlCharacter(event.character);
        break;
    case Kind::Text: TypeText(event.text); break;
    case Kind::Composition: SetComposition(event.text, event.cursor, event.selected); break;
    case Kind::Wheel: TurnWheel(event.y); break;
    case Kind::DevicesChanged: Input_Win_SetupJoypads(); break;
    case Kind::Touched: Touched(event); break;
    case Kind::MouseMoved:
    case Kind::Posted: break;
    }
}

} // namespace

bool DispatchWindowMessage() {
    const auto event = Platform::TakeWindowEvent();
    if (event) Handle(*event);
    return event.has_value();
}

void Window_ProcessActivation(bool active) {
    windowState.activationInProgress = true;
    if (active != windowState.active) {
        windowState.active = active;
        if (!windowState.beingCreated) {
            if (!windowState.keepRunning) PauseSoundSystem(!active);
            Input_Win_RefreshRumble();
        }
    }
    windowState.activationInProgress = false;
}

int SendSystemCommand(int command) {
    TellHook(command);
    if (!windowState.mainWindow) return 0;
    const bool maximize = command == MaximizeCommand;
    if (!maximize && command != RestoreCommand) return 0;
    maximizeWanted = maximize;
    SendWindowForm();
    return 0;
}

int SetWindowMessageHook(WindowMessageHook hook) {
    messageHook = hook;
    return 0;
}

int ScreenToImagePoint(int screenX, int screenY, int* x, int* y) {
    const IntPoint inClient{screenX - windowState.clientRect.left, screenY - windowState.clientRect.top};
    const IntPoint pixel = ScreenPointToImage(inClient, GetPictureArea(), GetScreenSize());
    *x = pixel.x;
    *y = pixel.y;
    return 0;
}

int IsCursorInClientArea() {
    const Platform::MouseState mouse = Platform::Devices().Mouse();
    const IntRect& client = windowState.clientRect;
    return mouse.x >= client.left && mouse.x < client.right && mouse.y >= client.top &&
           mouse.y < client.bottom;
}

} // namespace ReRuv
