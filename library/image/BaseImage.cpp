/*
 * Gives images their pixel memory and takes it away again. The makers choose a pixel layout and
 * round the row length up, then call AllocateBaseImage, which checks the size and gets the memory
 * from AllocatePixels. The format has to be set before that, since the row length comes from its
 * bytes per pixel. A view shares the memory of its source, so pixels written through one show in
 * the other.
 */
#include "library/image/BaseImage.h"

#include "library/core/memory/TrackedMemory.h"

#include <algorithm>

namespace ReRuv {

// Lets go of the old pixels first, so after a failure the image has none, while its width, height
// and pitch keep their former values.
bool AllocatePixels(BaseImage& image, int64_t bytes, bool cleared) {
    image.memory.reset();
    image.pixels = nullptr;
    if (bytes <= 0 || bytes > MaxImageBytes) return false;
    void* memory = cleared ? TrackedCalloc(size_t(bytes)) : TrackedAlloc(size_t(bytes));
    if (!memory) return false;
    // TrackedFree goes along as the deleter because the memory comes from the tracked allocator.
    image.memory.reset(static_cast<uint8_t*>(memory), TrackedFree);
    image.pixels = image.memory.get();
    return true;
}

bool AllocateBaseImage(BaseImage& image, int64_t width, int64_t height, int64_t pitch, bool cleared) {
    image.mipMapCount = image.imageCount = 0;
    // The sides are tested before they are multiplied, so the product can't overflow.
    const bool sensible = width > 0 && height > 0 && width <= MaxImageSide && height <= MaxImageSide &&
                          width * height <= MaxImagePixels;
    if (pitch == 0) pitch = width * image.format.bytesPerPixel;
    // A refused size becomes 0 bytes, which AllocatePixels turns down after dropping the old
    // pixels.
    if (!AllocatePixels(image, sensible && pitch > 0 ? pitch * height : 0, cleared)) return false;
    image.width = int32_t(width);
    image.height = int32_t(height);
    image.pitch = int32_t(pitch);
    return true;
}

int MakeBaseImageWithFormat(int width, int height, const ColorFormat& format, BaseImage& image) {
    image.format = format;
    // Rounds up to a multiple of 4: 5 pixels of 3 bytes need 15, and (15 + 3) / 4 * 4 is 16.
    const int64_t pitch = (int64_t(width) * format.bytesPerPixel + 3) / 4 * 4;
    return AllocateBaseImage(image, width, height, pitch) ? 0 : -1;
}

int MakeBaseImageARGB8(int width, int height, BaseImage& image) {
    ColorFormat format;
    SetupColorFormatARGB8(format);
    return MakeBaseImageWithFormat(width, height, format, image);
}
int MakeBaseImageXRGB8(int width, int height, BaseImage& image) {
    ColorFormat format;
    SetupColorFormatXRGB8(format);
    return MakeBaseImageWithFormat(width, height, format, image);
}
int MakeBaseImageRGB24(int width, int height, BaseImage& image) {
    ColorFormat format;
    SetupColorFormatRGB24(format);
    return MakeBaseImageWithFormat(width, height, format, image);
}
int MakeBaseImagePAL8(int width, int height, BaseImage& image, bool alpha) {
    ColorFormat format;
    SetupColorFormatPAL8(format, alpha);
    return MakeBaseImageWithFormat(width, height, format, image);
}
int MakeBaseImageARGBF32(int width, int height, BaseImage& image) {
    ColorFormat format;
    SetupColorFormatFromMasks(format, 0, 0, 0, 0, 0, 4, 32, true);
    return MakeBaseImageWithFormat(width, height, format, image);
}

int64_t GetPlainDataSize(int64_t width, int64_t height, int bytesPerPixel, int levels) {
    int64_t size = 0;
    for (int level = 0; level < std::max(levels, 1); ++level) {
        size += width * height * bytesPerPixel;
        // Sides halve downwards and stop at 1: 5 x 2 pixels of 4 bytes with 3 levels take 40 + 8 +
        // 4 = 52 bytes.
        width = std::max<int64_t>(width / 2, 1);
        height = std::max<int64_t>(height / 2, 1);
    }
    return size;
}

int64_t GetBaseImageDataSize(const BaseImage& image) {
    constexpr int64_t SmallestBlock = 8;
    if (image.format.kind > BlockBc7Srgb) return -1;
    const int64_t blocks = int64_t(image.height / 4) * (image.width / 4);
    int64_t level = !image.format.IsCompressed()
                        ? int64_t(image.pitch) * image.height
                        : blocks * (image.format.kind == BlockDxt1 ? SmallestBlock : 2 * SmallestBlock);
    if (image.mipMapCount < 2) return level;
    int64_t size = 0;
    // Each level counts a quarter of the one before, but at least 8 bytes: 64 bytes with 4 levels
    // give 64 + 16 + 8 + 8 = 96.
    for (int i = 0; i < image.mipMapCount; ++i, level /= 4) size += std::max(level, SmallestBlock);
    return size;
}

int FreeBaseImage(BaseImage& image) {
    image = {};
    return 0;
}

int MakeBaseImageView(const BaseImage& source, int x1, int y1, int x2, int y2, BaseImage& view) {
    if (x1 < 0 || y1 < 0 || x1 >= x2 || y1 >= y2 || x2 > source.width || y2 > source.height ||
        source.format.IsCompressed())
        return -1;
    // The pitch stays that of the source, because the rows of the view still lie that far apart.
    // Working on a copy also allows `view` and `source` to be the same object.
    BaseImage part = source;
    part.width = x2 - x1;
    part.height = y2 - y1;
    part.pixels = source.At(x1, y1);
    part.mipMapCount = part.imageCount = 0;
    view = std::move(part);
    return 0;
}

} // namespace ReRuv
