// One font at one size: its measures and the pictures of its glyphs. One thread at a time may use a face.
#pragma once

#include "platform/font/FontCatalog.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace Platform {

struct FontRequest {
    std::string face; // empty: the usual Japanese one; "@" before it: glyphs turned for vertical text
    int height = 16;  // of a line in pixels, with the room above the letters
    int weight = 400; // 100 to 900
    bool italic = false;
    Script script = Script::Any;
};

struct FontMeasures {
    int height = 0; // ascent + descent
    int ascent = 0;
    int internalLeading = 0; // part of the height that is above the letters' size
    int externalLeading = 0; // room between lines that the font asks for
    int widestGlyph = 0;
};

enum class GlyphDepth { Bits, Grey16, Grey64 }; // 1 bit a pixel, 0..16, 0..64

struct GlyphPicture {
    std::vector<uint8_t> pixels; // rows of `pitch` bytes; a bit row begins with the highest bit
    int width = 0, height = 0, pitch = 0;
    int left = 0, top = 0; // upper left pixel from the pen on the base line; top counts upwards
    int advance = 0;
};

// Whether these bytes are a font file all of whose faces open.
bool IsWholeFontFile(std::span<const uint8_t> bytes);

class FontFace {
public:
    // Substitutes what is missing, so null means that the machine has no font at all.
    static std::unique_ptr<FontFace> Open(const FontRequest& request);
    virtual ~FontFace() = default;

    virtual bool SetHeight(int height) = 0; // as `FontRequest::height`; changes the measures
    virtual const FontMeasures& Measures() const = 0;
    virtual bool HasOutlines() const = 0;
    // Draws a box for a character that no font has. False for an invisible character, and for one whose glyph
    // is far larger than a line. `selector`: the variation selector after it, 0 none.
    virtual bool Render(char32_t character, char32_t selector, GlyphDepth depth, GlyphPicture& picture) = 0;
    virtual bool HasKerning() const = 0;
    virtual int Kerning(char32_t first, char32_t second) = 0; // pixels that the second one moves to the right
};

} // namespace Platform
