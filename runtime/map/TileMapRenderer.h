// Draws the tile layers of the live map, in three groups that the scene puts between the characters.
#pragma once

#include <cstdint>
#include <vector>

namespace Tarnel {

class TileMapRenderer {
public:
    void BuildTileClasses(); // after the tile set or its flags changed
    void BeginFrame();       // takes the view; once per drawn frame

    // Group 0: the lower tiles of all rows. 1: the upper tiles of one map row, none at row -2. 2: what lies
    // above all characters.
    void DrawTileLayers(int group, int row);

    // First map row in sight above the top of the view, counted from there: -1, or less when zoomed out.
    int TopRow() const;
};

} // namespace Tarnel
