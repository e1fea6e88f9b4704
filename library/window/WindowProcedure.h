// Takes what happens to the window into `windowState`, into the input records and into the character buffer.
#pragma once

#include "library/window/WindowState.h"

namespace ReRuv {

// Takes one waiting event and handles it; false when none waits. The message step repeats this.
bool DispatchWindowMessage();

void Window_ProcessActivation(bool active); // the window has got the focus, or lost it

// Commands of the window's system menu.
constexpr int MaximizeCommand = 0xF030;
constexpr int RestoreCommand = 0xF120;
int SendSystemCommand(int command);

// Sees every system command before the library handles it, whether the player or the program gave it.
using WindowMessageHook = void (*)(int command);
int SetWindowMessageHook(WindowMessageHook hook);

int ScreenToImagePoint(int screenX, int screenY, int* x, int* y); // desktop to pixels of the screen image
int IsCursorInClientArea();

} // namespace ReRuv
