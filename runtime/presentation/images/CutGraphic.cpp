/*
 * Cuts one graph into a grid of derived graphs, and deletes the cells before the whole they were
 * taken from. Copies share the list, so deleting through one copy leaves dead handles in the
 * others.
 */
#include "runtime/presentation/images/CutGraphic.h"

#include "library/graphics/Graphs.h"

#include <algorithm>

namespace Tarnel {

void CellGraphs::DeleteGraphs() const {
    for (const int cell : All()) ReRuv::DeleteGraphHandle(cell);
}

void CutGraphic::DeleteGraphs() const {
    cells.DeleteGraphs();
    ReRuv::DeleteGraphHandle(graph);
}

CutGraphic CutGraph(int graph, CellGrid grid, int width, int height) {
    ReRuv::QueryGraphSize(graph, &width, &height);
    CutGraphic cut{graph, {}, std::max(grid.columns, 1), std::max(grid.rows, 1), width, height};
    // Integer division: 100 pixels in 3 columns give cells of 33, and the last pixel column
    // belongs to no cell.
    const int cellWidth = cut.CellWidth(), cellHeight = cut.CellHeight();
    // Without cells, `At` answers -1 for any index.
    if (cellWidth < 1 || cellHeight < 1) return cut;

    std::vector<int> cells;
    for (int row = 0; row < cut.rows; ++row)
        for (int column = 0; column < cut.columns; ++column)
            cells.push_back(ReRuv::CreateDerivedGraph(column * cellWidth, row * cellHeight, cellWidth,
                                                      cellHeight, graph));
    cut.cells = CellGraphs(std::move(cells));
    return cut;
}

} // namespace Tarnel
