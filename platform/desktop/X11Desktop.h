// What SDL can't ask of an X11 desktop or tell it. On every other desktop these calls do nothing. Only the
// .cpp files of this folder include this.
#pragma once

#include "platform/desktop/Window.h"

#include <optional>
#include <vector>

namespace Platform {

bool IsX11();
void SurviveX11Errors();         // otherwise Xlib ends the program at the first error
std::optional<int> DesktopDpi(); // the scale that the desktop asks programs to take

// These act on the main window.
void SetFrameButtons(bool frame, bool minimizeBox, bool maximizeBox);
void SetAboveOthers(bool above);           // also in full screen
bool AskX11ForSize(WindowWish::Size size); // false when this isn't X11
WindowWish::Size SizeReportedByX11();
// Tells SDL the window's real place. SDL assumes that it got what it asked for until the desktop reports a
// change.
void CorrectPlaceOnX11();
void SetBypassCompositor(bool bypass);
void ForgetIcon();

std::vector<int> HeldKernelKeys(); // works without keyboard focus

} // namespace Platform
