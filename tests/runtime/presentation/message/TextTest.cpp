// How texts are laid out and drawn. There are no fonts here, so every letter is half as wide as it is high.
#include "library/font/TextCalls.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenColor.h"
#include "runtime/base/ControlCodes.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/Database.h"
#include "runtime/data/VariableStore.h"
#include "runtime/presentation/message/ChoiceLayout.h"
#include "runtime/presentation/message/MessageCompiler.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/message/TextPass.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/state/SystemState.h"
#include "tests/support/DrawnScreen.h"
#include "tests/support/NoFonts.h"
#include "tests/support/Pictures.h"
#include "tests/support/TestGame.h"

#include <algorithm>
#include <filesystem>
#include <gtest/gtest.h>
#include <numbers>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

constexpr int ScreenWidth = 640, ScreenHeight = 480;

// Each test gets a fresh game with colours, one database entry and two painted images, and a
// screen to draw on. The order of the fields matters: state refers into run, so run must be built
// first.
struct Text : testing::Test {
    TestGame run;
    const DrawnScreen screen{ScreenWidth, ScreenHeight};
    SystemState& state = run.game.state;

    Text() {
        GameWriter writer;
        writer.system[Colours].rows = {
            {"White"}, {"Red", {255, 90, 90}}, {"Green", {90, 255, 90}}, {"Blue", {110, 110, 255}}};
        // Rows 4 to 13 become yellow, so \c[13] names the last colour in the table.
        writer.system[Colours].rows.resize(14, {"Yellow", {255, 255, 0}});
        writer.user = {{"Items", {{"Text", ""}}, {{"Potion", {"heals"}}}}};
        EXPECT_TRUE(run.Write(writer));
        std::filesystem::create_directories(run.folder.path + "/Data/images");
        Paint("BasicData/icon001.png", 24);
        Paint("images/Face.png", 48);
        run.game.basicData = writer.basicData;
        LoadDatabases();
        run.game.variables.Reset();
        run.game.variables.SetIntVariable(2'000'001, 42);
        run.game.messageFonts.SetupDefaultFonts();
        run.game.messageFonts.LoadIconList();
    }

    // Red rises from left to right, green from top to bottom, and blue changes between 0 and 128
    // in squares of 8 pixels, so an image drawn mirrored or turned looks different. In a 24 pixel
    // icon the pixel at x 12, y 0 has red 127 and blue 128.
    void Paint(const std::string& name, int size) const {
        Authoring::Picture picture{size, size, {}};
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x)
                picture.pixels.push_back(0xFF000000 | uint32_t(255 * x / size) << 16 |
                                         uint32_t(255 * y / size) << 8 | (x / 8 + y / 8) % 2 * 128u);
        EXPECT_TRUE(WritePicture(run.folder.path + "/Data/" + name, picture));
    }

    // The last call only measures, as its draw argument is false. It fills lineWidths and
    // lineTops, so a caller can read them at once and draw the box later. Font size, ruby size and
    // screen scale must therefore be set before Box is called.
    static TextBox Box(const std::string& written, float x = 0, float y = 0) {
        TextBox box;
        box.sourceText = MessageTextCompiler(written, {});
        box.x = x, box.y = y;
        box.instant = true;
        TextRenderer(box, 1, 1, false, 0);
        return box;
    }
};

} // namespace

