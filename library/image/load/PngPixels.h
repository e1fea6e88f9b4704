// What both PNG loaders share: from a PNG's header and its unfiltered rows to our own image.
#pragma once

#include "library/image/BaseImage.h"

#include <cstdint>
#include <span>

namespace ReRuv {

enum PngColorType { PngGrey = 0, PngRgb = 2, PngPalette = 3, PngGreyAlpha = 4, PngRgba = 6 };

struct PngHeader {
    uint32_t width = 0, height = 0;
    int bitDepth = 0, colorType = 0;
    std::span<const uint8_t> palette;      // red, green, blue of each entry
    std::span<const uint8_t> transparency; // the tRNS chunk as it stands in the file

    bool IsValid() const; // the PNG standard allows this colour type with this bit depth
    int BitsPerPixel() const;
    int64_t RowSize() const { return (int64_t(width) * BitsPerPixel() + 7) / 8; }
};

// The format that the image gets. False when its palette is missing.
bool SetupPngFormat(const PngHeader& header, ColorFormat& format);

// Converts one row of samples, packed as in the PNG standard, into row `y` of the image.
void ConvertPngRow(const PngHeader& header, const uint8_t* samples, BaseImage& image, int y);

} // namespace ReRuv
