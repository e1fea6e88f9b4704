// The life of graphs and of the screen.
#include "tests/library/graphics/Scene.h"

#include "authoring/TemporaryFolder.h"
#include "library/core/HandleTable.h"
#include "library/graphics/Masks.h"
#include "library/window/ScreenScaling.h"
#include "platform/system/Clock.h"
#include "tests/support/Pictures.h"

#include <fstream>

using namespace ReRuv;

using Graphs = Scene;

namespace {

// The picture is one pixel high and of a single colour. A failed write is reported without
// stopping the test, so the path is returned in that case too.
std::string WriteImage(const Authoring::TemporaryFolder& folder, const std::string& name, int width,
                       uint32_t color) {
    const std::string path = folder.path + "/" + name;
    EXPECT_TRUE(Authoring::WritePicture(path, {width, 1, std::vector<uint32_t>(size_t(width), color)}));
    return path;
}

} // namespace

TEST_F(Graphs, ReloadUnderTheSameHandle) {
    const Authoring::TemporaryFolder folder;
    const int graph = LoadImageFileToGraph(WriteImage(folder, "long.png", 6, 0xFF000061));
    // Takes columns 3 to 5 of the six-pixel picture. After the reload with four pixels, column 3
    // is the one that still exists, which gives the single "b" at x = 6 below.
    const int end = CreateDerivedGraph(3, 0, 3, 1, graph);
    ASSERT_NE(graph, -1);
    EXPECT_EQ(ReloadGraphFile(WriteImage(folder, "short.png", 4, 0xFF000062), graph), 0);
    DrawGraphAt(0, 0, graph, true);
    DrawGraphAt(6, 0, end, true);
    // `Shown` puts a line break before each row, so the first row starts at index 1 and is 12
    // letters long.
    EXPECT_EQ(Shown().substr(1, 12), "bbbb..b.....");

    std::ofstream(folder.path + "/damaged.png") << "\x89PNG\r\n\x1A\n and nothing more";
    EXPECT_EQ(ReloadGraphFile(folder.path + "/damaged.png", graph), -1);
    EXPECT_EQ(ReloadGraphFile(folder.path + "/missing.png", graph), -1);
    std::ofstream(folder.path + "/movie.ogv") << "OggS and so on";
    EXPECT_EQ(LoadImageFileToGraph(folder.path + "/movie.ogv"), -1);
    // Failed reloads must leave the graph with the four pixels of the last good one.
    DrawGraphAt(0, 0, graph, true);
    EXPECT_EQ(Shown().substr(1, 12), "bbbb........");
}

TEST_F(Graphs, TheScreenTakesOverFromADeletedTarget) {
    const int target = MakeRenderTargetGraph(4, 4, false);
    EXPECT_EQ(SetDrawTarget(target), 0);
    EXPECT_EQ(GetDrawArea(), (IntRect{0, 0, 4, 4}));
    EXPECT_EQ(DrawGraphAt(0, 0, target, false), -1); // a graph can't be drawn into itself
    // The graph is deleted while it is still the draw target. The back screen has to take its
    // place, and the draw area has to grow back from 4 x 4 to the whole screen.
    DeleteHandle(target);
    EXPECT_EQ(GetDrawTarget(), BackScreen);
    EXPECT_EQ(SetDrawTarget(target), -1);
    EXPECT_EQ(SetDrawTarget(Graph({"a"})), -1); // this graph was not made as a draw target
    EXPECT_EQ(MakeRenderTargetGraph(4, 4, true), -1);
    EXPECT_EQ(GetDrawArea(), (IntRect{0, 0, Width, Height}));
}

