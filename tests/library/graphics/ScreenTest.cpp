// The screen, from its start to its end.
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"

#include <gtest/gtest.h>

using namespace ReRuv;

TEST(Screen, KeepsItsPictureThroughAFlip) {
    SetScreenMode(64, 48, 32, 60);
    ASSERT_EQ(Graphics_Initialize(), 0);
    DrawBoxPrimitive(10, 10, 20, 20, 0xFF123456, true);
    EXPECT_EQ(FlipScreen(), 0);
    EXPECT_EQ(GetDrawScreenPixel(10, 10), 0xFF123456);
    // The right edge of a box is exclusive. Columns 10 to 19 are filled, so column 20 still has
    // the opaque black of the empty screen.
    EXPECT_EQ(GetDrawScreenPixel(20, 10), 0xFF000000);
    Graphics_Shutdown();
}
