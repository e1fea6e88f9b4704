// Windows bitmaps, the content of BMP files: a header, a palette and rows of pixels.
#pragma once

#include "library/image/BaseImage.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>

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

// A bitmap made here: uncompressed rows from the top down.
struct Bitmap {
    BitmapInfo info;
    std::span<const uint8_t> rows;
    std::shared_ptr<uint8_t> memory; // owns `rows`; empty when the caller owns them
};

// Rows that the data lack stay 0, but there must be at least one, and in a large picture a fair share.
// Without `copy` the image uses the caller's rows in place if their layout allows it. False for an invalid or
// too large bitmap.
bool ConvertBitmapToBaseImage(const BitmapInfo& info, std::span<const uint8_t> rows, BaseImage& image,
                              bool copy = true);

// Palette images keep their 8 bits unless 24 are forced; all others become 24 bits without alpha. Without
// `copy` the bitmap shares the image's pixels where their layout allows it. Nothing for floating point and
// compressed images.
std::optional<Bitmap> ConvertBaseImageToBitmap(const BaseImage& image, bool copy = true,
                                               bool force24Bits = false);

// Makes a new bitmap, on request mirrored from left to right. Without a wanted format 8 bits stay, and any
// other depth becomes 24 bits. A source of 24 bits never becomes 32: `wanted` is then changed to 24.
std::optional<Bitmap> CreateDIBGraph(const BitmapInfo& info, std::span<const uint8_t> rows, bool mirror,
                                     ColorFormat* wanted);

} // namespace ReRuv
