// Decodes image files: BMP, JPEG, PNG, TGA, DDS, TIFF, two formats of our own, and all that the platform
// knows. The content decides, not the name. Nothing is logged; -1 says that no loader could read the file.
#pragma once

#include "library/image/BlockCompression.h"
#include "library/image/WindowsBitmap.h"

#include <cstdint>
#include <span>
#include <string_view>

namespace ReRuv {

// Tells by its first 12 bytes whether a file is one of these images, damaged or not. Only TGA can't be told.
bool HasImageSignature(std::span<const uint8_t> start);

struct ImageLoadParams {
    // Multiplies the colours with their alpha. An image without alpha gets it from the transparent colour.
    bool convertToPremultipliedAlpha = false;
    bool useTransparentColor = true;
    uint32_t transparentColor = 0; // 0x00RRGGBB
    bool mirror = false;           // left to right
};

// The defaults have the transparent colour of the graphics, which set it here at every change.
ImageLoadParams SetupDefaultImageLoadParams();
void SetDefaultLoadTransparentColor(uint32_t color);

int LoadImageToBaseImage(const ImageLoadParams& params, std::string_view path, BaseImage& image);
int LoadImageToBaseImage(const ImageLoadParams& params, std::span<const uint8_t> file, BaseImage& image);

template <class PathOrFile> // the same into a bitmap
int LoadImageToBaseImage(const ImageLoadParams& params, const PathOrFile& source, Bitmap& bitmap) {
    BaseImage image;
    if (LoadImageToBaseImage(params, source, image) < 0 || DecompressBaseImageDXT(image) < 0) return -1;
    const std::optional<Bitmap> converted = ConvertBaseImageToBitmap(image, false);
    if (converted) bitmap = *converted;
    return converted ? 0 : -1;
}

template <class PathOrFile, class ImageOrBitmap>
int LoadImageWithDefaultParams(const PathOrFile& source, ImageOrBitmap& result) {
    return LoadImageToBaseImage(SetupDefaultImageLoadParams(), source, result);
}

// Like `CreateDIBGraph`, for the picture in a file.
std::optional<Bitmap> LoadImageToDIB(std::span<const uint8_t> file, bool mirror, ColorFormat* wanted);
std::optional<Bitmap> LoadImageFileToDIB(std::string_view path, bool mirror, ColorFormat* wanted);

// "face.png" takes its alpha from the red of "face_a.png". 0 with both images, 1 when there is no second one.
int LoadImageWithAlphaFile(const ImageLoadParams& params, std::string_view path, BaseImage& color,
                           BaseImage& alpha);
int LoadImageWithAlphaFile(const ImageLoadParams& params, std::span<const uint8_t> file,
                           std::span<const uint8_t> alphaFile, BaseImage& color, BaseImage& alpha);

} // namespace ReRuv
