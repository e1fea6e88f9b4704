// Walks over the pixels of ARGB8 images.
#pragma once

#include "library/image/BaseImage.h"
#include "library/image/Premultiply.h"

#include <bit>
#include <cstring>

namespace ReRuv {

inline PaletteEntry ReadArgb(const uint8_t* at) {
    PaletteEntry pixel;
    std::memcpy(&pixel, at, 4);
    return pixel;
}

// Gives `change` every pixel of the source and stores what it returns. Neighbours are often equal and then
// cost nothing.
template <class Change>
void ChangePixels(const BaseImage& source, BaseImage& target, Change change) {
    PaletteEntry last{}, changed = change(last);
    for (int y = 0; y < target.height; ++y) {
        const uint8_t* from = source.Row(y);
        uint8_t* to = target.Row(y);
        for (int x = 0; x < target.width; ++x, from += 4, to += 4) {
            const PaletteEntry pixel = ReadArgb(from);
            if (pixel != last) {
                last = pixel;
                changed = change(pixel);
            }
            std::memcpy(to, &changed, 4);
        }
    }
}

inline PaletteEntry MapColor(const PaletteEntry& pixel, const AlphaTable& table) {
    return {table[pixel.blue][pixel.alpha], table[pixel.green][pixel.alpha], table[pixel.red][pixel.alpha],
            pixel.alpha};
}

// The same for changes that want plain colours, also when the image has premultiplied ones.
template <class Change>
void ChangeColors(const BaseImage& source, BaseImage& target, bool premultiplied, Change change) {
    if (!premultiplied) return ChangePixels(source, target, change);
    ChangePixels(source, target, [&](const PaletteEntry& pixel) {
        return MapColor(change(MapColor(pixel, UnpremultiplyTable())), PremultiplyTable());
    });
}

} // namespace ReRuv
