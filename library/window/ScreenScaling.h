// Where the screen picture lies in the window, and how points travel between the two.
#pragma once

#include "library/core/GraphicsTypes.h"

namespace ReRuv {

// A normal window shows the picture on its whole client area. A maximised or full-screen one keeps the
// picture's shape in the middle, with black around it.
IntRect PictureArea(IntSize client, IntSize screen, bool keepShape);

// Points in the client area and pixels of the picture. An empty area leaves a point as it is.
IntPoint ScreenPointToImage(IntPoint point, const IntRect& pictureArea, IntSize screen);
IntPoint ImagePointToScreen(IntPoint pixel, const IntRect& pictureArea, IntSize screen);

} // namespace ReRuv
