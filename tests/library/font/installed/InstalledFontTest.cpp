// Text as players see it. Only the fonts that tools/install-packages brings are used, so that it is the same
// on every machine.
#include "authoring/PictureFiles.h"
#include "library/core/loading/AsyncLoad.h"
#include "library/font/TextCalls.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenColor.h"
#include "library/start/Library.h"
#include "platform/font/FontCatalog.h"
#include "platform/font/FontFace.h"
#include "tests/support/CardScreen.h"
#include "tests/support/NoFonts.h"
#include "tests/support/Pictures.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

// The order matters to the tests below that pick one file by index: 0 holds IPAGothic, 1 holds
// DejaVu Sans.
constexpr const char* FontFiles[] = {"/usr/share/fonts/opentype/ipafont-gothic/ipag.ttf",
                                     "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"};
constexpr int JapaneseSet = 1;

struct InstalledFont : testing::TestWithParam<int> {
    // The parameter is the colour depth of the screen. If an assertion fails here, the test body
    // is skipped but TearDown still runs, so it also has to cope with a half finished start.
    void SetUp() override {
        for (const char* file : FontFiles) ASSERT_TRUE(Platform::AddFontFile(file)) << file;
        SetUseHardwareRendering(false);
        SetScreenMode(360, 220, GetParam(), 60);
        ASSERT_EQ(InitLibrary(), 0);
        SetDrawTarget(BackScreen);
    }
    void TearDown() override {
        EndLibrary();
        for (const char* file : FontFiles) Platform::RemoveFontFile(file);
    }
};
INSTANTIATE_TEST_SUITE_P(ColorBits, InstalledFont, testing::Values(32, 16));

TEST_P(InstalledFont, IsListedMeasuredAndKerned) {
    EXPECT_EQ(Font_Win_EnumFontNames("", 0), (std::vector<std::string>{"DejaVu Sans", "IPAGothic"}));
    // Just one of the two fonts covers the Japanese set. The name with "@" is not reported as
    // installed, although DrawSamples creates a font with it for vertical text.
    EXPECT_EQ(Font_CountFontsWithName("", JapaneseSet), 1);
    EXPECT_FALSE(CheckFontNameInstalled("@IPAGothic", 0));
    EXPECT_EQ(GetFontState(CreateFontFromName("Unknown", 24, 4, PlainFont))->characterSet, 0);

    // Both fonts are asked for while loading is asynchronous and measured right afterwards, so the
    // widths must be correct even if loading had not ended by then.
    SetAsyncLoadMode(true);
    const int gothic = CreateFontFromName("IPAGothic", 24, 4, SmoothFont8x8);
    const int latin = CreateFontFromName("DejaVu Sans", 24, 4, SmoothFont);
    SetAsyncLoadMode(false);
    EXPECT_EQ(GetTextWidthWithFont("あ", gothic), 24);
    EXPECT_EQ(GetTextWidthWithFont("あ", CreateFontFromName("IPAGothic", 24, 4, PlainFont)), 24);
    EXPECT_NEAR(GetTextWidthWithFont("あ", latin), 24, 1)
        << "a character borrowed from another font must have the size of this font";
    // Kerning moves the V one pixel under the A, so the pair is narrower than its two letters
    // measured apart.
    EXPECT_EQ(GetTextWidthWithFont("AV", latin),
              GetTextWidthWithFont("A", latin) + GetTextWidthWithFont("V", latin) - 1);
}

// Software at both depths and the cards are compared with one stored picture of these samples, so
// a change here calls for a new picture. The four rows start at 4, 32, 60 and 88, which leaves the
// line at 120 free.
void DrawSamples() {
    const uint32_t white = GetScreenColorValue(255, 255, 255), black = GetScreenColorValue(0, 0, 0);
    DrawBoxPrimitive(0, 0, 360, 220, GetScreenColorValue(0, 60, 120), true);
    int y = 4;
    for (const int type : {int(PlainFont), int(SmoothFont), int(SmoothFont8x8), SmoothFont16x16 | FontEdge}) {
        DrawTextWithFont(4, y, "勇者のつるぎ Sword", white, CreateFontFromName("IPAGothic", 24, 4, type),
                         black);
        y += 28;
    }
    const int latin = CreateFontFromName("DejaVu Sans", 20, 4, SmoothFont4x4, -1, -1, 1);
    DrawTextWithFont(4, 120, "AVATAR Today jf 旅", GetScreenColorValue(255, 220, 60), latin);
    const int edged = CreateFontFromName("IPAGothic", 16, 7, SmoothFont | FontEdge, -1, 2);
    DrawTextScaledWithFontIntW(4, 156, 2, 1.5, u"拡大", white, edged, black);
    DrawTextRotatedWithFontW(130, 150, 1, 1, 0, 0, 0.4, u"回転する文字", white, edged, black);
    DrawTextWithFontW(326, 4, u"「ルール」です。\nABC、ちょっと", white,
                      CreateFontFromName("@IPAGothic", 24, 4, SmoothFont), black, 1);
}

