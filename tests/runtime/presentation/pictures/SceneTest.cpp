// Pictures as the player sees them, drawn by the software renderer and compared with stored scenes.
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenColor.h"
#include "runtime/data/BasicData.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/state/SystemState.h"
#include "tests/support/DrawnScreen.h"
#include "tests/support/NoFonts.h"
#include "tests/support/Pictures.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

using namespace Tarnel;

namespace {

constexpr int Width = 400, Height = 300;

// The parts are not clamped or masked, so each must lie between 0 and 255. A larger value would
// spill into the channel above it.
uint32_t Rgb(int red, int green, int blue) {
    return 0xFF000000 | uint32_t(red) << 16 | uint32_t(green) << 8 | uint32_t(blue);
}

// Paints its own source images, shows them as numbered pictures and compares the result with a
// stored scene. A test adds pictures with the Show helpers, alters the newest with Change and ends
// with Compare.
class Scenes : public testing::Test {
protected:
    Scenes() {
        test.game.values.screenWidth = Width, test.game.values.screenHeight = Height;
        ReRuv::InitializeSoftImages();

        // The game is written and started before the images are painted into its data folder. The
        // default fonts are set up here for the tests that show text.
        EXPECT_TRUE(test.Write({}));
        test.Start();
        test.game.messageFonts.SetupDefaultFonts();
        // A flag whose four sides differ, with clear corners.
        Paint("flag.png", 48, 32, [](int x, int y) {
            // Zero is a pixel without alpha, unlike the results of Rgb, which are opaque.
            if ((x < 4 || x >= 44) && (y < 4 || y >= 28)) return 0u;
            // The pole lies at the left and the mark in the upper left quarter, so a mirrored or
            // turned flag cannot pass for the plain one. The colour ramps stay in range: 40 + 5 *
            // 31 = 195 and 5 * 47 = 235.
            const bool pole = x < 8, mark = x >= 12 && x < 24 && y >= 6 && y < 14;
            return pole ? Rgb(90, 60, 40) : mark ? Rgb(255, 255, 255) : Rgb(200, 40 + 5 * y, 5 * x);
        });
        Paint("dice.png", 40, 40, [](int x, int y) { // four cells with one to four dots
            // Cells are numbered 0 to 3 by row, and a cell shows the dots whose index is not above
            // its own number. At x = 30, y = 30 the cell is 1 + 2 = 3 and the dot is (10 - 2) / 4
            // = 2, so the pixel is dark. In cell 0 the same place stays bright.
            const int cell = x / 20 + y / 20 * 2, dot = (x % 20 - 2) / 4;
            const bool isDot = y % 20 >= 8 && y % 20 < 12 && (x % 20 - 2) % 4 < 2 && dot >= 0 && dot <= cell;
            return isDot ? Rgb(20, 20, 20) : Rgb(120 + 40 * cell, 220, 240 - 50 * cell);
        });
        Paint("window.png", 24, 24, [](int x, int y) {
            // The distance to the nearest side, from 0 at the rim to 11 in the middle. It gives a
            // light and a dark frame of two pixels each. The diagonal stripes inside show whether
            // the middle was stretched or repeated.
            const int edge = std::min({x, y, 23 - x, 23 - y});
            if (edge < 2) return Rgb(240, 220, 140);
            return edge < 4 ? Rgb(60, 40, 20) : (x + y) % 8 < 3 ? Rgb(60, 90, 160) : Rgb(40, 50, 110);
        });
    }
    ~Scenes() override { ReRuv::TerminateSoftImages(); }

    // Calls colour once for each pixel, row by row, which is the order in which a picture stores
    // them.
    template <class Colour>
    void Paint(const std::string& name, int width, int height, Colour&& colour) {
        Authoring::Picture picture{width, height, {}};
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) picture.pixels.push_back(colour(x, y));
        EXPECT_TRUE(Authoring::WritePicture(test.game.values.dataFolderPath + name, picture));
    }

    // Each call shows one more picture. All have faded in when the scene is drawn.
    void Show(const PictureShow& show) { ++last, list.ShowShapePictures(last, last, show, false); }
    // With the last argument true, columns and rows give the size in pixels. With false, as in
    // Show, they divide the image into cells.
    void ShowSized(const PictureShow& show) { ++last, list.ShowShapePictures(last, last, show, true); }
    void ShowText(const PictureShow& show) { ++last, list.ShowTextPictures(last, last, show); }
    // Acts on the newest picture, so it must directly follow the call that showed it. Pictures
    // shown through the list with a number of their own do not change which one that is.
    void Change(int effect, int a = 0, int b = 0, int c = 0, int frames = 0) {
        list.ApplyPictureEffects(last, last, effect, a, b, c, frames);
    }

