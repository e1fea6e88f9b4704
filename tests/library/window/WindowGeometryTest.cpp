/*
 * Checks the arithmetic for sizes, scales and positions with plain numbers, without opening a
 * window.
 */
#include "library/window/WindowGeometry.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

TEST(WindowGeometry, AnAdjustedWindowKeepsTheShapeOfTheScreen) {
    constexpr IntSize Before{640, 480}, Screen{640, 480}, Display{1920, 1080};
    struct Case {
        const char* name;
        IntSize before, dragged, expected;
    };
    // Corners follow the side that asks for the larger picture: 600 * 4 / 3 = 800 beats 700. An
    // edge decides alone. Only the width is held to the display, so 1440 may exceed 1080.
    const Case cases[] = {
        {"corner, higher than wide", Before, {700, 600}, {800, 600}},
        {"corner, wider than high", Before, {1000, 600}, {1000, 750}},
        {"right edge, made smaller", Before, {400, 480}, {400, 300}},
        {"lower edge", Before, {640, 600}, {800, 600}},
        {"wider than the display", Before, {3000, 700}, {1920, 1440}},
        {"nearly nothing", Before, {3, 3}, {21, 16}},
    };
    for (const Case& test : cases)
        EXPECT_EQ(FittingClientSize(test.before, test.dragged, Screen, Display), test.expected) << test.name;
    EXPECT_EQ(CuttingClientSize({900, 300}, {640, 480}), (IntSize{640, 300}));
}

TEST(WindowGeometry, APictureThatIsTooLargeShrinksInItsProportions) {
    constexpr IntRect Frame{1, 20, 1, 5}, Area{0, 30, 1280, 800};
    EXPECT_EQ(FittingScale({1.5, 1.5}, {640, 480}, Area, Frame), (PointF{1.5, 1.5}));
    // Area less frame leaves 1278 x 745, and 745 / 596 = 1.25. Below, 1278 / 639 = 2 halves both
    // scales.
    EXPECT_EQ(FittingScale({2, 2}, {640, 596}, Area, Frame), (PointF{1.25, 1.25}));
    EXPECT_EQ(FittingScale({4, 2}, {639, 100}, Area, Frame), (PointF{2, 1}));
}

TEST(WindowGeometry, AWindowIsCenteredWithItsFrameAndNeverAboveTheDisplay) {
    constexpr IntRect Frame{1, 20, 1, 5}, Display{1920, 0, 3520, 1100};
    // With its frame the window measures 642 x 505: 1920 + 479 + 1 = 2400 and 297 + 20 = 317. Too
    // large a window starts at the display's corner.
    EXPECT_EQ(CenteredClientCorner(Display, {640, 480}, Frame), (IntPoint{2400, 317}));
    EXPECT_EQ(CenteredClientCorner(Display, {3000, 3000}, Frame), (IntPoint{1921, 20}));
}

} // namespace
} // namespace ReRuv
