/*
 * Compares a picture with a stored PNG channel by channel and counts the pixels that are too far
 * off. An empty answer means success; otherwise the evidence goes into the temporary folder and
 * the answer names it. When renewal is asked for, the picture is written in place of the stored
 * one and nothing is compared.
 */
#include "tests/support/Pictures.h"

#include "tests/support/TestData.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

namespace TestSupport {

std::string CompareWithStored(const Picture& picture, std::string_view name, int tolerance, double share) {
    const std::string path = TestDataFolder() + "/pictures/" + std::string(name) + ".png";
    // Only the presence of the variable counts, not its value.
    if (std::getenv("RENEW_PICTURES")) {
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        return WritePicture(path, picture) ? std::string() : "can't write " + path;
    }
    const Picture stored = ReadPicture(path);
    Picture difference{picture.width, picture.height,
                       std::vector<uint32_t>(picture.pixels.size(), 0xFF000000)};
    size_t count = 0;
    // Guards the loop, which uses one index for both pictures.
    const bool sameSize = stored.width == picture.width && stored.height == picture.height;
    for (size_t i = 0; sameSize && i < picture.pixels.size(); ++i) {
        // The worst of the four channels decides. With a tolerance of 2, 0x20 against 0x23 is 3
        // off and counts.
        int worst = 0;
        for (int shift = 0; shift < 32; shift += 8)
            worst = std::max(worst, std::abs(int(picture.pixels[i] >> shift & 255) -
                                             int(stored.pixels[i] >> shift & 255)));
        if (worst <= tolerance) continue;
        ++count;
        difference.pixels[i] = 0xFFFFFFFF;
    }
    // A share of 0.001 allows 76 of 76800 pixels.
    if (sameSize && double(count) <= share * double(picture.pixels.size())) return {};

    std::string flat(name);
    // A name may contain folders; a flat one needs none to be created here.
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
