// The map as the player sees it, drawn by the scene on the software renderer.
#include "library/graphics/Screen.h"
#include "runtime/map/AutoTile.h"
#include "runtime/shell/GameScene.h"
#include "tests/runtime/map/MapGame.h"
#include "tests/support/DrawnScreen.h"
#include "tests/support/Pictures.h"

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

// In tiles of 16 pixels the screen holds 20 by 15. The village below has 24 by 18, so the view has
// room to scroll even at the smallest tile size.
constexpr int ScreenWidth = 320, ScreenHeight = 240;

// A pond, a house, trees whose tops hide people behind them, and a gap through which the sky shows.
MapData Village() {
    // Each letter is one tile, and the rows must all have the length of the first, from which the
    // map takes its width. Every T stands right above a t, so a treetop in layer 2 belongs to a
    // trunk in layer 1.
    static constexpr std::array<std::string_view, 18> Rows = {
        "........................", "...~~~..........T.......", "..~~~~~....###..t....f..",
        "..~~.~~....###..........", "...~~~.....#.#.....T....", "...................t....",
        "......f.............    ", "..T......T..........    ", "..t......t......~~......",
        "................~~~~....", "....#######......~~~....", "....#.....#.............",
        "....#.....#....___......", "....###.###.............", ".........T...........f..",
        "..f......t..............", ".....................T..", ".....................t.."};
    MapData map{.header = {.width = int(Rows[0].size()), .height = int(Rows.size())}};
    map.layers = FilledLayers(map.header.width, map.header.height, Floor);
    MapState state;
    state.width = map.header.width, state.height = map.header.height;
    state.layers = map.layers;
    for (int x = 0; x < state.width; ++x)
        for (int y = 0; y < state.height; ++y) {
            const char letter = Rows[y][x];
            int32_t& ground = state.Cell(0, x, y);
            // AutoTileUnit by itself is the empty cell. Here it empties even the ground layer,
            // which is what lets the sky through.
            if (letter == ' ') ground = AutoTileUnit;
            if (letter == '~') ground = (WaterSlot + 1) * AutoTileUnit;
            if (letter == 'f') ground = Flowers;
            if (letter == '_') ground = OneWayUp;
            if (letter == '#') state.Cell(1, x, y) = Wall;
            if (letter == 't') state.Cell(1, x, y) = Trunk;
            if (letter == 'T') state.Cell(2, x, y) = Tree;
            // Only the upper house, whose first row is row 2, gets a roof. It lies in layer 2 over
            // the wall in layer 1.
            if (letter == '#' && y == 2) state.Cell(2, x, y) = Roof;
        }
    // A shape depends on the neighbours, so it can be worked out only when all letters are placed.
    // Adding it to cells already passed does no harm, because AutoTileShape ignores the shape that
    // a neighbour has. The limit leaves out ordinary tiles and the empty value.
    for (int x = 0; x < state.width; ++x)
        for (int y = 0; y < state.height; ++y)
            if (int32_t& cell = state.Cell(0, x, y); cell >= 2 * AutoTileUnit)
                cell += AutoTileShape(state, 0, x, y);
    map.layers = state.layers;

    EventPage page;
    page.graphicFile = "Person.png";
    page.extraBytes = {1, 0, 0}; // the first byte gives the character a shadow
    EventPage walker = page;
    walker.route.moveKind = MoveOwnRoute;
    walker.route.moveFrequency = 6;
    // The opacity command stands last, so the walker turns half transparent only after the
    // commands before it.
    walker.route.commands = {{1 + 1}, {1 + 1}, {0}, {RouteOpacity, {128}}};
    // The tests count on this order: events[0] is the one who stands still, one tile above the
    // usual start at 8, 6, and the last one is the walker.
    map.events = {{.id = 0, .x = 8, .y = 5, .pages = {page}}, {.id = 1, .x = 3, .y = 6, .pages = {walker}}};
    return map;
}

