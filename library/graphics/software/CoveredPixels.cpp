/*
 * Saves the rows of a rectangle that have covered pixels, with pointers straight into the image
 * and the mask, and after the draw writes the covered pixels back from the copy.
 */
#include "library/graphics/software/CoveredPixels.h"

#include <cstring>
#include <functional>
#include <numeric>

namespace ReRuv {

void CoveredPixels::Keep(const SoftwareImage& image, const IntRect& rect, const MaskPlaneState& mask) {
    width = size_t(rect.Width());
    pixelSize = size_t(image.shared->bytesPerPixel);
    const size_t rowSize = width * pixelSize, size = rowSize * size_t(rect.Height());
    if (kept.size() < size) kept.resize(size);

    rows.clear();
    for (int y = rect.top; y < rect.bottom; ++y) {
        const uint8_t* bytes = mask.bytes.data() + ptrdiff_t(y) * mask.pitch + rect.left;
        // The OR of the row's mask bytes is 0 when no pixel is covered, and such a row needs no
        // copy.
        if (std::accumulate(bytes, bytes + width, uint8_t(0), std::bit_or<uint8_t>()) == 0) continue;
        std::memcpy(kept.data() + rows.size() * rowSize, image.At(rect.left, y), rowSize);
        rows.push_back({image.At(rect.left, y), bytes});
    }
}

template <class Pixel>
void CoveredPixels::PutBackAs() const {
    const auto* old = reinterpret_cast<const Pixel*>(kept.data());
    for (const Row& row : rows) {
        auto* pixels = reinterpret_cast<Pixel*>(row.pixels);
        for (size_t x = 0; x < width; ++x) {
            const Pixel before = old[x], drawn = pixels[x]; // reading both avoids a branch
            pixels[x] = row.mask[x] ? before : drawn;
        }
        // Kept rows lie without gaps in the order of `rows`, so both advance together.
        old += width;
    }
}

void CoveredPixels::PutBack() {
    pixelSize == sizeof(uint16_t) ? PutBackAs<uint16_t>() : PutBackAs<uint32_t>();
    rows.clear();
}

} // namespace ReRuv
