// Walks over the pixels of ARGB8 images.
#pragma once

#include "library/image/BaseImage.h"
#include "library/image/PixelLoops.h"
#include "library/image/Premultiply.h"

#include <array>
#include <bit>
#include <cstring>

namespace ReRuv {

inline ArgbPixel ReadArgb(const uint8_t* at) {
    ArgbPixel pixel;
    std::memcpy(&pixel, at, 4);
    return pixel;
}

// Gives `change` every pixel of the source and stores what it returns. Pictures repeat their colours, so the
// last results are kept in a small cache.
template <class Change>
void ChangePixels(const BaseImage& source, BaseImage& target, Change change) {
    struct Answer {
        uint32_t pixel, changed;
    };
    std::array<Answer, 1024> answers;
    answers.fill({0, std::bit_cast<uint32_t>(change(ArgbPixel{}))});
    for (int y = 0; y < target.height; ++y) {
        const uint8_t* from = source.Row(y);
        uint8_t* to = target.Row(y);
        for (int x = 0; x < target.width; ++x, from += 4, to += 4) {
            uint32_t pixel;
            std::memcpy(&pixel, from, 4);
            Answer& answer = answers[pixel * 2654435761u >> 22];
            if (answer.pixel != pixel)
                answer = {pixel, std::bit_cast<uint32_t>(change(std::bit_cast<ArgbPixel>(pixel)))};
            std::memcpy(to, &answer.changed, 4);
        }
    }
}

inline ArgbPixel MapColor(const ArgbPixel& pixel, const AlphaTable& table) {
    return {table[pixel.blue][pixel.alpha], table[pixel.green][pixel.alpha], table[pixel.red][pixel.alpha],
            pixel.alpha};
}

// The same, but `change` never sees premultiplied colours, even when the image has them.
template <class Change>
void ChangeColors(const BaseImage& source, BaseImage& target, bool premultiplied, Change change) {
    if (!premultiplied) return ChangePixels(source, target, change);
    ChangePixels(source, target, [&](const ArgbPixel& pixel) {
        return MapColor(change(MapColor(pixel, UnpremultiplyTable())), PremultiplyTable());
    });
}

} // namespace ReRuv
