// Which pixels graphs and shapes change when they are drawn.
#include "tests/library/graphics/Scene.h"

#include "authoring/TemporaryFolder.h"
#include "library/files/LibraryFiles.h"
#include "library/graphics/LoadGraphParams.h"
#include "library/graphics/Masks.h"
#include "library/graphics/filter/GraphFilter.h"
#include "tests/support/Pictures.h"

#include <algorithm>
#include <numbers>
#include <random>

using namespace ReRuv;

using Draws = Scene;

// Shown gives six rows of twelve letters, each row after a line break, so substr(1, n) starts at
// the top left pixel. A dot is a hole or an empty pixel: drawn with true it lets the "x" below
// through, drawn with false it replaces it. In the float call 9.5 becomes 9 and 3.6 becomes 4.
TEST_F(Draws, GraphsAtTheirOwnSize) {
    const int keyed = Graph({"ab.", "c.d"}), clear = Graph({"ab.", "c.d"}, true);
    DrawBoxPrimitive(0, 0, 12, 6, ColorOf('x'), true);
    DrawGraphAt(1, 1, keyed, true);
    DrawGraphAt(5, 1, keyed, false);
    DrawGraphAt(-2, 4, clear, true);
    DrawGraphAtF(9.5f, 3.6f, clear, true); // halves are rounded down
    EXPECT_EQ(Shown(),
              "\nxxxxxxxxxxxx\nxabxxab.xxxx\nxcxdxc.dxxxx\nxxxxxxxxxxxx\nxxxxxxxxxabx\ndxxxxxxxxcxd");
}

TEST_F(Draws, PartsAndMirrors) {
    const int graph = Graph({"abcd", "efgh"});
    DrawGraphRegion(0, 0, 1, 0, 2, 2, graph, true, false, false);
    DrawGraphRegion(3, 0, 1, 0, 2, 2, graph, true, true, false);
    DrawGraphRegion(6, 0, 1, 0, 2, 2, graph, true, false, true);
    // The part starts one row above the image and one column before its right edge, so just "d"
    // and "h" appear, in rows 1 and 2 of column 9.
    DrawGraphRegion(9, 0, 3, -1, 3, 3, graph, true, false, false); // beyond the image nothing is drawn
    // The right edge lies left of the left one, which mirrors the graph.
    DrawGraphStretched(4, 3, 0, 5, graph, true);
    DrawGraphRegionStretched(5, 3, 9, 5, 0, 0, 2, 1, graph, true);
    EXPECT_EQ(Shown(), "\nbc.cb.fg....\nfg.gf.bc.d..\n.........h..\n"
                       "dcba.aabb...\nhgfe.aabb...\n............");
}

TEST_F(Draws, DerivedGraphsShowTheirPart) {
    // The part is 3 wide although the graph has just 2 columns left there, and it keeps that
    // width. The second part counts from the first, so (1, 1) is "h". Both must outlive the handle
    // they came from.
    const int graph = Graph({"abcd", "efgh"}), right = CreateDerivedGraph(2, 0, 3, 2, graph);
    const int last = CreateDerivedGraph(1, 1, 1, 1, right);
    DeleteGraphHandle(graph);
    int width = 0, height = 0;
    EXPECT_EQ(QueryGraphSize(right, &width, &height), 0);
    EXPECT_EQ(width * 10 + height, 32);
    DrawGraphAt(0, 0, right, true);
    DrawGraphAt(4, 0, last, true);
    DrawGraphStretched(0, 3, 6, 5, right, true); // a third of it lies beyond the image
    EXPECT_EQ(Shown(),
              "\ncd..h.......\ngh..........\n............\nccdd........\ngghh........\n............");
}

