// Masks a draw: keeps the pixels that the mask plane covers, and puts them back afterwards.
#pragma once

#include "library/graphics/Masks.h"
#include "library/graphics/software/SoftwareImage.h"

#include <vector>

namespace ReRuv {

class CoveredPixels {
public:
    // The rectangle lies inside both. Neither may go away before `PutBack`, nor the plane change.
    void Keep(const SoftwareImage& image, const IntRect& rect, const MaskPlaneState& mask);
    void PutBack();

private:
    struct Row { // one with covered pixels
        uint8_t* pixels;
        const uint8_t* mask;
    };
    template <class Pixel>
    void PutBackAs() const;

    std::vector<Row> rows;
    std::vector<uint8_t> kept; // their bytes without gaps; only grows
    size_t width = 0, pixelSize = 0;
};

} // namespace ReRuv
