// Draws an image of three by three cells as a window of any size: corners as they are, edges and middle
// stretched or repeated.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "runtime/presentation/images/CutGraphic.h"

namespace Tarnel {

constexpr CellGrid NinePieceGrid{3, 3};

struct NinePieces {
    const CellGraphs& cells;
    ReRuv::IntSize cellSize;
    int frame = 0; // frame of an animation; each has nine cells

    bool tiled = false;
    double middleAngle = 0;      // radians; turns the repeated pieces in the middle
    bool mirrorsOverlap = false; // pieces between overlapping corners are drawn mirrored, not left out
};

void DrawNinePieces(const NinePieces& pieces, const ReRuv::IntRect& place); // game pixels

} // namespace Tarnel
