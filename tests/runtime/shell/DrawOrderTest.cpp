/*
 * Checks the order in which OrderDraws returns the things to draw, from back to front, without
 * drawing anything. A test describes characters by layer, feet and image height, and the view by a
 * MapSight. The result mixes characters and rows of upper tiles in one list of DrawItems, each a
 * kind with an index. PlaceOf turns an item into its position in that list, so that most checks
 * are comparisons of two positions.
 */
#include "runtime/shell/DrawOrder.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Tarnel;

namespace {

constexpr DrawItem Player{DrawKind::Player, 0};

DrawItem Event(int index) { return {DrawKind::Event, index}; }
DrawItem Tiles(int row) { return {DrawKind::UpperTiles, row}; }

// An item that is not in the list gets the size of the list, which is beyond every real place.
// Tests use this to ask whether something was left out.
int PlaceOf(const std::vector<DrawItem>& order, DrawItem item) {
    return int(std::find(order.begin(), order.end(), item) - order.begin());
}

} // namespace

TEST(DrawOrder, PutsCharactersBehindTheTileRowBelowThem) {
    struct Case {
        const char* name;
        int chipSize, cameraY;
    };
    for (const Case& view : {Case{"top", 32, 0}, Case{"scrolled", 32, 70}, Case{"small tiles", 16, 24},
                             Case{"large tiles", 48, 100}, Case{"odd tiles", 40, 60}}) {
        MapSight sight{.chipSize = view.chipSize, .mapHeight = 40, .cameraY = view.cameraY, .wide = true};
        // A character whose feet stand on the lower edge of a map row, in screen coordinates.
        const int row = view.cameraY / view.chipSize + 4;
        // For "scrolled", 70 / 32 gives 2, so the row is 6 and its lower edge lies at 7 * 32 - 70
        // = 154 on the screen.
        const int feet = (row + 1) * view.chipSize - view.cameraY;
        const auto order = OrderDraws(
            std::vector<DrawnCharacter>{{.item = Player, .sortY = feet, .imageHeight = 48}}, sight);
        // The row above the feet is drawn earlier and the row below them later. The row in which
        // the character stands is not checked.
        EXPECT_LT(PlaceOf(order, Tiles(row - 1)), PlaceOf(order, Player)) << view.name;
        EXPECT_LT(PlaceOf(order, Player), PlaceOf(order, Tiles(row + 1))) << view.name;
    }
}

TEST(DrawOrder, SortsLayersThenFeetThenTheList) {
    const auto character = [](int index, DrawLayer layer, int feet) {
        return DrawnCharacter{Event(index), layer, feet, 32};
    };
    // The list is mixed on purpose. Character 3 comes first by its layer despite feet at 300, and
    // character 0 last despite feet at 10. Among the others 2 and 4 share the feet at 100 and keep
    // the order of the list, before 1 at 200.
    const auto order = OrderDraws(
        std::vector<DrawnCharacter>{character(0, DrawLayer::Above, 10), character(1, DrawLayer::Among, 200),
                                    character(2, DrawLayer::Among, 100), character(3, DrawLayer::Below, 300),
                                    character(4, DrawLayer::Among, 100)},
        MapSight{.mapHeight = 15});
    std::vector<int> events;
    for (const DrawItem& item : order)
        if (item.kind == DrawKind::Event) events.push_back(item.index);
    EXPECT_EQ(events, (std::vector{3, 2, 4, 1, 0}));
    EXPECT_EQ(order.front(), Event(3)); // before every tile
    EXPECT_EQ(order.back(), Event(0));  // after every tile
}

// Feet at 2000 are far below the view and drop the character. Feet at 520 are near enough to keep
// it.
TEST(DrawOrder, LeavesOutWhoIsOutOfSight) {
    const std::vector<DrawnCharacter> characters = {{.item = Event(0), .sortY = 2000, .imageHeight = 32},
                                                    {.item = Event(1), .sortY = 520, .imageHeight = 32}};
    const auto order = OrderDraws(characters, MapSight{.mapHeight = 100});
    EXPECT_EQ(PlaceOf(order, Event(0)), int(order.size()));
    EXPECT_LT(PlaceOf(order, Event(1)), int(order.size()));
}

TEST(DrawOrder, PutsAGiantBelowALoopingMapInFrontOfEverybody) {
    // The giant's feet are at 620, but with a height of 200 its image begins at 420, so it must
    // not be dropped for its feet alone.
    const std::vector<DrawnCharacter> characters = {{.item = Event(0), .sortY = 620, .imageHeight = 200},
                                                    {.item = Event(1), .sortY = 100, .imageHeight = 32}};
    const auto order = OrderDraws(characters, MapSight{.mapHeight = 15, .rowsDown = 16, .loops = true});
    EXPECT_LT(PlaceOf(order, Event(1)), PlaceOf(order, Event(0)));
    // Needed beside the check above, which a giant missing from the list would also pass.
    EXPECT_LT(PlaceOf(order, Event(0)), int(order.size()));
}

// There is no result to compare: the test passes when OrderDraws returns for all 18 combinations,
// among them a zoom of 0 and a map without rows.
TEST(DrawOrder, SurvivesValuesThatNoMapHas) {
    for (const int zoom : {0, 1, 10000})
        for (const int cameraY : {-5000, 0, 100000})
            for (const bool loops : {false, true})
                OrderDraws(std::vector<DrawnCharacter>{{.item = Player, .sortY = -7}}, {.mapHeight = 0,
                                                                                        .cameraY = cameraY,
                                                                                        .zoom = zoom,
                                                                                        .topRow = -50,
                                                                                        .wide = true,
                                                                                        .loops = loops});
}
