/*
 * Checks the arithmetic that turns a picture's fields into a place on the screen: rectangle,
 * corners, centre, turn and opacity. Each test builds a picture at rest, changes some fields by
 * hand and hands it to PlacePicture with a view of the map. No list runs and no image is loaded,
 * so the start values, previous values and frame counters have to be set here. The expected
 * numbers are exact, which also fixes how halves are rounded.
 */
#include "runtime/presentation/pictures/PicturePlace.h"

#include <gtest/gtest.h>

using namespace Tarnel;

namespace {

// Start and previous values equal the current ones, so nothing is under way. A test that wants a
// move sets a different start and the frame counters.
Picture Image(int width, int height, int x, int y, PictureAnchor anchor = AnchorUpperLeft) {
    Picture p;
    p.x = p.startX = x, p.y = p.startY = y;
    p.cellWidth = p.previousCellWidth = width, p.cellHeight = p.previousCellHeight = height;
    p.anchor = p.previousAnchor = anchor;
    p.opacity = p.startOpacity = 255;
    return p;
}

// Gives left, top, right and bottom in this order. A mirrored picture has its right edge before
// its left one.
std::string Text(const PictureRectangle& r) {
    return std::to_string(r.left) + "," + std::to_string(r.top) + " " + std::to_string(r.right) + "," +
           std::to_string(r.bottom);
}

TEST(PicturePlace, RectanglesOfAnchorsZoomsAndEffects) {
    struct Case {
        const char* what;
        void (*change)(Picture&);
        const char* rectangle;
    };
    // The picture is 64 by 32 at (100, 50). With its anchor in the centre it begins at 100 - 32 =
    // 68 and 50 - 16 = 34.
    const Case cases[] = {
        {"as it is", [](Picture&) {}, "100,50 164,82"},
        {"centre", [](Picture& p) { p.anchor = AnchorCentre; }, "68,34 132,66"},
        {"lower left", [](Picture& p) { p.anchor = AnchorLowerLeft; }, "100,18 164,50"},
        {"upper right", [](Picture& p) { p.anchor = AnchorUpperRight; }, "36,50 100,82"},
        {"lower right", [](Picture& p) { p.anchor = AnchorLowerRight; }, "36,18 100,50"},
        {"upper centre", [](Picture& p) { p.anchor = AnchorUpperCentre; }, "68,50 132,82"},
        {"lower centre", [](Picture& p) { p.anchor = AnchorLowerCentre; }, "68,18 132,50"},
        {"zoomed about its anchor",
         [](Picture& p) { p.zoomX = 50, p.zoomY = 200, p.startZoomY = 200, p.anchor = AnchorCentre; },
         "84,18 116,82"},
        {"mirrored", [](Picture& p) { p.zoomX = -100; }, "100,50 36,82"},
        {"half way of a move", [](Picture& p) { p.startX = 0, p.framesLeft = 5, p.framesTotal = 10; },
         "50,50 114,82"},
        {"over, whatever the start", [](Picture& p) { p.startX = 0, p.framesLeft = -1, p.framesTotal = 10; },
         "100,50 164,82"},
        {"rounds down left of the screen",
         [](Picture& p) { p.x = -1, p.zoomX = 50, p.anchor = AnchorCentre, p.cellWidth = 3; }, "-2,34 -1,66"},
        {"offset and zoom about a point",
         [](Picture& p) {
             // The offset is added after the zoom: 100 * 2 + 3 = 203 and 50 * 2 - 3 = 97. Added
             // before, it would be doubled too.
             p.effects.offset.target = {3, -3}, p.effects.zoomPoint = EasedValues<3>{{0, 0, 200}};
         },
         "203,97 331,161"},
        {"first half of a swing",
         [](Picture& p) {
             // Half of the way to 8 is reached, so the picture stands 4 to the right.
             p.effects.swing = {8, 0, 3, 10, 5};
         },
         "104,50 168,82"},
        {"second half of a swing, back",
         [](Picture& p) {
             // The same distance the other way, now with half of the 4 upwards: 100 - 4 = 96 and
             // 50 - 2 = 48.
             p.effects.swing = {8, 4, 2, 10, 15};
         },
         "96,48 160,80"},
        {"at the height of a pulse",
         [](Picture& p) {
             // The width grows by half, from 64 to 96, while the height shrinks by half, from 32
             // to 16.
             p.effects.pulse = {50, -50, 10, 10, 0};
         },
         "100,50 196,66"},
        {"half way of a zoom effect",
         [](Picture& p) {
             // Half way from 100 to 200 percent is 150, so the width is 96.
             p.effects.zoom.target = {200, 100}, p.effects.zoom.total = 10, p.effects.zoom.left = 5;
         },
         "100,50 196,82"},
        {"offset that turns and grows with the picture",
         [](Picture& p) {
             // The zoom makes 20 of the offset of 10, and the quarter turn points it down: the top
             // goes from 50 to 70 and the left edge stays.
             p.angle = p.startAngle = 900, p.zoomX = 200, p.effects.turnedOffset.target = {10, 0};
         },
         "100,70 228,102"},
        {"sized", [](Picture& p) { p.isSized = 1, p.columns = 31, p.rows = 11, p.zoomX = 50; },
         "100,50 116,61"},
        {"sized, from the right",
         [](Picture& p) { p.isSized = 1, p.columns = 31, p.rows = 11, p.anchor = AnchorUpperRight; },
         "69,50 100,61"},
        {"sized, from its centre",
         [](Picture& p) { p.isSized = 1, p.columns = 31, p.rows = 11, p.anchor = AnchorCentre; },
         "84,44 115,55"},
        {"a window is never mirrored",
         [](Picture& p) { p.isSized = 1, p.columns = 30, p.rows = 10, p.zoomX = -100; }, "70,50 100,60"},
        {"a shape is",
         [](Picture& p) {
             // A sized picture takes its width from its columns. Both cases cover 70 to 100, but
             // the window has its edges in order and the shape keeps them swapped, so that it is
             // drawn mirrored.
             p.isSized = 1, p.columns = 30, p.rows = 10, p.zoomX = -100, p.shapeKind = ShapeLine;
         },
         "100,50 70,60"},
    };
    for (const Case& c : cases) {
        Picture picture = Image(64, 32, 100, 50);
        c.change(picture);
        // The previous values follow the change, so a case shows its new anchor and cell size and
        // no passage from the old ones.
        picture.previousAnchor = picture.anchor;
        picture.previousCellWidth = picture.cellWidth;
        // At rest the start zoom has to match as well; a case in the middle of a move keeps its
        // own.
        if (picture.framesLeft <= 0) picture.startZoomX = picture.zoomX;
        EXPECT_EQ(Text(PlacePicture(picture, {}).rectangle), c.rectangle) << c.what;
    }
}

TEST(PicturePlace, FollowsTheMapToTheNearestCopy) {
    Picture picture = Image(32, 32, 30, 0);
    picture.scrollLinked = 1;
    PictureView view{.mapX = 40, .mapWidth = 640, .mapHeight = 480, .mapLoopsX = true};
    PicturePlace place = PlacePicture(picture, view);
    // 30 - 40 is -10, left of the view, and one map width brings it to 630. The wrap tells by how
    // much it was moved.
    EXPECT_EQ(place.rectangle.left, 630);
    EXPECT_EQ(place.wrap.x, 640);

    picture.startY = picture.y = 500;
    view.mapY = 900, view.mapLoopsY = true;
    // 500 - 900 is -400, and one map height of 480 makes it 80.
    EXPECT_EQ(PlacePicture(picture, view).rectangle.top, 80);

    view.mapWidth = 320; // two copies are in view, so the picture stays
    EXPECT_EQ(PlacePicture(picture, view).rectangle.left, -10);

    picture.fourCorner = 1; // placed by the middle of its corners
    picture.cornerX = picture.startCornerX = {1300, 1400, 1300, 1400};
    view.mapWidth = 1280;
    // The corners lie at 1260 and 1360 after the scroll. Their middle, 1310, is brought back by
    // 1280 to 30, which puts the first corner at -20.
    EXPECT_EQ(PlacePicture(picture, view).corners[0].x, -20);
}

TEST(PicturePlace, TurnsAboutItsOwnCentre) {
    Picture picture = Image(40, 20, 200, 30, AnchorUpperCentre);
    picture.startX = 100, picture.angle = picture.startAngle = 900;
    picture.framesLeft = picture.framesTotal = 10;
    // With all frames left the picture is at its start, x 100. The anchor is in the middle of the
    // upper edge, so the centre lies half the height of 20 below y 30.
    EXPECT_EQ(PlacePicture(picture, {}).centre, (PicturePoint{100, 40}));
    picture.framesLeft = 0;
    EXPECT_EQ(PlacePicture(picture, {}).centre, (PicturePoint{200, 40}));

    // Angles are in tenths of a degree. A full turn counts as none.
    picture.angle = picture.startAngle = 3600;
    EXPECT_FALSE(PlacePicture(picture, {}).turned);

    picture.fourCorner = 1;
    picture.angle = picture.startAngle = 900;
    picture.cornerX = {0, 10, 0, 10}, picture.cornerY = {0, 0, 10, 10};
    const auto corners = PlacePicture(picture, {}).corners;
    EXPECT_EQ(corners[0], (PicturePoint{10, 0})); // the upper left corner is now the upper right one
    EXPECT_EQ(corners[3], (PicturePoint{0, 10}));
}

TEST(PicturePlace, FadesWithItsEraseWhateverItsOpacity) {
    Picture picture = Image(10, 10, 0, 0);
    picture.opacity = 200, picture.startOpacity = 0;
    picture.framesLeft = 5, picture.framesTotal = 20;
    // 15 of 20 frames are done, so three quarters of 200 are reached.
    EXPECT_EQ(PlacePicture(picture, {}).opacity, 150);
    picture.erasing = 1, picture.eraseOpacity = 200;
    // The opacity that the erase began with counts now, not the one of the show: a quarter of its
    // frames is left, and so is a quarter of 200.
    EXPECT_EQ(PlacePicture(picture, {}).opacity, 50);
    picture.effects.opacity.target = {-100};
    // The effect is taken off before the fade: 200 - 100, and a quarter of that. Taken off the
    // faded 50, it would leave nothing.
    EXPECT_EQ(PlacePicture(picture, {}).opacity, 25);
}

} // namespace
