/*
 * Draws a set of sample texts in software and on cards and checks that the pages agree within a
 * small tolerance. CardScreen opens a screen for one api, and its watch records the card's calls,
 * so that other tests can count writes and draws or make the card fail. Drawn paints a page, runs
 * a sample and reads the page back for CountDiffering. Further tests cover the shape, growth and
 * restoring of the cache texture.
 */
#include "library/font/TextureCache.h"
#include "library/font/FontRecord.h"
#include "library/font/TextCalls.h"
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/Masks.h"
#include "tests/library/graphics/d3d9/TestImages.h"

#include <numbers>

namespace {

constexpr IntSize Page{200, 120};
constexpr uint32_t Orange = 0xFFE08020, Teal = 0xFF20A0C0, Grey = 0xFF909090;
constexpr const char* Alphabet = "ABCDEFGHIJKLMNOP\nAQBRCSDTEUFVGWHX\nabcdefghijklmnop";

// Settings are reset first, since samples leave blend modes and brightness behind. The grey ground
// gives blending something other than black to work on.
Pixels Drawn(const std::function<void()>& draw) {
    ResetDrawSettings();
    DrawBoxPrimitive(0, 0, Page.width, Page.height, Grey, true);
    draw();
    return PixelsOf(BackScreen, {0, 0, Page.width, Page.height});
}

int CountDiffering(const Pixels& a, const Pixels& b) {
    int count = 0;
    for (size_t i = 0; i < a.size(); ++i) count += Difference(a[i], b.at(i)) > 3;
    return count;
}

// Lessen has to run first: the new hook keeps a copy of the one in place and calls it before
// setting its own limits. A size of 256 still holds the 200 by 120 page.
void LessenButHoldThePage(DeviceWatch& watch) {
    Lessen(watch);
    watch.lessen = [lessen = watch.lessen](Platform::DeviceCaps& caps) {
        lessen(caps);
        caps.maxTextureWidth = caps.maxTextureHeight = 256;
    };
}

// A font with edges. Without installed fonts it is the built-in one, whose pixels are either full or empty.
int Edged(int size = 16) { return CreateFontFromName("", size, 4, FontEdge); }
void Write(int font) { DrawTextWithFont(3, 2, Alphabet, Teal, font, Orange); }

// The fonts are created inside the lambdas because the table is built before a screen exists and
// is run again for each screen.
const std::pair<const char*, std::function<void()>> Texts[] = {
    {"plain", [] { Write(CreateFontFromName("", 16, 4, PlainFont)); }},
    {"edged and dimmed", [] { SetBrightColor(255, 200, 100), Write(Edged()); }},
    {"faded", [] { SetBlendModeAndParam(BlendAlpha, 120), Write(Edged()); }},
    {"inverted",
     [] { SetBlendModeAndParam(BlendInverseAlpha, 200), SetBrightColor(255, 200, 100), Write(Edged()); }},
    {"subtracted", [] { SetBlendModeAndParam(BlendSubtract, 140), Write(Edged()); }},
    {"larger than the lesser card's textures", [] { Write(Edged(128)); }},
    {"scaled", [] { DrawTextScaledWithFont(4, 5, 2, 3, "Ag&7", Teal, Edged(), Orange); }},
    {"vertical", [] { DrawTextWithFont(90, 3, Alphabet, Teal, Edged(), Orange, 1); }},
    {"more glyphs than cells",
     [] {
         const int font = CreateFontFromNameW({3}, u"", 16, 4, FontEdge, -1, 1, 0, -1, false);
         DrawTextWithFont(3, 90, "DA", Teal, font, Orange); // takes the cells that are reused first
         // The string returns to D, A and x after other letters, so a glyph whose cell was given
         // away must come back within one call.
         DrawTextWithFont(40, 90, "DAxyzDAx", Teal, font, Orange);
         Write(font);
     }},
    {"with an image",
     [] {
         const int font = Edged();
         AddFontImageGlyph(font, "C", GraphOf({}, {7, 9}, Motley), 1, 3, 9);
         Write(font);
     }},
    {"masked",
     [] {
         CreateMaskPlane();
         FillMaskPlane(1);
         Write(Edged());
         FillMaskPlane(0);
         DrawTextWithFont(3, 90, "Ag&7", Teal, Edged(), Orange);
         DeleteMaskPlane();
     }},
};

} // namespace

TEST(TextureCache, GrowsUntilItHasEnoughCells) {
    const struct {
        int cell, wantedCells;
        bool hasEdge;
        int maxTextureSize;
        IntSize size;
        int cellCount;
    } cases[] = {{8, 0, false, 16384, {512, 256}, 2024},    {32, 0, false, 16384, {512, 512}, 256},
                 {300, 0, false, 16384, {2048, 1024}, 18},  {24, 170, true, 16384, {512, 256}, 210},
                 {8, 2025, false, 16384, {512, 256}, 2048}, {24, 170, true, 64, {32, 64}, 2},
                 {40, 170, true, 64, {32, 64}, 0}};
    // Whole cells in a row times whole rows: 2048 / 300 = 6 and 1024 / 300 = 3 give 18, while a
    // cell of 40 in a width of 32 gives 0. The 8 pixel cell reports 2024 without a wanted count,
    // and 64 * 32 = 2048 when 2025 are wanted.
    for (const auto& test : cases) {
        const CacheShape shape =
            ShapeOfTextureCache(test.cell, test.wantedCells, test.hasEdge, test.maxTextureSize, {640, 480});
        EXPECT_EQ(shape.size, test.size) << test.cell;
        EXPECT_EQ(shape.cellCount, test.cellCount) << test.cell;
    }
}

