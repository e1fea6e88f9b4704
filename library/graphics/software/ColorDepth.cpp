/*
 * Converts colours and images between the 16-bit and 32-bit formats, and after a copy compares
 * both images to mend pixels that gained or lost the transparent colour on the way.
 */
#include "library/graphics/software/ColorDepth.h"

#include <cstring>

namespace ReRuv {

uint32_t RawColor(int format, uint32_t color) { return format == Rgb16 ? Fields16.FromRgb(color) : color; }

SoftwareImage MakeImageLike(const SoftwarePixels& model, IntSize size, int format, uint32_t key) {
    SoftwareImage image;
    const SoftwareImageSetup setup{
        .format = format, .alpha = model.alpha, .transparentColor = RawColor(format, key)};
    if (MemImgSetup(image, size.width, size.height, setup) == 0)
        image.shared->transparent = model.transparent;
    return image;
}

void CopyToOtherDepth(SoftwareImage& to, IntPoint at, const SoftwareImage& from) {
    if (MemImgCopyRect(to, from, nullptr, at.x, at.y) < 0 || from.shared->alpha || !from.shared->transparent)
        return;
    // Flipping the lowest blue bit gives the nearest other colour. With key 0xFF00FF, a visible
    // 0xF800F8 also becomes 0xF81F at 16 bits, so it is stored as 0xF81E.
    const uint32_t key = to.shared->transparentColor, nextToKey = key ^ 1;
    for (int y = 0; y < from.height; ++y) {
        for (int x = 0; x < from.width; ++x) {
            const bool isHole = from.RawPixel(x, y) == from.shared->transparentColor;
            if (isHole != (to.RawPixel(at.x + x, at.y + y) == key))
                std::memcpy(to.At(at.x + x, at.y + y), isHole ? &key : &nextToKey,
                            size_t(to.shared->bytesPerPixel));
        }
    }
}

} // namespace ReRuv