TEST_F(Draws, TurnedGraphs) {
    const int graph = Graph({"abc", "def"});
    // Each result holds one graph alone, so the tests rely on Shown to leave an empty target
    // behind.
    const auto turned = [&](double rate, double angle, bool turnX = false) {
        DrawGraphRotated(4, 2, rate, angle, graph, true, turnX);
        return Shown();
    };
    EXPECT_EQ(turned(1, 0),
              "\n............\n...abc......\n...def......\n............\n............\n............");
    // The centre of a width of 3 is column 1, so the graph starts at 4 - 1 = 3. Mirrored, two
    // columns lie left of that centre and it starts at 2.
    EXPECT_EQ(turned(1, 0, true),
              "\n............\n..cba.......\n..fed.......\n............\n............\n............");
    EXPECT_EQ(turned(2, 0),
              "\n..aabbcc....\n..aabbcc....\n..ddeeff....\n..ddeeff....\n............\n............");
    EXPECT_EQ(DrawGraphRotated(4, 2, 0, 1, graph, true), -1);
    DrawGraphRotatedAboutPoint(4, 2, 0, 0, 1, 1, std::numbers::pi / 2, graph,
                               true); // its corner stays at (4, 2)
    EXPECT_EQ(Shown(),
              "\n............\n............\n...da.......\n...eb.......\n...fc.......\n............");
}

TEST_F(Draws, TilesFillTheirRectangle) {
    const int graph = Graph({"ab", "cd"});
    // The right and bottom edges are left out: columns 1 to 7, rows 1 to 4. The tile's point (1,
    // 1), a "d", comes to the rectangle's corner.
    DrawGraphTiled(1, 1, 8, 5, 1, 1, 1, 0, graph, true);
    EXPECT_EQ(Shown(),
              "\n............\n.dcdcdcd....\n.bababab....\n.dcdcdcd....\n.bababab....\n............");
    // A 2 pixel tile at a rate of 0.1 is smaller than a pixel and is refused. Neither call may
    // leave the draw area changed.
    EXPECT_EQ(DrawGraphTiled(0, 0, 8, 5, 0, 0, 0.1, 0, graph, true), -1);
    EXPECT_EQ(GetDrawArea(), (IntRect{0, 0, 12, 6}));
}

TEST_F(Draws, TurnedTilesBlendEveryPixelOnce) {
    const int solid = Graph({"xxx", "xxx", "xxx"});
    SetBlendModeAndParam(BlendAlpha, 128);
    // "x" is level 120, so one blend at 128 gives 60. Where turned tiles overlapped the level
    // would be near 90, and a gap would stay empty, so the count catches both.
    for (const double angle : {0.52, 0.785, std::numbers::pi}) {
        DrawGraphTiled(0, 0, Width, Height, 1, 2, 1, angle, solid, true);
        EXPECT_EQ(std::ranges::count(Shown(), 'x' / 2), Width * Height) << angle;
    }
    SetBlendModeAndParam(BlendNone, 255);
    DrawGraphTiled(0, 0, 4, 2, 0, 0, 1, std::numbers::pi / 2, Graph({"ab", "cd"}), true);
    EXPECT_EQ(Shown().substr(0, 26), "\ncaca........\ndbdb........");
}

TEST_F(Draws, PlacesBetweenPixelsAndTheFastTurn) {
    const int graph = Graph({"abc"});
    // 0.6 becomes 1, and 3.6 to 7.6 becomes 4 to 8. The fast turn puts the graph's column 1 at 10,
    // so it begins at 9.
    DrawGraphRegionF(0.6f, 0, 1, 0, 2, 1, graph, true, true, false);
    DrawGraphRegionStretchedF(3.6f, 0, 7.6f, 1, 0, 0, 2, 1, graph, true);
    DrawGraphRotatedAboutPointFast(10, 0, 1, 0, 1, 1, 0, graph, true);
    EXPECT_EQ(Shown().substr(1, 12), ".cb.aabb.abc");
}

TEST_F(Draws, CopyingFillsTheHoles) {
    DrawBoxPrimitive(0, 0, 3, 1, ColorOf('x'), true);
    // Copying takes the hole as it is, even with transparency on, so the second "x" is replaced by
    // a dot.
    SetBlendModeAndParam(BlendCopy, 0);
    DrawGraphAt(0, 0, Graph({"a."}), true);
    EXPECT_EQ(Shown().substr(1, 3), "a.x");
}