// The screen is a member of the fixture, so it exists before the Walk in a test body and outlives
// it.
struct MapPicture : testing::Test {
    const DrawnScreen screen{ScreenWidth, ScreenHeight};
};

// The village at one tile size, with its scene.
struct Walk {
    MapGame run;
    // Declared after the game, so that it is destroyed before the game it draws.
    std::unique_ptr<Game_Scene> scene;

    // The images must be in the data folder and the sizes set before the scene is created and
    // draws. Here x and y count tiles, while the game counts half tiles: 8, 6 becomes 16, 12.
    Walk(int chipSize, int x, int y, int loop = MapLoopNone) : run(Village(), 0, 0, loop) {
        PaintMapImages(run.DataFolder(), chipSize);
        run.game.values.chipSize = chipSize;
        run.game.values.screenWidth = ScreenWidth;
        run.game.values.screenHeight = ScreenHeight;
        run.game.player.SetGraphicFile("HeroTX.png");
        run.game.player.followers[0].SetGraphicFile("Person.png");
        run.game.player.followers[0].displayMode = 1;
        run.game.player.TransferTo(2 * x, 2 * y);
        run.game.player.GatherFollowers();
        scene = std::make_unique<Game_Scene>();
        scene->RefreshDrawSnapshots();
    }

    // Holds a direction key, numbered as on the keypad (2 down, 4 left, 6 right, 8 up), for some
    // frames. Only the last frame is asked to draw, which saves time on long walks. Direction 0
    // lets go of the keys, so Go(0, 1) just passes one frame.
    void Go(int direction, int frames) {
        run.game.input.dir4 = run.game.input.dir8 = direction;
        for (int i = 0; i < frames; ++i) scene->UpdateAndDrawFrame(i == frames - 1);
    }
};

} // namespace

TEST_F(MapPicture, OfAWalkAtEveryTileSize) {
    for (const int chipSize : {16, 32, 48}) {
        Walk walk(chipSize, 8, 6);
        const std::string name = "map/walk" + std::to_string(chipSize);
        walk.Go(6, 20);
        // CompareWithStored answers with an empty text if the pictures agree, so a failure prints
        // what it has to say.
        EXPECT_EQ(CompareWithStored(ScreenPicture(), name + "-start"), "");
        for (const auto& [direction, frames] : {std::pair(2, 40), {6, 60}, {8, 75}, {4, 90}, {2, 65}})
            walk.Go(direction, frames);
        EXPECT_EQ(CompareWithStored(ScreenPicture(), name + "-end"), "");
        EXPECT_TRUE(walk.run.reports.empty());
    }
}

TEST_F(MapPicture, OfBackgroundsZoomAndALoopingMap) {
    // Column 22 is the last but one of 24, so the walk to the right heads for the place where the
    // map begins again.
    Walk walk(16, 22, 5, MapLoopBoth);
    SystemState& state = walk.run.game.state;
    state.panoramaFile = "Sky.png";
    state.fogFile = "Mist.png";
    state.fogOpacity = 200;
    state.fogScrollX = 40;
    walk.Go(6, 60);
    EXPECT_EQ(CompareWithStored(ScreenPicture(), "map/looping"), "");
    Game_Map& map = walk.run.game.map;
    // At 50 percent the map measures 192 by 144 pixels, less than the screen, so it has to be
    // repeated in both directions. The last argument, 0, makes the zoom take effect without a
    // transition.
    map.StartZoom(160, 120, 50, 0);
    map.FindEvent(0)->StartFlash(0xC8C864, 100);
    walk.Go(0, 1);
    EXPECT_EQ(CompareWithStored(ScreenPicture(), "map/looping-small"), "");
    map.StartZoom(100, 100, 230, 0);
    map.StartShake(5, 10, 1, 60);
    // Characters become half as wide but keep their height, so the two scales can't be mixed up
    // unnoticed.
    state.characterPercentX = 50;
    walk.Go(0, 4);
    EXPECT_EQ(CompareWithStored(ScreenPicture(), "map/looping-large"), "");
    EXPECT_TRUE(walk.run.reports.empty());
}

