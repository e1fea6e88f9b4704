// Files that few programs write, put together by hand.
#include "library/files/ByteWriter.h"
#include "library/image/ColorValue.h"
#include "library/image/load/Loaders.h"

#include <gtest/gtest.h>

#include <string>

using namespace ReRuv;

namespace {

// Builds small BMP, DDS, BGRA and DBIM files byte by byte in memory and hands them to the loaders,
// to check layouts, sizes and refusals without files on disk. BmpFile and DdsFile turn a few named
// fields into a whole file, and the lambdas named dbim do the same for the DBIM tests. Fields that
// a case leaves out keep their defaults, so a case names just what matters to it. Sizes are
// counted to the byte, since several checks pair a file that is just long enough with one that
// lacks a byte.
struct BmpFile {
    int width = 0, height = 0, bits = 0;
    uint32_t compression = 0;
    std::vector<uint32_t> masks, colors;
    // Rows must already be filled up to four bytes here, as Bytes() adds no padding.
    std::vector<uint8_t> data;
    // Must be at least 40, because Bytes() subtracts 40 from it without a sign.
    uint32_t headerSize = 40;

    std::vector<uint8_t> Bytes() const {
        ByteWriter file;
        file.Text("BM");
        file.Zeros(8);
        // The bytes between the first 40 of the header and the palette: masks, or the rest of a
        // longer header. Three masks give 12; a header of 124 bytes gives 84, so with one colour
        // the pixels start at 14 + 40 + 84 + 4 = 142.
        const uint32_t added = std::max<uint32_t>(headerSize - 40, uint32_t(masks.size()) * 4);
        file.U32(14 + 40 + added + uint32_t(colors.size()) * 4);
        file.U32(headerSize);
        file.I32(width);
        file.I32(height);
        file.U16(1);
        file.U16(uint16_t(bits));
        file.U32(compression);
        file.Zeros(20);
        for (uint32_t mask : masks) file.U32(mask);
        file.Zeros(added - masks.size() * 4);
        for (uint32_t color : colors) file.U32(color);
        file.Bytes(data);
        return file.Take();
    }

