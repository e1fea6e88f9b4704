/*
 * Saves small drawn pictures to a temporary folder and loads them back, to check that pixels, file
 * headers and return codes are right. Picture() draws the input in whatever format a test asks
 * for, and the tests then compare the loaded pixels or read single header fields from the file.
 * Others check that a refused save leaves the old file alone, and how the load chain treats
 * separate alpha files and a transparent colour. The shared path mostly has no suffix, so the
 * loader must tell the format from the content.
 */
#include "authoring/TemporaryFolder.h"
#include "library/core/Log.h"
#include "library/image/ColorValue.h"
#include "library/image/ConvertBlit.h"
#include "library/image/ImageDrawing.h"
#include "library/image/LoadChain.h"
#include "library/image/SaveImage.h"
#include "platform/system/Files.h"

#include <gtest/gtest.h>

#include <cstring>

using namespace ReRuv;

namespace {

// Draws in ARGB first and lets the copy convert, so what the format cannot hold is lost before
// saving and does not count as a loading error. At 5 x 3 all levels stay within 0 to 255: red ends
// at 160 and alpha at 175. Much larger pictures leave that range, so check there only what is
// drawn over it.
BaseImage Picture(int width, int height, int (*make)(int, int, BaseImage&)) {
    BaseImage argb, image;
    MakeBaseImageARGB8(width, height, argb);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            SetBaseImagePixel(argb, x, y, {x * 40, y * 60, 200 - x * 10, 255 - x * 20});
    make(width, height, image);
    CopyBaseImageAt(0, 0, argb, image);
    return image;
}

// Binds the fourth argument, so that the function fits the pointer type that Picture() takes.
int MakePalette(int width, int height, BaseImage& image) {
    return MakeBaseImagePAL8(width, height, image, false);
}
int Make565(int width, int height, BaseImage& image) {
    ColorFormat format;
    SetupColorFormatR5G6B5(format);
    return MakeBaseImageWithFormat(width, height, format, image);
}

// Count, width and kind of the channels are template arguments because a plain function pointer
// cannot carry values along. With all masks 0, they alone describe the format.
template <int count, int bits, bool isFloat = false>
int MakeChannels(int width, int height, BaseImage& image) {
    ColorFormat format;
    SetupColorFormatFromMasks(format, 0, 0, 0, 0, 0, count, bits, isFloat);
    return MakeBaseImageWithFormat(width, height, format, image);
}

// The cases overwrite one file in turn, so each must be loaded before the next is saved. The
// lambdas capture nothing, which lets them turn into the function pointers of the table.
TEST(SaveImage, WhatIsSavedLoadsAgain) {
    const Authoring::TemporaryFolder folder;
    const std::string path = folder.path + "/picture";
    const auto savePng = [](std::string_view to, const BaseImage& image) {
        return SaveBaseImagePngFile(to, image, 9);
    };
    const auto saveJpeg = [](std::string_view to, const BaseImage& image) {
        return SaveBaseImageJpegFile(to, image, 100);
    };
    const auto saveDds = [](std::string_view to, const BaseImage& image) {
        return SaveBaseImageDdsFile(to, {&image, 1});
    };
    const struct {
        const char* name;
        int (*make)(int, int, BaseImage&);
        int (*save)(std::string_view, const BaseImage&);
        int tolerance = 0;
        bool keepsAlpha = true;
    } cases[] = {
        {"png, alpha", MakeBaseImageARGB8, savePng},
        {"png, plain", MakeBaseImageXRGB8, savePng},
        {"png, palette", MakePalette, savePng},
        {"jpeg", MakeBaseImageXRGB8, saveJpeg, 32},
        {"bmp, palette", MakePalette, SaveBaseImageBmpFile},
        {"bmp, alpha", MakeBaseImageARGB8, SaveBaseImageBmpFile, 0, false},
        {"bmp, 16 bits", Make565, SaveBaseImageBmpFile, 7}, // the lowest bits are lost
        {"dds, alpha", MakeBaseImageARGB8, saveDds},
        {"dds, palette", MakePalette, saveDds},
        {"dds, one channel", MakeChannels<1, 8>, saveDds},
        {"dds, two channels", MakeChannels<2, 8>, saveDds},
        {"dds, three channels", MakeChannels<3, 8>, saveDds},
        {"dds, four channels", MakeChannels<4, 8>, saveDds},
        {"dds, half floats", MakeChannels<2, 16, true>, saveDds},
        {"dds, floats", MakeChannels<4, 32, true>, saveDds},
    };
    for (const auto& test : cases) {
        // The comparison is with the converted picture and not with the levels drawn, hence the
        // tolerance of 0 for even the palette and half floats.
        BaseImage image = Picture(5, 3, test.make), loaded;
        ASSERT_EQ(test.save(path, image), 0) << test.name;
        ASSERT_EQ(LoadImageToBaseImage({}, path, loaded), 0) << test.name;
        ASSERT_EQ(loaded.width, 5) << test.name;
        for (int y = 0; y < 3; ++y)
            for (int x = 0; x < 5; ++x) {
                ColorLevels before, after;
                GetBaseImagePixel(image, x, y, before);
                GetBaseImagePixel(loaded, x, y, after);
                // This format is not expected to bring alpha back, so the check below is made to
                // pass.
                if (!test.keepsAlpha) after.alpha = before.alpha;
                EXPECT_NEAR(before.red, after.red, test.tolerance) << test.name;
                EXPECT_NEAR(before.green, after.green, test.tolerance) << test.name;
                EXPECT_NEAR(before.blue, after.blue, test.tolerance) << test.name;
                EXPECT_EQ(before.alpha, after.alpha) << test.name;
            }
    }
}

TEST(SaveImage, AJpegOfManyBuffersIsWhole) {
    const Authoring::TemporaryFolder folder;
    const std::string path = folder.path + "/picture";
    BaseImage image = Picture(200, 200, MakeBaseImageXRGB8), loaded;
    // Covers the bottom right corner, which a JPEG stores last, so a lost tail would show there.
    // (199, 199) is about 13 pixels from the centre and well inside the radius of 30.
    DrawBaseImageCircle(image, 190, 190, 30, 0, 0, 255, 0, true);
    ASSERT_EQ(SaveBaseImageJpegFile(path, image, 100), 0);
    EXPECT_GT(Platform::GetFileInfo(path)->size, 20'000);
    EXPECT_EQ(Platform::ReadWholeFile(path)->back(), 0xD9) << "the file must end with its end marker";
    ASSERT_EQ(LoadImageToBaseImage({}, path, loaded), 0);
    // The mask drops alpha and the low four bits of each level, so small JPEG losses pass: blue
    // may be 240 to 255, red and green 0 to 15.
    EXPECT_EQ(GetBaseImagePixelARGB(loaded, 199, 199) & 0xF0F0F0, 0x0000F0u);
}

TEST(SaveImage, HeadersAreWhatOtherProgramsExpect) {
    const Authoring::TemporaryFolder folder;
    const std::string path = folder.path + "/picture";
    // Reads the file anew on each call, so it sees the latest save. The copy must stay in one
    // statement with the reading, as the temporary bytes are gone after it; memcpy also allows odd
    // positions such as 2 and 10.
    const auto read = [&](size_t at) {
        uint32_t value;
        std::memcpy(&value, Platform::ReadWholeFile(path)->data() + at, 4);
        return value;
    };
    ASSERT_EQ(SaveBaseImageBmpFile(path, Picture(5, 1, MakePalette)), 0);
    // 14 + 40 bytes of headers and 256 palette entries of four bytes make 1078, where the pixels
    // start. The row of 5 pixels is filled up to 8 bytes, which gives 1086.
    EXPECT_EQ(Platform::GetFileInfo(path)->size, 1086);
    EXPECT_EQ(read(2), 1086u);
    EXPECT_EQ(read(10), 1078u);

    // Six faces of 4 x 4 pixels with three levels; the smallest is filled up to 8 bytes.
    std::vector<BaseImage> images;
    // The order matters: all levels of one face, largest first, then the next face.
    for (int face = 0; face < 6; ++face)
        for (int side : {4, 2, 1}) images.push_back(Picture(side, side, MakeBaseImageARGB8));
    ASSERT_EQ(SaveBaseImageDdsFile(path, images, true, 3), 0);
    EXPECT_EQ(Platform::GetFileInfo(path)->size, 128 + 6 * (64 + 16 + 8));
    // Holds both 0x8 and 0x20000, the flags for pitch and level count.
    EXPECT_EQ(read(8), 0x2100Fu);
    EXPECT_EQ(read(80), 65u);
    EXPECT_EQ(read(108), 0x40100Au);
    EXPECT_EQ(read(112), 0xFE00u);
}

// The savers must refuse a format before they open the file for writing, or the three bytes of
// "old" would be gone. The refused inputs are a float picture as BMP, three float channels as DDS
// and an empty image as PNG.
TEST(SaveImage, FailuresAreReportedAndKeepTheOldFile) {
    // The failures below are intended and should not fill the log.
    SetLogEnabled(false);
    const Authoring::TemporaryFolder folder;
    const std::string path = folder.path + "/picture";
    ASSERT_TRUE(Platform::WriteWholeFile(path, "old"));
    BaseImage floats, threeChannels;
    ASSERT_EQ(MakeBaseImageARGBF32(2, 2, floats), 0);
    EXPECT_EQ(SaveBaseImageBmpFile(path, floats), -1);
    ColorFormat format;
    SetupColorFormatFromMasks(format, 0, 0, 0, 0, 0, 3, 32, true);
    ASSERT_EQ(MakeBaseImageWithFormat(2, 2, format, threeChannels), 0);
    EXPECT_EQ(SaveBaseImageDdsFile(path, {&threeChannels, 1}), -1);
    EXPECT_EQ(SaveBaseImagePngFile(path, {}, 6), -1);
    EXPECT_EQ(Platform::ReadWholeFile(path)->size(), 3u);
    const BaseImage image = Picture(2, 2, MakeBaseImageARGB8);
    // The savers do not create missing folders; they report failure.
    EXPECT_EQ(SaveBaseImagePngFile(folder.path + "/no/such/folder.png", image, 6), -1);
    EXPECT_EQ(SaveBaseImageJpegFile(folder.path + "/no/such/folder.jpg", image, 90), -1);
}

// The result is -1 if the colour picture cannot be loaded, 1 if only the alpha picture is absent
// and 0 if both are there. For "face.png" the second file is "face_a.png".
TEST(LoadChain, AlphaComesFromASecondFile) {
    const Authoring::TemporaryFolder folder;
    const BaseImage image = Picture(2, 2, MakeBaseImageXRGB8);
    BaseImage color, alpha;
    EXPECT_EQ(LoadImageWithAlphaFile({}, folder.path + "/face.png", color, alpha), -1);
    SaveBaseImagePngFile(folder.path + "/face.png", image, 1);
    EXPECT_EQ(LoadImageWithAlphaFile({}, folder.path + "/face.png", color, alpha), 1);
    EXPECT_EQ(alpha.pixels, nullptr);
    SaveBaseImagePngFile(folder.path + "/face_a.png", image, 1);
    EXPECT_EQ(LoadImageWithAlphaFile({}, folder.path + "/face.png", color, alpha), 0);
    EXPECT_EQ(alpha.width, 2);

    const std::vector<uint8_t> file = *Platform::ReadWholeFile(folder.path + "/face.png");
    EXPECT_EQ(LoadImageWithAlphaFile({}, file, {}, color, alpha), 1);
    // Without this the width checked below could stem from the earlier load.
    alpha = {};
    EXPECT_EQ(LoadImageWithAlphaFile({}, file, file, color, alpha), 0);
    EXPECT_EQ(alpha.width, 2);
}

// The transparent colour makes holes only in a picture without alpha of its own. With alpha 128
// the same colour is kept and premultiplied: 255 x 128 / 255 = 128, or 0x80.
TEST(LoadChain, PremultipliesOrMakesHolesOfTheTransparentColor) {
    const Authoring::TemporaryFolder folder;
    const std::string path = folder.path + "/picture.png";
    const ImageLoadParams params{.convertToPremultipliedAlpha = true, .transparentColor = 0xFF00FF};
    BaseImage image, loaded;
    ASSERT_EQ(MakeBaseImageXRGB8(2, 1, image), 0);
    SetBaseImagePixel(image, 0, 0, {255, 0, 255, 0});
    SetBaseImagePixel(image, 1, 0, {255, 0, 254, 0});
    ASSERT_EQ(SaveBaseImagePngFile(path, image, 1), 0);
    ASSERT_EQ(LoadImageToBaseImage(params, path, loaded), 0);
    EXPECT_EQ(GetBaseImagePixelARGB(loaded, 0, 0), 0u);
    // Blue 254 is one off the transparent colour, so the pixel stays and becomes opaque: the match
    // must be exact.
    EXPECT_EQ(GetBaseImagePixelARGB(loaded, 1, 0), 0xFFFF00FEu);

    ASSERT_EQ(MakeBaseImageARGB8(2, 1, image), 0);
    SetBaseImagePixel(image, 0, 0, {255, 0, 255, 128});
    ASSERT_EQ(SaveBaseImagePngFile(path, image, 1), 0);
    ImageLoadParams mirrored = params;
    mirrored.mirror = true;
    ASSERT_EQ(LoadImageToBaseImage(mirrored, path, loaded), 0);
    // Mirroring has moved the pixel from column 0 to column 1.
    EXPECT_EQ(GetBaseImagePixelARGB(loaded, 1, 0), 0x80800080u);
}

} // namespace
