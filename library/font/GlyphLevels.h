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
    std::vector<uint8_t> body, edge; // 0..255, row by row; `edge` is empty without one
};

// The edge around a body pixel: a square of 2 x radius + 1 bytes, not 0 where it covers.
std::vector<uint8_t> EdgeBrush(int radius);

// The radius 0 has no edge. An edge makes the glyph wider and higher on every side.
GlyphCoverage CoverGlyph(const RawGlyph& raw, int edgeRadius, std::span<const uint8_t> edgeBrush);

} // namespace ReRuv
