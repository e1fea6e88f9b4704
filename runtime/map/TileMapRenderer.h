// Draws the tile layers of the live map, in three groups that the scene puts between the characters.
#pragma once

#include "runtime/map/MapView.h"
#include "runtime/map/OpaqueTiles.h"
#include "runtime/presentation/images/CutGraphic.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Tarnel {

enum TileGroup {
    LowerTiles,
    RowTiles, // among the characters
    TopTiles  // above all of them
};

class TileMapRenderer {
public:
    void BuildTileClasses(); // after the tile set or its flags changed
    void BeginFrame();       // takes the view; once per drawn frame

    // `RowTiles` are drawn for one map row, none for a negative one; rows are asked for from top to bottom.
    void DrawTileLayers(TileGroup group, int row = -1);

    // The first row in sight above the view, counted from the view's top: -1, or less when zoomed out.
    int TopRow() const;
    int RowsInSight() const; // counted down from the view's top

private:
    struct Place { // a cell that is drawn: where in the layers, and where in the view
        int layer, column, row;
        int64_t left, top;
        bool isBeyondEdge; // the map has ended, its edge goes on
    };

    void CheckImages() const;
    void MeasureOwnImages();
    void ChooseColumns();
    int64_t RowTop(int row);
    void DrawRow(int group, int layer, int row, int64_t top);
    bool DrawCell(int32_t value, int tileIndex, const Place& place);
    bool DrawOwnImage(int tileIndex, const Place& place);
    bool HasHoles(int32_t value) const;
    bool IsCovered(int layer, int column, int row) const;
    void DrawAutoTile(int slot, int shape, const Place& place) const;
    void ReportUnknownTile(int tileIndex, const Place& place);

    std::vector<uint8_t> tileGroups; // by tile index
    std::array<bool, 3> groupInUse{};
    std::array<OpaqueTiles, AutoTileSlots> opaqueTiles;
    ReRuv::IntRect overhang; // pixels by which images in place of tiles reach beyond their cells

    MapProjection projection;
    ReRuv::IntRect cells;     // in sight, in tiles; may lie beyond the map where it loops or shakes
    std::vector<int> columns; // the columns of `cells` that get a pixel of the screen
    std::array<CutGraphic, AutoTileSlots> images;
    std::vector<std::optional<CutGraphic>> ownImages; // in place of tiles, by entry of the map setting table
    int64_t nextRowTop = 0; // from here on `RowTop` looks for the next row of a looping map
};

} // namespace Tarnel