TEST_F(Draws, TheTransparentColorMakesHolesInLaterLoads) {
    const int before = Graph({"ab."});
    SetTransparentColor(0, 0, 'a');
    // The transparent color is no draw setting and must outlast this call.
    ResetDrawSettings();
    LoadGraphParams solid = CurrentLoadGraphParams();
    solid.useTransparentColor = false;
    DrawBoxPrimitive(0, 0, 9, 1, ColorOf('x'), true);
    for (int x = 0;
         const int graph : {before, Graph({"ab."}), CreateGraphFromBaseImage(solid, Image({"ab."}))})
        DrawGraphAt(3 * x++, 0, graph, true);
    EXPECT_EQ(Shown().substr(1, 9), "abxxb.ab.");
    SetTransparentColor(0, 0, 0);
}

TEST_F(Draws, FilesAreCutIntoCellsAndSurviveASmallAlphaFile) {
    const Authoring::TemporaryFolder folder;
    const std::string path = folder.path + "/face.png";
    ASSERT_TRUE(
        Authoring::WritePicture(path, {2, 2, {ColorOf('a'), ColorOf('b'), ColorOf('c'), ColorOf('d')}}));
    std::array<int, 3> cells;
    // One cell outside makes the whole call fail, and no handle may remain from the cells before
    // it.
    EXPECT_EQ(CreateDivGraphsFromMemoryImage(*ReadLibraryFile(path), 3, 1, 1, 1, cells),
              -1); // the third cell lies outside the picture
    EXPECT_EQ(GetGraphHandleCount(), 0);
    ASSERT_EQ(CreateDivGraphsFromMemoryImage(*ReadLibraryFile(path), 2, 2, 1, 1, cells), 0);
    // Cells are numbered row by row, so cell 2 is the first pixel of the second row, "c".
    DrawGraphAt(0, 0, cells[2], true);

    // The alpha file has one row for a picture of two. "a" and "b" must still show, so a file of
    // the wrong size is not applied.
    ASSERT_TRUE(Authoring::WritePicture(folder.path + "/face_a.png", {2, 1, {ColorOf('.'), ColorOf('.')}}));
    SetLoadSeparateAlphaImage(true);
    DrawGraphAt(1, 0, LoadImageFileToGraph(path), true);
    SetLoadSeparateAlphaImage(false);
    EXPECT_EQ(Shown().substr(1, 3), "cab");
}

// At 16 bits blue keeps its five upper bits. The letters "h", "p" and "x" need no others.
TEST_F(Draws, SixteenBitsKeepGraphsHolesAndTheMask) {
    // Made before the mode changes, so its pixels and its hole must survive the switch. Level 1 is
    // almost black and must not turn into a hole when bits are dropped.
    const int early = Graph({"h.\1"});
    for (const int bits : {16, 32}) {
        ASSERT_EQ(SetScreenMode(Width, Height, bits, 60), 0);
        DrawBoxPrimitive(0, 0, 12, 1, ColorOf('x'), true);
        for (int x = 0; const int graph : {early, Graph({"p.\1"}), Graph({"h.p"}, true)})
            DrawGraphAt(3 * x++, 0, graph, true);
        DrawLinePrimitive(9, 0, 11, 0, ColorOf('k'));
        CreateMaskPlane();
        // The plane is in use as soon as it is created, so the box of "p" below must change
        // nothing.
        FillMaskPlane(1);
        DrawBoxPrimitive(0, 0, 12, 1, ColorOf('p'), true);
        SetUseMaskPlane(false);
        EXPECT_FALSE(GetUseMaskPlane());
        std::string shown = Shown().substr(1, 12);
        // "k" is 0x6B and becomes 0x68, an "h", when its three lowest bits are lost. This shows
        // that the 16 bit screen really has fewer levels.
        EXPECT_EQ(shown[9] == 'k', bits == 32);
        for (char& letter : shown)
            letter = letter < 16 ? '0' : char(letter & ~7); // nearly black isn't transparent
        EXPECT_EQ(shown, "hx0px0hxphhx") << bits;
    }
}

