// The commands that scripts give to pictures. Commands with a delay wait in this form, too.
#pragma once

#include "runtime/presentation/images/PictureColour.h"

#include <array>
#include <cstdint>
#include <string>

namespace Tarnel {

constexpr int32_t KeepValue = -1000000; // leaves pattern, opacity, zoom or angle as it is
constexpr int32_t KeepBlend = 15;

struct PictureCorners {
    std::array<int32_t, 4> x{}, y{}; // upper left, upper right, lower left, lower right
};

// Bits of `PictureShow::flags`. The low four hold the blend code.
constexpr int32_t ShowOnMap = 0x100;     // the position is one on the map and scrolls with it
constexpr int32_t ShowTiledEdge = 0x200; // a window image repeats its edges in place of stretching them

struct PictureShow {
    std::string source;            // image file, capture, shape, or a compiled text
    int32_t columns = 1, rows = 1; // cells of an image; width and height of a sized picture
    int32_t x = 0, y = 0;
    PictureCorners corners; // in place of x and y, for ShowImagePictures
    int32_t pattern = 1, opacity = 255;
    int32_t flags = 0;
    int32_t frames = 0;
    int32_t zoomX = 100, zoomY = 100; // percent
    int32_t angle = 0;                // tenths of a degree
    int32_t anchor = 0;               // a `PictureAnchor`
    int32_t colour = NeutralColour;
    int32_t delay = 0;     // frames until the command runs
    bool relative = false; // the place counts from where the picture is shown now
};

struct PictureMove {
    int32_t x = 0, y = 0;
    PictureCorners corners; // in place of x and y, for MovePicturesExtended
    int32_t pattern = KeepValue, opacity = KeepValue;
    int32_t blendCode = KeepBlend;
    int32_t frames = 0;
    int32_t zoomX = KeepValue, zoomY = KeepValue;
    int32_t angle = KeepValue;
    int32_t colour = KeepColour;
    int32_t delay = 0;
    bool relative = false;
};

struct PictureErase {
    int32_t frames = 0; // the picture fades out over so many frames
    int32_t delay = 0;
    int32_t colour = KeepColour;
};

} // namespace Tarnel