TEST_F(MapPicture, OfTheGamesOwnTileImages) {
    Walk walk(16, 8, 6);
    Game_Map& map = walk.run.game.map;
    walk.run.game.state.tileDrawMode = 1;
    // The entry of a tile lies one place further than its flags: AutoTileSlots + tile + 1 here,
    // AutoTileSlots + tile in tileFlags. That is why the size needs the extra 1.
    map.mapSettingTable.resize(AutoTileSlots + TestTileCount + 1);
    // Shows people instead of flowers. They turn round every ten frames, and reach over the tile above.
    map.mapSettingTable[AutoTileSlots + Flowers + 1] = {"Person.png", -16, -8, 4, 10};
    map.tileFlags[AutoTileSlots + Flowers] |= TileRowBit;
    walk.run.game.values.tileTablesChanged = true;
    // With ten frames to a turn, frame 15 lies halfway through the second picture, so the stored
    // image also proves that the animation runs.
    walk.Go(0, 15);
    EXPECT_EQ(CompareWithStored(ScreenPicture(), "map/own-images"), "");
    EXPECT_TRUE(walk.run.reports.empty());
}

TEST_F(MapPicture, OfCharactersThatShowATileWearOverlaysOrFadeAway) {
    Walk walk(16, 8, 6);
    Game_Map& map = walk.run.game.map;
    map.events.pop_back(); // removes the event that walks
    Game_Event& event = map.events[0];
    event.SetShadow(0);
    // Draws one frame and takes the pixel 12 above the event's foot, which lies inside its tile of
    // 16 pixels. Each call lets a frame pass, so the number of calls matters for the fading below.
    const auto shown = [&] {
        walk.Go(0, 1);
        const Picture screen = ScreenPicture();
        return screen.pixels[size_t((event.ScreenY(false) - 12) * ScreenWidth + event.ScreenX(false))];
    };
    // Events count in half tiles: row 5 is 10, and 10 - 6 = 4 is row 2. So the event stands on
    // cell 8, 2, the one changed below.
    event.y -= 6; // moves it away from the party
    event.SetGraphicFile("");
    const uint32_t ground = shown();
    map.Cell(1, 8, 2) = Wall;
    const uint32_t wall = shown();
    // The wall is taken off the map again, so that the next one seen can come only from the event.
    map.Cell(1, 8, 2) = AutoTileUnit;
    event.SetGraphicFile("<TILE>" + std::to_string(AutoTileSlots + Wall));
    // If wall and floor had the same colour at this pixel, the comparison after it would prove
    // nothing.
    EXPECT_NE(wall, ground);
    EXPECT_EQ(shown(), wall);

    const auto paint = [&](const char* name, int side, uint32_t colour) {
        WritePicture(walk.run.DataFolder() + name, {side, side, std::vector(size_t(side * side), colour)});
    };
    paint("Red$.png", 16, 0xFFFF0000), paint("Blue.png", 16, 0xFF0000FF), paint("Small.png", 2, 0xFF00FF00);
    event.SetGraphicFile("Red$.png");
    event.SetOverlayGraphic("Blue.png", 2);
    event.SetOverlayGraphic("Small.png", 1);
    // One frame more than the pixel needs: the single report expected below then also shows that
    // the fault isn't reported again with each frame.
    shown();
    EXPECT_EQ(shown(), 0xFF0000FF);
    EXPECT_EQ(walk.run.reports.size(), 1u) << "an overlay of another size must be reported";

    event.overlayFiles.clear();
    event.EraseOverTime(2);
    // After one of two frames the event is half faded, so red lies midway between its own 255 and
    // that of the ground: with 101 in the ground, (255 + 101) / 2 = 178. The tolerance of 2 is for
    // rounding.
    EXPECT_NEAR(shown() >> 16 & 255, (255 + (ground >> 16 & 255)) / 2, 2);
    EXPECT_EQ(shown(), ground);
}

