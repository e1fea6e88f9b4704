/*
 * Moves pictures between memory, PNG files and the game's screen. Files go through libpng's
 * simplified interface, the screen through a BaseImage that is copied row by row. All three ways
 * use the same packed pixels, so a screen picture can be written or compared with one that was
 * read.
 */
#include "authoring/PictureFiles.h"

#include "library/graphics/GraphPixels.h"
#include "library/graphics/Screen.h"
#include "library/image/BaseImage.h"

#include <cstring>
#include <png.h>

namespace Authoring {

bool WritePicture(const std::string& path, const Picture& picture) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(picture.width);
    image.height = png_uint_32(picture.height);
    // Blue comes first in memory, which on a little-endian machine is 0xAARRGGBB as an integer.
    image.format = PNG_FORMAT_BGRA;
    return png_image_write_to_file(&image, path.c_str(), 0, picture.pixels.data(), 0, nullptr) != 0;
}

Picture ReadPicture(const std::string& path) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_file(&image, path.c_str())) return {};
    // Set only after the header is read, since that step fills in the file's own format; libpng
    // then converts to this one.
    image.format = PNG_FORMAT_BGRA;
    Picture picture{int(image.width), int(image.height),
                    std::vector<uint32_t>(size_t(image.width) * image.height)};
    if (!png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr)) return {};
    return picture;
}

Picture ScreenPicture() {
    const auto [width, height] = ReRuv::GetScreenSize();
    Picture picture{width, height, std::vector<uint32_t>(size_t(width) * size_t(height))};
    ReRuv::BaseImage screen;
    ReRuv::MakeBaseImageXRGB8(width, height, screen);
    // On failure the picture keeps the screen's size, with all pixels 0.
    if (ReRuv::ReadGraphPixels(ReRuv::BackScreen, {0, 0, width, height}, screen) != 0) return picture;
    for (int y = 0; y < height; ++y)
        std::memcpy(&picture.pixels[size_t(y) * width], screen.At(0, y), size_t(width) * sizeof(uint32_t));
    // The fourth byte of XRGB holds no alpha, so every pixel is made opaque.
    for (uint32_t& pixel : picture.pixels) pixel |= 0xFF000000;
    return picture;
}

} // namespace Authoring
