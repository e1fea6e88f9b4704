/*
 * Checks measuring, drawing and caching of text on a real screen of 320 x 200 pixels. The built-in
 * font has a fixed letter width, so the expected sizes can be worked out by hand. Drawn text is
 * checked by reading pixels back, either counted by colour, compared between two calls or held
 * against a stored picture. Each test starts the graphics anew and shuts them down again, so fonts
 * and draw settings don't reach the next one.
 */
#include "library/core/Log.h"
#include "library/font/FontRecord.h"
#include "library/font/TextCalls.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Masks.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenColor.h"
#include "library/image/BaseImage.h"
#include "library/text/CharCodes.h"
#include "tests/support/LogFolder.h"
#include "tests/support/NoFonts.h"
#include "tests/support/Pictures.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

constexpr uint32_t White = 0xFFFFFFFF, Black = 0xFF000000; // on a screen of 32 bits

// Without installed fonts, every font is the built-in one, whose letters are 8 pixels wide.
struct Text : testing::Test {
    void SetUp() override {
        SetScreenMode(320, 200, 32, 60);
        ASSERT_EQ(Graphics_Initialize(), 0);
    }
    void TearDown() override { Graphics_Shutdown(); }
};

TEST_F(Text, IsMeasuredByItsWidestLine) {
    const int font = CreateFontFromName("Meiryo", 16, 5, 0), edged = CreateFontFromName("", 16, 5, 1, -1, 2);
    // The second line is the wider one, with 3 * 8 = 24.
    EXPECT_EQ(GetTextWidthWithFont("A\nBCD", font), 24);
    EXPECT_EQ(GetTextWidthWithFont("", font), 0);
    EXPECT_EQ(GetTextWidthWithFont("A剣B", font), 16) << "a character that no font has must take no room";
    // A tab and the delete character are as wide as a letter.
    EXPECT_EQ(GetTextWidthWithFont("\t\x7F", font), 16);
    // An edge of 2 widens each character on both sides, so the blank counts 8 + 2 + 2 as well.
    EXPECT_EQ(GetTextWidthWithFont("A B", edged), 3 * 12);
    EXPECT_EQ(SetFontSpacing(2, font), 0);
    // The spacing follows the last letter, too: 2 * (8 + 2) = 20.
    EXPECT_EQ(GetTextWidthWithFont("AB", font), 20);
    EXPECT_EQ(GetTextWidthWithFont("AB", 12345), -1);
    EXPECT_EQ(DrawTextWithFont(0, 0, "AB", White, 12345), -1);
}

TEST_F(Text, FormattedTextIsDrawnInTheDefaultFont) {
    DrawFormattedTextDefault(0, 0, White, "%d of %s", 3, "ten");
    // The same text goes 100 rows lower through another call, so each pixel can be compared with
    // the one 100 rows above it.
    DrawTextScaledWithFontW(0, 100, 1, 1, u"3 of ten", White);
    int ink = 0;
    for (int y = 0; y < 16; ++y)
        for (int x = 0; x < 80; ++x) {
            ASSERT_EQ(GetDrawScreenPixel(x, y), GetDrawScreenPixel(x, y + 100));
            ink += GetDrawScreenPixel(x, y) == White;
        }
    // Without this, two empty areas would pass as equal.
    EXPECT_GT(ink, 50);
}

TEST_F(Text, DefaultFontIsMadeAnewOnlyForOtherSettings) {
    SetDefaultFontSize(32);
    const int font = GetDefaultFontHandle();
    EXPECT_EQ(GetTextWidthDefaultFont("A"), 16);
    SetDefaultFontSize(32);
    EXPECT_EQ(GetDefaultFontHandle(), font);
    // Neither 0 nor 1, so the 1 expected below can only come from the font's deletion.
    int lost = 7;
    SetFontLostFlag(font, &lost);
    // A size of -1 brings back the standard size. The old font is deleted for it, which sets its
    // flag and makes its handle invalid.
    SetDefaultFontSize(-1);
    EXPECT_EQ(GetTextWidthDefaultFont("A"), 8);
    EXPECT_EQ(lost, 1);
    EXPECT_FALSE(IsFontHandleValid(font));
    // This deletes the default font as well, and the next call that needs it must make a new one.
    DeleteAllFontHandles();
    EXPECT_EQ(GetTextWidthDefaultFont("A"), 8);
}

