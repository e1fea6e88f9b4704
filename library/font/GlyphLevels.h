// Turns a font's picture of a character into coverage: how much of each pixel its body and its edge cover.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace ReRuv {

enum class GlyphSource {
    Bits,    // one bit per pixel, the leftmost in the highest bit
    Bits4x4, // the same, with 4 x 4 bits for each pixel of the screen
    Bits8x8,
    Bits16x16,
    Nibbles,  // 0..15 in four bits, the left pixel in the high ones
    Levels16, // bytes of 0..16
    Levels64, // bytes of 0..64
    Levels255 // bytes of 0..255
};
int OversizeOf(GlyphSource source); // 1, 4, 8 or 16

struct RawGlyph {
    GlyphSource source = GlyphSource::Bits;
    std::span<const uint8_t> pixels; // empty: a blank
    int width = 0, height = 0, pitch = 0;
    int left = 0, top = 0, advance = 0; // from the pen and the top of the line, in pixels of the picture
};

struct GlyphCoverage {
    int left = 0, top = 0, advance = 0; // in pixels of the screen
    int width = 0, height = 0;
    // For a texture cache: levels of 0..255, row by row. `edge` is empty when the font has none.
    std::vector<uint8_t> body, edge;
    // For fonts without a texture cache: a byte per pixel, 0 where it is empty. From `Bits`: 1 body, 2 edge.
    // From other sources: the body's level in the low four bits, the edge's in the high four.
    std::vector<uint8_t> cells;
};

// The shape of the edge around one body pixel: a square with sides of 2 x radius + 1 bytes, not 0 where the
// edge covers.
std::vector<uint8_t> EdgeBrush(int radius);

// The first fills `body` and `edge`, the second `cells`. A radius of 0 means no edge; any other makes the
// glyph larger on every side.
GlyphCoverage CoverGlyph(const RawGlyph& raw, int edgeRadius, std::span<const uint8_t> edgeBrush);
GlyphCoverage CellsOfGlyph(const RawGlyph& raw, int edgeRadius, std::span<const uint8_t> edgeBrush);

// The colour of a byte of `GlyphCoverage::cells`, as 0xAARRGGBB.
uint32_t PixelOfCell(uint8_t cell, int fontType, uint32_t textColor, uint32_t edgeColor);

} // namespace ReRuv
