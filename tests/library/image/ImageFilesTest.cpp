// Small pictures of every kind, 19 x 13 pixels, lie in the folder "pictures". "rgb-24.bmp" and all others
// that begin with "rgb-" show the pixels of "rgb.rgba", four bytes each, as another program decoded them.
#include "library/image/BlockCompression.h"
#include "library/image/ColorValue.h"
#include "library/image/LoadChain.h"
#include "library/image/load/Loaders.h"
#include "platform/system/Files.h"
#include "tests/support/TestData.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace ReRuv;

namespace {

const std::string Folder = TestSupport::TestDataFolder() + "/library/image/pictures/";

std::vector<std::string> PictureFiles() {
    std::vector<std::string> names;
    for (const Platform::FileInfo& file : Platform::ListFolder(Folder))
        if (!file.name.ends_with(".rgba")) names.push_back(file.name);
    return names;
}

std::vector<uint8_t> ReadPicture(const std::string& name) {
    return Platform::ReadWholeFile(Folder + name).value();
}

// Reads every byte that the image promises, so that the sanitizers see a buffer that is too small.
uint64_t SumOfPixels(BaseImage& image) {
    uint64_t sum = 0;
    if (DecompressBaseImageDXT(image) < 0) return 0;
    for (int y = 0; y < image.height; ++y)
        for (int i = 0; i < image.width * image.format.bytesPerPixel; ++i) sum += image.Row(y)[i];
    return sum;
}

TEST(ImageFiles, EveryKindShowsItsPixels) {
    const std::vector<std::string> names = PictureFiles();
    ASSERT_GT(names.size(), 30u);
    for (const std::string& name : names) {
        BaseImage image;
        ASSERT_EQ(LoadImageToBaseImage({}, Folder + name, image), 0) << name;
        ASSERT_EQ(image.width, 19) << name;
        ASSERT_EQ(image.height, 13) << name;
        const std::vector<uint8_t> expected = ReadPicture(name.substr(0, name.find('-')) + ".rgba");
        const bool hasAlpha = image.format.alpha.width != 0;
        int worst = 0;
        for (int y = 0; y < 13; ++y)
            for (int x = 0; x < 19; ++x) {
                const uint8_t* wanted = &expected[size_t(y * 19 + x) * 4];
                ColorLevels color;
                ASSERT_EQ(GetBaseImagePixel(image, x, y, color), 0) << name;
                if (!hasAlpha) color.alpha = 255;
                worst = std::max(worst, std::abs(color.alpha - wanted[3]));
                // The more transparent a pixel is, the less its colour counts.
                const auto difference = [&](int level, int right) {
                    return std::abs(level - right) * wanted[3] / 255;
                };
                worst = std::max({worst, difference(color.red, wanted[0]), difference(color.green, wanted[1]),
                                  difference(color.blue, wanted[2])});
            }
        const bool lossy = name.ends_with(".jpg");
        EXPECT_LE(worst, lossy ? 3 : 1) << name;
    }
}

TEST(ImageFiles, OwnPngDecoderTakesAllButInterlacedOnes) {
    for (const std::string& name : PictureFiles()) {
        if (!name.ends_with(".png")) continue;
        const std::vector<uint8_t> file = ReadPicture(name);
        BaseImage fast, careful;
        ASSERT_TRUE(LoadPngImage(file, careful)) << name;
        const bool taken = LoadPngImageFast(file, fast);
        EXPECT_EQ(taken, !name.ends_with("interlaced.png")) << name;
        if (taken) {
            EXPECT_EQ(SumOfPixels(fast), SumOfPixels(careful)) << name;
        }
    }
}

// Run with the sanitizers this finds every read and write outside of a buffer.
TEST(ImageFiles, DamagedFilesAreDeclinedOrPartlyShown) {
    const auto tryToLoad = [](std::span<const uint8_t> file) {
        // An exact copy, so that a read past the end is seen.
        const std::vector<uint8_t> copy(file.begin(), file.end());
        BaseImage image;
        if (LoadImageToBaseImage({}, copy, image) < 0) return;
        ASSERT_NE(image.pixels, nullptr);
        if (int64_t(image.width) * image.height < 1'000'000) SumOfPixels(image);
    };
    for (const std::string& name : PictureFiles()) {
        SCOPED_TRACE(name);
        std::vector<uint8_t> file = ReadPicture(name);
        for (size_t size = 0; size < file.size(); ++size) tryToLoad(std::span(file).first(size));
        for (uint8_t& byte : file)
            for (uint8_t flip : {0x01, 0x80, 0xFF}) {
                byte ^= flip;
                tryToLoad(file);
                byte ^= flip;
            }
    }
}

// The frame header of a JPEG file names its size.
TEST(ImageFiles, AFewBytesOfJpegAreNoHugePicture) {
    constexpr uint8_t Baseline = 0xC0, Progressive = 0xC2;
    for (const auto& [name, marker] :
         {std::pair("jpeg-baseline.jpg", Baseline), std::pair("jpeg-progressive.jpg", Progressive)}) {
        std::vector<uint8_t> file = ReadPicture(name);
        const auto frame = std::ranges::search(file, std::array<uint8_t, 2>{0xFF, marker}).begin();
        frame[5] = frame[7] = 63; // over 16,000 pixels each way
        BaseImage image;
        EXPECT_EQ(LoadImageToBaseImage({}, file, image), -1) << name;
    }
}

} // namespace
