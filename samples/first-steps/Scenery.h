// What stands on the maps: pictures of one or more tiles.
#pragma once

#include "samples/first-steps/Painter.h"

#include <string>
#include <vector>

namespace FirstSteps {

constexpr int TileSize = 32;

struct Thing {
    std::string name;
    Canvas picture;
    // The way through each tile, row by row: '#' closed, '.' open whatever lies below, '^' above everybody, '
    // ' as the ground below.
    std::vector<std::string> ways;
};

std::vector<Thing> Outdoors();
std::vector<Thing> Indoors();

} // namespace FirstSteps
