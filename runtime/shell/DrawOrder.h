// The order in which the characters and the upper tile rows of a map are drawn, so that a tree covers those
// who stand behind it, but not those in front. Pure: it works on plain values and only names what to draw.
#pragma once

#include <span>
#include <vector>

namespace Tarnel {

enum class DrawKind { Event, Player, Follower, UpperTiles };

struct DrawItem {
    DrawKind kind;
    int index;    // index of the event or follower, or map row of the tiles; NoTileRow outside the map
    int down = 0; // a looping map shows a character several times: game pixels below the nearest copy
    bool operator==(const DrawItem&) const = default;
};

constexpr int NoTileRow = -2;

enum class DrawLayer { Below, Among, Above }; // `Among`: sorted with the upper tile rows

struct DrawnCharacter {
    DrawItem item;
    DrawLayer layer = DrawLayer::Among;
    int sortY = 0;       // feet on the ground, in game pixels from the top of the screen
    int imageHeight = 0; // a tall image is visible from further below the screen
};

struct MapSight {
    int chipSize = 32;
    int screenHeight = 480; // game pixels
    int mapHeight = 0;      // tiles
    int cameraY = 0;        // top of the view in map pixels
    int zoom = 100;         // percent
    int topRow = -1;        // first visible row, counted from the top of the view; -1 or less
    int rowsDown = 0;       // visible rows from the top of the view down
    bool wide = false;      // a zoomed-out view shows more rows
    bool loops = false;     // the map goes on below its last row
};

// Characters out of sight are left out. Where several stand in the same row, the last one in the list is on
// top.
std::vector<DrawItem> OrderDraws(std::span<const DrawnCharacter> characters, const MapSight& sight);

} // namespace Tarnel
