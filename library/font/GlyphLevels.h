// From the picture of a character, as a font gives it, to how much of each pixel its body and its edge cover.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace ReRuv {

enum class GlyphSource {
    Bits,    // one pixel a bit, the left one highest
    Bits4x4, // the same, many times larger
    Bits8x8,
    Bits16x16,
    Nibbles,  // 0..15, the left one high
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
    // Row by row. For a texture: 0..255, and `edge` is empty without one.
    std::vector<uint8_t> body, edge;
    // For the text cache; 0 is empty. From plain bits: 1 body, 2 edge. Else the body's level in the low four
    // bits, the edge's in the high ones.
    std::vector<uint8_t> cells;
};

// The edge around a body pixel: a square of 2 x radius + 1 bytes, not 0 where it covers.
std::vector<uint8_t> EdgeBrush(int radius);

// The radius 0 has no edge. An edge makes the glyph wider and higher on every side.
GlyphCoverage CoverGlyph(const RawGlyph& raw, int edgeRadius, std::span<const uint8_t> edgeBrush);
GlyphCoverage CellsOfGlyph(const RawGlyph& raw, int edgeRadius, std::span<const uint8_t> edgeBrush);

// What a cell of the text cache shows, as 0xAARRGGBB.
uint32_t PixelOfCell(uint8_t cell, int fontType, uint32_t textColor, uint32_t edgeColor);

} // namespace ReRuv