TEST_P(InstalledFont, LooksAsItShould) {
    DrawSamples();
    // The stored picture is the same for both depths. At 16 bits red and blue lose their three
    // lowest bits and green its two lowest, hence the wider tolerance.
    const int tolerance = GetParam() == 16 ? 20 : 2;
    EXPECT_EQ(TestSupport::CompareWithStored(Authoring::ScreenPicture(), "installed-fonts", tolerance, 0.002),
              "");
}

// A card draws text from finer levels than software, and scales or turns each glyph by itself.
TEST(InstalledFontOnACard, LooksNearlyAsInSoftware) {
    for (const char* file : FontFiles) ASSERT_TRUE(Platform::AddFontFile(file)) << file;
    for (const int api : {Direct3D9Api, Direct3D11Api}) {
        const TestSupport::CardScreen screen(api, {360, 220});
        DrawSamples();
        EXPECT_EQ(TestSupport::CompareWithStored(Authoring::ScreenPicture(), "installed-fonts", 32, 0.02),
                  "");
    }
    for (const char* file : FontFiles) Platform::RemoveFontFile(file);
}

// The cells of a font's texture must fit its letters. This font also has glyphs that are far wider.
TEST(InstalledFontOnACard, KeepsAPageOfLargeLettersAndDrawsAWideOneWhole) {
    ASSERT_TRUE(Platform::AddFontFile(FontFiles[1]));
    TestSupport::CardScreen screen(Direct3D9Api, {320, 120});
    const uint32_t white = GetScreenColorValue(255, 255, 255);
    const int font = CreateFontFromNameW({170}, u"DejaVu Sans", 80, 4, SmoothFont, -1, -1, 0, -1, false);
    // 180 different letters are drawn in each frame, more than the 170 passed at creation. They
    // share one place because only the writes matter, and clearing the calls leaves those of the
    // third frame to be counted.
    for (int frame = 0; frame < 3; ++frame) {
        screen.watch.calls.clear();
        for (char16_t letter = u'Ā'; letter < u'Ā' + 180; ++letter)
            DrawTextWithFontW(0, 0, {&letter, 1}, white, font);
        FlipScreen();
    }
    EXPECT_EQ(screen.watch.Count("Write"), 0) << "every letter must be in the texture by now";

    // The letters above were drawn at the same place and would hide how far the wide glyph
    // reaches.
    ClearDrawTarget();
    DrawTextWithFont(0, 0, "‱", white, font);
    int right = 0;
    // Columns are visited from left to right, so the last bright pixel found gives the right edge.
    // If the glyph were cut off at a cell's border, this edge would fall short of the measured
    // width.
    for (int x = 0; x < 320; ++x)
        for (int y = 0; y < 120; ++y)
            if (SplitScreenColorValue(uint32_t(GetDrawScreenPixel(x, y))).red > 128) right = x;
    EXPECT_NEAR(right, GetTextWidthWithFont("‱", font), 8);
    Platform::RemoveFontFile(FontFiles[1]);
}

// The hints of this font flatten its underscore at many sizes.
TEST(InstalledFontFile, KeepsItsThinnestLineAtEverySize) {
    ASSERT_TRUE(Platform::AddFontFile(FontFiles[0]));
    for (int size = 8; size <= 40; ++size) {
        // A new picture for each size, so that a height left from the size before cannot satisfy
        // the check.
        Platform::GlyphPicture line;
        Platform::FontFace::Open({.face = "IPAGothic", .height = size})
            ->Render(U'_', 0, Platform::GlyphDepth::Grey64, line);
        EXPECT_GT(line.height, 0) << size;
    }
    Platform::RemoveFontFile(FontFiles[0]);
}

} // namespace
} // namespace ReRuv
