/*
 * Turns bitmaps, which are a header with rows of bytes, into images and back, and checks which
 * steps share memory and which make new rows. Most cases start from one constant row of three
 * pixels and compare the bytes that come out, including the padding and the order after mirroring.
 * Further tests go through a PNG file, count the bytes of block-compressed images and measure the
 * memory that a broken PNG takes. The transparent colour is a setting outside the load parameters,
 * so the test that changes it also sets it back.
 */
#include "library/graphics/DrawSettings.h"
#include "library/image/ColorValue.h"
#include "library/image/LoadChain.h"
#include "library/image/SaveImage.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <vector>

namespace ReRuv {
namespace {

// Three pixels of blue, green and red bytes: red, green, black.
const std::vector<uint8_t> Row{0, 0, 255, 0, 255, 0, 0, 0, 0, 0, 0, 0};
// A negative height means that rows are stored from the top down. Nine bytes of colour are padded
// to twelve, because bitmap rows are multiples of four bytes.
constexpr BitmapInfo TopDown{.width = 3, .height = -1, .bitCount = 24};

// A missing bitmap becomes an empty vector, so a failed conversion shows as a difference instead
// of reading an empty optional.
std::vector<uint8_t> RowsOf(const std::optional<Bitmap>& bitmap) {
    return bitmap ? std::vector(bitmap->rows.begin(), bitmap->rows.end()) : std::vector<uint8_t>();
}

TEST(Bitmaps, SharePixelsOnlyWhenAskedAndAble) {
    BaseImage shown, copied;
    ASSERT_TRUE(ConvertBitmapToBaseImage(TopDown, Row, shown, false));
    // Here the image only points into Row, which must therefore outlive it.
    EXPECT_EQ(shown.pixels, Row.data());
    ASSERT_TRUE(ConvertBitmapToBaseImage({.width = 3, .height = 1, .bitCount = 24}, Row, copied, false));
    EXPECT_NE(copied.pixels, Row.data()) << "rows that are stored from the bottom up can't be shared";
    EXPECT_EQ(ConvertBaseImageToBitmap(copied, false)->rows.data(), copied.pixels);
    EXPECT_NE(ConvertBaseImageToBitmap(copied, true)->rows.data(), copied.pixels);

    BaseImage indexed;
    MakeBaseImagePAL8(1, 1, indexed, false);
    indexed.format.palette[9] = {1, 2, 3, 0};
    *indexed.pixels = 9;
    EXPECT_EQ(FindHighestPaletteIndexUsed(indexed), 9);
    // By default the index is kept and its row padded to four bytes. With the last flag the
    // palette is looked up instead, which gives the blue, green and red of entry 9.
    EXPECT_EQ(RowsOf(ConvertBaseImageToBitmap(indexed)), (std::vector<uint8_t>{9, 0, 0, 0}));
    EXPECT_EQ(RowsOf(ConvertBaseImageToBitmap(indexed, false, true)), (std::vector<uint8_t>{1, 2, 3, 0}));
}

TEST(Bitmaps, AreMadeAnewInAWantedFormat) {
    ColorFormat wanted;
    SetupColorFormatR5G6B5(wanted);
    const auto words = CreateDIBGraph(TopDown, Row, true, &wanted);
    // Mirrored, the pixels are black, green and red: 0000, 07E0 and F800, low byte first, then two
    // bytes of padding.
    EXPECT_EQ(RowsOf(words), (std::vector<uint8_t>{0, 0, 0xE0, 0x07, 0, 0xF8, 0, 0}))
        << "the row must be mirrored";
    EXPECT_EQ(words->info.masks, (std::array<uint32_t, 3>{0xF800, 0x07E0, 0x001F}));

    SetupColorFormatXRGB8(wanted);
    EXPECT_EQ(RowsOf(CreateDIBGraph(TopDown, Row, false, &wanted)), Row);
    // The wanted format is also an output: 32 bits were asked for, the rows stay at 24, and the
    // caller's format is changed to say so.
    EXPECT_EQ(wanted.bitDepth, 24);

    SetupColorFormatPaletteRGB(wanted);
    wanted.palette[5].red = wanted.palette[7].green = 255;
    const auto indices = CreateDIBGraph(TopDown, Row, false, &wanted);
    // Red matches entry 5 and green entry 7, while black goes to index 0. The fourth byte is
    // padding.
    EXPECT_EQ(RowsOf(indices), (std::vector<uint8_t>{5, 7, 0, 0}));
    EXPECT_EQ(indices->info.colors, wanted.palette);

    const BitmapInfo runs{.width = 3, .height = 1, .bitCount = 8, .compression = BitmapRuns8};
    const auto plain = CreateDIBGraph(runs, std::vector<uint8_t>{3, 4, 0, 1}, false, nullptr);
    // The pair 3, 4 means three pixels of index 4, and 0, 1 ends the bitmap. The result is stored
    // without runs.
    EXPECT_EQ(RowsOf(plain), (std::vector<uint8_t>{4, 4, 4, 0}));
    EXPECT_EQ(plain->info.compression, BitmapPlain);
}

TEST(Bitmaps, AreLoadedFromFiles) {
    // The process id keeps test runs at the same time from using one file.
    const std::string path = testing::TempDir() + "bitmap-" + std::to_string(getpid()) + ".png";
    BaseImage image;
    ConvertBitmapToBaseImage(TopDown, Row, image);
    ASSERT_EQ(SaveBaseImagePngFile(path, image, 1), 0);
    EXPECT_EQ(RowsOf(LoadImageFileToDIB(path, true, nullptr)),
              (std::vector<uint8_t>{0, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0}));
    EXPECT_FALSE(LoadImageToDIB(Row, false, nullptr));

    SetTransparentColor(255, 0, 0);
    // The parameters keep the transparent colour that is set at this moment. It is set back before
    // loading, so only the stored copy can make red transparent.
    ImageLoadParams params = SetupDefaultImageLoadParams();
    SetTransparentColor(0, 0, 0);
    params.convertToPremultipliedAlpha = true;
    ASSERT_EQ(LoadImageToBaseImage(params, path, image), 0);
    // Red turns transparent, and premultiplied its colour becomes 0 as well. Pixel 2 is black and
    // must stay opaque.
    EXPECT_EQ(GetBaseImagePixelARGB(image, 0, 0), 0u);
    EXPECT_EQ(GetBaseImagePixelARGB(image, 2, 0), 0xFF000000u);
    std::remove(path.c_str());
}

TEST(ImageSizes, CountWholeBlocksAndLevels) {
    BaseImage image{.format = {.kind = BlockDxt1}, .width = 6, .height = 6};
    // Blocks are 4 x 4 pixels. Of 6 x 6 only one whole block counts, with 8 bytes.
    EXPECT_EQ(GetBaseImageDataSize(image), 8);
    image = {.format = {.kind = BlockDxt5}, .width = 16, .height = 16, .mipMapCount = 3};
    // Blocks of this kind have 16 bytes: 16 blocks for 16 x 16 pixels, then 4 for 8 x 8 and 1 for
    // 4 x 4.
    EXPECT_EQ(GetBaseImageDataSize(image), 256 + 64 + 16);
}

TEST(ImageSizes, ThatAChunkOfAPngClaimsTakeNoMemory) {
    // This is the peak of the whole process, in kilobytes on Linux, and it never falls. Only its
    // growth during the loading counts.
    const auto peakKilobytes = [] {
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss;
    };
    constexpr char File[] =
        "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\1\0\0\0\1\b\2\0\0\0\x90wS\xde\x7f\xff\xff\xfftEXt";
    const long before = peakKilobytes();
    BaseImage image;
    // The data contain zero bytes, so their length comes from sizeof, less the zero that ends the
    // literal.
    EXPECT_EQ(LoadImageWithDefaultParams(std::vector<uint8_t>(File, File + sizeof File - 1), image), -1);
    EXPECT_LT(peakKilobytes() - before, 500'000);
}

} // namespace
} // namespace ReRuv
