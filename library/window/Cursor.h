// Where the mouse cursor is in the window, and whether it shows there.
#pragma once

#include "library/core/GraphicsTypes.h"

namespace ReRuv {

int SetMouseCursorVisible(int setting); // 1 show, 0 hide over the window, -1 keeps the setting
int GetMouseCursorVisibleSetting();
int FullScreenCursorRefresh(); // every message step: a change of the display's mode may bring the cursor back
int IsCursorInClientArea();

// Between points of the desktop and pixels of the screen image.
int ScreenToImagePoint(int screenX, int screenY, int* x, int* y);
IntPoint ImageToScreenPoint(IntPoint pixel); // one outside the image counts as on its edge

} // namespace ReRuv
