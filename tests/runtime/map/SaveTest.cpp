/*
 * Plays a small map for a moment, writes map and player to bytes, and checks that reading them
 * back loses nothing and that damaged bytes do no harm. States are compared by saving them again
 * and comparing the bytes, so a field the writer left out would go unnoticed. A state that was
 * read reaches the live map through Restore, which can refuse it.
 */
#include "runtime/map/MapSave.h"

#include "runtime/data/SaveStream.h"
#include "tests/runtime/map/MapGame.h"

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

MapData MapWithEvents() {
    MapData map{.header = {.width = 4, .height = 3}, .layers = FilledLayers(4, 3, Floor)};
    // The ids 1 and 5 differ from the positions 0 and 1, so a mix-up of the two would show.
    map.events = {{.id = 1, .x = 1, .y = 1}, {.id = 5, .x = 3, .y = 2}};
    for (MapEvent& event : map.events) event.pages[0].graphicFile = "Person.png";
    return map;
}

std::vector<uint8_t> SavedMap(const MapState& map) {
    SaveWriter writer;
    WriteMapState(writer, map);
    return writer.Take();
}

std::vector<uint8_t> SavedPlayer(const Game_Player& player) {
    SaveWriter writer;
    WritePlayer(writer, player);
    return writer.Take();
}

// Changes a little of everything that a save keeps.
void PlayForAWhile(MapGame& run) {
    Game_Map& map = run.game.map;
    map.Cell(1, 2, 2) = 2 * AutoTileUnit + 4120;
    map.tileFlags[AutoTileSlots + Wall] = 0;
    // Takes 30 frames, but the game runs for 20, so the save catches the zoom halfway.
    map.StartZoom(10, 20, 150, 30);
    map.StartShake(3, 4, 1, 500);
    Game_Event& walker = *map.FindEvent(1);
    walker.SetOverlayGraphic("Hat.png", 2);
    walker.StartColorCycle(0x102030, 1, 40);
    walker.StartShake(2, 3, 100000, 8);
    // The short wait lets the image change before the save, and the long one keeps the route from
    // ending before it.
    walker.ForceMoveRoute(
        {.commands = {{RouteWait, {3}}, {RouteGraphic, {}, "Knight$.png"}, {RouteWait, {200}}}});
    map.FindEvent(5)->EraseOverTime(0);
    run.game.player.SetGraphicFile("HeroTX.png");
    run.Run(20, 6);
}

} // namespace

TEST(MapSave, GivesBackMapAndPlayer) {
    MapGame run(MapWithEvents());
    PlayForAWhile(run);
    const std::vector<uint8_t> mapBytes = SavedMap(run.game.map), playerBytes = SavedPlayer(run.game.player);

    MapState map;
    SaveReader mapReader(mapBytes);
    // Leaves the reader at the start, so the same one can go on to read the section.
    EXPECT_TRUE(IsOwnMapSection(mapReader));
    ASSERT_TRUE(ReadMapState(mapReader, map));
    EXPECT_EQ(mapReader.Remaining(), 0u);
    EXPECT_EQ(SavedMap(map), mapBytes);
    Game_Player player;
    SaveReader playerReader(playerBytes);
    ASSERT_TRUE(ReadPlayer(playerReader, player));
    EXPECT_EQ(SavedPlayer(player), playerBytes);
    EXPECT_EQ(player.layout, 2);

    // Sets the events up as on entering the map, so that Restore has live events to put the saved
    // state into.
    run.game.map.SetupEvents(run.mapNumber);
    EXPECT_TRUE(run.game.map.Restore(std::move(map)));
    EXPECT_EQ(SavedMap(run.game.map), mapBytes) << "nothing must be lost on the way into the live map";
    const Game_Event& walker = *run.game.map.FindEvent(1);
    EXPECT_EQ(walker.graphicFile, "Knight$.png");
    EXPECT_TRUE(walker.source && walker.forcedRunning);
    // A refresh must not bring back the event that was erased before the save.
    run.game.map.RefreshEvents();
    EXPECT_EQ(run.game.map.FindEvent(5)->eraseLeft, 0);
    EXPECT_TRUE(run.reports.empty());

    MapState grown = run.game.map;
    grown.events.push_back(grown.events.back());
    EXPECT_FALSE(run.game.map.Restore(std::move(grown)))
        << "a save with more events than the map must be refused";
    EXPECT_EQ(run.game.map.events.size(), 2u);
}

TEST(MapSave, RefusesDamage) {
    MapGame run(MapWithEvents());
    PlayForAWhile(run);
    const std::vector<uint8_t> mapBytes = SavedMap(run.game.map), playerBytes = SavedPlayer(run.game.player);
    MapState map;
    Game_Player player;
    const auto reads = [&](std::span<const uint8_t> bytes, bool isMap) {
        SaveReader reader(bytes);
        return isMap ? ReadMapState(reader, map) : ReadPlayer(reader, player);
    };
    // Tries every shorter length, from zero up, so that no missing end is taken for a whole save.
    for (size_t size = 0; size < mapBytes.size(); ++size)
        ASSERT_FALSE(reads(std::span(mapBytes).first(size), true)) << size;
    for (size_t size = 0; size < playerBytes.size(); ++size)
        ASSERT_FALSE(reads(std::span(playerBytes).first(size), false)) << size;
    for (size_t place = 0; place < mapBytes.size(); ++place) { // whatever is read must be playable
        std::vector<uint8_t> damaged = mapBytes;
        damaged[place] ^= 0x80;
        // The answer is ignored, since a flipped bit may still give a valid value. What counts is
        // that the game can run a frame with whatever arrived in the state.
        reads(damaged, true);
        run.game.map.Restore(map);
        run.Run(1);
        run.game.map.Restore({});
    }
    std::vector<uint8_t> foreign = mapBytes;
    // The first byte alone decides here: once it is 0, both the check and the reader must refuse.
    foreign[0] = 0;
    EXPECT_FALSE(IsOwnMapSection(SaveReader(foreign)));
    EXPECT_FALSE(reads(foreign, true));
}
