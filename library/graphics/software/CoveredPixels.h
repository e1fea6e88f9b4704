// Masks a draw: keeps the pixels that the mask plane covers, and puts them back afterwards.
#pragma once

#include "library/graphics/Masks.h"
#include "library/graphics/software/SoftwareImage.h"

#include <vector>

namespace ReRuv {

class CoveredPixels {
public:
    // The rectangle must lie inside the image and the plane. Both must exist, and the plane stay unchanged,
    // until `PutBack`.
    void Keep(const SoftwareImage& image, const IntRect& rect, const MaskPlaneState& mask);
    void PutBack();

private:
    struct Row { // a row that has covered pixels
        uint8_t* pixels;
        const uint8_t* mask;
    };
    template <class Pixel>
    void PutBackAs() const;

    std::vector<Row> rows;
    std::vector<uint8_t> kept; // the old pixels of `rows`, without padding; never shrinks
    size_t width = 0, pixelSize = 0;
};

} // namespace ReRuv
