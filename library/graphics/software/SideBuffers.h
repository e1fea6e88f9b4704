// Two buffers that an image may keep beside its pixels: its colours multiplied by alpha, and for each row its
// runs of transparent, opaque and translucent pixels, so that draws can skip transparent ones. Both are valid
// from a load of the whole image until its next change.
#pragma once

#include "library/graphics/software/SoftwareImage.h"

namespace ReRuv {

struct PixelRun {
    enum Class : uint8_t { Clear, Opaque, Translucent };
    static constexpr uint8_t EndOfRow = 0xC0;
    static constexpr int MaximumLength = 64;

    // A run is one byte: the class in the two highest bits, the length minus 1 in the others.
    static constexpr uint8_t Pack(Class kind, int length) { return uint8_t(kind << 6 | (length - 1)); }
    static constexpr Class ClassOf(uint8_t code) { return Class(code >> 6); }
    static constexpr int LengthOf(uint8_t code) { return (code & 63) + 1; }
};

void RefreshSideBuffers(SoftwareImage& image); // call after a load; does nothing for an image without them
const uint32_t* PremultipliedRow(const SoftwareImage& view, int y); // null while the buffer isn't valid

} // namespace ReRuv
