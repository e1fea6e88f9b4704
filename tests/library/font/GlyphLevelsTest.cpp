/*
 * Checks how raw glyph bitmaps of several formats become one coverage value per screen pixel, and
 * how an edge is grown around them. CoverGlyph gives body and edge as separate levels up to 255,
 * CellsOfGlyph packs both into one byte per pixel, and PixelOfCell turns such a byte into a
 * colour.
 */
#include "library/font/GlyphLevels.h"
#include "library/font/FontSettings.h"

#include <gtest/gtest.h>

#include <array>

namespace ReRuv {
namespace {

TEST(GlyphLevels, CountBitsInSquaresThatStartAtWholePixels) {
    // A block of 8 x 8 bits that begins two bits below a whole pixel: six rows in the first pixel, two in the
    // next.
    const std::array<uint8_t, 8> block{255, 255, 255, 255, 255, 255, 255, 255};
    const RawGlyph raw{GlyphSource::Bits8x8, block, 8, 8, 1, -3, 10, 70};
    const GlyphCoverage glyph = CoverGlyph(raw, 0, {});
    // Six rows of eight bits are 48 of the 64 in a pixel, which gives 191; the other two rows give
    // 63. A full pixel would reach 64 * 4 - 1 = 255.
    EXPECT_EQ(glyph.body, (std::vector<uint8_t>{48 * 4 - 1, 16 * 4 - 1}));
    // The top of 10 bits becomes pixel 1 and the advance of 70 bits, 8.75 pixels, becomes 9. The
    // left of -3 becomes 0, and the glyph stays one pixel wide.
    EXPECT_EQ((std::array{glyph.left, glyph.top, glyph.advance, glyph.width, glyph.height}),
              (std::array{0, 1, 9, 1, 2}));
}

TEST(GlyphLevels, EverySourceReachesFullCoverage) {
    const std::vector<uint8_t> full(16 * 2, 255), levels(1, 64);
    for (const GlyphSource source : {GlyphSource::Bits, GlyphSource::Bits4x4, GlyphSource::Bits8x8,
                                     GlyphSource::Bits16x16, GlyphSource::Nibbles, GlyphSource::Levels255}) {
        // A full square of this side covers exactly one pixel.
        const int side = OversizeOf(source);
        EXPECT_EQ(CoverGlyph({source, full, side, side, 2}, 0, {}).body, std::vector<uint8_t>{255})
            << int(source);
    }
    // This source stands apart because its highest level is 64, not a byte with all bits set.
    EXPECT_EQ(CoverGlyph({GlyphSource::Levels64, levels, 1, 1, 1}, 0, {}).body, std::vector<uint8_t>{255});
}

TEST(GlyphLevels, AnEdgeSurroundsTheBody) {
    const uint8_t pixel = 0x80;
    const GlyphCoverage glyph =
        CoverGlyph({GlyphSource::Bits, {&pixel, 1}, 1, 1, 1, 4, 5, 8}, 1, EdgeBrush(1));
    // The edge leaves out the middle, where the body lies, and the corners, which a brush of size
    // 1 doesn't reach.
    const std::vector<uint8_t> cross{0, 255, 0, 255, 0, 255, 0, 255, 0};
    EXPECT_EQ(glyph.edge, cross);
    EXPECT_EQ(glyph.body, (std::vector<uint8_t>{0, 0, 0, 0, 255, 0, 0, 0, 0}));
    EXPECT_EQ(glyph.advance, 10);
    EXPECT_EQ(CoverGlyph({.advance = 8}, 1, EdgeBrush(1)).advance, 10)
        << "a blank must have room for the edge, too";

    // A brush of size 6 is 2 * 6 + 1 = 13 wide. It must touch the middle of its top and left sides
    // but not the corner.
    const std::vector<uint8_t> large = EdgeBrush(6);
    ASSERT_EQ(large.size(), 13u * 13u);
    EXPECT_TRUE(large[6] && large[6 * 13] && !large[0]) << "a large brush must be round";
}

TEST(TextCache, KeepsSixteenLevelsOfBodyAndEdge) {
    const std::vector<uint8_t> full(16 * 2, 255), levels{16, 9, 1};
    for (const GlyphSource source : {GlyphSource::Bits4x4, GlyphSource::Bits8x8, GlyphSource::Bits16x16,
                                     GlyphSource::Nibbles, GlyphSource::Levels255}) {
        const int side = OversizeOf(source);
        EXPECT_EQ(CellsOfGlyph({source, full, side, side, 2}, 0, {}).cells, std::vector<uint8_t>{15})
            << int(source);
    }
    // The high four bits hold the edge and the low four the body: levels 16, 9 and 1 become 15, 8
    // and 0. Each edge value is the strongest level that the brush reaches, so the cell of level 9
    // gets 0xF8 from its neighbour of 16.
    EXPECT_EQ(CellsOfGlyph({GlyphSource::Levels16, levels, 3, 1, 3}, 1, EdgeBrush(1)).cells,
              (std::vector<uint8_t>{0, 0xF0, 0x80, 0, 0, 0xF0, 0xFF, 0xF8, 0x80, 0, 0, 0xF0, 0x80, 0, 0}));
    // Without smoothing, a cell is 1 for the body and 2 for the edge.
    EXPECT_EQ(CellsOfGlyph({GlyphSource::Bits, full, 1, 1, 1}, 1, EdgeBrush(1)).cells,
              (std::vector<uint8_t>{0, 2, 0, 2, 1, 2, 0, 2, 0}));
}

TEST(TextCache, CellsBecomePixels) {
    constexpr uint32_t Text = 0xFF0000, Edge = 0x0000FF;
    constexpr int Edged = SmoothFont | FontEdge;
    const struct {
        uint8_t cell;
        int type;
        uint32_t pixel;
    } cases[] = {{1, FontEdge, 0xFFFF0000}, {2, FontEdge, 0xFF0000FF}, {15, SmoothFont, 0xF0FF0000},
                 {0xFF, Edged, 0xFFFF0000}, {0x80, Edged, 0x800000FF}, {0xF8, Edged, 0xE98B0074}};
    // A smooth cell of 15 without an edge has an alpha of 15 * 16 = 0xF0. Where body and edge are
    // both partly there, as in 0xF8, the colours mix: red 139 and blue 116 add up to 255.
    for (const auto& test : cases)
        EXPECT_EQ(PixelOfCell(test.cell, test.type, Text, Edge), test.pixel) << int(test.cell);
}

} // namespace
} // namespace ReRuv