TEST_F(MapPicture, LeavesOutOnlyAnUnknownTile) {
    Walk walk(16, 8, 6);
    // Puts a value into the second cell of the top row and returns the upper eight lines of the
    // screen, 2560 pixels. They cross that cell but stay far above the event that walks about at
    // row 6 and would differ between two calls.
    const auto withTile = [&](int32_t value) {
        walk.run.game.map.Cell(0, 1, 0) = value;
        walk.Go(0, 1), walk.Go(0, 1);
        const std::vector<uint32_t> pixels = ScreenPicture().pixels;
        return std::vector(pixels.begin(), pixels.begin() + ScreenWidth * 8);
    };
    // Compared inside EXPECT_TRUE, so that a failure doesn't print thousands of pixels.
    EXPECT_TRUE(withTile(500) == withTile(AutoTileUnit));
}

// The picture repeats with the map, down to the last row of trees and with everybody who walks among them.
TEST_F(MapPicture, OfALoopingMapThatIsSmallerThanTheScreen) {
    Walk walk(16, 8, 6, MapLoopBoth);
    Game_Map& map = walk.run.game.map;
    walk.run.game.state.widensRowsWhenZoomed = 1;
    map.StartZoom(160, 0, 25, 0);
    walk.Go(6, 30);
    const Picture screen = ScreenPicture();
    // At 25 percent a tile is 4 pixels, so one copy of the map is 96 by 72 and the screen shows
    // more than three each way. Every pixel is held against its place in the upper left copy: 100,
    // 80 against 4, 8.
    const int across = map.width * 16 / 4, down = map.height * 16 / 4;
    int differences = 0;
    for (int y = 0; y < ScreenHeight; ++y)
        for (int x = 0; x < ScreenWidth; ++x)
            differences += screen.pixels[size_t(y * ScreenWidth + x)] !=
                           screen.pixels[size_t(y % down * ScreenWidth + x % across)];
    EXPECT_EQ(differences, 0);
}