    void Draw() {
        // The pictures of the previous pass may have left another blend mode, which would spoil
        // the background.
        ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
        for (int y = 0; y < Height; ++y) // a background on which blends show
            ReRuv::DrawBoxPrimitive(0, y, Width, y + 1,
                                    ReRuv::GetScreenColorValue(40 + y / 3, 90, 130 - y / 4), true);
        // The bands go from the lowest to the highest, as later ones cover earlier ones.
        for (const PictureBand band : {UnderTiles, UnderCharacters, UnderWindows, OverWindows})
            list.DrawPictureLayer(band);
    }
    // Compares the scene with its stored picture, also after a loss of the images and in another screen mode.
    void Compare(const std::string& name) {
        const auto compare = [&] {
            Draw();
            EXPECT_EQ(TestSupport::CompareWithStored(Authoring::ScreenPicture(), "pictures/" + name), "");
        };
        // Updated only once, so no time passes between the three comparisons. A difference after a
        // reload therefore comes from the reload itself.
        list.UpdatePictures();
        compare();
        for (const ReloadMode mode : {ReloadMode::AfterDeviceLoss, ReloadMode::AfterModeChange}) {
            list.ReloadAllPictures(mode);
            compare();
        }
        // The message is evaluated only when the check fails, and then there is a first report to
        // show.
        EXPECT_TRUE(test.reports.empty()) << test.reports[0];
    }

    TestSupport::TestGame test;
    const TestSupport::DrawnScreen screen{Width, Height};
    PictureList& list = test.game.pictures;
    int last = 0;
};

TEST_F(Scenes, Images) {
    Show({.source = "flag.png", .x = 10, .y = 10});
    Show({.source = "flag.png", .x = 70, .y = 10, .zoomX = 150, .zoomY = 50});
    // A negative zoom mirrors the flag and extends it back from its position. The next one starts
    // at y = 42 and reaches up 32 pixels to y = 10, level with the rest of the row.
    Show({.source = "flag.png", .x = 200, .y = 10, .zoomX = -100});
    Show({.source = "flag.png", .x = 210, .y = 42, .zoomY = -100});
    // Patterns count from 1, so i + 1 runs through all four cells of the 2 by 2 division.
    for (int i = 0; i < 4; ++i)
        Show({.source = "dice.png", .columns = 2, .rows = 2, .x = 270 + 30 * i, .y = 10, .pattern = i + 1});

    Show({.source = "flag.png", .x = 40, .y = 90, .angle = 300, .anchor = AnchorCentre});
    Show({.source = "flag.png", .x = 110, .y = 90, .angle = 900, .anchor = AnchorCentre});
    Show({.source = "flag.png", .x = 190, .y = 90, .zoomX = 200, .angle = 1800, .anchor = AnchorCentre});
    Show({.source = "flag.png", .x = 280, .y = 90, .zoomX = -100, .angle = 300, .anchor = AnchorCentre});
    // The cut is 20 by 16 pixels and becomes 40 by 32. It starts at x = 8, just right of the pole,
    // and contains the whole width of the mark.
    Show({.source = "<CUT/X8-28/Y4-20>flag.png", .x = 340, .y = 80, .zoomX = 200, .zoomY = 200});

    // Corners are given as four x values and then four y values. The second picture runs from x =
    // 190 to 110, which mirrors it. Numbers 30 to 32 stay clear of the Show helpers, which reach
    // 25 in this test.
    list.ShowImagePictures(30, 30,
                           {.source = "flag.png", .corners = {{10, 90, 30, 70}, {130, 140, 190, 170}}});
    list.ShowImagePictures(31, 31,
                           {.source = "flag.png", .corners = {{190, 110, 190, 110}, {140, 140, 190, 190}}});
    list.ShowShapePictures(32, 32, {.source = "flag.png", .x = 220, .y = 140}, false);
    // Relative corners are shifts from where the picture stands. The first is 0, 0, so the upper
    // left corner stays at 220, 140 while the others are pulled away.
    list.MovePicturesExtended(32, 32, {.corners = {{0, 60, 20, 60}, {0, 10, 30, 20}}, .relative = true});

    // The flags 0 to 5 select the blend. Partial opacity lets the striped background take part in
    // each result.
    for (int blend = 0; blend < 6; ++blend)
        Show({.source = "flag.png", .x = 10 + 60 * blend, .y = 210, .opacity = 160, .flags = blend});
    constexpr int Colours[] = {PackColour(50, 50, 50),  PackColour(150, 150, 150),
                               PackColour(0, 100, 100), PackColour(100, 100, 200),
                               PackColour(0, 0, 0),     PackColour(200, 200, 200)};
    for (int i = 0; i < 6; ++i)
        Show({.source = "flag.png", .x = 10 + 60 * i, .y = 255, .colour = Colours[i]});
    Compare("images");
}

