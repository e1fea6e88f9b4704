// One drawn frame of a full map on the software renderer, and one update of many events, against copying the
// screen.
#include "benchmarks/Comparison.h"

#include "library/graphics/Screen.h"
#include "runtime/map/AutoTile.h"
#include "runtime/map/CharacterSprite.h"
#include "runtime/map/TileMapRenderer.h"
#include "tests/runtime/map/MapGame.h"
#include "tests/support/DrawnScreen.h"

#include <cmath>
#include <cstring>
#include <random>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

// FullMap makes the map data, main loads it into a game and paints its images, and DrawMap puts
// one frame together from tile layers and characters. Drawing and updating are measured apart:
// DrawMap moves nothing, and the update draws nothing itself. Both are set against copying 640 *
// 480 pixels of four bytes.
constexpr int ScreenWidth = 640, ScreenHeight = 480, MapWidth = 100, MapHeight = 100, DrawnEvents = 100;

// Ground everywhere, patches of two auto-tiles over it, and tree tops above. A hundred events stand in sight,
// the others at random places.
MapData FullMap(int eventCount) {
    // The fixed seed gives the same map and the same places in each run.
    std::mt19937 random(3);
    MapState state;
    state.width = MapWidth, state.height = MapHeight;
    state.layers = FilledLayers(MapWidth, MapHeight, Floor);
    for (int x = 0; x < MapWidth; ++x)
        for (int y = 0; y < MapHeight; ++y) {
            const bool inPatch = std::sin(x * 0.7) + std::cos(y * 0.9 + x * 0.2) > 0.3;
            state.Cell(1, x, y) = (WaterSlot + 1 + inPatch) * AutoTileUnit;
        }
    // A second loop, because the shape of an auto-tile depends on its neighbours, which must all
    // have their kind by now.
    for (int x = 0; x < MapWidth; ++x)
        for (int y = 0; y < MapHeight; ++y) state.Cell(1, x, y) += AutoTileShape(state, 1, x, y);
    state.layers[2].assign(state.layers[0].size(), Tree);
    MapData map{.header = {.width = MapWidth, .height = MapHeight}, .layers = state.layers};
    EventPage page;
    page.graphicFile = "Person.png";
    page.route.moveKind = MoveRandom;
    for (int i = 0; i < eventCount; ++i) {
        // Twenty stand side by side in every third row: event 47 gets x = 7 and y = 2 * 3 = 6. The
        // last row is 12, within the 15 rows of 32 pixels on the screen.
        const bool inSight = i < DrawnEvents;
        map.events.push_back({.id = i,
                              .x = inSight ? i % 20 : int(random() % MapWidth),
                              .y = inSight ? i / 20 * 3 : int(random() % MapHeight),
                              .pages = {page}});
    }
    return map;
}

// Later layers cover earlier ones, so the characters have to come after the lower tiles and before
// the tops. Only the first hundred events are drawn, wherever the others stand.
void DrawMap(TileMapRenderer& tiles) {
    tiles.BeginFrame();
    tiles.DrawTileLayers(LowerTiles);
    for (int i = 0; i < DrawnEvents; ++i) DrawCharacterSprite(Game().map.events[i], {255, 255, 255});
    for (int row = 0; row <= ScreenHeight / 32; ++row) tiles.DrawTileLayers(RowTiles, row);
    tiles.DrawTileLayers(TopTiles);
}

} // namespace

int main(int argc, char** argv) {
    const DrawnScreen screen(ScreenWidth, ScreenHeight);

    MapGame run(FullMap(1000));
    PaintMapImages(run.DataFolder(), 32);
    run.game.map.tileFlags[WaterSlot] = 0; // lets events walk on water
    // The patches use two neighbouring slots, and here both get the same image.
    run.game.map.tileFileNames[WaterSlot + 1] = run.game.map.tileFileNames[WaterSlot];
    TileMapRenderer tiles;
    tiles.BuildTileClasses();

    std::vector<uint32_t> from(ScreenWidth * ScreenHeight), to(from.size());
    const Contender copy = {"copy",
                            [&] { std::memcpy(to.data(), from.data(), from.size() * sizeof from[0]); }};
    Compare("draw full map, 100 events", [&] { DrawMap(tiles); }, {copy});
    Compare("update 1000 events", [] { UpdateMap(); }, {copy});
    return RunComparisons(argc, argv);
}