TEST_F(Text, ShowsEveryCode) {
    constexpr const char* Page =
        "\\c[1]red \\c[2]green \\c[99]last \\c[0]\\f[40]Big\\f[12]small\\f[22] \\f+[8]bigger\\f[22] "
        "back\\\\slash\n"
        "\\Eedge\\N \\E\\cE[3]blue\\N \\wE[3]wide\\N \\sh+\\cS[1]shadow\\sh- \\A-plain \\A+smooth "
        "\\font[1]font\n"
        "\\r[ruby,small] and \\r[word,a long text] "
        "\\i[1]\\isize[200]\\iS[1]\\isize[100]\\img[images\\Face.png]"
        "\\imgS[<CUT/X16-48/Y8-24>images/Face.png]|\n"
        "\\-[2]narrow\\-[-6]wide\\-[0] \\mx[40]right\\my[-8]up\\my[8]down \\v[1] \\udb[0:0:0] \\udb[0:0]\n"
        "<C>centred\n<R>right\n<L>left\\bx[60]\n"
        "further right\\space[-10]\ncloser\\space[30]\nfar away\\bx[0]\n"
        "\\m[60]low line\n\\ax[300]\\ay[300]anywhere";
    state.rubySize = 10;
    ReRuv::DrawBoxPrimitive(0, 0, ScreenWidth, ScreenHeight, ReRuv::GetScreenColorValue(40, 50, 70), true);
    TextBox page = Box(Page, 10, 20);
    TextRenderer(page, 1, 1, true, 0);
    TextBox turned = Box("<C>\\c[1]turned\nand \\i[1] stretched", 420, 300);
    // Drawn over the page, 1.5 times as wide, 0.8 times as high and turned by 30 degrees.
    TextRenderer(turned, 1.5, 0.8, true, std::numbers::pi / 6);
    EXPECT_EQ(CompareWithStored(ScreenPicture(), "message/page"), "");
    EXPECT_TRUE(run.reports.empty());
}

// One box goes through all three modes, so a colour kept in the form of an earlier depth would
// come out wrong in the next.
TEST_F(Text, KeepsItsColoursWhenTheScreenChangesItsDepth) {
    TextBox box = Box("\\A-\\c[13]yellow");
    for (const int bits : {32, 16, 32}) {
        ReRuv::SetScreenMode(ScreenWidth, ScreenHeight, bits, 60);
        ReRuv::ClearDrawTarget();
        TextRenderer(box, 1, 1, true, 0);
        // A 16-bit pixel has fewer bits for red and green, so FFFF00 may come back as F8FC00. The
        // mask drops the bits that can get lost there but keeps all of blue, which must be 0.
        EXPECT_EQ(std::ranges::max(ScreenPicture().pixels) & 0xF8FCFF, 0xF8FC00u) << bits;
    }
}

TEST_F(Text, MeasuresLinesInGamePixels) {
    struct Case {
        const char* written;
        std::vector<int32_t> widths, tops;
        int height;
        bool movesPen = false; // in screen pixels, so the result depends on the scale
    };
    state.defaultFontSize = 32; // letters are 16 wide; lines are 6 apart
    const Case cases[] = {
        {"abc\nde", {48, 32}, {0, 38}, 70},
        {"abc\n\nde", {48, 0, 32}, {0, 0, 76}, 108},
        {"a\\f[64]b\\f[32]\nc", {48, 16}, {0, 70}, 102},
        {"\\space[0]ab\nc", {32, 16}, {0, 32}, 64},
        {"\\i[1]\\isize[200]\\i[1]", {72}, {0}, 48},
        {"\\r[abc,wider ruby]d", {64}, {0}, 32},
        {"\\mx[50]\\my[7]a", {66}, {7}, 39, true},
        {"\\bx[10]ab\nc", {32, 26}, {0, 38}, 70, true},
    };
    for (const Case& test : cases)
        for (const int scale : {1, 2}) {
            if (scale == 2 && test.movesPen) continue;
            // The expected numbers are the same at both scales, as they are in game pixels.
            run.game.values.screenScale = scale;
            TextBox box = Box(test.written);
            EXPECT_EQ(box.lineWidths, test.widths) << test.written << " at scale " << scale;
            EXPECT_EQ(box.lineTops, test.tops) << test.written << " at scale " << scale;
            int width = 0, height = 0;
            box.MeasureText(width, height);
            EXPECT_EQ(width, std::ranges::max(test.widths)) << test.written;
            EXPECT_EQ(height, test.height) << test.written << " at scale " << scale;
        }
}

// With an empty ruby the word must look just like plain text. The large A makes the line much
// higher than the small letters, so a word set at the wrong height would show.
TEST_F(Text, WordsWithRubyStandInLine) {
    run.game.values.screenScale = 2;
    const auto draw = [](const char* written) {
        // All draws share one screen, so each must first cover what the last one left.
        ReRuv::DrawBoxPrimitive(0, 0, ScreenWidth, ScreenHeight, 0xFF000000, true);
        TextBox box = Box(written, 10, 20);
        TextRenderer(box, 1, 1, true, 0);
        return ScreenPicture().pixels;
    };
    EXPECT_EQ(draw("\\f[60]A\\f[20]\\r[word,]"), draw("\\f[60]A\\f[20]word"));
}

