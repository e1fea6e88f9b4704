// What the files of this folder share: how the settings become the window's real form, and back.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "platform/desktop/Window.h"

namespace ReRuv {

constexpr int StylePresetCount = 12;

Platform::WindowWish::Size StartSize();
Platform::WindowWish::Size LargestSize(); // what full-screen mode, or maximising, makes of the window

Platform::WindowWish CurrentForm(); // size and style for the current settings
void SendWindowForm();              // does nothing if the form is unchanged
void CenterWindow();                // on the display in use, or to the requested position
void FollowRoom();                  // after the frame or the displays have changed
void FollowPlayerSize();            // after the player dragged the frame
IntRect ClientRect();               // on the desktop, as the desktop last reported it
IntSize ClientSize();
PointF WindowScale();       // what the game or the player chose, or less when the desktop has no room for it
IntSize ScaledClientSize(); // the wanted client size at that scale

} // namespace ReRuv
