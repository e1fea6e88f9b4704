// The settings from which fonts are made.
#pragma once

#include <string>

namespace ReRuv {

enum FontType {
    PlainFont = 0,
    FontEdge = 1, // added to any of the others
    SmoothFont = 2,
    SmoothFont4x4 = 18, // drawn 4 times as wide and high, then shrunk
    SmoothFont8x8 = 34,
    SmoothFont16x16 = 50
};

// A negative number means the default given here.
struct FontSettings {
    std::string face; // UTF-8; empty: the default face; "@" before it: for vertical text
    int size = 16;
    int thickness = 6; // 0 to 9
    int type = PlainFont;
    // 0 any, 1 Shift-JIS, 2 UHC, 3 Big5, 4 GBK, 5 Windows-1252, 6 ISO-8859-15, 7 UTF-8; the font then takes
    // its 8-bit texts in that encoding. Any other number: the library's character set, if the face has it.
    int characterSet = -1;
    int edgeSize = 1;
    bool italic = false;

    bool HasEdge() const { return type & FontEdge; }
    bool IsSmooth() const { return type & SmoothFont; }
    bool operator==(const FontSettings&) const = default;
};

struct FontCreateParams {
    int cacheCharCount = 0; // how many glyphs the font keeps at first; 0: by their size
};

} // namespace ReRuv
