// What maps are made of. The ground comes from auto-tiles, which draw their own edges; things (a tree, a
// house) are pictures of several tiles that are put down as one.
#pragma once

#include "runtime/data/MapFile.h"
#include "runtime/data/TileSets.h"
#include "samples/first-steps/Scenery.h"

#include <map>
#include <string>
#include <string_view>

namespace FirstSteps {

class TileArt {
public:
    enum Slot { Sand = 1, Sea, DeepSea, Path, Cloud, Floor, Rug };

    TileArt();

    int Tile(std::string_view name) const; // the number of a plain tile, or of a thing's upper left one
    const Thing& Find(std::string_view name) const;

    Tarnel::TileSet Set() const;
    bool Save(const std::string& folder, int tileSize) const; // the pictures that the tile set names

private:
    void Add(const Thing& thing);
    void AddGround();
    void AddSlot(Slot slot, const std::string& file, bool closed, int frames,
                 const std::function<Colour(Point, float edge, int frame)>& paint);

    struct Placed {
        Thing thing;
        int tile;
    };
    std::map<std::string, Placed, std::less<>> things;
    std::map<int, Canvas> slots;
    int shelf = 0, shelfRows = 0, nextColumn = 0; // where the next thing goes in the sheet
    std::vector<int32_t> flags;
    Tarnel::TileSet set;
};

// A map drawn in characters, row by row. `ground` names the ground, `things` the lower left corners of what
// stands on it.
struct MapDrawing {
    std::string_view ground, things;
    std::map<char, std::string_view> names; // the thing that each character of `things` stands for
};
Tarnel::MapData DrawMap(const TileArt& art, const MapDrawing& drawing);

} // namespace FirstSteps
