// What the files of this folder share: how the settings become the window's real form, and back.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "platform/desktop/Window.h"

namespace ReRuv {

constexpr int StylePresetCount = 12;
bool StartsMaximized(); // by the style preset

Platform::WindowWish CurrentForm(); // size and style for the current settings
void SendWindowForm();
void CenterWindow();        // on the display in use, or to the requested position
void ReadWindowPlace();     // into `windowState.clientRect`
void FollowPlayerSize();    // after the player dragged the frame
IntSize ClientSize();       // as it is
IntSize ScaledClientSize(); // as it shall be at the scale rates

} // namespace ReRuv