// Version 229 shows the whole word as soon as progress 2, while version 230 still types it, so
// there the two pictures differ.
TEST_F(Text, OfOldGamesShowsAWordWithRubyAtOnce) {
    const auto draw = [this](int dataVersion, double progress) {
        run.game.basicData.settingWords[15] = int16_t(dataVersion);
        ReRuv::DrawBoxPrimitive(0, 0, ScreenWidth, ScreenHeight, 0xFF000000, true);
        TextBox box = Box("\\r[long\\\\word,ruby]", 10, 20);
        box.progress = progress;
        TextRenderer(box, 1, 1, true, 0);
        return ScreenPicture().pixels;
    };
    EXPECT_TRUE(draw(229, 2) == draw(229, 100));
    EXPECT_TRUE(draw(230, 2) != draw(230, 100));
}

// Each beginning and each end of the text is tried, so cuts fall inside records, brackets and the
// bytes of a single letter. The box keeps its state from text to text, and readPosition must still
// stay within the current one.
TEST_F(Text, SurvivesDamagedTexts) {
    const std::string whole = MessageTextCompiler(
        "\\c[1]\\f[30]剣\\r[漢字,かん\\\\]\\i[1]\\img[<CUT/X1-9/Y1-9>images\\Face.png]\\sp[5]\\ax[3]<C>\\^\n",
        {});
    TextBox box;
    for (size_t length = 1; length <= whole.size(); ++length)
        for (const std::string& text : {whole.substr(0, length), whole.substr(length - 1)})
            for (const bool draw : {false, true}) {
                box.sourceText = text;
                box.progress = 1e6;
                TextRenderer(box, 1, 1, draw, 0);
                EXPECT_LE(size_t(box.readPosition), text.size());
            }
    run.game.systemDatabase.types[Colours].dataCount = 0; // a game without colours
    // The box has been through many passes with colours, so it must look them up anew to meet the
    // empty table.
    box.InvalidateColors();
    TextRenderer(box, 1, 1, true, 0);
}

// Box has already measured the text once, so the single report has to cover four passes.
TEST_F(Text, ReportsAMissingImageOnce) {
    TextBox box = Box("a\\img[images/None.png]b");
    for (int frame = 0; frame < 3; ++frame) TextRenderer(box, 1, 1, true, 0);
    EXPECT_EQ(run.reports.size(), 1u);
    EXPECT_EQ(box.lineWidths, Box("ab").lineWidths);
}

// The size asked for is moved to one nearby, within limits that depend on version and scale. At
// scale 1, 22 becomes 21 and 200 stops at 128; at scale 2 the limit is 64, which is the same 128
// pixels on the screen. The smallest size at scale 1 is 7 for version 210 and 4 for version 230.
TEST_F(Text, KeepsTheFontSizesThatLookWell) {
    struct Case {
        int scale, version, asked, given;
    };
    for (const auto& [scale, version, asked, given] : {Case{1, 230, 3, 4},
                                                       {1, 230, 8, 7},
                                                       {1, 230, 22, 21},
                                                       {1, 230, 200, 128},
                                                       {1, 210, 5, 7},
                                                       {2, 230, 4, 3},
                                                       {2, 230, 5, 6},
                                                       {2, 230, 100, 64},
                                                       {2, 210, 100, 64}}) {
        run.game.values.screenScale = scale;
        run.game.basicData.settingWords[15] = int16_t(version);
        EXPECT_EQ(ClampFontSize(asked), given) << scale << " " << version << " " << asked;
    }
}

