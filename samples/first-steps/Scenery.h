// What stands on the maps: pictures of one or more tiles.
#pragma once

#include "samples/first-steps/Painter.h"

#include <string>
#include <vector>

namespace FirstSteps {

constexpr int TileSize = 32; // pixels; everything on the maps is painted for this tile size

// Resizes a picture for maps with tiles of another size.
inline Canvas ForTiles(int tileSize, const Canvas& picture) {
    return picture.Resized(picture.width * tileSize / TileSize, picture.height * tileSize / TileSize);
}

struct Thing {
    std::string name;
    Canvas picture;
    // What each tile does, row by row: '#' blocks the way, '.' opens it whatever lies below. A space and '^'
    // leave the way as the ground below has it; '^' is also drawn above everybody.
    std::vector<std::string> ways;
};

std::vector<Thing> Outdoors();
std::vector<Thing> Indoors();

} // namespace FirstSteps
