// Windows bitmaps: a few facts, colours and rows of pixels, the content of BMP files.
#pragma once

#include "library/image/BaseImage.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace ReRuv {

enum BitmapCompression : uint32_t { BitmapPlain = 0, BitmapRuns8 = 1, BitmapRuns4 = 2, BitmapMasks = 3 };

struct BitmapInfo {
    int32_t width = 0;
    int32_t height = 0; // positive: rows run from the bottom up; negative: from the top down
    int bitCount = 0;
    uint32_t compression = BitmapPlain;
    std::array<uint32_t, 3> masks{};        // red, green, blue; for BitmapMasks
    std::array<PaletteEntry, 256> colors{}; // for 8 bits and fewer

    int64_t RowSize() const { return (int64_t(width) * bitCount + 31) / 32 * 4; }
};

// Rows that the data lack stay 0, but one must be there. False for what is no bitmap or too large.
bool ConvertBitmapToBaseImage(const BitmapInfo& info, std::span<const uint8_t> rows, BaseImage& image);

// Palette images keep their 8 bits, all others become 24 bits without alpha. Rows run from the top. False for
// floating point and compressed images.
bool ConvertBaseImageToBitmap(const BaseImage& image, BitmapInfo& info, std::vector<uint8_t>& rows);

} // namespace ReRuv