TEST_F(Graphs, SurviveOrGo) {
    const int graph = Graph({"a"});
    SetNewGraphsDeletableFlag(false);
    // The flag counts at the moment a graph is made: this one outlives `DeleteAllGraphHandles`,
    // although the flag is true again by then.
    const int survivor = Graph({"b"});
    SetNewGraphsDeletableFlag(true);
    DeleteAllGraphHandles();
    EXPECT_EQ(QueryGraphSize(graph, nullptr, nullptr), -1);
    EXPECT_EQ(QueryGraphSize(survivor, nullptr, nullptr), 0);
    EXPECT_EQ(DeleteGraphHandle(graph), -1);
    EXPECT_EQ(DeleteGraphHandle(0), -1);
    EXPECT_EQ(GetGraphHandleCount(), 1);
    EXPECT_EQ(MakeGraphOfSize(0, 4, false), -1);
    EXPECT_EQ(MakeGraphOfSize(20000, 4, false), -1);
    // `survivor` is one pixel wide, so a part that starts at x = 1 lies outside it.
    EXPECT_EQ(CreateDerivedGraph(1, 0, 1, 1, survivor), -1);
}

TEST_F(Graphs, CapturesGoOutAndIn) {
    DrawGraphAt(1, 1, Graph({"ab", "cd"}), true);
    EXPECT_EQ(FlipScreen(), 0); // drawing goes on over the same picture
    const int capture = MakeGraphOfSize(4, 3, false), soft = MakeSoftImage(3, 3);
    // The area must have exactly the size of the graph: 1 to 5 by 1 to 4 is 4 x 3 and fits. The
    // next two calls fail, one for being 3 x 3, the other for reaching past the screen's width of
    // 12.
    EXPECT_EQ(CaptureScreenToGraph(1, 1, 5, 4, capture), 0);
    EXPECT_EQ(CaptureScreenToGraph(1, 1, 4, 4, capture), -1);
    EXPECT_EQ(CaptureScreenToGraph(10, 1, 14, 4, capture), -1);
    // A soft image takes a larger area than its own size and keeps the top left 3 x 3 pixels of
    // it. "ab" therefore lands one pixel in and one down when it is drawn at x = 6.
    EXPECT_EQ(CaptureDrawTargetToSoftImage(0, 0, 12, 6, soft), 0);
    const int fromSoft = CreateGraphFromSoftImage(soft);
    DrawBoxPrimitive(0, 0, 12, 6, ColorOf('x'), true);
    DrawGraphAt(0, 0, capture, true); // black is opaque in a captured graph
    DrawGraphAt(6, 0, fromSoft, true);
    EXPECT_EQ(Shown(),
              "\nab..xx...xxx\ncd..xx.abxxx\n....xx.cdxxx\nxxxxxxxxxxxx\nxxxxxxxxxxxx\nxxxxxxxxxxxx");
}

TEST_F(Graphs, SaveWhatIsThere) {
    const Authoring::TemporaryFolder folder;
    DrawGraphAt(0, 0, Graph({"ab", "cd"}), true);
    // Areas are clipped to the screen: -5 to 2 becomes 0 to 2, and 4 to 99 further down becomes 4
    // to 12, hence the width of 8. An area wholly outside is an error.
    EXPECT_EQ(SaveGraphAsPng(BackScreen, -5, -5, 2, 2, folder.path + "/shot.png", 6), 0);
    const Authoring::Picture shot = Authoring::ReadPicture(folder.path + "/shot.png");
    EXPECT_EQ(shot.width, 2);
    EXPECT_EQ(shot.pixels, (std::vector{ColorOf('a'), ColorOf('b'), ColorOf('c'), ColorOf('d')}));
    EXPECT_EQ(SaveGraphAsPng(BackScreen, 20, 0, 30, 2, folder.path + "/none.png", 6), -1);
    EXPECT_EQ(SaveGraphAsPng(BackScreen, 0, 0, 2, 2, folder.path + "/no/folder.png", 6), -1);

    EXPECT_EQ(SaveDrawTargetAsJpeg(4, 0, 99, 2, folder.path + "/shot.jpg", 90), 0);
    int width = 0;
    QueryGraphSize(LoadImageFileToGraph(folder.path + "/shot.jpg"), &width, nullptr);
    EXPECT_EQ(width, Width - 4);
}

