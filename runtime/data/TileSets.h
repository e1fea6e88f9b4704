// Tile sets: the images a map is drawn from, and what each tile is like.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace Tarnel {

// Tags and flags have one entry per tile index: 0 to 31 the auto-tile slots, from 32 on the plain tiles.
struct TileSet {
    TileSet();

    std::string name;
    std::array<std::string, 32> fileNames; // 0 the plain tiles, then the auto-tiles
    std::vector<uint8_t> tileTags;
    std::vector<int32_t> tileFlags;
};

struct TileSetList {
    std::vector<TileSet> tileSets = std::vector<TileSet>(1);

    int Count() const { return static_cast<int>(tileSets.size()); }

    // Reads "BasicData/TileSetData.dat". False when it is missing or, after a message, damaged; the list is
    // then as before.
    bool LoadTileSetFile();
};

} // namespace Tarnel