TEST_F(Draws, ColorsArePixelsOfTheScreen) {
    ASSERT_EQ(SetScreenMode(Width, Height, 16, 60), 0);
    // 8 >> 3 is 1 in red and blue and 4 >> 2 is 1 in green: 0x0800 + 0x0020 + 0x0001. Back again,
    // green 32 gives 32 * 255 / 63 = 129 and blue 16 gives 16 * 255 / 31 = 131.
    EXPECT_EQ(GetScreenColorValue(8, 4, 8), 0x0821u);
    EXPECT_EQ(SplitScreenColorValue(0xFC10), (ColorLevels{255, 129, 131}));
    DrawBoxPrimitive(0, 0, 1, 1, 0xF800, true);
    EXPECT_EQ(GetDrawScreenPixel(0, 0) & 0xF8FFFF, 0xF80000);

    const int graph = Graph({"a"});
    // "a" is darker than the threshold of 128 and takes the first colour, green, which is passed
    // as a screen value.
    ApplyGraphFilter(graph, GraphFilterType::TwoColor, 128, GetScreenColorValue(0, 255, 0), 255, 0, 255);
    DrawGraphAt(0, 0, graph, false);
    EXPECT_EQ(GetDrawScreenPixel(0, 0) & 0xFFFCFF, 0x00FC00);

    Graphics_Shutdown(); // without a screen, colours have 32 bits
    // 0x103 keeps just its lowest eight bits, 0x03.
    EXPECT_EQ(GetScreenColorValue(1, 2, 0x103), 0xFF010203);
    EXPECT_EQ(SplitScreenColorValue(0xFF010203), (ColorLevels{1, 2, 3}));
}

TEST_F(Draws, CirclesAndThickOutlines) {
    DrawCirclePrimitive(2, 2, 2, ColorOf('a'), false);
    DrawCirclePrimitive(8, 2, 1, ColorOf('b'), false, 3); // the line fills the circle
    EXPECT_EQ(Shown(),
              "\n.aaa...bbb..\na...a.bbbbb.\na...a.bbbbb.\na...a.bbbbb.\n.aaa...bbb..\n............");

    // A thick outline covers the thin outlines of all its radii, and blends each pixel once.
    SetScreenMode(64, 48, 32, 60);
    for (const auto& [radiusX, radiusY] : {IntPoint{25, 14}, {9, 19}}) {
        ClearDrawTarget();
        // Adding shows how often a pixel was hit: the thick line leaves 0x10 in blue, or 0x20
        // where it covered a pixel twice. A thickness of 4 spans the radii from -1 to +2, and red
        // from a thin outline outside that ring fails the check.
        SetBlendModeAndParam(BlendAdd, 255);
        DrawOvalPrimitive(32, 24, radiusX, radiusY, 0xFF000010, false, 4);
        for (int growth = -1; growth <= 2; ++growth)
            DrawOvalPrimitive(32, 24, radiusX + growth, radiusY + growth, 0xFF100000, false);
        for (int i = 0; i < 64 * 48; ++i) {
            const int64_t pixel = GetDrawScreenPixel(i % 64, i / 64), ring = pixel & 0xFF;
            ASSERT_TRUE(ring == 0x10 || (pixel & 0xFFFFFF) == 0) << i % 64 << ", " << i / 64;
        }
        EXPECT_EQ(GetDrawScreenPixel(32 + radiusX - 2, 24) & 0xFF, 0);
        EXPECT_EQ(GetDrawScreenPixel(32 + radiusX + 3, 24) & 0xFF, 0);
    }
}

TEST_F(Draws, ShapesAndTheirEdges) {
    // Swapped corners give the same box, and the right and bottom edges are left out. Of the two
    // lines, a thickness of 2 covers rows 0 and 1 around y = 1, and 3 covers rows 3 to 5 around y
    // = 4.
    DrawBoxPrimitive(4, 4, 0, 0, ColorOf('a'), false);
    DrawBoxPrimitive(5, 0, 6, 4, ColorOf('b'), false);
    DrawLinePrimitive(7, 1, 12, 1, ColorOf('c'), 2);
    DrawLinePrimitive(7, 4, 12, 4, ColorOf('d'), 3);
    EXPECT_EQ(Shown(),
              "\naaaa.b.ccccc\na..a.b.ccccc\na..a.b......\naaaa.b.ddddd\n.......ddddd\n.......ddddd");
}