TEST_F(Graphs, ATemporaryOneHasHolesOnlyWithAlpha) {
    DrawBoxPrimitive(0, 0, Width, 1, ColorOf('x'), true);
    DrawBaseImageThroughTemporaryGraph(0, 0, Image({"a.b"}));
    DrawBaseImageThroughTemporaryGraph(4, 0, Image({"a.b"}, true));
    EXPECT_EQ(Shown().substr(1, 8), "a.bxaxbx");
    EXPECT_EQ(GetGraphHandleCount(), 0);
}

TEST_F(Graphs, TheFrontScreenIsShownWithoutAFlip) {
    for (const int target : {int(BackScreen), int(FrontScreen)}) {
        SetDrawTarget(target);
        DrawBoxPrimitive(0, 0, 1, 1, ColorOf('x'), true);
        Platform::SleepNanoseconds(40'000'000); // longer than a frame of the display
        Graphics_ReleaseIdleCaches();
        // The back screen comes first and leaves the flag set, so in the second round a present
        // must have cleared it.
        EXPECT_EQ(GetGraphicsState().drawnSincePresent, target == BackScreen);
    }
}

TEST_F(Graphs, TheScreenChangesItsSize) {
    const int graph = Graph({"ab"});
    DrawGraphAt(0, 0, graph, true);
    EXPECT_EQ(SetScreenMode(20, 10, 32, 60), 0);
    EXPECT_EQ(GetScreenSize(), (IntSize{20, 10}));
    DrawGraphAt(3, 0, graph, true);
    EXPECT_EQ(Shown().substr(1, 12), "ab.ab.......");
    EXPECT_EQ(SetUseHardwareRendering(true), -1);
}

TEST(GraphsWithoutGraphics, DoNothing) {
    // No fixture has started the graphics here. Plain draws then count as done and return 0, while
    // calls that would make or change something return -1.
    EXPECT_EQ(FlipScreen(), -1);
    EXPECT_EQ(MakeGraphOfSize(4, 4, false), -1);
    EXPECT_EQ(LoadImageFileToGraph("nothing.png"), -1);
    EXPECT_EQ(DrawGraphAt(0, 0, 1, true), 0);
    EXPECT_EQ(DrawBoxPrimitive(0, 0, 9, 9, 0, true), 0);
    EXPECT_EQ(DeleteGraphHandle(1), -1);
    EXPECT_EQ(DeleteAllGraphHandles(), -1);
    EXPECT_EQ(CreateMaskPlane(), -1);
    EXPECT_EQ(DeleteAllMaskHandles(), 0);
    EXPECT_EQ(SetDrawTarget(BackScreen), -1);
    EXPECT_EQ(ClearDrawTarget(), -1);
    EXPECT_EQ(GetDrawScreenPixel(0, 0), -1);
}

TEST(ScreenScaling, LeadsThereAndBack) {
    const IntSize screen{320, 240};
    EXPECT_EQ(PictureArea({640, 240}, screen, false), (IntRect{0, 0, 640, 240}));
    // The smaller ratio decides: 1080 / 240 = 4.5 against 1920 / 320 = 6. The picture becomes 1440
    // x 1080, with 240 pixels left free on either side.
    EXPECT_EQ(PictureArea({1920, 1080}, screen, true), (IntRect{240, 0, 1680, 1080}));
    EXPECT_EQ(PictureArea({640, 1000}, screen, true), (IntRect{0, 260, 640, 740}));
    EXPECT_TRUE(PictureArea({0, 0}, screen, true).IsEmpty());
    // The sizes include uneven scales such as 700 / 320, where rounding in one direction has to be
    // undone exactly by the other.
    for (const IntSize client : {IntSize{640, 480}, {1920, 1080}, {700, 1000}, {321, 241}}) {
        const IntRect area = PictureArea(client, screen, true);
        for (const IntPoint pixel : {IntPoint{0, 0}, {1, 1}, {160, 119}, {319, 239}})
            EXPECT_EQ(ScreenPointToImage(ImagePointToScreen(pixel, area, screen), area, screen), pixel)
                << client.width;
    }
    EXPECT_EQ(ScreenPointToImage({239, 5}, {240, 0, 1680, 1080}, screen).x, -1);
}