// If the text turned about a corner, its long row of letters would lie to one side of 320, 240.
// The test takes the average place of all lit pixels and allows it to be 8 off.
TEST_F(Text, TurnsAboutItsCentreAsAPicture) {
    run.game.basicData.settingWords[15] = 312; // data version
    PictureList& pictures = run.game.pictures;
    pictures.ShowTextPictures(1, 1, {.source = "WWWWWWWWWWWWWWWWWWWW", .x = 320, .y = 240, .angle = 900});
    pictures.Find(1)->anchor = pictures.Find(1)->previousAnchor = AnchorCentre;
    pictures.UpdatePictures();
    pictures.DrawPictureLayer(UnderWindows);
    const std::vector<uint32_t> pixels = ScreenPicture().pixels;
    // Even with every pixel lit, sumX stays below 100 million, so int is wide enough.
    int count = 0, sumX = 0, sumY = 0;
    for (int i = 0; i < ScreenWidth * ScreenHeight; ++i)
        if (pixels[size_t(i)] & 0xFFFFFF) ++count, sumX += i % ScreenWidth, sumY += i / ScreenWidth;
    // Stops here on a blank screen, as the averages below divide by count.
    ASSERT_GT(count, 0);
    EXPECT_NEAR(sumX / count, 320, 8);
    EXPECT_NEAR(sumY / count, 240, 8);
}

TEST_F(Text, OfCoarseLettersTakesTheSameRoom) {
    run.game.basicData.settingBytes[14] = 2; // plain letters of half the size, doubled
    // The fixture set up the fonts before the setting changed, so it is done again.
    run.game.messageFonts.SetupDefaultFonts();
    state.defaultFontSize = 32;
    TextBox box = Box("WW\\mx[20]W");
    EXPECT_EQ(box.lineWidths, std::vector<int32_t>{3 * 16 + 20});
    TextRenderer(box, 1, 1, true, 0);
    const std::vector<uint32_t> pixels = ScreenPicture().pixels;
    int right = 0;
    // Looks at pairs of neighbours. The width of 640 is even, so a pair never runs over into the
    // next row.
    for (size_t i = 0; i < pixels.size(); i += 2) {
        ASSERT_EQ(pixels[i] & 0xFFFFFF, pixels[i + 1] & 0xFFFFFF) << "every pixel must be drawn twice";
        if (pixels[i] & 0xFFFFFF) right = std::max(right, int(i % ScreenWidth));
    }
    EXPECT_NEAR(right, 3 * 16 + 20, 8);
}

// The 200 pixels of \mx times 2e7 make 4e9, more than a 32-bit int can hold, and the minus sign
// mirrors the text as well. The calls have to return without a report; what they draw is not
// compared.
TEST_F(Text, SurvivesHugeZooms) {
    for (const double angle : {0.0, 0.1}) {
        TextBox box = Box("\\mx[200]a\\img[images/Face.png]\\r[a,b]");
        TextRenderer(box, -2e7, -2e7, true, angle);
    }
    EXPECT_EQ(run.reports, std::vector<std::string>());
}

TEST_F(Text, KeepsTheFontsOfTheLastFrame) {
    MessageFontTable& fonts = run.game.messageFonts;
    const auto frame = [&](int firstSize, int count) {
        fonts.BeginFrame();
        std::vector<int> handles;
        for (int size = firstSize; size < firstSize + count; ++size)
            handles.push_back(fonts.CreateMessageFont(0, size, 5, 0, 0));
        return handles;
    };
    const std::vector<int> many = frame(1, 110);
    // Fonts used in the frame before must survive, even 110 of them, so asking again gives the
    // same handles.
    EXPECT_EQ(frame(1, 110), many);
    // The first of these frames uses only size 1, the second only size 200. Size 1 was then used
    // one frame ago and stays, while size 2, which is many[1], is a frame older and must be gone.
    frame(1, 1), frame(200, 1);
    EXPECT_EQ(ReRuv::IsFontHandleValid(many[0]), 1);
    EXPECT_NE(ReRuv::IsFontHandleValid(many[1]), 1);
}

