/*
 * Checks how fonts are found, measured and drawn when the only one around is a file that the test
 * itself brings. The fixture adds a real font before each test and removes it afterwards. Some
 * tests replace it by a copy with changed tables, or by a small bitmap font written as text, to
 * reach cases that a sound font doesn't have. AddFontFile has to succeed before a face is opened,
 * since the faces are looked up by name.
 */
#include "authoring/TemporaryFolder.h"
#include "platform/font/FontFace.h"
#include "platform/system/Files.h"
#include "tests/support/NoFonts.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <numeric>
#include <sstream>
#include <sys/inotify.h>
#include <unistd.h>
#include <utility>

namespace Platform {
namespace {

constexpr const char* FontFile = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";

// A copy of the font in which some 32-bit words of a table are replaced.
std::string ChangedFont(std::string_view table, size_t offset, std::initializer_list<uint32_t> words) {
    std::string bytes = (std::stringstream() << std::ifstream(FontFile).rdbuf()).str();
    size_t place = 0;
    // An entry of the font's table directory holds the name, a checksum, the offset and the
    // length, four bytes each. The offset thus starts 8 bytes after the name, with its highest
    // byte first.
    for (const char byte : bytes.substr(bytes.find(table) + 8, 4)) place = place << 8 | uint8_t(byte);
    // The words overwrite what is there, highest byte first, and the file keeps its length. They
    // must therefore fit between the place and the end of the file.
    for (const uint32_t word : words)
        for (const int shift : {24, 16, 8, 0}) bytes[place + offset++] = char(word >> shift);
    return bytes;
}

// The system has no fonts here, so the one that a game brings is the only one.
struct BroughtFont : testing::Test {
    void SetUp() override {
        // Any font of the system could stand in for the brought one and hide a failure, so the
        // fixture first makes sure that there is none.
        ASSERT_FALSE(FindFont("DejaVu Sans", Script::Any, 400, false));
        if (!FileExists(FontFile)) GTEST_SKIP() << "needs the package fonts-dejavu-core";
        ASSERT_TRUE(AddFontFile(FontFile));
    }
    void TearDown() override { RemoveFontFile(brought); }

    bool BringInstead(const std::string& bytes) {
        // The exchange hands over the path of the font in use and notes the new one for TearDown.
        // On later calls both are the same file, which is removed from the list before it is
        // overwritten.
        RemoveFontFile(std::exchange(brought, folder.path + "/Other.ttf"));
        // The stream is a temporary, so the file is written out and closed at the end of this
        // line, before the next one reads it.
        std::ofstream(brought) << bytes;
        return AddFontFile(brought);
    }

