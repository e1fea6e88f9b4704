// What SDL can't ask of an X11 desktop or tell it. On every other desktop these calls do nothing. Only the
// .cpp files of this folder include this.
#pragma once

#include "platform/desktop/Window.h"

#include <optional>
#include <vector>

namespace Platform {

bool IsX11();
void SurviveX11Errors();         // else Xlib ends the program at the first one
std::optional<int> DesktopDpi(); // the scale that the desktop asks programs to take

// These act on the main window.
void SetFrameButtons(bool frame, bool minimizeBox, bool maximizeBox);
void SetAboveOthers(bool above);           // also in full screen
bool AskX11ForSize(WindowWish::Size size); // false: ask SDL
WindowWish::Size SizeReportedByX11();
void CorrectPlaceOnX11(); // SDL believes what it asked for until the desktop reports a change
void SetBypassCompositor(bool bypass);
void ForgetIcon();

std::vector<int> HeldKernelKeys(); // whichever window has the keyboard

} // namespace Platform
