// What the library knows of its one window. The window layer writes it; the message step and the waits read.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <array>
#include <string>

namespace ReRuv {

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
    std::u16string className; // names the game among running ones

    // Life.
    bool mainWindow = false; // the window exists
    bool beingCreated = false;
    bool quitReceived = false; // every later message step returns -1
    bool closed = false;       // a close was posted or received
    bool destroyed = false;
    int closeState = 0; // 1 the library ends, 4 the player asked to close

    // Activity.
    bool active = false;
    bool minimised = false;
    bool maximised = false; // by the player or by the game; not in full-screen mode
    bool inPaint = false;
    bool activationInProgress = false;
    bool repaintPending = false;
    int repaintTime = 0; // milliseconds

    // The message step sets its flag. What activates the window meanwhile, or takes the focus from it, waits
    // in the queue until the step is done.
    bool messageStepRunning = false;
    std::array<bool, 512> activationQueue{};
    int activationRead = 0, activationCount = 0;

    IntRect clientRect; // on the desktop
    int wheel = 0;      // 120 a notch, not yet taken
};

extern WindowState windowState;

} // namespace ReRuv
