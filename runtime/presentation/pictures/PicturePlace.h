// Where a picture lies on the screen at this moment: pure numbers, before anything is drawn. All places are
// game pixels.
#pragma once

#include "runtime/presentation/pictures/Picture.h"

namespace Tarnel {

// What the place depends on besides the picture.
struct PictureView {
    int screenWidth = 640, screenHeight = 480;
    int mapX = 0, mapY = 0; // upper left corner of the shown part of the map
    int mapWidth = 0, mapHeight = 0;
    bool mapLoopsX = false, mapLoopsY = false;
};

struct PicturePoint {
    int x = 0, y = 0;
    bool operator==(const PicturePoint&) const = default;
};

// Mirrored images and shapes have their edges in reverse order.
struct PictureRectangle {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const PictureRectangle&) const = default;
};

struct PicturePlace {
    PictureRectangle rectangle;            // before rotation
    std::array<PicturePoint, 4> corners{}; // only for a four-corner picture
    PicturePoint wrap;                     // distance to the shown copy of a looping map
    bool turned = false;                   // rotated by `angle` about `centre`
    PicturePoint centre;
    double angle = 0;                // radians, clockwise
    double zoomX = 100, zoomY = 100; // percent
    double evenZoom = 100; // for old games, in which rotated pictures have one zoom for both directions
    int opacity = 0;       // includes a running erase
};

// The distance from the upper left corner of a picture to the point that the anchor names.
PicturePoint AnchorOffset(int anchor, int width, int height);

PicturePlace PlacePicture(const Picture& picture, const PictureView& view);

// The rectangle without effects and map scroll. `rounding` is added to the right and the lower edge.
PictureRectangle ShownRectangle(const Picture& picture, double rounding);

} // namespace Tarnel
