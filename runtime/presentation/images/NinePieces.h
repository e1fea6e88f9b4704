// An image of three by three cells as a window of any size: corners as they are, edges and middle stretched
// or repeated.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "runtime/presentation/images/CutGraphic.h"

namespace Tarnel {

constexpr CellGrid NinePieceGrid{3, 3};

struct NinePieces {
    const CellGraphs& cells;
    ReRuv::IntSize cellSize;
    int frame = 0; // of an animation, each nine cells further on

    bool tiled = false;
    double middleAngle = 0;      // of the repeats
    bool mirrorsOverlap = false; // where the corners overlap, the pieces between them are drawn backwards
};

void DrawNinePieces(const NinePieces& pieces, const ReRuv::IntRect& place); // game pixels

} // namespace Tarnel