// Icon 1 is on disk from the fixture but not in the list, and icon 2 is in the list but was never
// painted, so neither may be found. The width of 16 tells icon 1000 from the 24 pixel icon of the
// fixture.
TEST_F(Text, IconsOfAPackedGameAreThoseOfItsList) {
    Paint("BasicData/icon1000.png", 16);
    const std::string list = "icon1000.png\r\nicon002.png\r\n";
    Platform::WriteWholeFile(run.folder.path + "/Data/BasicData/EncodedIconList.xxxxx",
                             std::vector<uint8_t>(list.begin(), list.end()));
    MessageFontTable& fonts = run.game.messageFonts;
    fonts.LoadIconList();
    ASSERT_TRUE(fonts.FindIcon(1000));
    EXPECT_EQ(fonts.FindIcon(1000)->width, 16);
    EXPECT_FALSE(fonts.FindIcon(1) || fonts.FindIcon(2));
}

TEST_F(Text, FontsFollowScriptsAndFallBack) {
    MessageFontTable& fonts = run.game.messageFonts;
    run.game.basicData.texts[4] = "Second font";
    fonts.SetupDefaultFonts();
    EXPECT_EQ(fonts.defaultFamily, "MS UI Gothic") << "without installed fonts this must be the default";
    // The call returns true even for a font that is not installed; the -1 at that slot in
    // fontSlotResults tells of it. Slot 5 is refused, as the slots there run from 0 to 4.
    EXPECT_TRUE(fonts.SetFontSlot(1, "No such font"));
    EXPECT_TRUE(fonts.SetFontSlot(4, "No such font"));
    EXPECT_FALSE(fonts.SetFontSlot(5, ""));
    EXPECT_EQ(state.fontSlotResults, (std::vector<int32_t>{0, -1, 0, 0, -1}));
    EXPECT_EQ(state.fontSlotNames[1], "No such font");
    EXPECT_EQ(state.defaultFontName, fonts.defaultFamily);

    const int font = fonts.CreateMessageFont(0, 20, 5, 0, 1);
    EXPECT_EQ(fonts.CreateMessageFont(0, 20, 5, 0, 1), font);
    EXPECT_NE(fonts.CreateMessageFont(0, 20, 5, 1, 1), font);
    for (int size = 1; size <= 300; ++size) EXPECT_GT(fonts.CreateMessageFont(2, size, 5, 0, 0), 0);
}

TEST(ChoiceLayout, IsThatOfTheEditor) {
    using ReRuv::IntRect;
    struct Case {
        int version, chipSize, scale;
        IntRect frame, line;
    };
    // Rectangles are left, top, right, bottom. In the rows of version 230 the box of 60 by 60 at
    // 100, 50 grows by 14 on the left and right and by 28 downwards: 100 - 14 = 86, 160 + 14 = 174
    // and 110 + 28 = 138. In those of version 229 the left edge stays at 100, and the chip size
    // moves the right one.
    const Case cases[] = {
        {230, 32, 1, {86, 50, 174, 138}, {96, 61, 164, 87}},
        {230, 16, 2, {86, 50, 174, 138}, {98, 63, 162, 85}},
        {229, 48, 1, {100, 50, 176, 122}, {115, 69, 162, 92}},
        {229, 40, 1, {100, 50, 173, 118}, {116, 66, 157, 89}},
        {227, 40, 1, {100, 50, 173, 112}, {116, 66, 157, 89}},
        {227, 32, 1, {100, 50, 163, 112}, {110, 62, 151, 85}},
        {227, 16, 1, {99, 50, 152, 100}, {106, 57, 145, 79}},
    };
    for (const auto& [version, chipSize, scale, frame, line] : cases) {
        const ChoiceLayout layout = {.dataVersion = version,
                                     .chipSize = chipSize,
                                     .screenScale = scale,
                                     .x = 100,
                                     .y = 50,
                                     .width = 60,
                                     .height = 60};
        EXPECT_EQ(layout.Frame(), frame) << version << " " << chipSize;
        EXPECT_EQ(layout.Line(0, 20), line) << version << " " << chipSize;
    }
    // TextPlace answers in screen pixels: at scale 2, x is 2 * (100 + 14) and y is 2 * (50 + 14).
    const ReRuv::PointF text =
        ChoiceLayout{.dataVersion = 229, .chipSize = 32, .screenScale = 2, .x = 100, .y = 50}.TextPlace();
    EXPECT_EQ(std::pair(text.x, text.y), std::pair(228.0, 128.0));
}
