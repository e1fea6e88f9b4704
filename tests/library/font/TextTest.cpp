#include "library/font/TextCalls.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/image/BaseImage.h"
#include "library/image/ColorValue.h"
#include "tests/support/NoFonts.h"
#include "tests/support/Pictures.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

constexpr uint32_t White = GetScreenColorValue(255, 255, 255), Black = GetScreenColorValue(0, 0, 0);

// On a machine without fonts every one is the built-in font, whose letters are 8 pixels wide.
struct Text : testing::Test {
    void SetUp() override {
        SetScreenMode(320, 200, 32, 60);
        ASSERT_EQ(Graphics_Initialize(), 0);
    }
    void TearDown() override { Graphics_Shutdown(); }
};

TEST_F(Text, IsMeasuredByItsWidestLine) {
    const int font = CreateFontFromName("Meiryo", 16, 5, 0), edged = CreateFontFromName("", 16, 5, 1, -1, 2);
    EXPECT_EQ(GetTextWidthWithFont("A\nBCD", font), 24);
    EXPECT_EQ(GetTextWidthWithFont("", font), 0);
    EXPECT_EQ(GetTextWidthWithFont("A剣B", font), 16) << "what no font has takes no room";
    EXPECT_EQ(GetTextWidthWithFont("A B", edged), 3 * 12);
    EXPECT_EQ(SetFontSpacing(2, font), 0);
    EXPECT_EQ(GetTextWidthWithFont("AB", font), 20);
    EXPECT_EQ(GetTextWidthWithFont("AB", 12345), -1);
    EXPECT_EQ(DrawTextWithFont(0, 0, "AB", White, 12345), -1);
}

TEST_F(Text, DefaultFontIsMadeAnewOnlyForOtherSettings) {
    SetDefaultFontSize(32);
    const int font = GetDefaultFontHandle();
    EXPECT_EQ(GetTextWidthDefaultFont("A"), 16);
    SetDefaultFontSize(32);
    EXPECT_EQ(GetDefaultFontHandle(), font);
    int lost = 7;
    SetFontLostFlag(font, &lost);
    SetDefaultFontSize(-1);
    EXPECT_EQ(GetTextWidthDefaultFont("A"), 8);
    EXPECT_EQ(lost, 1);
    EXPECT_FALSE(IsFontHandleValid(font));
    DeleteAllFontHandles();
    EXPECT_EQ(GetTextWidthDefaultFont("A"), 8);
}

TEST_F(Text, IsDrawnInEveryForm) {
    DrawBoxPrimitive(0, 0, 320, 200, GetScreenColorValue(0, 60, 120), true);
    const int plain = CreateFontFromName("", 16, 5, 0), edged = CreateFontFromName("", 16, 5, 1, -1, 2);
    DrawTextWithFont(4, 4, "Plain text\nin two lines", White, plain);
    DrawTextWithFont(130, 4, "With an edge", GetScreenColorValue(255, 220, 60), edged, Black);
    DrawTextScaledWithFont(4, 44, 2, 1.5, "Scaled", White, edged, Black);
    DrawTextRotatedWithFont(170, 50, 1, 1, 0, 0, 0.4, "Turned by 0.4", White, plain);
    DrawTextWithFont(290, 30, "Vertical", White, plain, Black, 1);
    SetBlendModeAndParam(BlendAlpha, 128);
    DrawTextWithFont(4, 90, "Half seen", White, edged, Black);
    SetBlendModeAndParam(BlendNone, 255);
    SetBrightColor(255, 128, 0);
    DrawTextWithFont(4, 115, "Bright colour", White, plain);
    SetBrightColor(255, 255, 255);
    SetDrawAreaRect(0, 140, 60, 150);
    DrawTextWithFont(4, 136, "Cut by the area", White, plain);
    SetDrawAreaRect(0, 0, 320, 200);
    const int heart = MakeGraphOfSize(10, 10, false);
    AddFontImageGlyph(plain, "\xE2\x99\xA5", heart, 0, 2, 12);
    DrawTextWithFont(4, 160, "image \xE2\x99\xA5 glyph", White, plain);

    BaseImage image;
    MakeBaseImageARGB8(320, 200, image);
    ReadGraphPixels(BackScreen, {0, 0, 320, 200}, image);
    const auto* pixels = reinterpret_cast<const uint32_t*>(image.pixels);
    EXPECT_EQ(TestSupport::CompareWithStored({320, 200, {pixels, pixels + 320 * 200}}, "text"), "");
}

} // namespace
} // namespace ReRuv