// However large somebody is, by a script or a damaged save, he fills the screen in a few draws.
TEST_F(MapPicture, OfSomebodyLargerThanTheScreenAndALoopingMap) {
    for (const int percent : {4'000, 1'000'000}) {
        Walk walk(16, 8, 6, MapLoopBoth);
        Game_Map& map = walk.run.game.map;
        // Events and upper layers are cleared so that nothing can cover the player, who must turn
        // every pixel red.
        map.events.clear();
        for (const int layer : {1, 2}) std::ranges::fill(map.layers[layer], AutoTileUnit);
        WritePicture(walk.run.DataFolder() + "Red$.png", {16, 16, std::vector(16 * 16, 0xFFFF0000)});
        walk.run.game.player.SetGraphicFile("Red$.png");
        walk.run.game.state.characterPercentX = walk.run.game.state.characterPercentY = percent;
        const int size = 16 * percent / 100;
        // At a million percent he is 160,000 pixels wide, and more than 400 copies of a map of 384
        // pixels would touch the screen. The check comes before the drawing, so a failure ends the
        // test instead of starting all those draws.
        const MapCopies copies = MapProjection::Now().CopiesAcross({-size / 2, 0, size / 2, size});
        ASSERT_LE(copies.last - copies.first, 5 * copies.step) << percent;
        walk.Go(0, 1);
        EXPECT_EQ(std::ranges::count(ScreenPicture().pixels, 0xFFFF0000), ScreenWidth * ScreenHeight)
            << percent;
    }
}

// At the edges of a room, a quake must not uncover that there is nothing behind them. But what a smaller map
// leaves free stays free.
TEST_F(MapPicture, OfAQuakeShowsNoGapsAtTheEdges) {
    // Map width, then the start tile: two opposite corners of a map wider than the screen, a map
    // of exactly 320 pixels, and one of 160 that leaves the right half free.
    const struct { int width, x, y; } cases[] = {{24, 0, 0}, {24, 23, 17}, {20, 0, 0}, {10, 0, 17}};
    for (const auto& c : cases) {
        Walk walk(16, c.x, c.y);
        Game_Map& map = walk.run.game.map;
        map.events.clear();
        for (std::vector<int32_t>& layer : map.layers) layer.resize(size_t(c.width) * map.height);
        map.width = c.width;
        std::ranges::fill(map.layers[0], Floor);
        std::ranges::fill(map.layers[1], Tree); // drawn by rows
        for (const int time : {3, 9}) {         // to one side, then to the other
            // The time starts one short, because the frame drawn next moves it on to the wanted
            // value.
            map.shakes[0] = map.shakes[1] = {.strength = 15, .speed = 13, .left = 99, .time = time - 1};
            walk.Go(0, 1);
            const Picture screen = ScreenPicture();
            // The quake may move the right edge of a narrow map, so 30 pixels on both sides of it,
            // twice the strength, are left unchecked. With 10 tiles, columns 0 to 129 must be
            // filled and column 190 must be black.
            const int mapEnd = c.width * 16, filled = mapEnd < ScreenWidth ? mapEnd - 30 : ScreenWidth;
            int gaps = 0;
            for (int y = 0; y < ScreenHeight; ++y)
                for (int x = 0; x < filled; ++x)
                    gaps += (screen.pixels[size_t(y * ScreenWidth + x)] & 0xFFFFFF) == 0;
            EXPECT_EQ(gaps, 0) << c.width << " tiles, at " << c.x << ", " << c.y << ", time " << time;
            if (filled < ScreenWidth) {
                EXPECT_EQ(screen.pixels[size_t(mapEnd + 30)] & 0xFFFFFF, 0u) << "must stay free";
            }
        }
    }
}

TEST_F(MapPicture, SurvivesWildSettings) {
    Walk walk(16, 8, 6, MapLoopBoth);
    Game_Map& map = walk.run.game.map;
    map.shakes[0] = {.strength = 1, .speed = 16 - (1 << 30), .left = 99}; // from a damaged save
    map.StartZoom(0, 0, 1, 0);
    walk.Go(0, 1);
    map.StartZoom(0, 0, 100, 0);
    walk.run.game.state.tileDrawMode = 1;
    map.mapSettingTable.resize(34);
    // Two billion is close to the largest 32-bit number, 2,147,483,647, so careless sums with this
    // offset would overflow.
    map.mapSettingTable[33] = {.imageFile = "Person.png", .offsetX = 2'000'000'000};
    walk.scene->RefreshDrawSnapshots();
    walk.Go(0, 1);
    EXPECT_TRUE(walk.run.reports.empty());
}

TEST_F(MapPicture, ReportsEachFaultOnce) {
    Walk walk(16, 8, 6);
    Game_Map& map = walk.run.game.map;
    std::vector<std::string>& reports = walk.run.reports;
    map.Cell(1, 8, 8) = 5000;
    map.Cell(1, 9, 8) = 40 * AutoTileUnit;
    // Two faulty cells over two frames must still make a single report.
    walk.Go(0, 1), walk.Go(0, 1);
    ASSERT_EQ(reports.size(), 1u);
    // The report counts the auto tile slots in front of the ordinary tiles: 5000 + 32 = 5032.
    EXPECT_NE(reports[0].find("5032"), std::string::npos) << reports[0];

    walk.run.game.state.fogFile = "Nowhere.png";
    map.FindEvent(0)->SetGraphicFile("Nobody.png");
    walk.Go(0, 1), walk.Go(0, 1);
    // The list is never emptied, so these are running totals: one for the tiles, then two missing
    // files, then two images that are too small.
    EXPECT_EQ(reports.size(), 3u);

    walk.run.game.state.panoramaFile = "Person.png"; // these two images are too small
    map.tileFileNames[0] = "Water.png";
    walk.run.game.values.tileTablesChanged = true;
    walk.Go(0, 1), walk.Go(0, 1);
    EXPECT_EQ(reports.size(), 5u);
}
