// What stands on the maps: pictures of one or more tiles.
#pragma once

#include "samples/first-steps/Painter.h"

#include <string>
#include <vector>

namespace FirstSteps {

constexpr int TileSize = 32; // that everything on the maps is painted for

// For maps with tiles of another size.
inline Canvas ForTiles(int tileSize, const Canvas& picture) {
    return picture.Resized(picture.width * tileSize / TileSize, picture.height * tileSize / TileSize);
}

struct Thing {
    std::string name;
    Canvas picture;
    // The way through each tile, row by row: '#' closed, '.' open whatever lies below, '^' above everybody, a
    // space as the ground below.
    std::vector<std::string> ways;
};

std::vector<Thing> Outdoors();
std::vector<Thing> Indoors();

} // namespace FirstSteps
