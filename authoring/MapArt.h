// Painted images for the maps of tests and benchmarks, at any tile size.
#pragma once

#include <string>

namespace Authoring {

// Tiles of the base image: a wall, a ledge that is closed below, a tree in two parts.
enum TestTile { Floor, Wall, OneWayUp, Flowers, Trunk, Tree, Roof, TestTileCount = 16 };
constexpr int WaterSlot = 1; // an auto-tile

// "Tiles.png", "Water.png" with two frames, "HeroTX.png", "Person.png", "Sky.png" and "Mist.png".
void PaintMapImages(const std::string& dataFolder, int chipSize);

} // namespace Authoring
