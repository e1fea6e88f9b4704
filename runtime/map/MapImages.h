// Images of the map display by the names that maps and characters hold. Nobody keeps a handle: the image
// cache may be emptied at any time.
#pragma once

#include "runtime/map/MapView.h"
#include "runtime/presentation/images/CutGraphic.h"

#include <string>
#include <string_view>

namespace Tarnel {

// Null for an empty name and for an image that can't be loaded. A failure is reported once on a map.
const CutGraphic* MapImage(const std::string& name, CellGrid grid = {});

// True the first time on this map: the caller then reports the fault.
bool IsNewFault(std::string_view fault);

struct ImagePart {
    int graph = -1;
    int x = 0, y = 0, width = 0, height = 0;
    bool hasHoles = true;
};

// Draws a part of an image at its own size, or stretched to `width` and `height`. `left` and `top` count game
// pixels from the upper left corner of the view.
void DrawOnMap(const MapProjection& projection, const ImagePart& part, int64_t left, int64_t top);
void DrawOnMap(const MapProjection& projection, const ImagePart& part, int64_t left, int64_t top, int width,
               int height);

} // namespace Tarnel