    // EXPECT instead of ASSERT, because the ASSERT macros return without a value and fit only
    // functions that return void.
    BaseImage Load() const {
        BaseImage image;
        EXPECT_TRUE(LoadBmpImage(Bytes(), image));
        return image;
    }
};

// Shows the first byte of each pixel as a digit, so it suits one byte per pixel and indices up to
// 9. Row 0 comes first.
std::string Indices(const BaseImage& image) {
    std::string shown;
    for (int y = 0; y < image.height; ++y, shown += '/')
        for (int x = 0; x < image.width; ++x) shown += char('0' + image.At(x, y)[0]);
    return shown;
}

// In the eight-bit run example the first two commands fill columns 0 to 4 of the bottom row. The
// step 0, 2, 0, 1 goes one row up and stays in column 5, where just one of nine 7s fits. After the
// end of that row comes a single 8; 0, 1 ends the picture, so the last 6, 6 must not show.
TEST(BmpLoader, RowsAndRuns) {
    const std::vector<uint8_t> rows{1, 2, 0, 0, 3, 4, 0, 0};
    // With a positive height the first row in the file is the lowest, so 1 2 lands at the bottom;
    // a negative height means top to bottom.
    EXPECT_EQ(Indices(BmpFile{.width = 2, .height = 2, .bits = 8, .data = rows}.Load()), "34/12/");
    EXPECT_EQ(Indices(BmpFile{.width = 2, .height = -2, .bits = 8, .data = rows}.Load()), "12/34/");
    EXPECT_EQ(Indices(BmpFile{.width = 2, .height = 3, .bits = 8, .data = rows}.Load()),
              "00/34/12/"); // the file ends before the third row
    // The highest bit is the leftmost pixel: 0xA5 gives 10100101, and the top two bits of 0x40 add
    // 01.
    EXPECT_EQ(Indices(BmpFile{.width = 10, .height = 1, .bits = 1, .data = {0xA5, 0x40, 0, 0}}.Load()),
              "1010010101/");

    // Run-length commands: a run, pixels with a padding byte, a step right and up, a run beyond the image.
    EXPECT_EQ(
        Indices(BmpFile{.width = 6, .height = 3, .bits = 8, .compression = 1, .data = {2, 5, 0, 3, 1, 2, 3, 0,
                                                                                       0, 2, 0, 1, 9, 7, 0, 0,
                                                                                       1, 8, 0, 1, 6, 6}}
                    .Load()),
        "800000/000007/551230/");
    // A four-bit run alternates between the halves of its byte: 3, 0x12 gives 1 2 1. The three
    // single pixels 3 4 5 fill two bytes, an even number, so no padding follows. The data may end
    // without an end command.
    EXPECT_EQ(Indices(BmpFile{.width = 6,
                              .height = 2,
                              .bits = 4,
                              .compression = 2,
                              .data = {3, 0x12, 0, 3, 0x34, 0x50, 0, 0, 2, 0x66}}
                          .Load()),
              "660000/121345/");
    // Half a command at the end is ignored, and the pixel that no command reached stays 0.
    EXPECT_EQ(
        Indices(BmpFile{.width = 2, .height = -1, .bits = 8, .compression = 1, .data = {1, 4, 0}}.Load()),
        "40/");
}

// Levels of fewer than eight bits are stretched to 0 to 255: in 4-4-4 the value 0x0F48 gives 15, 4
// and 8, times 17 each. That layout and the one of 2 bits are widened to three bytes per pixel on
// loading. Without a mask for alpha the fourth byte is dropped and alpha reads 0.
TEST(BmpLoader, ColorsOfEachLayout) {
    const struct {
        const char* what;
        BmpFile file;
        ColorLevels first;
        int bytesPerPixel;
    } cases[] = {
        {"16 bits", {.bits = 16, .data = {0x1F, 0x7C, 0, 0}}, {255, 0, 255, 0}, 2},
        {"5-6-5",
         {.bits = 16, .compression = 3, .masks = {0xF800, 0x7E0, 0x1F}, .data = {0xE0, 7, 0, 0}},
         {0, 255, 0, 0},
         2},
        {"4-4-4",
         {.bits = 16, .compression = 3, .masks = {0xF00, 0xF0, 0xF}, .data = {0x48, 0x0F, 0, 0}},
         {255, 68, 136, 0},
         3},
        {"32 bits with alpha", {.bits = 32, .data = {1, 2, 3, 4}}, {3, 2, 1, 4}, 4},
        {"32 bits with masks",
         {.bits = 32, .compression = 3, .masks = {0xFF0000, 0xFF00, 0xFF}, .data = {1, 2, 3, 4}},
         {3, 2, 1, 0},
         4},
        {"red on top",
         {.bits = 32, .compression = 3, .masks = {0xFF000000, 0xFF0000, 0xFF00}, .data = {0, 1, 2, 3}},
         {3, 2, 1, 0},
         4},
        {"2 bits", {.bits = 2, .colors = {0, 0, 0x102030, 0}, .data = {0x80, 0, 0, 0}}, {16, 32, 48, 0}, 3},
        {"palette behind a longer header",
         {.bits = 8, .colors = {0x102030}, .data = {0, 0, 0, 0}, .headerSize = 124},
         {16, 32, 48, 0},
         1},
    };
    for (const auto& test : cases) {
        // The cases are constant and leave out the size, so a copy becomes the 1 x 1 picture.
        BmpFile file = test.file;
        file.width = file.height = 1;
        BaseImage image = file.Load();
        ColorLevels color;
        ASSERT_EQ(GetBaseImagePixel(image, 0, 0, color), 0) << test.what;
        EXPECT_EQ(color, test.first) << test.what;
        EXPECT_EQ(image.format.bytesPerPixel, test.bytesPerPixel) << test.what;
    }
}

// A missing row alone is no reason to refuse, as RowsAndRuns shows. Here the first file holds
// nothing but an end command, and the other two exactly one row: 16384 x 4 = 65536 bytes, and
// 65535 pixels of 2 bits in 16384 bytes.
TEST(BmpLoader, RefusesHugePicturesOfAFewBytes) {
    const BmpFile files[] = {
        {.width = 16384, .height = 16384, .bits = 8, .compression = 1, .data = {0, 1}},
        {.width = 16384, .height = 16384, .bits = 32, .data = std::vector<uint8_t>(65536)},
        {.width = 65535, .height = 5400, .bits = 2, .data = std::vector<uint8_t>(16384)},
    };
    BaseImage image;
    for (const BmpFile& file : files) EXPECT_FALSE(LoadBmpImage(file.Bytes(), image)) << file.bits;
    // 2^30 pixels of one byte would still fit a signed 32-bit count, so the limit must lie below
    // its overflow.
    EXPECT_EQ(MakeBaseImagePAL8(32768, 32768, image, false), -1)
        << "an image that no graph could hold must be refused";
}

struct DdsFile {
    uint32_t width = 4, height = 4, pitch = 0, levels = 0, code = 0, caps2 = 0;
    size_t dataSize = 0;
    uint32_t extendedFormat = 0;