TEST_F(Text, HasItsSizeInEveryEncoding) {
    const int font = CreateFontFromName("", 16, 5, 0);
    // The last argument limits the text to three of its four characters.
    EXPECT_EQ(GetTextWidthWithFontW(u"ABCD", font, 3), 24);
    EXPECT_EQ(GetTextWidthScaledW(1.5, u"AB", font), 24);
    SetFontLineSpacing(30, font);
    // The last argument makes the text vertical, so the lines stand side by side: two steps of 30
    // and 18 for the last line give 78. The height is that of "BC", 2 * 8. The final line break
    // opens a third, empty line.
    const TextExtent extent = *GetTextExtent("A\nBC\n", font, 1);
    EXPECT_EQ(extent.size, (IntSize{78, 16}));
    EXPECT_EQ(extent.lines, 3);

    const int japanese = CreateFontFromName("", 16, 5, 0, 1);
    EXPECT_EQ(GetFontCharCodeFormat(japanese), ShiftJis);
    // In Shift-JIS the two bytes are one kana, which the built-in font lacks. In Windows-1252 they
    // are two characters, of which only the A has a glyph.
    EXPECT_EQ(GetTextWidthWithFont("\x83\x41", japanese), 0)
        << "the second byte of a kana must not be taken for a letter";
    SetFontCharCodeFormat(Windows1252, japanese);
    EXPECT_EQ(GetTextWidthWithFont("\x83\x41", japanese), 8);
}

TEST_F(Text, DefaultFontTakesAllSettings) {
    SetDefaultFontSpacing(1);
    // Size -1 stands for the standard 16, and the edge size alone turns the type into FontEdge.
    // The spacing set before must outlast this call.
    SetDefaultFontSettings({.size = -1, .edgeSize = 2, .italic = true});
    const FontSettings state = *GetFontState(DefaultFont);
    EXPECT_TRUE(state.size == 16 && state.type == FontEdge && state.italic);
    EXPECT_EQ(GetFontSpacing(DefaultFont), 1);
    SetDefaultFontNameW(u"游明朝");
    EXPECT_EQ(GetFontState(DefaultFont)->face, "游明朝");
    EXPECT_EQ(GetTextWidthDefaultFont("A"), 8 + 4 + 1);
    DumpHandles();
    EXPECT_NE(TestSupport::LoggedText().find("FontType:RV_FONTTYPE_EDGE Size:16"), std::string::npos);
}

TEST_F(Text, KeepsTheGlyphsOfAFrameAndItsImagesThroughAReload) {
    // The cache is limited to two characters, fewer than the five that a frame below uses.
    const int font = CreateFontFromNameW({.cacheCharCount = 2}, u"", 16, 5, 0, -1, -1, 0, -1, false);
    int lost = 0;
    SetFontLostFlag(font, &lost);
    AddFontImageGlyphW(font, u"剣", MakeGraphOfSize(10, 10, false), 0, 0, 12);
    // Measures each letter by itself, which is enough to put its glyph into the cache, then ends
    // the frame and returns how many glyphs are left.
    const auto glyphsAfterFrame = [&](std::string_view letters) {
        for (const char& letter : letters) EXPECT_EQ(GetTextWidthWithFont({&letter, 1}, font), 8);
        FlipScreen();
        return Font_GetRecord(font)->glyphs.size();
    };
    // Glyphs used in the running frame must stay even above the limit, and using them again must
    // add none.
    EXPECT_EQ(glyphsAfterFrame("ABCDE"), 5u);
    EXPECT_EQ(glyphsAfterFrame("ABCDE"), 5u);
    // A frame without text makes the first five letters old, so the next five replace them and the
    // count stays at 5 instead of reaching 10.
    FlipScreen();
    EXPECT_EQ(glyphsAfterFrame("FGHIJ"), 5u);
    EXPECT_EQ(GetTextWidthWithFont("剣", font), 12);
    EXPECT_EQ(Font_ReloadAllHandles(), 0);
    EXPECT_TRUE(Font_GetRecord(font)->glyphs.empty());
    // The reload has emptied the glyphs, yet the added image must still be known: 12 for it and 8
    // for the A.
    EXPECT_EQ(GetTextWidthWithFont("剣A", font), 20);
    // A reload keeps the handle, so it must not count as a loss.
    EXPECT_EQ(lost, 0);
    DeleteFontHandle(font);
}

TEST_F(Text, AllFontsShareTheMemoryForGlyphs) {
    // Draws 94 letters in four colours each, and each colour needs a picture of its own. At size
    // 1024 a letter's cell is 512 x 1024 pixels, or 2 MB, so 376 full cells would go far beyond
    // the limit of 128 MB.
    const auto drawInManyColours = [](int font) {
        for (char letter = '!'; letter <= '~'; ++letter)
            for (int blue = 0; blue < 4; ++blue)
                DrawTextWithFont(0, 0, {&letter, 1}, GetScreenColorValue(0, 0, blue), font);
    };
    const auto bytesOf = [](int font) {
        size_t bytes = 0;
        for (const auto& [key, glyph] : Font_GetRecord(font)->glyphs)
            for (const Glyph::Colored& form : glyph.colored)
                bytes += size_t(form.image.width) * size_t(form.image.height) * 4;
        return bytes;
    };
    int fonts[4];
    size_t bytes = 0;
    for (int& font : fonts) {
        font = CreateFontFromNameW({.cacheCharCount = 2}, u"", 1024, 5, 0, -1, -1, 0, -1, false);
        drawInManyColours(font);
        // The sum runs over all four fonts, because the limit holds for them together and not for
        // each one.
        bytes += bytesOf(font);
    }
    EXPECT_LE(bytes, 128u << 20);
    // After two frames without text, no glyph belongs to a recent frame any more, and the memory
    // of the other fonts can be given up.
    for (int frame = 0; frame < 2; ++frame) FlipScreen();
    const size_t before = bytesOf(fonts[3]);
    drawInManyColours(fonts[3]);
    EXPECT_GT(bytesOf(fonts[3]), before)
        << "glyphs of fonts that have left the screen must make room for new ones";
}

