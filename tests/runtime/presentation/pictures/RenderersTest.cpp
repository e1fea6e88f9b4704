// What pictures rely on where the renderers differ.
#include "authoring/PictureFiles.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "platform/system/Files.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/state/SystemState.h"
#include "tests/support/CardScreen.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

using namespace Tarnel;

namespace {

constexpr int Side = 32;
constexpr int Invert = 24, UseMask = 1001; // effects

// Runs each test once for each renderer, whose number is the test parameter. Members are built in
// the order written, so the game exists before the screen, and the list refers into that game.
class OnEachRenderer : public testing::TestWithParam<int> {
protected:
    OnEachRenderer() {
        test.game.values.screenWidth = test.game.values.screenHeight = Side;
        Platform::CreateFolder(test.game.values.dataFolderPath);
    }

    void PaintRow(const std::string& name, const std::vector<uint32_t>& pixels) {
        Authoring::WritePicture(test.game.values.dataFolderPath + name, {int(pixels.size()), 1, pixels});
    }
    // Draws one frame over a ground of one colour. The target has to be chosen before anything is
    // drawn, because the last step filters what was drawn there.
    void DrawOn(uint32_t ground) {
        list.UpdatePictures();
        test.game.screenImages.ApplyScreenFilter(FilterPass::ChooseTarget);
        ReRuv::DrawBoxPrimitive(0, 0, Side, Side, ground, true);
        list.DrawPictureLayer(UnderWindows);
        test.game.screenImages.ApplyScreenFilter(FilterPass::WholePicture);
    }
    static int BlueAt(int x, int y) { return int(ReRuv::GetDrawScreenPixel(x, y) & 0xFF); }

    TestSupport::TestGame test;
    TestSupport::CardScreen screen{GetParam(), {Side, Side}};
    PictureList& list = test.game.pictures;
};

TEST_P(OnEachRenderer, AFilteredCopyKeepsSoftEdgesAndHoles) {
    PaintRow("soft.png", {0xFF404040, 0x80404040, 0x00404040});
    list.ShowShapePictures(1, 1, {.source = "soft.png"}, false);
    ReRuv::DrawBoxPrimitive(0, 0, 1, 1, 0xFF404040, true); // a file without alpha: black is a hole
    // Saves two pixels although the box covered only one, so the second stays black.
    ReRuv::SaveGraphAsPng(ReRuv::BackScreen, 0, 0, 2, 1, test.game.values.dataFolderPath + "keyed.png", 1);
    list.ShowShapePictures(2, 2, {.source = "keyed.png", .y = 1}, false);
    list.ApplyPictureEffects(1, 2, Invert, 0, 0, 0, 0);
    DrawOn(0xFF101010);
    // Inverting turns 0x40 into 0xFF - 0x40 = 0xBF. At half alpha this mixes evenly with the
    // ground, (191 + 16) / 2 = 103, while the clear pixel leaves the ground as it was.
    EXPECT_NEAR(BlueAt(0, 0), 0xBF, 2);
    EXPECT_NEAR(BlueAt(1, 0), (0xBF + 0x10) / 2, 2);
    EXPECT_EQ(BlueAt(2, 0), 0x10);
    EXPECT_NEAR(BlueAt(0, 1), 0xBF, 2);
    // Software filters the colour of transparent pixels like any other.
    if (GetParam() == ReRuv::SoftwareApi) return;
    EXPECT_EQ(BlueAt(1, 1), 0x10);
}

TEST_P(OnEachRenderer, TheMaskWorksUnderAScreenFilter) {
    PaintRow("dot.png", {0xFF000080});
    test.game.screenMask.Fill(1);
    test.game.state.SetScreenFilter(6, 0, 0, 0, 0);
    for (const int number : {1, 2, 3})
        list.ShowShapePictures(number, number, {.source = "dot.png", .x = number}, false);
    // Only the middle picture uses the mask, which is filled and so hides it. Column 2 shows the
    // ground of 0x10, while its neighbours keep their blue of 0x80.
    list.ApplyPictureEffects(2, 2, UseMask, 0, 0, 0, 0);
    DrawOn(0xFF101010);
    EXPECT_EQ((std::array{BlueAt(1, 0), BlueAt(2, 0), BlueAt(3, 0)}), (std::array{0x80, 0x10, 0x80}));
}

TEST_P(OnEachRenderer, ACutShowsNothingOfItsNeighbours) {
    PaintRow("stripes.png", {0xFFFFFFFF, 0xFF404040, 0xFF404040, 0xFFFFFFFF});
    ReRuv::SetDrawFilterMode(1);
    // The cut keeps columns 1 and 2, which a zoom of 800 percent widens to 2 * 8 = 16 pixels.
    // Smoothing at the edges could mix in the white columns beside them, and a tolerance of 1
    // would reveal that.
    list.ShowShapePictures(1, 1, {.source = "<CUT/X1-3/Y0-1>stripes.png", .zoomX = 800}, false);
    DrawOn(0xFF101010);
    for (int x = 0; x < 16; ++x) EXPECT_NEAR(BlueAt(x, 0), 0x40, 1) << x;
}

INSTANTIATE_TEST_SUITE_P(Pictures, OnEachRenderer,
                         testing::Values(ReRuv::SoftwareApi, ReRuv::Direct3D9Api, ReRuv::Direct3D11Api));

} // namespace