    const Authoring::TemporaryFolder folder;
    std::string brought = FontFile;
};

TEST_F(BroughtFont, IsFoundByItsNameAndStandsInForOthers) {
    // Upper and lower case in a name make no difference.
    EXPECT_TRUE(IsFaceInstalled("dejavu SANS", Script::Latin));
    EXPECT_FALSE(IsFaceInstalled("DejaVu Sans", Script::Japanese)) << "this font has no Japanese letters";
    EXPECT_FALSE(IsFaceInstalled("Meiryo", Script::Any)) << "a missing font must not count as installed";
    EXPECT_TRUE(FindFont("Meiryo", Script::Any, 400, false))
        << "another font must stand in for a missing one";
    EXPECT_TRUE(RemoveFontFile(FontFile));
    EXPECT_FALSE(IsFaceInstalled("DejaVu Sans", Script::Any));
    // The first removal succeeded, so a second one finds nothing and says so.
    EXPECT_FALSE(RemoveFontFile(FontFile));
    EXPECT_FALSE(AddFontFile("/etc/hostname"));
}

TEST_F(BroughtFont, StandsInWithLettersOfTheWantedSize) {
    for (const int size : {16, 24, 32}) {
        const FontMeasures measures = FontFace::Open({.face = "MS Gothic", .height = size})->Measures();
        // A font that stands in is fitted so that its whole line has the wanted height, with no
        // leading inside or outside of it.
        EXPECT_EQ(measures.height, size);
        EXPECT_EQ(measures.internalLeading + measures.externalLeading, 0);
    }
}

TEST_F(BroughtFont, DrawsItsCharacters) {
    const auto face = FontFace::Open({.face = "DejaVu Sans", .height = 64});
    ASSERT_TRUE(face);
    const FontMeasures& measures = face->Measures();
    EXPECT_NEAR(measures.height, 64, 1);
    EXPECT_GT(measures.ascent, measures.height / 2);
    // A and V lean into each other and move closer, which is a negative distance; two upright H
    // need none.
    EXPECT_LT(face->Kerning(U'A', U'V'), 0);
    EXPECT_EQ(face->Kerning(U'H', U'H'), 0);

    GlyphPicture bits, greys;
    ASSERT_TRUE(face->Render(U'H', 0, GlyphDepth::Bits, bits));
    ASSERT_TRUE(face->Render(U'H', 0, GlyphDepth::Grey64, greys));
    // Rows of one bit per pixel are filled up to whole bytes: a width of 41 would take (41 + 7) /
    // 8 = 6.
    EXPECT_EQ(bits.pitch, (bits.width + 7) / 8);
    EXPECT_EQ(bits.top, bits.height) << "the letter must stand on the base line";
    // Grey64 runs from 0 to 64, and 64 is a pixel that is fully covered.
    EXPECT_EQ(*std::max_element(greys.pixels.begin(), greys.pixels.end()), 64);
    EXPECT_GT(bits.advance, bits.width);
    EXPECT_TRUE(face->Render(U'剣', 0, GlyphDepth::Bits, bits) && bits.width > 0)
        << "a missing character must be drawn as a box";
    // U+E0001 is an invisible tag character, so unlike the one above it gets no box.
    EXPECT_FALSE(face->Render(0xE0001, 0, GlyphDepth::Bits, bits));

    // The sum of all grey values measures how much of the picture is covered, and thicker strokes
    // cover more.
    const auto ink = [](bool bold) {
        GlyphPicture picture;
        FontFace::Open({.face = "DejaVu Sans", .height = 64, .weight = bold ? 700 : 400})
            ->Render(U'l', 0, GlyphDepth::Grey64, picture);
        return std::accumulate(picture.pixels.begin(), picture.pixels.end(), 0);
    };
    EXPECT_GT(ink(true), ink(false)) << "a missing bold face must be made from the plain one";
}

// Here a table of all pairs of characters would have 2,500 million rows.
TEST_F(BroughtFont, KernsAlsoWhenCountlessCharactersShareAGlyph) {
    constexpr uint32_t First = 0x1000, GlyphOfA = 36, ManyToOne = 13;
    // The new character map has one table of format 13, in which a range shares one glyph. Its
    // length is 16 bytes of head and 12 for the one range, 28 in all. The range reaches from
    // U+1000 to U+D350, so both characters below get the glyph of A, and the pair is kerned as two
    // A.
    ASSERT_TRUE(BringInstead(ChangedFont(
        "cmap", 0, {1, 0x3000A, 12, ManyToOne << 16, 28, 0, 1, First, First + 50'000, GlyphOfA})));
    EXPECT_GT(FontFace::Open({.face = "DejaVu Sans", .height = 64})->Kerning(U'剣', U'盾'), 0);
}

TEST_F(BroughtFont, OfSymbolsShowsThemForLettersButLendsThemToNoOther) {
    constexpr uint32_t SymbolMap = 0x30000, Rows = 12, GlyphOfA = 36;
    // The map may also hold other characters, even the letters themselves.
    for (const auto& [other, first] : {std::pair{0x2000u, 0xF041u}, {0x41u, 0xF041u}, {0u, 0x41u}}) {
        // The length of 40 is 16 bytes of head and 12 for each of two ranges. Format 12 wants its
        // ranges in rising order, so other must stay below first.
        ASSERT_TRUE(BringInstead(ChangedFont("cmap", 0,
                                             {1, SymbolMap, 12, Rows << 16, 40, 0, 2, other, other + 25,
                                              GlyphOfA + 1, first, first + 25, GlyphOfA})));
        const auto face = FontFace::Open({.face = "DejaVu Sans", .height = 64});
        const auto drawn = [&](char32_t character) {
            GlyphPicture picture;
            face->Render(character, 0, GlyphDepth::Bits, picture);
            return picture.pixels;
        };
        EXPECT_NE(drawn(U'A'), drawn(U'a')) << "only the second one is missing";
        EXPECT_EQ(drawn(U'A'), drawn(first));
        EXPECT_LT(face->Kerning(U'A', U'V'), 0);
        // A symbol font may show its own pictures for letters, but must not be offered to another
        // font that lacks the letter A.
        EXPECT_FALSE(FindFontWith(U'A', 400));
    }
}

// Each letter of this damaged font would take tens of megabytes.
TEST_F(BroughtFont, DrawsNoGlyphThatIsFarLargerThanALine) {
    constexpr uint32_t FlagsPlace = 16, FewestUnits = 16;
    // The word at 16 holds the flags in its upper half and the units per em in its lower one. With
    // only 16 units to the em, outlines drawn on a far finer grid become huge.
    ASSERT_TRUE(BringInstead(ChangedFont("head", FlagsPlace, {FewestUnits})));
    const auto face = FontFace::Open({.face = "MS Gothic", .height = 64});
    GlyphPicture picture;
    EXPECT_FALSE(face->Render(U'H', 0, GlyphDepth::Grey64, picture));
    // The widest glyph is limited too, here to four lines of 64, so nobody who sizes memory by it
    // asks for too much.
    EXPECT_LE(face->Measures().widestGlyph, 4 * 64);
}

TEST_F(BroughtFont, MayBeReadyPicturesOfOneOrEightBits) {
    // The fourth number of SIZE is the bits per pixel. 0x90 is 1001 in bits and FF0000FF is four
    // bytes, so both show the outer two of four pixels. Two bits per pixel is a depth that is
    // refused.
    for (const auto& [bits, row] : {std::pair{1, "90"}, {8, "FF0000FF"}, {2, "C3"}}) {
        ASSERT_TRUE(BringInstead("STARTFONT 2.3\nFONT Dots\nSIZE 8 75 75 " + std::to_string(bits) + R"(
FONTBOUNDINGBOX 4 8 0 0
STARTPROPERTIES 6
FAMILY_NAME "Dots"
PIXEL_SIZE 8
FONT_ASCENT 8
FONT_DESCENT 0
CHARSET_REGISTRY "ISO10646"
CHARSET_ENCODING "1"
ENDPROPERTIES
CHARS 1
STARTCHAR A
ENCODING 65
DWIDTH 5 0
BBX 4 1 0 0
BITMAP
)" + row + "\nENDCHAR\nENDFONT\n"));
        const auto face = FontFace::Open({.face = "Dots", .height = 20});
        ASSERT_TRUE(face && !face->HasOutlines());
        // Ready pictures are not scaled: 20 was asked for, and the font's own 8 is what comes.
        EXPECT_EQ(face->Measures().height, 8);
        GlyphPicture picture;
        ASSERT_EQ(face->Render(U'A', 0, GlyphDepth::Grey64, picture), bits != 2) << bits;
        if (bits == 2) continue;
        EXPECT_EQ(picture.pixels, (std::vector<uint8_t>{64, 0, 0, 64})) << bits;
    }
}

TEST(FontFiles, ADamagedOneLeadsToNoOtherFile) {
    const Authoring::TemporaryFolder folder;
    std::ofstream(folder.path + "/Bad.ttf") << std::string(1000, 'x');
    // Some font libraries, FreeType among them, try a neighbour with "._" before its name when a
    // font can't be read, since macOS keeps parts of files there.
    std::ofstream(folder.path + "/._Bad.ttf") << std::string(1000, 'x');
    // Without IN_NONBLOCK, the read below would wait for ever in the good case, when there is
    // nothing to report.
    const int watch = inotify_init1(IN_NONBLOCK);
    // The watch starts only after both files are written, so that the test's own opening doesn't
    // count.
    ASSERT_GE(inotify_add_watch(watch, (folder.path + "/._Bad.ttf").c_str(), IN_OPEN), 0);
    EXPECT_FALSE(AddFontFile(folder.path + "/Bad.ttf"));
    inotify_event opened;
    // A result of -1 means that no event is waiting: the neighbour was not opened.
    EXPECT_EQ(read(watch, &opened, sizeof opened), -1);
    close(watch);
}

} // namespace
} // namespace Platform
