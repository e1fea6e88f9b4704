// An image in ordinary memory: what loaders make, savers write and everything that draws takes its pixels
// from. Copies and views are cheap: they share the pixels, which live until the last of them is gone.
#pragma once

#include "library/image/ColorFormat.h"

#include <algorithm>
#include <cstdint>
#include <memory>

namespace ReRuv {

struct BaseImage {
    ColorFormat format;
    int32_t width = 0, height = 0;
    int32_t pitch = 0;                       // bytes from row to row; rows run from the top
    uint8_t* pixels = nullptr;               // first byte of the top row
    int32_t mipMapCount = 0, imageCount = 0; // 0 and 1 levels are the same; 6 images make a cube map
    std::shared_ptr<uint8_t> memory;         // owns the pixels, or empty when the caller keeps them

    uint8_t* Row(int y) const { return pixels + int64_t(y) * pitch; }
    uint8_t* At(int x, int y) const { return Row(y) + int64_t(x) * format.bytesPerPixel; }
    bool Contains(int x, int y) const {
        return uint32_t(x) < uint32_t(width) && uint32_t(y) < uint32_t(height);
    }
};

// Larger images are refused, whoever asks for them.
inline constexpr int MaxImageSide = 65535;
inline constexpr int64_t MaxImageBytes = int64_t(1) << 30;
inline constexpr int64_t MaxImagePixels = MaxImageBytes / 4; // what a graph can hold

// What a loader may believe of a file whose format packs at most so many pixels into a byte: a few bytes
// can't ask for gigabytes. Pictures of an ordinary size are always allowed.
inline int64_t MostPixelsOfFile(size_t fileSize, int64_t pixelsOfAByte) {
    constexpr int64_t OrdinaryPicture = 4096 * 4096;
    return std::clamp(int64_t(fileSize) * pixelsOfAByte, OrdinaryPicture, MaxImagePixels);
}

// New images have black or transparent pixels of 0 and rows that begin at multiples of 4 bytes. -1 for a size
// that makes no sense and when there is no memory.
int MakeBaseImageARGB8(int width, int height, BaseImage& image);
int MakeBaseImageXRGB8(int width, int height, BaseImage& image);
int MakeBaseImageRGB24(int width, int height, BaseImage& image);
int MakeBaseImagePAL8(int width, int height, BaseImage& image, bool alpha);
int MakeBaseImageARGBF32(int width, int height, BaseImage& image); // four floats a pixel
int MakeBaseImageWithFormat(int width, int height, const ColorFormat& format, BaseImage& image);

// Gives an image whose format is set its size and pixels. A `pitch` of 0 means rows without gaps. Pixels that
// are not `cleared` hold whatever was in memory, for callers that write them all.
bool AllocateBaseImage(BaseImage& image, int64_t width, int64_t height, int64_t pitch = 0,
                       bool cleared = true);

// Pixel memory of any size for an image whose fields the caller sets.
bool AllocatePixels(BaseImage& image, int64_t bytes, bool cleared = true);

// Bytes of one picture with all its levels, the largest first, in rows without gaps.
int64_t GetPlainDataSize(int64_t width, int64_t height, int bytesPerPixel, int levels);
// An estimate of the data size of any image. It leaves out partial blocks, so never allocate or copy by it
// (see `GetBlockDataSize`). -1 for an unknown kind.
int64_t GetBaseImageDataSize(const BaseImage& image);

int FreeBaseImage(BaseImage& image); // releases the pixels and clears the record

// Makes `view` show a rectangle of an uncompressed image; x2 and y2 are exclusive. -1 when the rectangle
// isn't all inside.
int MakeBaseImageView(const BaseImage& source, int x1, int y1, int x2, int y2, BaseImage& view);

} // namespace ReRuv
