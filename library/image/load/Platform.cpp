#include "library/image/load/Loaders.h"

#include "platform/media/MediaPicture.h"

#include <cstring>

namespace ReRuv {

bool LoadImageWithWic(std::span<const uint8_t> file, BaseImage& image) {
    // A decoded picture takes all its pixels, however little of it the file holds.
    constexpr int64_t MostPixels = 8192 * 8192, PixelsOfAByte = 4096;
    const std::optional<Platform::MediaPicture> picture =
        Platform::DecodePicture(file, std::min(MostPixels, MostPixelsOfFile(file.size(), PixelsOfAByte)));
    if (!picture || int64_t(picture->pixels.size()) != int64_t(picture->width) * picture->height * 4)
        return false;
    SetupColorFormatARGB8(image.format);
    if (!AllocateBaseImage(image, picture->width, picture->height, 0, false)) return false;
    std::memcpy(image.pixels, picture->pixels.data(), picture->pixels.size());
    return true;
}

} // namespace ReRuv
