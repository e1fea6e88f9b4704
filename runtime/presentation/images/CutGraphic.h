// An image cut into a grid of cells, each a graph that shares its pixels.
#pragma once

#include <compare>
#include <memory>
#include <span>
#include <vector>

namespace Tarnel {

struct CellGrid {
    int columns = 1, rows = 1;
    auto operator<=>(const CellGrid&) const = default;
};

// The graphs of the cells, row by row. Copies share the list: thousands of pictures may show one image of
// thousands of cells.
class CellGraphs {
public:
    CellGraphs() = default;
    explicit CellGraphs(std::vector<int> graphs)
        : graphs(std::make_shared<std::vector<int>>(std::move(graphs))) {}

    std::span<const int> All() const { return graphs ? *graphs : std::span<const int>(); }
    int Count() const { return int(All().size()); }
    int At(int index) const { return index >= 0 && index < Count() ? All()[size_t(index)] : -1; }
    void DeleteGraphs() const;

private:
    std::shared_ptr<const std::vector<int>> graphs;
};

struct CutGraphic {
    int graph = -1; // the whole image
    CellGraphs cells;
    int columns = 1, rows = 1;
    int width = 0, height = 0; // size of the whole image

    int CellWidth() const { return width / columns; }
    int CellHeight() const { return height / rows; }
    void DeleteGraphs() const;
};

// Cuts a graph into cells, but not into cells smaller than a pixel. Counts below 1 are taken as 1. `width`
// and `height` stand in for the size of a graph that doesn't exist.
CutGraphic CutGraph(int graph, CellGrid grid, int width = 0, int height = 0);

} // namespace Tarnel
