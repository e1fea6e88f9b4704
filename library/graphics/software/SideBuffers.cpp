#include "library/graphics/software/SideBuffers.h"

#include <cstring>

namespace ReRuv {
namespace {

uint32_t PixelAt(const SoftwareImage& image, int x, int y) {
    const SoftwarePixels& shared = *image.shared;
    uint32_t pixel = 0;
    std::memcpy(&pixel, image.pixels + ptrdiff_t(y) * shared.pitch + ptrdiff_t(x) * shared.bytesPerPixel,
                size_t(shared.bytesPerPixel));
    return pixel;
}

uint32_t AlphaOf(const SoftwarePixels& shared, uint32_t pixel) {
    return pixel >> (shared.format == Rgb32 ? 24 : 16) & 0xFF;
}

PixelRun::Class ClassOf(const SoftwarePixels& shared, uint32_t pixel) {
    if (!shared.alpha) return pixel == shared.transparentColor ? PixelRun::Clear : PixelRun::Opaque;
    const uint32_t alpha = AlphaOf(shared, pixel);
    return alpha == 0 ? PixelRun::Clear : alpha == 255 ? PixelRun::Opaque : PixelRun::Translucent;
}

uint32_t Premultiply(const SoftwarePixels& shared, uint32_t pixel) {
    const uint32_t alpha = AlphaOf(shared, pixel);
    const auto part = [&](uint32_t mask) { return uint32_t(uint64_t(pixel & mask) * alpha >> 8) & mask; };
    if (shared.format == Rgb32) return part(0xFF) | part(0xFF00) | part(0xFF0000) | alpha << 24;
    return part(0x1F) | part(0x7E0) | part(0xF800) | alpha << 16;
}

} // namespace

void RefreshSideBuffers(SoftwareImage& image) {
    SoftwarePixels& shared = *image.shared;
    if (!shared.keepsSideBuffers) return;
    shared.skipTable.clear();
    shared.premultiplied.clear();
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width;) {
            const PixelRun::Class kind = ClassOf(shared, PixelAt(image, x, y));
            const int start = x++;
            while (x < image.width && x - start < PixelRun::MaximumLength &&
                   ClassOf(shared, PixelAt(image, x, y)) == kind)
                ++x;
            shared.skipTable.push_back(PixelRun::Pack(kind, x - start));
        }
        shared.skipTable.push_back(PixelRun::EndOfRow);
        for (int x = 0; shared.alpha && x < image.width; ++x)
            shared.premultiplied.push_back(Premultiply(shared, PixelAt(image, x, y)));
    }
    shared.sideBuffersValid = true;
}

} // namespace ReRuv