TEST(TextureCache, TextLooksAsInSoftware) {
    std::vector<Pixels> software;
    {
        const CardScreen screen(SoftwareApi, Page);
        for (const auto& [name, draw] : Texts) software.push_back(Drawn(draw));
    }
    const std::pair<int, std::function<void(DeviceWatch&)>> cards[] = {
        {Direct3D11Api, {}}, {Direct3D9Api, {}}, {Direct3D9Api, LessenButHoldThePage}};
    for (const auto& [api, arrange] : cards) {
        const CardScreen screen(api, Page, arrange);
        EXPECT_EQ(IsFontTextureCached(Edged()), 1);
        // An empty arrange stands for a full card. The limited one cannot cache this font, yet its
        // text must look the same below.
        EXPECT_EQ(IsFontTextureCached(Edged(128)), !arrange);
        for (size_t i = 0; const auto& [name, draw] : Texts)
            EXPECT_EQ(CountDiffering(Drawn(draw), software[i++]), 0)
                << name << " on " << api << (arrange ? ", limited card" : "");
    }
}

TEST(TextureCache, TurnsGlyphsAboutTheCentre) {
    const CardScreen screen(Direct3D9Api, Page);
    const int font = Edged();
    Pixels upright = Drawn([&] { Write(font); });
    // Reversing the list turns the page by half about its centre, (100, 60). The text starts at
    // (3, 2) and turns about (97, 58) within itself, which is the same point.
    std::ranges::reverse(upright);
    const auto turned = [&] {
        DrawTextRotatedWithFont(3, 2, 1, 1, 97, 58, std::numbers::pi, Alphabet, Teal, font, Orange);
    };
    EXPECT_EQ(CountDiffering(Drawn(turned), upright), 0);
}

TEST(TextureCache, APageIsOneBatch) {
    const auto subtractsNot = [](DeviceWatch& watch) {
        watch.lessen = [](Platform::DeviceCaps& caps) { caps.blendOperations = false; };
    };
    CardScreen screen(Direct3D9Api, Page, subtractsNot);
    const int font = Edged();
    const auto countFor = [&](const std::function<void()>& draw, std::string_view call) {
        screen.watch.calls.clear();
        draw();
        ShownAt(0, 0);
        return screen.watch.Count(call);
    };
    EXPECT_EQ(countFor([&] { Write(font); }, "Write"), 2) << "one write for all bodies and one for all edges";
    // 160 calls with changing colours in 10 rows of 16. The letters A to P are in the texture
    // since the text above, so no write may follow.
    const auto byLetters = [&] {
        for (int i = 0; i < 160; ++i)
            DrawTextWithFont(i % 16 * 12, i / 16 * 12, {Alphabet + i % 16, 1}, Motley(i, 0), font, Orange);
    };
    EXPECT_EQ(countFor(byLetters, "Draw"), 1);
    EXPECT_EQ(screen.watch.Count("Write"), 0);
    SetBlendModeAndParam(BlendSubtract, 255);
    EXPECT_EQ(countFor([&] { Write(font); }, "Draw"), 3)
        << "one draw inverts the target, one draws the text, one inverts the target back";
}

TEST(TextureCache, GrowsToWhatAFrameShows) {
    CardScreen screen(Direct3D9Api, Page);
    const int font = CreateFontFromNameW({3}, u"", 16, 4, FontEdge, -1, 1, 0, -1, false);
    for (int frame = 0; frame < 3; ++frame) {
        // Cleared at the start of a frame, so the count after the loop covers just the third one.
        screen.watch.calls.clear();
        Write(font);
        FlipScreen();
    }
    EXPECT_EQ(screen.watch.Count("Write"), 0) << "every glyph must be in the texture by now";
    const int large = CreateFontFromNameW({170}, u"", 400, 4, FontEdge, -1, 1, 0, -1, false);
    const IntSize size = Font_GetRecord(large)->texture->Shape().size;
    EXPECT_LE(size.width * size.height, 2048 * 1024);
}

TEST(TextureCache, ComesBackAfterALoss) {
    CardScreen screen(Direct3D11Api, Page);
    // Static, so that the lambdas without captures can reach them.
    static int font;
    static Pixels whileRestoring;
    font = Edged();
    const Pixels before = Drawn([] { Write(font); });
    DeleteAllGraphHandles();
    // This count must come back after the first loss. Once no card can be opened it must fall to
    // 0, and the font is no longer cached, but the text keeps its look.
    const int graphs = GetGraphHandleCount();
    SetGraphicsRestoreCallback([] { whileRestoring = Drawn([] { Write(font); }); });
    for (const bool cardIsGone : {false, true}) {
        if (cardIsGone) screen.watch.failing = {"Open"};
        screen.watch.lost = true;
        FlipScreen();
        EXPECT_EQ(CountDiffering(before, whileRestoring), 0);
        EXPECT_EQ(CountDiffering(before, Drawn([] { Write(font); })), 0);
        EXPECT_EQ(IsFontTextureCached(font), !cardIsGone);
        EXPECT_EQ(GetGraphHandleCount(), cardIsGone ? 0 : graphs);
    }
    SetGraphicsRestoreCallback(nullptr);
}