// An outline and a thick line blend each of their pixels once.
TEST_F(Draws, ShapesBlendEvenly) {
    // 200 blended once at 128 gives 100, a "d"; twice would give about 150. The outline of a 5 by
    // 5 box has 16 pixels. The 6 added in the last check are the line breaks, so nothing but "d"
    // and dots is allowed.
    SetBlendModeAndParam(BlendAlpha, 128);
    DrawBoxPrimitive(0, 0, 5, 5, 0xFF0000C8, false);
    DrawLinePrimitive(6, 1, 11, 4, 0xFF0000C8, 3);
    const std::string shown = Shown();
    EXPECT_EQ(shown.find('?'), std::string::npos);
    EXPECT_GT(std::ranges::count(shown, 'd'), 16 + 10);
    EXPECT_EQ(std::ranges::count(shown, 'd') + std::ranges::count(shown, '.') + 6, std::ssize(shown));
}

TEST_F(Draws, BlendGraphsHideAndShow) {
    const Authoring::TemporaryFolder folder;
    const std::string path = folder.path + "/wipe.png";
    // Red alone decides: 0x10, 0x80 and 0xFF. A border of 64 hides the first column and 200 the
    // second as well, whatever green and blue hold.
    ASSERT_TRUE(Authoring::WritePicture(path, {3, 1, {0xFF100000, 0xFF80FFFF, 0xFFFF0000}}));
    const int wipe = LoadBlendGraphFile(path), graph = Graph({"abcde", "fghij"});
    ASSERT_NE(wipe, -1);
    const auto drawn = [&](int border) {
        EXPECT_EQ(DrawBlendedGraphAt(0, 0, graph, true, wipe, border, 0), 0);
        return Shown().substr(1, 18);
    };
    // The wipe is smaller than the graph, so its last pixels are repeated. A weight of 255 counts as a little
    // less than full.
    EXPECT_EQ(drawn(0), "`abcd.......\nefghi");
    EXPECT_EQ(drawn(64), ".abcd.......\n.fghi");
    EXPECT_EQ(drawn(200), "..bcd.......\n..ghi");
    EXPECT_EQ(DrawBlendedGraphAt(0, 0, graph, true, 12345, 128, 0), -1);
    // The blend graph is set for one draw and must be gone afterwards, even when the draw failed.
    EXPECT_EQ(GetDrawSettings().blendGraph, -1);
}

TEST_F(Draws, TheMaskKeepsOldPixels) {
    EXPECT_EQ(SetUseMaskPlane(true), -1);
    ASSERT_EQ(CreateMaskPlane(), 0);
    const int graph = Graph({"abcd", "efgh"});
    DrawGraphAt(0, 0, graph, true);
    FillMaskPlane(1);
    DrawGraphAt(4, 0, graph, true);
    DrawBoxPrimitive(0, 3, 3, 6, ColorOf('x'), true);
    FillMaskPlane(0);
    DrawGraphAt(8, 0, graph, true);
    SetUseMaskPlane(false);
    EXPECT_EQ(Shown(),
              "\nabcd....abcd\nefgh....efgh\n............\n............\n............\n............");
}

TEST_F(Draws, TheMaskHoldsMirroredTurnsOfOddSizes) {
    CreateMaskPlane();
    FillMaskPlane(1);
    // A single pixel grows to 12 and slides across both side edges, slightly turned and mirrored.
    // Not one pixel may slip past the full mask.
    for (int x = -20; x < 30; ++x) DrawGraphRotated(x, 3, 12, 0.01, Graph({"a"}), true, false, true);
    EXPECT_EQ(std::ranges::count(Shown(), '.'), Width * Height);
}

TEST_F(Draws, MaskFilesAreStamps) {
    const Authoring::TemporaryFolder folder;
    const std::string path = folder.path + "/mask.png";
    // Red above 0 masks, so the file reads 0, 1, 1. With mode 0 its zeros are written too: the
    // stamp at 2 frees pixel 2. With mode 1 they are skipped, so pixel 9 stays masked. Mode 2 is
    // refused.
    ASSERT_TRUE(Authoring::WritePicture(path, {3, 1, {0xFF00FFFF, 0xFF010000, 0xFFFF0000}}));
    const int mask = LoadMaskFile(path);
    CreateMaskPlane();
    EXPECT_EQ(DrawMaskToPlane(0, 0, mask, 0), 0);
    EXPECT_EQ(DrawMaskToPlane(2, 0, mask, 0), 0); // its 0 clears the mask at that pixel again
    EXPECT_EQ(DrawMaskToPlane(7, 0, mask, 0), 0);
    EXPECT_EQ(DrawMaskToPlane(9, 0, mask, 1), 0);
    EXPECT_EQ(DrawMaskToPlane(0, 0, mask, 2), -1);
    DrawBoxPrimitive(0, 0, 12, 1, ColorOf('x'), true);
    EXPECT_EQ(Shown().substr(1, 12), "x.x..xxx....");
    DeleteAllMaskHandles();
    EXPECT_EQ(GetMaskSize(nullptr, nullptr, mask), -1);
}

