/*
 * Checks how image files become graphs: loaded once, cut into cells, reloaded in place, shared
 * between pictures and let go at the end. The tests write small images into the game's data
 * folder, load them through the caches and ask the recording backend for sizes and the number of
 * graphs left. Failures are counted in the game's reports.
 */
#include "runtime/presentation/images/GraphicCache.h"

#include "library/graphics/Graphs.h"
#include "runtime/presentation/images/ImageCut.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "tests/support/Pictures.h"
#include "tests/support/RecordingBackend.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

using namespace Tarnel;

namespace {

class Images : public testing::Test {
protected:
    // The members exist before this body runs, so the folder path is known, and the folder must be
    // there before the first Write.
    Images() { Platform::CreateFolder(test.game.values.dataFolderPath); }

    void Write(const std::string& name, int width, int height) {
        const std::vector<uint32_t> pixels(size_t(width * height), 0xFFFFFFFF);
        Authoring::WritePicture(test.game.values.dataFolderPath + name, {width, height, pixels});
    }
    static int WidthOf(int graph) {
        // Stays -1 if the query sets nothing, so an invalid graph can't pass for an empty image.
        int width = -1, height = -1;
        ReRuv::QueryGraphSize(graph, &width, &height);
        return width;
    }

    TestSupport::TestGame test;
    TestSupport::RecordedGraphics graphics;
    // Refers into the game above and so must be declared after it.
    GraphicCache& cache = test.game.graphics;
};

TEST_F(Images, AreLoadedOnceAndReloadedWhereTheyAre) {
    Write("a.png", 96, 192);
    Write("b.png", 10, 10);
    const CutGraphic* a = cache.LoadGraphic("a.png");
    const CutGraphic* b = cache.LoadGraphic("b.png");
    ASSERT_TRUE(a && b);
    EXPECT_EQ(a->width, 96);
    EXPECT_EQ(a->height, 192);
    EXPECT_EQ(cache.LoadGraphic("a.png"), a);

    // Kept to show that a reload puts the new image under the old number, so whoever holds the
    // number needn't be told.
    const int graph = b->graph;
    Write("b.png", 20, 10);
    EXPECT_TRUE(cache.ReLoadGraphic(ReloadMode::AfterDeviceLoss));
    EXPECT_EQ(b->graph, graph);
    EXPECT_EQ(WidthOf(graph), 20);

    // A missing file must not keep the other images from being loaded.
    Platform::DeleteFile(test.game.values.dataFolderPath + "a.png");
    Write("b.png", 30, 10);
    EXPECT_FALSE(cache.ReLoadGraphic(ReloadMode::AfterModeChange));
    EXPECT_EQ(test.reports.size(), 1u);
    // The image whose file is gone keeps its old content.
    EXPECT_EQ(WidthOf(a->graph), 96);
    EXPECT_EQ(WidthOf(b->graph), 30);

    cache.ReleaseAllGraphics();
    EXPECT_EQ(ReRuv::GetGraphHandleCount(), 0);
}

TEST_F(Images, AreCutAsEachCallerAsks) {
    Write("a.png", 96, 192);
    // 96 / 32 = 3 columns and 192 / 48 = 4 rows. Without CutBy::CellSize the pair gives the number
    // of columns and rows instead, so 2 columns are 48 pixels wide each.
    EXPECT_EQ(cache.LoadGraphic("a.png", {32, 48}, CutBy::CellSize)->cells.Count(), 3 * 4);
    EXPECT_EQ(WidthOf(cache.LoadGraphic("a.png", {2, 1})->cells.At(1)), 48);
    // A cell width of 0 counts as 1, which gives 96 columns and no division by zero.
    EXPECT_EQ(cache.LoadGraphic("a.png", {0, 192}, CutBy::CellSize)->columns, 96);
    // More rows than the image has lines leave no cells at all.
    EXPECT_EQ(cache.LoadGraphic("a.png", {1, INT32_MAX})->cells.Count(), 0);
}

TEST_F(Images, ThatCantBeHadAreReported) {
    Platform::WriteWholeFile(test.game.values.dataFolderPath + "text.png", std::vector<uint8_t>(100, 'a'));
    // An empty name is no fault, and the next call asks for silence with its last argument. The
    // three calls after the check are the ones that must be reported.
    EXPECT_EQ(cache.LoadGraphic(""), nullptr);
    EXPECT_EQ(LoadSplitGraphic("missing.png", {}, true).graph, -1);
    EXPECT_TRUE(test.reports.empty());
    EXPECT_EQ(cache.LoadGraphic("missing.png"), nullptr);
    EXPECT_EQ(cache.LoadGraphic("text.png"), nullptr);
    EXPECT_EQ(LoadSplitGraphic("missing.png", {3, 6}).graph, -1);
    ASSERT_EQ(test.reports.size(), 3u);
}

TEST_F(Images, OfPicturesAreSharedAndFollowTheirFile) {
    PictureList& list = test.game.pictures;
    PictureImageCache& shared = test.game.pictureImages;
    Write("face.png", 40, 20);
    list.ShowShapePictures(1, 2, {.source = "face.png", .columns = 2, .rows = 2}, false);
    list.ShowShapePictures(3, 3, {.source = "face.png"}, false);
    EXPECT_EQ(shared.Images().size(), 2u); // one for each way to cut the file into cells
    EXPECT_EQ(list.Find(1)->graph, list.Find(2)->graph);

    Write("face.png", 60, 20);
    // Written in capitals on purpose: the name must be found whatever its case. The pictures on
    // show then follow the new width, 60 / 2 = 30 for the one with two columns.
    shared.ReleaseCachedImage("FACE.png");
    EXPECT_EQ(list.Find(1)->cellWidth, 30);
    EXPECT_EQ(list.Find(3)->cellWidth, 60);

    list.ErasePictures(1, 1, {.frames = 1});
    list.ErasePictures(3, 3, {.frames = 1});
    list.UpdatePictures();
    EXPECT_EQ(shared.Images().size(), 2u); // picture 2 still shows the file
    // The uncut image has had no picture since number 3 went, yet both stay until the last picture
    // of the file is gone.
    list.ErasePictures(2, 2, {.frames = 1});
    list.UpdatePictures();
    EXPECT_TRUE(shared.Images().empty());
    EXPECT_EQ(ReRuv::GetGraphHandleCount(), 0);
}

TEST(ImageCut, IsTakenOffTheName) {
    struct Case {
        const char *written, *name;
        int left, top, width, height;
    };
    // The end of a range is not part of it: X10-50 is 40 wide. Without a Y part, top and height
    // stay 0, and without a file name after the mark the name becomes empty.
    for (const Case& c : {Case{"<CUT/X10-50/Y0-20>a.png", "a.png", 10, 0, 40, 20},
                          {"<CUT/X5-9/Y7-8>", "", 5, 7, 4, 1},
                          {"<CUT/X10-50>abc.png", "abc.png", 10, 0, 40, 0}}) {
        std::string name = c.written;
        const auto cut = TakeImageCut(name);
        ASSERT_TRUE(cut) << c.written;
        EXPECT_EQ(name, c.name);
        EXPECT_EQ((std::array{cut->left, cut->top, cut->width, cut->height}),
                  (std::array{c.left, c.top, c.width, c.height}));
    }
    // The closing bracket is missing, so this is no cut.
    std::string name = "<CUT/X10-50/Y0-20";
    EXPECT_FALSE(TakeImageCut(name));
}

} // namespace
