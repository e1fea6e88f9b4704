// Copies pixels from any format to any other.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/image/BaseImage.h"

#include <cstdint>

namespace ReRuv {

struct SourcePixels {
    const uint8_t* pixels = nullptr;
    int pitch = 0; // bytes from row to row
    const ColorFormat* format = nullptr;

    SourcePixels() = default;
    SourcePixels(const uint8_t* pixels, int pitch, const ColorFormat& format)
        : pixels(pixels), pitch(pitch), format(&format) {}
    SourcePixels(const BaseImage& image) : SourcePixels(image.pixels, image.pitch, image.format) {}
};

struct TargetPixels {
    uint8_t* pixels = nullptr;
    int pitch = 0;
    const ColorFormat* format = nullptr;

    TargetPixels(uint8_t* pixels, int pitch, const ColorFormat& format)
        : pixels(pixels), pitch(pitch), format(&format) {}
    TargetPixels(BaseImage& image) : TargetPixels(image.pixels, image.pitch, image.format) {}
};

struct ConvertOptions {
    SourcePixels alphaImage{}; // its red becomes alpha when the source has none; read at the same coordinates
    bool keyToAlpha = false;   // pixels of the key colour get alpha 0, all others full alpha
    uint32_t colorKey = 0;     // 0x__RRGGBB
    bool clearColor = false;   // write alpha only, the colour becomes 0
    // Write the red of the source as alpha; with `clearColor` into a one-byte image.
    bool alphaFromRed = false;
    bool remapPalette = false; // from palette to palette look for the nearest colours; else copy the indices
};

// Converts a rectangle of the source and writes it at (x, y). Callers keep both places inside their images.
// Compressed images must be unpacked before. Gives -1 for an empty rectangle and for formats that can't be
// converted; else 0 or, when palette indices were copied, the highest one.
int ConvertColorFormatBlt(const TargetPixels& to, int x, int y, const SourcePixels& from, const IntRect& rect,
                          const ConvertOptions& options = {});

// These work on whole images and cut off what doesn't fit. Compressed images are unpacked first.
int BlitBaseImageRect(int sourceX, int sourceY, int width, int height, int x, int y, BaseImage& source,
                      BaseImage& target);
int CopyBaseImageAt(int x, int y, BaseImage& source, BaseImage& target);

int ClearBaseImageRect(BaseImage& image, int x, int y, int width, int height); // every byte 0

} // namespace ReRuv
