// Draws the tile layers of the live map, in three groups that the scene puts between the characters.
#pragma once

#include "runtime/map/MapView.h"
#include "runtime/map/OpaqueTiles.h"

#include <cstdint>
#include <vector>

namespace Tarnel {

class TileMapRenderer {
public:
    void BuildTileClasses(); // after the tile set or its flags changed
    void BeginFrame();       // takes the view; once per drawn frame

    // Group 0: the lower tiles of all rows. 1: the upper tiles of one map row, none at row -2; rows are asked
    // for from top to bottom. 2: what lies above all characters.
    void DrawTileLayers(int group, int row);

    // First map row in sight above the top of the view, counted from there: -1, or less when zoomed out.
    int TopRow() const;

private:
    struct Image {
        int graph = -1, width = 0, height = 0;
        bool known = false;
    };
    struct Place { // of a cell that is drawn: in the layers, and from the upper left corner of the view
        int layer, column, row;
        int64_t left, top;
    };

    static Image TakeImage(const std::string& name);
    void CheckImages() const;
    void MeasureOwnImages();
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
    ReRuv::IntRect overhang; // how far images in place of tiles reach beyond them

    MapProjection projection;
    ReRuv::IntRect cells; // in sight, counted from the map's own; may lie outside a looping map
    std::array<Image, AutoTileSlots> images;
    std::vector<Image> ownImages; // in place of tiles, by entry of the map setting table
    int64_t nextRowTop = 0;       // where the next upper row of a looping map may begin
};

} // namespace Tarnel
