// What the files of the window layer share: how the settings become the window's real form.
#pragma once

#include "library/graphics/Screen.h"

namespace ReRuv {

// The player or the game asked for the largest window; the desktop has not answered yet.
extern bool maximizeWanted;

void SendWindowForm();      // size and style for the current settings
void CenterWindow();        // on the display in use, or to the requested position
void ReadWindowPlace();     // into `windowState.clientRect`
void FollowPlayerSize();    // after the player dragged the frame
void CloseMainWindow();     // the player's wish: the program ends
IntSize ScaledClientSize(); // at the scale rates
const DisplayInfo& DisplayInUse();

} // namespace ReRuv
