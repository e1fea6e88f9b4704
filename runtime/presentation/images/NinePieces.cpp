/*
 * Draws the nine cells of one animation frame around and inside a rectangle, row by row, working
 * out borders in game pixels and scaling them to the screen for each draw.
 */
#include "runtime/presentation/images/NinePieces.h"

#include "library/graphics/Draws.h"
#include "runtime/base/GameGlobals.h"

#include <array>

namespace Tarnel {

void DrawNinePieces(const NinePieces& pieces, const ReRuv::IntRect& place) {
    const int scale = Game().values.screenScale;
    const auto [width, height] = pieces.cellSize;
    const std::array x{place.left, place.left + width, place.right - width, place.right};
    const std::array y{place.top, place.top + height, place.bottom - height, place.bottom};
    // Repeated pieces are centred on their edge.
    const int offsetX = width > 0 ? (x[2] - x[1]) % (2 * width) / 2 * scale : 0;
    // For cells 32 high and 100 pixels between the corners, 100 % 64 / 2 shifts the pattern by 18,
    // times the scale.
    const int offsetY = height > 0 ? (y[2] - y[1]) % (2 * height) / 2 * scale : 0;

    for (size_t piece = 0; piece < 9; ++piece) {
        const size_t column = piece % 3, row = piece / 3;
        const int x1 = x[column] * scale, x2 = x[column + 1] * scale;
        const int y1 = y[row] * scale, y2 = y[row + 1] * scale;
        const bool corner = column != 1 && row != 1, middle = column == 1 && row == 1;
        // A place 24 wide with cells of 16 has its inner borders at 16 and 8: the corners overlap
        // and nothing is left between them.
        if (!corner && !pieces.mirrorsOverlap && (x2 <= x1 || y2 <= y1)) continue;
        // The middle of frame 2 is cell 9 * 2 + 4 = 22.
        const int graph = pieces.cells.At(9 * pieces.frame + int(piece));
        if (corner || !pieces.tiled)
            ReRuv::DrawGraphStretched(x1, y1, x2, y2, graph, true);
        else
            ReRuv::DrawGraphTiled(x1, y1, x2, y2, column == 1 ? offsetX : 0, row == 1 ? offsetY : 0, scale,
                                  middle ? pieces.middleAngle : 0, graph, true);
    }
}

} // namespace Tarnel
