// What the library knows of its one window. Only this folder writes it.
#pragma once

#include "platform/desktop/Window.h"

#include <string>

namespace ReRuv {

enum class CloseState { Open, LibraryEnding, PlayerAsked };

struct WindowState {
    // Settings; those made before the start survive it.
    int windowModeFlag = 1; // 1 window, 0 full screen
    int stylePreset = 0;
    double scaleX = 1, scaleY = 1; // window pixels per screen pixel
    bool scaleSet = false;
    bool resizable = false;
    bool notFit = false;      // the picture is not scaled to the client area
    bool keepRunning = false; // also while the window is inactive
    bool positionValid = false;
    int positionX = 0, positionY = 0; // where the window shall go next
    int cursorSetting = 1;            // 1 show, 0 hide the mouse cursor
    int iconResource = 0;
    std::u16string windowText;
    std::u16string className; // tells running games apart

    // Life cycle.
    bool mainWindow = false;   // the window exists
    bool quitReceived = false; // every later message step returns -1
    bool closed = false;       // a close was posted or received
    CloseState closeState = CloseState::Open;
    bool displayChanged = false; // since the last change of the window mode

    // Activity.
    bool active = false;
    bool inPaint = false;
    bool activationInProgress = false;
    bool activeWait = false;      // a call has been held back since the start
    int activeWaitStartTime = -1; // start of the last wait, in milliseconds

    // The form that the game, the player or the desktop chose last. Only `Platform::GetWindowPlace` tells the
    // real place and size.
    Platform::WindowWish::Size size = Platform::WindowWish::Size::Normal;
    bool formChanged = false; // the desktop hears of it with the next message step
};

extern WindowState windowState;

} // namespace ReRuv