TEST_F(Text, IsBlendedOnceAndObeysTheMaskInEveryForm) {
    const auto count = [](uint32_t color) {
        int pixels = 0;
        for (int y = 0; y < 200; ++y)
            for (int x = 0; x < 320; ++x) pixels += uint32_t(GetDrawScreenPixel(x, y)) == color;
        return pixels;
    };
    const int font = CreateFontFromName("", 16, 5, 0);
    const auto draw = [&] {
        ClearDrawTarget();
        DrawTextWithFont(0, 0, "WW", White, font);
        DrawTextScaledWithFont(40, 0, 2, 2, "WW", White, font);
        DrawTextRotatedWithFont(100, 20, 3, 3, 0, 0, 0.7, "WW", White, font);
    };
    // Each letter moves on by only 8 - 7 = 1 pixel, so the two cover many of the same pixels.
    SetFontSpacing(-7, font); // letters overlap
    draw();
    const int inked = count(White);
    EXPECT_GT(inked, 200);
    SetBlendModeAndParam(BlendAdd, 100);
    draw();
    SetBlendModeAndParam(BlendNone, 255);
    // White added once at 100 of 255 onto black gives 99 or 100, depending on rounding. A pixel
    // blended twice where the letters overlap would be near 200 and missing from the sum.
    EXPECT_EQ(count(GetScreenColorValue(99, 99, 99)) + count(GetScreenColorValue(100, 100, 100)), inked);

    CreateMaskPlane();
    FillMaskPlane(1);
    draw();
    DrawTextWithFont(0, 100, "W", White, font);
    EXPECT_EQ(count(White), 0);
    DeleteMaskPlane();
    // The text starts just outside the screen and half a turn brings it back in, so it must not be
    // skipped by its starting point. The mask kept the screen free of white, so any white now
    // comes from this call.
    DrawTextRotatedWithFont(320, 100, 1, 1, 0, 0, 3.14159, "W", White, font);
    EXPECT_GT(count(White), 0) << "text that begins at the right edge and is turned to the left must show";
}

TEST_F(Text, IsDrawnInEveryForm) {
    // A coloured ground makes black edges and half-transparent letters visible in the picture.
    DrawBoxPrimitive(0, 0, 320, 200, GetScreenColorValue(0, 60, 120), true);
    const int plain = CreateFontFromName("", 16, 5, 0), edged = CreateFontFromName("", 16, 5, 1, -1, 2);
    DrawTextWithFont(4, 4, "Plain text\nin two lines", White, plain);
    DrawTextWithFont(130, 4, "With an edge", GetScreenColorValue(255, 220, 60), edged, Black);
    DrawTextScaledWithFont(4, 44, 2, 1.5, "Scaled", White, edged, Black);
    DrawTextRotatedWithFont(170, 50, 1, 1, 0, 0, 0.4, "Turned by 0.4", White, plain);
    DrawTextWithFont(290, 30, "Vertical", White, plain, Black, 1);
    SetBlendModeAndParam(BlendAlpha, 128);
    DrawTextWithFont(4, 90, "Half seen", White, edged, Black);
    // Blending, brightness and draw area each go back to normal after use, as they would otherwise
    // change the lines drawn later.
    SetBlendModeAndParam(BlendNone, 255);
    SetBrightColor(255, 128, 0);
    DrawTextWithFont(4, 115, "Bright colour", White, plain);
    SetBrightColor(255, 255, 255);
    SetDrawAreaRect(0, 140, 60, 150);
    DrawTextWithFont(4, 136, "Cut by the area", White, plain);
    SetDrawAreaRect(0, 0, 320, 200);
    const int heart = MakeGraphOfSize(10, 10, false);
    // The three bytes are the heart character in UTF-8, which gets the image as its glyph, with an
    // advance of 12.
    AddFontImageGlyph(plain, "\xE2\x99\xA5", heart, 0, 2, 12);
    DrawTextWithFont(4, 160, "image \xE2\x99\xA5 glyph", White, plain);

    BaseImage image;
    MakeBaseImageARGB8(320, 200, image);
    ReadGraphPixels(BackScreen, {0, 0, 320, 200}, image);
    const auto* pixels = reinterpret_cast<const uint32_t*>(image.pixels);
    // The pixels are copied as one run of 320 * 200 values, which needs image rows without gaps
    // between them. An empty result means that the picture matches the stored one.
    EXPECT_EQ(TestSupport::CompareWithStored({320, 200, {pixels, pixels + 320 * 200}}, "text"), "");
}

} // namespace
} // namespace ReRuv
