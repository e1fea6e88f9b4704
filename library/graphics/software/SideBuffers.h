// What an image may keep beside its pixels: colours multiplied with their alpha, and for each row runs of
// pixels of one class, so that drawing passes over what is clear. Both are true from a load of the whole
// image to the next change.
#pragma once

#include "library/graphics/software/SoftwareImage.h"

namespace ReRuv {

struct PixelRun {
    enum Class : uint8_t { Clear, Opaque, Translucent };
    static constexpr uint8_t EndOfRow = 0xC0;
    static constexpr int MaximumLength = 64;

    // One byte: the class in the two highest bits, the length less one in the others.
    static constexpr uint8_t Pack(Class kind, int length) { return uint8_t(kind << 6 | (length - 1)); }
    static constexpr Class ClassOf(uint8_t code) { return Class(code >> 6); }
    static constexpr int LengthOf(uint8_t code) { return (code & 63) + 1; }
};

void RefreshSideBuffers(SoftwareImage& image); // after a load; nothing for an image that keeps none
const uint32_t* PremultipliedRow(const SoftwareImage& view, int y); // null while there is no true one

} // namespace ReRuv