TEST_F(Scenes, WindowsAndShapes) {
    ShowSized({.source = "window.png", .columns = 90, .rows = 50, .x = 10, .y = 10});
    ShowSized({.source = "window.png", .columns = 90, .rows = 50, .x = 110, .y = 10, .flags = ShowTiledEdge});
    ShowSized({.source = "window.png",
               .columns = 90,
               .rows = 50,
               .x = 210,
               .y = 10,
               .flags = ShowTiledEdge,
               .angle = 450});
    // Anchored at the lower right, the window of 40 * 2 by 25 * 2 pixels reaches from 390, 60 back
    // to 310, 10.
    ShowSized({.source = "window.png",
               .columns = 40,
               .rows = 25,
               .x = 390,
               .y = 60,
               .opacity = 128,
               .zoomX = 200,
               .zoomY = 200,
               .anchor = AnchorLowerRight});

    constexpr const char* Shapes[] = {"<SQUARE>",   "<CIRCLE>",    "<TRI-UP>", "<TRI-DOWN>",
                                      "<TRI-LEFT>", "<TRI-RIGHT>", "<LINE>"};
    for (int i = 0; i < 7; ++i) {
        // The last shape starts at 10 + 55 * 6 = 340 and ends at 385, within the screen. Its
        // colour is 190, 100, 40, so the row needs no clamping.
        const int x = 10 + 55 * i, colour = PackColour(40 + 25 * i, 100, 220 - 30 * i);
        ShowSized({.source = Shapes[i], .columns = 45, .rows = 35, .x = x, .y = 80, .colour = colour});
        ShowSized({.source = std::string(Shapes[i]) + "FRAME", .columns = 45, .rows = 35, .x = x, .y = 125});
    }
    ShowSized({.source = "<GRADX-900-009>", .columns = 180, .rows = 40, .x = 10, .y = 175});
    ShowSized({.source = "<GRADY-990-033>", .columns = 90, .rows = 100, .x = 200, .y = 175, .opacity = 200});
    ShowSized({.source = "<GRADX-000-999>",
               .columns = 90,
               .rows = 100,
               .x = 390,
               .y = 175,
               .zoomX = -100,
               .colour = PackColour(100, 50, 50)});
    ShowSized({.source = "<LINE>", .columns = 180, .rows = 60, .x = 10, .y = 280, .zoomY = -100});
    Compare("shapes");

    // The scene is compared with the same stored picture as before, which has full depth. At 16
    // bits a channel of five bits moves in steps of 8, and blending can add up such errors, hence
    // the tolerance.
    constexpr int LossOfDepth = 20;
    ReRuv::SetScreenMode(Width, Height, 16, 60);
    Draw();
    EXPECT_EQ(TestSupport::CompareWithStored(Authoring::ScreenPicture(), "pictures/shapes", LossOfDepth), "");
}

TEST_F(Scenes, FiltersMasksAndTexts) {
    // Unnamed values count on from the one before: SetHue is 22, Blur 23 and Invert 24.
    enum { TurnHue = 21, SetHue, Blur, Invert, Levels = 26, Mask = 1001 };
    const struct {
        // The last value is not a duration for each effect: Levels takes 255 there as its fourth
        // number, after 50, 200 and 0.
        int effect, a, b, c, frames;
    } Filters[] = {{TurnHue, 120, 0, 0, 0}, {SetHue, 120, 0, 0, 0}, {TurnHue, 0, -255, 0, 0},
                   {Blur, 8, 0, 0, 0},      {Invert, 0, 0, 0, 0},   {Levels, 50, 200, 0, 255}};
    for (int i = 0; i < 6; ++i) {
        Show({.source = "flag.png", .x = 10 + 60 * i, .y = 10});
        Change(Filters[i].effect, Filters[i].a, Filters[i].b, Filters[i].c, Filters[i].frames);
    }

    Paint("hole.png", 60, 40,
          [](int x, int y) { return (x / 10 + y / 10) % 2 ? Rgb(255, 0, 0) : Rgb(0, 0, 0); });
    ShowSized({.source = "<SQUARE>", .columns = 100, .rows = 60, .x = 10, .y = 60});
    // Set before the circle is shown, so the mask applies to the square alone.
    Change(Mask);
    ShowSized({.source = "<CIRCLE>", .columns = 100, .rows = 60, .x = 120, .y = 60});
    // Fill covers the whole mask, so it has to come before the image that opens parts of it. The
    // image spans x from 60 to 120 and y from 90 to 130 and overlaps the lower right of the
    // square.
    test.game.screenMask.Fill(1);
    test.game.screenMask.DrawImage(60, 90, 0, true, "hole.png");

    ShowText({.source = "Text of\ntwo lines", .x = 10, .y = 130});
    ShowText({.source = "Centred", .x = 200, .y = 150, .anchor = AnchorCentre});
    ShowText({.source = "Large",
              .x = 270,
              .y = 130,
              .zoomX = 200,
              .zoomY = 150,
              .colour = PackColour(100, 50, 0)});
    ShowText({.source = "Turned", .x = 40, .y = 210, .angle = 300});

    // No screenshot was taken yet.
    Show({.source = "<MAP_SCREENSHOT>", .x = 310, .y = 200, .zoomX = 20, .zoomY = 20});
    // Puts the scene on the screen, so that the capture below has something to take.
    Draw();
    EXPECT_TRUE(test.game.screenImages.CaptureScreen(ScreenCapture::Map));
    // This name was already used before there was a capture. Releasing its cached image keeps that
    // earlier result from standing in for the new one.
    test.game.pictureImages.ReleaseCachedImage("<MAP_SCREENSHOT>");
    Show({.source = "<SCREENSHOT>", .x = 200, .y = 200, .zoomX = 25, .zoomY = 25});
    Change(Invert);
    Compare("effects");
}

} // namespace