    // Writes 128 bytes of header, 20 more if extendedFormat is set, then dataSize zeros. The
    // result is returned and not checked here, because refusals are tested too.
    bool Load(BaseImage& image) const {
        ByteWriter file;
        file.Text("DDS ");
        // The flags announce either the pitch or the level count, and the pitch wins if both are
        // set.
        for (uint32_t value : {124u, pitch ? 0x8u : levels ? 0x20000u : 0u, height, width, pitch, 0u, levels})
            file.U32(value);
        file.Zeros(44);
        for (uint32_t value : {32u, 4u, code, 0u, 0u, 0u, 0u, 0u, 0x400008u, caps2}) file.U32(value);
        file.Zeros(12);
        if (extendedFormat)
            for (uint32_t value : {extendedFormat, 0u, 0u, 0u, 0u}) file.U32(value);
        file.Zeros(dataSize);
        return LoadDdsImage(file.Data(), image);
    }
};

TEST(DdsLoader, SizesFollowFromFormatLevelsAndFaces) {
    constexpr uint32_t Dxt5 = 0x35545844, Dx10 = 0x30315844, Half4 = 113, AllFaces = 0xFE00;
    BaseImage image;
    // DXT5 takes 16 bytes for each block of 4 x 4 pixels: 64 x 64 has 256 blocks, thus 4096 bytes.
    // The levels of 2 x 2 and 1 x 1 still fill a whole block each.
    const size_t levels = 4096 + 1024 + 256 + 64 + 16 + 16 + 16;
    ASSERT_TRUE(
        (DdsFile{.width = 64, .height = 64, .levels = 7, .code = Dxt5, .dataSize = levels}.Load(image)));
    EXPECT_EQ(image.mipMapCount, 7);
    EXPECT_EQ(image.format.kind, BlockDxt5);
    EXPECT_FALSE(
        (DdsFile{.width = 64, .height = 64, .levels = 7, .code = Dxt5, .dataSize = levels - 1}.Load(image)));
    ASSERT_TRUE((DdsFile{.code = Half4, .dataSize = 128}.Load(image)));
    EXPECT_EQ(image.format.bytesPerPixel, 8);
    // Six faces of one block each: 6 x 16 = 96.
    ASSERT_TRUE((DdsFile{.code = Dxt5, .caps2 = AllFaces, .dataSize = 96}.Load(image)));
    EXPECT_EQ(image.imageCount, 6);
    ASSERT_TRUE((DdsFile{.code = Dx10, .dataSize = 16, .extendedFormat = 98}.Load(image)));
    EXPECT_EQ(image.format.kind, BlockBc7);
    EXPECT_FALSE((DdsFile{.code = Dx10, .dataSize = 15, .extendedFormat = 98}.Load(image)));
    // Refused although the data would give each of the 16 pixels four bytes.
    EXPECT_FALSE((DdsFile{.code = Dx10, .dataSize = 64, .extendedFormat = 28}.Load(image)));
    // The pitch in the header counts only when the file is long enough for it.
    ASSERT_TRUE((DdsFile{.pitch = 40, .code = Half4, .dataSize = 160}.Load(image)));
    EXPECT_EQ(image.pitch, 40);
    ASSERT_TRUE((DdsFile{.pitch = 8, .code = Half4, .dataSize = 128}.Load(image)));
    // A pitch of 8 cannot hold a row of 4 x 8 bytes, so the loader uses the 32 it works out
    // itself.
    EXPECT_EQ(image.pitch, 32);
    // The pixels need 65535 x 65535 x 8 bytes. Cut to a signed 32-bit number this would be
    // -1048568 and pass a check against 128.
    EXPECT_FALSE((DdsFile{.width = 65535, .height = 65535, .code = Half4, .dataSize = 128}.Load(image)));
}

TEST(DdsLoader, BytesWithMasksBecomeAPalette) {
    constexpr uint32_t Bits332 = 27;
    BaseImage image;
    ASSERT_TRUE((DdsFile{.code = Bits332, .dataSize = 16}.Load(image)));
    EXPECT_EQ(image.format.palette[0xFF], (PaletteEntry{255, 255, 255, 0}));
    // 0xE1 is 111 000 01 in bits: red 7 of 7, green 0 of 7, blue 1 of 3, which is 85. The entry
    // lists blue first.
    EXPECT_EQ(image.format.palette[0xE1], (PaletteEntry{85, 0, 255, 0}));
}

TEST(OwnFormats, BgraAndDbim) {
    ByteWriter bgra;
    bgra.Text("BGRA");
    for (uint32_t value : {0x10101010u, 1u, 1u, 0x04030201u, 0x08070605u}) bgra.U32(value);
    BaseImage image;
    ASSERT_TRUE(LoadBgraImage(bgra.Data(), image)); // each channel takes the high byte of a 16-bit value
    // The bytes 1 to 8 form the values 0x0201, 0x0403, 0x0605 and 0x0807, in the order blue,
    // green, red, alpha.
    EXPECT_EQ(GetBaseImagePixelARGB(image, 0, 0), 0x08060402u);
    EXPECT_FALSE(LoadBgraImage(std::span(bgra.Data()).first(23), image));

    // The sixth number, 76 + 1024, is where the pixels start, so it must change with the header.
    // The pixel data are always the same 8 bytes, whatever dataSize claims.
    const auto dbim = [&](int width, int pitch, uint32_t dataSize, int levels = 0) {
        ByteWriter file;
        file.Text("DBIM");
        for (int value : {width, 2, pitch, levels, 0, 76 + 1024}) file.I32(value);
        file.U64(dataSize);
        for (int value : {0, 0, 0, 0, 1, 8}) file.U8(uint8_t(value));
        file.Zeros(10);
        for (uint32_t mask : {0xFF0000u, 0xFF00u, 0xFFu, 0u, 0xFF000000u}) file.U32(mask);
        file.U32(9); // highest palette index
        for (uint32_t i = 0; i < 256; ++i) file.U32(i * 0x010203);
        file.Text("\5\6..\7\x08..");
        return LoadDbimImage(file.Data(), image);
    };
    ASSERT_TRUE(dbim(2, 4, 8));
    EXPECT_EQ(image.format.maxPaletteIndex, 9);
    ColorLevels color;
    ASSERT_EQ(GetBaseImagePixel(image, 1, 1, color), 0);
    // Row 1 starts at byte 4, so pixel (1, 1) has index 8, and 8 x 0x010203 is 0x081018.
    EXPECT_EQ(color, (ColorLevels{8, 16, 24, 0}));
    // The loader must refuse a file that is shorter than its header says.
    EXPECT_FALSE(dbim(2, 5, 8));
    EXPECT_FALSE(dbim(5, 4, 8));
    EXPECT_FALSE(dbim(2, 4, 9));
    EXPECT_FALSE(dbim(2, -4, 8));
    // Two levels take 2 x 2 + 1 = 5 bytes. With 4 announced the file is refused though 8 are
    // there: the announced size counts as well as the real one.
    EXPECT_TRUE(dbim(2, 2, 5, 2));
    EXPECT_FALSE(dbim(2, 2, 4, 2)) << "the data of the smaller mip level are missing";
}

TEST(OwnFormats, DbimWithBlocksOrChannels) {
    BaseImage image;
    const auto dbim = [&](std::initializer_list<uint8_t> format, uint32_t dataSize) {
        ByteWriter file;
        file.Text("DBIM");
        // This header ends after the five format bytes: 4 + 24 + 8 + 5 = 41.
        for (int value : {4, 4, 16, 0, 0, 41}) file.I32(value);
        file.U64(dataSize);
        file.Bytes(format); // kind, channels, their bits, whether they are floats, bytes of a pixel
        file.Zeros(dataSize);
        return LoadDbimImage(file.Data(), image);
    };
    ASSERT_TRUE(dbim({BlockDxt1, 0, 0, 0, 4}, 8));
    EXPECT_EQ(image.format.kind, BlockDxt1);
    EXPECT_FALSE(dbim({BlockDxt5, 0, 0, 0, 4}, 8));
    ASSERT_TRUE(dbim({PlainPixels, 2, 16, 1, 4}, 64));
    EXPECT_TRUE(image.format.isFloat && image.format.channelCount == 2);
    EXPECT_FALSE(dbim({PlainPixels, 4, 16, 1, 4}, 128)) << "four such channels take eight bytes, not four";
}

} // namespace
