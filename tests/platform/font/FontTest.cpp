#include "authoring/TemporaryFolder.h"
#include "platform/font/FontFace.h"
#include "platform/system/Files.h"
#include "tests/support/NoFonts.h"

#include <gtest/gtest.h>

#include <fstream>
#include <numeric>
#include <sstream>
#include <sys/inotify.h>
#include <unistd.h>

namespace Platform {
namespace {

constexpr const char* FontFile = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";

// The system has no fonts here, so the one that a game brings along is the only one.
struct BroughtFont : testing::Test {
    void SetUp() override {
        ASSERT_FALSE(FindFont("DejaVu Sans", Script::Any, 400, false));
        if (!FileExists(FontFile)) GTEST_SKIP() << "needs the package fonts-dejavu-core";
        ASSERT_TRUE(AddFontFile(FontFile));
    }
    void TearDown() override { RemoveFontFile(FontFile); }
};

TEST_F(BroughtFont, IsFoundByItsNameAndStandsInForOthers) {
    EXPECT_TRUE(IsFaceInstalled("dejavu SANS", Script::Latin));
    EXPECT_FALSE(IsFaceInstalled("DejaVu Sans", Script::Japanese)) << "it can't write it";
    EXPECT_FALSE(IsFaceInstalled("Meiryo", Script::Any)) << "there is no stand-in";
    EXPECT_TRUE(FindFont("Meiryo", Script::Any, 400, false)) << "but text is drawn";
    EXPECT_TRUE(RemoveFontFile(FontFile));
    EXPECT_FALSE(IsFaceInstalled("DejaVu Sans", Script::Any));
    EXPECT_FALSE(RemoveFontFile(FontFile));
    EXPECT_FALSE(AddFontFile("/etc/hostname"));
}

TEST_F(BroughtFont, StandsInWithLettersOfTheWantedSize) {
    for (const int size : {16, 24, 32}) {
        const FontMeasures measures = FontFace::Open({.face = "MS Gothic", .height = size})->Measures();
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
    EXPECT_LT(face->Kerning(U'A', U'V'), 0);
    EXPECT_EQ(face->Kerning(U'H', U'H'), 0);

    GlyphPicture bits, greys;
    ASSERT_TRUE(face->Render(U'H', 0, GlyphDepth::Bits, bits));
    ASSERT_TRUE(face->Render(U'H', 0, GlyphDepth::Grey64, greys));
    EXPECT_EQ(bits.pitch, (bits.width + 7) / 8);
    EXPECT_EQ(bits.top, bits.height) << "it stands on the line";
    EXPECT_EQ(*std::max_element(greys.pixels.begin(), greys.pixels.end()), 64);
    EXPECT_GT(bits.advance, bits.width);
    EXPECT_TRUE(face->Render(U'剣', 0, GlyphDepth::Bits, bits) && bits.width > 0)
        << "a box for a missing one";
    EXPECT_FALSE(face->Render(0xE0001, 0, GlyphDepth::Bits, bits));

    const auto ink = [](bool bold) {
        GlyphPicture picture;
        FontFace::Open({.face = "DejaVu Sans", .height = 64, .weight = bold ? 700 : 400})
            ->Render(U'l', 0, GlyphDepth::Grey64, picture);
        return std::accumulate(picture.pixels.begin(), picture.pixels.end(), 0);
    };
    EXPECT_GT(ink(true), ink(false)) << "a missing bold face is made from the plain one";
}

// A table of all pairs of its characters would have 2,500 million rows.
TEST_F(BroughtFont, KernsAlsoWhenCountlessCharactersShareAGlyph) {
    std::string bytes = (std::stringstream() << std::ifstream(FontFile).rdbuf()).str();
    size_t place = 0;
    for (const char byte : bytes.substr(bytes.find("cmap") + 8, 4)) place = place << 8 | uint8_t(byte);
    constexpr uint32_t First = 0x1000, GlyphOfA = 36, ManyToOne = 13;
    for (const uint32_t word :
         {1u, 0x3000Au, 12u, ManyToOne << 16, 28u, 0u, 1u, First, First + 50'000, GlyphOfA})
        for (const int shift : {24, 16, 8, 0}) bytes[place++] = char(word >> shift);
    const std::string path = testing::TempDir() + "shared-glyph-" + std::to_string(getpid()) + ".ttf";
    std::ofstream(path) << bytes;
    RemoveFontFile(FontFile);
    ASSERT_TRUE(AddFontFile(path));
    EXPECT_GT(FontFace::Open({.face = "DejaVu Sans", .height = 64})->Kerning(U'剣', U'盾'), 0);
    RemoveFontFile(path);
    std::remove(path.c_str());
}

TEST(FontFiles, ADamagedOneLeadsToNoOtherFile) {
    const Authoring::TemporaryFolder folder;
    std::ofstream(folder.path + "/Bad.ttf") << std::string(1000, 'x');
    std::ofstream(folder.path + "/._Bad.ttf") << std::string(1000, 'x');
    const int watch = inotify_init1(IN_NONBLOCK);
    ASSERT_GE(inotify_add_watch(watch, (folder.path + "/._Bad.ttf").c_str(), IN_OPEN), 0);
    EXPECT_FALSE(AddFontFile(folder.path + "/Bad.ttf"));
    inotify_event opened;
    EXPECT_EQ(read(watch, &opened, sizeof opened), -1);
    close(watch);
}

} // namespace
} // namespace Platform
