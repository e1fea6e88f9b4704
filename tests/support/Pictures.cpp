#include "tests/support/Pictures.h"

#include "library/graphics/GraphPixels.h"
#include "library/graphics/Screen.h"
#include "library/image/BaseImage.h"
#include "platform/system/Files.h"
#include "tests/support/TestData.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <png.h>

namespace TestSupport {

bool WritePicture(const std::string& path, const Picture& picture) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(picture.width);
    image.height = png_uint_32(picture.height);
    image.format = PNG_FORMAT_BGRA;
    return png_image_write_to_file(&image, path.c_str(), 0, picture.pixels.data(), 0, nullptr) != 0;
}

Picture ReadPicture(const std::string& path) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_file(&image, path.c_str())) return {};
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
    if (ReRuv::ReadGraphPixels(ReRuv::BackScreen, {0, 0, width, height}, screen) != 0) return picture;
    for (int y = 0; y < height; ++y)
        std::memcpy(&picture.pixels[size_t(y) * width], screen.At(0, y), size_t(width) * sizeof(uint32_t));
    for (uint32_t& pixel : picture.pixels) pixel |= 0xFF000000;
    return picture;
}

std::string CompareWithStored(const Picture& picture, std::string_view name, int tolerance, double share) {
    const std::string path = TestDataFolder() + "/pictures/" + std::string(name) + ".png";
    if (std::getenv("RENEW_PICTURES")) {
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        return WritePicture(path, picture) ? std::string() : "can't write " + path;
    }
    const Picture stored = ReadPicture(path);
    Picture difference{picture.width, picture.height,
                       std::vector<uint32_t>(picture.pixels.size(), 0xFF000000)};
    size_t count = 0;
    const bool sameSize = stored.width == picture.width && stored.height == picture.height;
    for (size_t i = 0; sameSize && i < picture.pixels.size(); ++i) {
        int worst = 0;
        for (int shift = 0; shift < 32; shift += 8)
            worst = std::max(worst, std::abs(int(picture.pixels[i] >> shift & 255) -
                                             int(stored.pixels[i] >> shift & 255)));
        if (worst <= tolerance) continue;
        ++count;
        difference.pixels[i] = 0xFFFFFFFF;
    }
    if (sameSize && double(count) <= share * double(picture.pixels.size())) return {};

    std::string flat(name);
    std::replace(flat.begin(), flat.end(), '/', '-');
    const std::string beside = std::filesystem::temp_directory_path().string() + "/tarnel-" + flat;
    WritePicture(beside + "-new.png", picture);
    if (sameSize) WritePicture(beside + "-difference.png", difference);
    return (stored.pixels.empty() ? "no stored picture " + path
            : sameSize            ? std::to_string(count) + " pixels differ from " + path
                                  : "another size than " + path) +
           "; see " + beside + "-*.png";
}

} // namespace TestSupport