// Random calls with extreme numbers must neither crash nor draw through a full mask. The fixed
// seed lets a failure be repeated, and the message names the draw and its kind.
TEST_F(Draws, SurviveWhateverScriptsPass) {
    std::mt19937 random(3);
    const auto number = [&] {
        const int values[] = {0,     1,      -1,    5,         -7,        100,
                              16384, -16384, 65536, INT32_MAX, INT32_MIN, INT32_MAX - 1};
        return random() % 2 ? values[random() % std::size(values)] : int(random() % 40) - 14;
    };
    const auto factor = [&] {
        const double values[] = {0, 1, -1, 0.25, 3.3, 11, 1e-12, 1e12, 1e300, -1e300, NAN, INFINITY};
        return values[random() % std::size(values)];
    };
    // These include a handle that is no graph and a part that reaches beyond its graph on all
    // sides.
    const int graphs[] = {Graph({"abcd", "efgh", ".ijk"}), Graph({"ab", ".c"}, true), -1,
                          CreateDerivedGraph(-3, -2, 20, 20, Graph({"x"}))};
    CreateMaskPlane();
    FillMaskPlane(1);
    for (int i = 0; i < 20000; ++i) {
        const int graph = graphs[random() % std::size(graphs)];
        const bool flag = random() % 2, other = random() % 2;
        SetDrawAreaRect(number(), number(), number(), number());
        if (random() % 2) SetDrawAreaRect(0, 0, Width, Height);
        SetBlendModeAndParam(int(random() % 12), number());
        SetUseMaskPlane(random() % 2);
        // Rounds without the mask leave pixels behind. Clearing has to remove them in spite of the
        // mask and a narrowed draw area, or the next count would fail.
        ClearDrawTarget();
        const int x1 = number(), y1 = number(), x2 = number(), y2 = number();
        const auto kind = random() % 13;
        switch (kind) {
        case 0: DrawGraphAt(x1, y1, graph, flag); break;
        case 1: DrawGraphStretched(x1, y1, x2, y2, graph, flag); break;
        case 2: DrawGraphRegion(x1, y1, x2, y2, number(), number(), graph, flag, other, flag); break;
        case 3:
            DrawGraphRegionStretched(x1, y1, x2, y2, number(), number(), number(), number(), graph, flag);
            break;
        case 4: DrawGraphRotated(x1, y1, factor(), factor(), graph, flag, other); break;
        case 5:
            DrawGraphRotatedAboutPoint(x1, y1, x2, y2, factor(), factor(), factor(), graph, flag, other);
            break;
        case 6:
            DrawGraphQuad({factor(), factor()}, {double(x1), double(y1)}, {double(x2), factor()},
                          {factor(), double(y2)}, graph, flag);
            break;
        case 7: DrawGraphTiled(x1, y1, x2, y2, number(), number(), factor(), factor(), graph, flag); break;
        case 8: DrawBoxPrimitive(x1, y1, x2, y2, ColorOf('x'), flag); break;
        case 9: DrawLinePrimitive(x1, y1, x2, y2, ColorOf('x'), number()); break;
        case 10: DrawTrianglePrimitive(x1, y1, x2, y2, number(), number(), ColorOf('x'), flag); break;
        case 11: DrawOvalPrimitive(x1, y1, x2 % 999, y2 % 999, ColorOf('x'), flag, number() % 999); break;
        case 12: DrawCirclePrimitive(x1, y1, x2 % 999, ColorOf('x'), flag, number() % 999); break;
        }
        if (!GetUseMaskPlane()) continue;
        ASSERT_EQ(std::ranges::count(Shown(), '.'), Width * Height)
            << "draw " << i << " of kind " << kind << " got through the mask";
    }
}
