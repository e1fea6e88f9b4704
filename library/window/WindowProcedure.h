// Takes what happens to the window into `windowState` and passes it on to the listeners of WindowListeners.h.
#pragma once

#include "library/window/WindowState.h"
#include "platform/desktop/WindowEvents.h"

namespace ReRuv {

void Window_Procedure(const Platform::WindowEvent& event);
void ResetWindowProcedure(); // for a new window

void Window_ProcessActivation(bool active); // the window has got the focus, or lost it
void ProcessWindowSize();                   // the next message step applies the wanted size again

// Shows the screen again, or the background colour while there is none. Requests that follow each other
// closely are answered together, by a later `RepaintIfPending`.
void PaintWindow();
void RepaintIfPending();

// Commands of the window's system menu.
constexpr int MaximizeCommand = 0xF030;
constexpr int RestoreCommand = 0xF120;
int SendSystemCommand(int command);

// Sees every system command before the library handles it, whether the player or the program gave it.
using WindowMessageHook = void (*)(int command);
int SetWindowMessageHook(WindowMessageHook hook);

} // namespace ReRuv
