/*
 * Checks images from the single pixel upwards: masks become shifts and widths, colours become
 * pixel values and back, and pixels are converted between formats; then come copies, drawing,
 * block compression, premultiplied alpha and video frames. Small helpers build the formats, and
 * the common ones are constants that the tests share. Most expected values are written out as
 * numbers or small pictures. Long rows and video frames are compared with the results of simpler
 * calls instead, so they are only as right as those calls.
 */
#include "library/image/BaseImage.h"
#include "library/image/BlockCompression.h"
#include "library/image/ColorValue.h"
#include "library/image/ConvertBlit.h"
#include "library/image/ImageDrawing.h"
#include "library/image/Premultiply.h"
#include "library/image/YuvFrames.h"

#include <gtest/gtest.h>

#include <bit>
#include <cstring>
#include <random>
#include <string>

using namespace ReRuv;

namespace {

ColorFormat Masks(int bits, uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha = 0) {
    ColorFormat format;
    SetupColorFormatFromMasks(format, bits, red, green, blue, alpha);
    return format;
}
// With all masks at 0, the format is described by the number of its channels and the bits of each
// one.
ColorFormat Channels(int count, int bits, bool isFloat = false) {
    ColorFormat format;
    SetupColorFormatFromMasks(format, 0, 0, 0, 0, 0, count, bits, isFloat);
    return format;
}
// The setup functions fill a format that they are given. Returning it lets the formats below be
// constants.
template <class Setup>
ColorFormat Made(Setup setup) {
    ColorFormat format;
    setup(format);
    return format;
}
const ColorFormat Argb = Made(SetupColorFormatARGB8), Xrgb = Made(SetupColorFormatXRGB8),
                  Abgr = Made(SetupColorFormatABGR8), Rgb24 = Made(SetupColorFormatRGB24),
                  Rgb565 = Made(SetupColorFormatR5G6B5), Rgb555 = Made(SetupColorFormatX1R5G5B5),
                  Grey = Made(SetupColorFormatGrayPalette),
                  Pal8 = Made([](ColorFormat&format) { SetupColorFormatPAL8(format, false); });

TEST(ImageCore, MasksGiveShiftsWidthsAndUnusedBits) {
    const ColorFormat narrow = Masks(16, 0x0F00, 0x00F0, 0x000F, 0xF000);
    // The mask 0F00 starts at bit 8 and is 4 bits wide. The four masks together cover all 16 bits,
    // so none are left as unused.
    EXPECT_EQ(narrow.red, (ChannelBits{0x0F00, 8, 4}));
    EXPECT_EQ(narrow.alpha, (ChannelBits{0xF000, 12, 4}));
    EXPECT_EQ(narrow.unused.mask, 0u);
    EXPECT_EQ(Rgb555.unused, (ChannelBits{0x8000, 15, 1}));
    EXPECT_EQ(Masks(32, 0xFF00FF, 0, 0).red.width, 8); // of two runs of bits only the lower one counts
    EXPECT_EQ(Channels(4, 32, true).bytesPerPixel, 16);
    // Palette entries list blue first, so this one is pure red.
    EXPECT_EQ(Pal8.palette[7], (PaletteEntry{0, 0, 255, 0}));
    EXPECT_EQ(Pal8.palette[255], (PaletteEntry{255, 255, 255, 0}));
}

TEST(ImageCore, ColorsBecomePixelsAndColorsAgain) {
    // Each level loses its low bits: 8 becomes 1 of 31 at bit 11, 4 becomes 1 of 63 at bit 5, and
    // 8 becomes 1 of 31 at bit 0. Together that is 0800 + 0020 + 0001.
    EXPECT_EQ(MakeColorValue(Rgb565, 8, 4, 8, 0), 0x0821u);
    EXPECT_EQ(SplitColorValue(Rgb565, 0x0821), (ColorLevels{8, 4, 8, 0}));
    // Widening must reach 255 for a full channel. Plain shifting would give only 31 * 8 = 248.
    EXPECT_EQ(SplitColorValue(Rgb565, 0xFFFF), (ColorLevels{255, 255, 255, 0}));
    EXPECT_EQ(MakeColorValue(Rgb555, 0, 0, 0, 0), 0x8000u); // unused bits are 1
    EXPECT_EQ(MakeColorValue(Xrgb, 1, 2, 3, 0), 0xFF010203u);
    // Formats made of channels have red in the lowest byte. Without a fourth channel alpha is
    // dropped.
    EXPECT_EQ(MakeColorValue(Channels(3, 8), 1, 2, 3, 4), 0x030201u);
    // Palette formats give the index of the nearest colour, here the pure red of entry 7.
    EXPECT_EQ(MakeColorValue(Pal8, 250, 10, 5, 0), 7u);
    EXPECT_EQ(MakeColorValue(Grey, 11, 10, 10, 0), 10u);
}

TEST(ImageCore, HalfFloats) {
    EXPECT_EQ(HalfToFloat(0x3C00), 1.0f);
    // Half floats have 5 bits of exponent, offset by 15, above 10 bits of fraction. 0.5 is 2 to
    // the power of -1, so the exponent field is 14, and 14 << 10 is 3800.
    EXPECT_EQ(FloatToHalf(0.5f), 0x3800);
    EXPECT_EQ(FloatToHalf(-2.0f), 0xC000);
    // The largest finite half float is 65504, so this must end up with the highest exponent, 31.
    EXPECT_EQ(FloatToHalf(100000.0f) >> 10, 31);
    // Values below about 0.00006, the smallest normal half float, become 0 here.
    EXPECT_EQ(FloatToHalf(0.00001f), 0);
}

TEST(ImageCore, PixelsOutsideAreRefusedAndFloatsAreNotClamped) {
    BaseImage image;
    ASSERT_EQ(MakeBaseImageARGBF32(2, 2, image), 0);
    ColorLevels color;
    EXPECT_EQ(GetBaseImagePixel(image, -1, 0, color), -1);
    EXPECT_EQ(SetBaseImagePixel(image, 0, 2, {}), -1);
    ASSERT_EQ(SetBaseImagePixel(image, 1, 1, {255, 0, 51, 255}), 0);
    float stored[4];
    std::memcpy(stored, image.At(1, 1), sizeof stored);
    // Levels are stored as parts of 255: 51 / 255 is 0.2. Blue is the third float, after red and
    // green.
    EXPECT_EQ(stored[2], 0.2f);
    stored[0] = 1.5f;
    std::memcpy(image.At(1, 1), stored, sizeof stored);
    ASSERT_EQ(GetBaseImagePixel(image, 1, 1, color), 0);
    // 1.5 * 255 is 382.5, rounded down. Float images may hold more than full brightness, and
    // reading must not cut it to 255.
    EXPECT_EQ(color, (ColorLevels{382, 0, 51, 255}));
}

TEST(ImageCore, SizesAreChecked) {
    BaseImage image, view;
    EXPECT_EQ(MakeBaseImageARGB8(0, 5, image), -1);
    EXPECT_EQ(MakeBaseImageARGB8(32768, 32768, image), -1); // 4 GiB: a 32-bit size would wrap around
    ASSERT_EQ(MakeBaseImageRGB24(5, 7, image), 0);
    // Five pixels of 3 bytes are 15 bytes, padded to 16.
    EXPECT_EQ(image.pitch, 16);
    // The numbers are left, top, right and bottom, so a right edge of 6 is outside an image 5
    // pixels wide.
    EXPECT_EQ(MakeBaseImageView(image, 2, 3, 6, 7, view), -1);
    ASSERT_EQ(MakeBaseImageView(image, 2, 3, 5, 7, view), 0);
    EXPECT_EQ(view.pixels, image.pixels + 3 * 16 + 2 * 3);
    FreeBaseImage(image);
    // The view is 3 x 4 pixels, so this reads its last one.
    EXPECT_EQ(view.At(2, 3)[0], 0); // a view keeps the pixels alive
}

// Conversions: one pixel goes in as a number and comes out as one.

uint64_t ConvertOne(const ColorFormat& from, uint64_t pixel, const ColorFormat& to,
                    ConvertOptions options = {}) {
    // 16 bytes hold the largest pixel, four floats, but only the first 8 go in and come out. The
    // zeros make the bytes beyond a small pixel compare as 0.
    uint8_t in[16]{}, out[16]{};
    std::memcpy(in, &pixel, 8);
    // Success isn't always 0: between palette images the converter returns the highest index, as a
    // test below shows.
    EXPECT_GE(ConvertColorFormatBlt({out, 16, to}, 0, 0, {in, 16, from}, {0, 0, 1, 1}, options), 0);
    uint64_t made;
    std::memcpy(&made, out, 8);
    return made;
}

// Each case converts one pixel; its text tells the rule. For example, 7F loses three bits for red
// and becomes 15, and two for green and becomes 31. A 4-bit 8 grows to 88 by repeating itself. A
// float of 0.5 becomes 127.5, cut to 7F, and the channels that its format lacks become FF.
TEST(ConvertBlit, EveryKindOfFormatMeetsEveryOther) {
    const ColorFormat rgba4444 = Masks(16, 0x0F00, 0x00F0, 0x000F, 0xF000),
                      deep = Masks(32, 0x3FF00000, 0xFFC00, 0x3FF);
    // Laid out like the 16-bit software images with alpha: colour in the low 16 bits, alpha in the
    // 8 bits above.
    const ColorFormat softwareAlpha = Masks(32, 0xF800, 0x07E0, 0x1F, 0xFF0000);
    const struct {
        const char* what;
        // Some cases bind a temporary format to this reference. It lives as long as the array only
        // because the braces initialise the member directly; with a constructor it would be gone
        // before the loop.
        const ColorFormat& from;
        uint64_t pixel;
        ColorFormat to;
        uint64_t expected;
    } cases[] = {
        {"low bits are dropped", Argb, 0xFF7F7F7F, Rgb565, 15 << 11 | 31 << 5 | 15},
        {"full stays full", Rgb565, 0xFFFF, Masks(24, 0xFF, 0xFF00, 0xFF0000), 0xFFFFFF},
        {"in some pairs new bits are 0", Rgb555, 0xFFFF, Argb, 0xFFF8F8F8},
        {"or repeat the lowest", Rgb555, 1 << 5, Rgb565, 3 << 5},
        {"missing alpha is full", Rgb24, 0x102030, Argb, 0xFF102030},
        {"unused bits are 1", Argb, 0x00102030, Xrgb, 0xFF102030},
        {"also in copies", Xrgb, 0x00102030, Xrgb, 0xFF102030},
        {"byte order", Argb, 0x80102030, Abgr, 0x80302010},
        {"narrow alpha grows", rgba4444, 0x8421, Argb, 0x88442211},
        {"wide channels shrink", deep, 0x3FF003FF, Xrgb, 0xFFFF00FF},
        {"palette colours", Pal8, 7, Xrgb, 0xFFFF0000},
        {"colours to the nearest index", Rgb24, 0xFA0A05, Pal8, 7},
        {"colour and alpha of the 16-bit renderer", Argb, 0x80FF00FF, softwareAlpha, 0xFF80F81F},
        {"a lone channel is grey", Channels(1, 8), 0x55, Argb, 0x55555555},
        {"and doubles", Channels(1, 8), 0x55, Channels(2, 8), 0x5555},
        {"three channels, red first", Channels(3, 8), 0x302010, Argb, 0xFF102030},
        {"and four", Argb, 0x80102030, Channels(4, 8), 0x80302010},
        {"half float to float", Channels(1, 16, true), 0x3800, Channels(1, 32, true),
         std::bit_cast<uint32_t>(0.5f)},
        {"16 bits to 8", Channels(4, 16), 0xFFFF'3012'2034'1056, Argb, 0xFF102030},
        {"8 bits to 16", Rgb24, 0xFF0080, Channels(4, 16), 0xFFFF'8080'0000'FFFF},
        {"missing float channels are full", Channels(1, 32, true), std::bit_cast<uint32_t>(0.5f), Argb,
         0xFF7FFFFF},
        {"colour to half float", Rgb24, 0xFF0000, Channels(2, 16, true), 0x00003C00},
    };
    for (const auto& test : cases)
        EXPECT_EQ(ConvertOne(test.from, test.pixel, test.to), test.expected) << test.what;
}

TEST(ConvertBlit, AlphaFromKeysOtherImagesAndRed) {
    const ConvertOptions keyed{.keyToAlpha = true, .colorKey = 0xFF00FF};
    EXPECT_EQ(ConvertOne(Xrgb, 0x00FF00FF, Argb, keyed), 0x00FF00FFu); // unused bits don't count
    EXPECT_EQ(ConvertOne(Xrgb, 0xFFFF00FE, Argb, keyed), 0xFFFF00FEu);
    EXPECT_EQ(ConvertOne(Rgb24, 0xFF00FF, Abgr, keyed), 0x00FF00FFu);
    // Full red and blue in 16 bits must match the key FF00FF too, although the key is given with 8
    // bits for each channel.
    EXPECT_EQ(ConvertOne(Rgb565, 0xF81F, Argb, keyed) >> 24, 0u);
    // The key has alpha 0 and the pixel 12, so they differ and the pixel stays as it is.
    EXPECT_EQ(ConvertOne(Argb, 0x12FF00FF, Argb, keyed), 0x12FF00FFu); // its own alpha counts

    const uint8_t alphaPixel[] = {0x40};
    // The one grey byte becomes the alpha of the pixel, in place of the full alpha that a source
    // without alpha gets otherwise.
    EXPECT_EQ(ConvertOne(Rgb24, 0x102030, Argb, {.alphaImage = {alphaPixel, 1, Grey}}), 0x40102030u);
    EXPECT_EQ(ConvertOne(Rgb555, 0xFFFF, Argb, {.alphaImage = {alphaPixel, 1, Grey}}), 0x40FFFFFFu)
        << "beside an alpha image white must stay white";

    const ColorFormat oneByte = [] { // the format of images that control a blend
        // All four masks lie on the same byte. The size must be set by hand afterwards, because
        // the format was set up with 32 bits.
        ColorFormat format = Masks(32, 0xFF, 0xFF, 0xFF, 0xFF);
        format.bytesPerPixel = 1;
        format.bitDepth = 8;
        format.unused = {};
        return format;
    }();
    // The channels share one byte, so green 20 and blue 30 must not get into it: only the red C0
    // may remain.
    EXPECT_EQ(ConvertOne(Rgb24, 0xC02030, oneByte, {.clearColor = true, .alphaFromRed = true}), 0xC0u);
    EXPECT_EQ(ConvertOne(Grey, 0x33, oneByte, {.clearColor = true, .alphaFromRed = true}), 0x33u);
}

// Long rows go through vector code and pieces; they must give what single pixels give.
TEST(ConvertBlit, LongRowsEqualSinglePixels) {
    constexpr int Width = 1100;
    // The source with four channels of 16 bits has the largest pixels, 8 bytes, which sets the
    // size of the buffer of random bytes.
    const ColorFormat formats[] = {Argb,   Xrgb, Abgr,           Rgb24,          Rgb565,
                                   Rgb555, Grey, Channels(1, 8), Channels(4, 16)};
    std::minstd_rand random(7);
    std::vector<uint8_t> from(Width * 8 + 8);
    for (uint8_t& byte : from) byte = uint8_t(random() >> 8);
    for (const ColorFormat& source : formats)
        for (const ColorFormat& target : {Argb, Xrgb, Abgr, Rgb24, Rgb565})
            for (bool keyed : {false, true}) {
                // The vectors have room for one more pixel than is written. Its bytes stay 0 in
                // "single", so the comparison also notices a long row that writes a little too
                // far.
                std::vector<uint8_t> row(Width * 4), single(Width * 4);
                const ConvertOptions options{.keyToAlpha = keyed, .colorKey = 0x101010};
                // Starting at column 1 puts the source off its natural alignment. The pitch can be
                // 0, as there is just one row.
                ConvertColorFormatBlt({row.data(), 0, target}, 0, 0, {from.data(), 0, source},
                                      {1, 0, Width, 1}, options);
                // The same pixels one at a time, each with a call of its own, moved one column to
                // the left like the row above.
                for (int x = 1; x < Width; ++x)
                    ConvertColorFormatBlt({single.data(), 0, target}, x - 1, 0, {from.data(), 0, source},
                                          {x, 0, x + 1, 1}, options);
                ASSERT_EQ(row, single);
            }
}

TEST(ConvertBlit, PalettesAreCopiedOrMatched) {
    BaseImage from, to;
    ASSERT_EQ(MakeBaseImagePAL8(3, 1, from, false), 0);
    ASSERT_EQ(MakeBaseImageWithFormat(3, 1, Grey, to), 0);
    std::memcpy(from.pixels, "\x00\xC8\x07", 3);
    // The converter copies indices between palette images even though the palettes differ, and
    // returns the highest one, C8 or 200.
    EXPECT_EQ(ConvertColorFormatBlt(to, 0, 0, from, {0, 0, 3, 1}), 200);
    EXPECT_EQ(to.pixels[1], 200);
    EXPECT_EQ(CopyBaseImageAt(0, 0, from, to), 0);
    // CopyBaseImageAt looks for colours instead. Among greys g, the distance to red, (255 - g)² +
    // 2g², is smallest at 255 / 3 = 85.
    EXPECT_EQ(to.pixels[2], 85); // the grey nearest to red
}

TEST(ConvertBlit, PacksIndicesInHalfBytes) {
    const ColorFormat halves{.bitDepth = 4};
    const uint8_t indices[] = {9, 1, 2, 3};
    std::array<uint8_t, 4> packed{};
    const auto pack = [&](int x, const ColorFormat& source) {
        return ConvertColorFormatBlt({packed.data(), 4, halves}, x, 0, {indices, 4, source}, {1, 0, 4, 1});
    };
    // Two pixels share a byte, so the target must start at an even column.
    EXPECT_EQ(pack(1, Pal8), -1);
    // Only indices can be packed, so a source with colours is refused.
    EXPECT_EQ(pack(2, Rgb565), -1);
    EXPECT_EQ(pack(2, Pal8), 0);
    // Column 2 starts at byte 1. The first pixel goes into the low half, so 1 and 2 make 21, and 3
    // stands alone in the next byte. The 9 lies before the source rectangle, and byte 0 must stay
    // untouched.
    EXPECT_EQ(packed, (std::array<uint8_t, 4>{0, 0x21, 3, 0}));
}

TEST(ConvertBlit, CopiesAreCutToBothImages) {
    BaseImage from, to;
    ASSERT_EQ(MakeBaseImageARGB8(10, 4, from), 0);
    ASSERT_EQ(MakeBaseImageARGB8(12, 4, to), 0);
    FillBaseImageColor(from, 255, 255, 255, 255);
    // Three of the ten columns lie left of the source. Cutting them off must also move the target
    // from column 1 to 4.
    EXPECT_EQ(BlitBaseImageRect(-3, 0, 10, 1, 1, 0, from, to), 0); // 7 columns from x 4 on
    // From (11, 2) only one column and two rows of the target are left. Adding the position to
    // such a size would overflow an int.
    EXPECT_EQ(BlitBaseImageRect(0, 0, INT32_MAX, INT32_MAX, 11, 2, from, to), 0);
    std::string shown;
    for (int y = 0; y < 4; ++y, shown += '\n')
        for (int x = 0; x < 12; ++x) shown += to.At(x, y)[3] ? '#' : '.';
    EXPECT_EQ(shown, "....#######.\n............\n...........#\n...........#\n");
    // A rectangle that ends left of the image is accepted and changes nothing, but one that starts
    // beyond the right edge, as below, gives -1.
    EXPECT_EQ(ClearBaseImageRect(from, -5, 0, 3, 1), 0);
    EXPECT_EQ(from.pixels[0], 255);
    EXPECT_EQ(ClearBaseImageRect(from, 10, 0, 3, 1), -1);
    // Row -1 is cut off and the width is cut to the image, which leaves columns 8 and 9 of row 0.
    EXPECT_EQ(ClearBaseImageRect(from, 8, -1, INT32_MAX, 2), 0);
    EXPECT_EQ(GetBaseImagePixelARGB(from, 9, 0), 0u);
    // The three pixels around the cleared ones must still be white. One bit that is missing in any
    // of them would show in the result.
    EXPECT_EQ(GetBaseImagePixelARGB(from, 7, 0) & GetBaseImagePixelARGB(from, 0, 1) &
                  GetBaseImagePixelARGB(from, 9, 1),
              ~0u);
}

// Each byte is a palette index, and any index but 0 shows as '#'. Here the line break follows each
// row, unlike a leading one, so expected pictures end with "\n".
std::string Draw(int width, int height, void (*draw)(BaseImage&)) {
    BaseImage image;
    MakeBaseImagePAL8(width, height, image, false);
    draw(image);
    std::string shown;
    for (int y = 0; y < height; ++y, shown += '\n')
        for (int x = 0; x < width; ++x) shown += image.At(x, y)[0] ? '#' : '.';
    return shown;
}

TEST(ImageDrawing, Circles) {
    EXPECT_EQ(
        Draw(7, 7, [](BaseImage& image) { DrawBaseImageCircle(image, 3, 3, 3, 255, 255, 255, 0, true); }),
        "..###..\n.#####.\n#######\n#######\n#######\n.#####.\n..###..\n");
    EXPECT_EQ(
        Draw(7, 7, [](BaseImage& image) { DrawBaseImageCircle(image, 3, 3, 3, 255, 255, 255, 0, false); }),
        "..###..\n.#...#.\n#.....#\n#.....#\n#.....#\n.#...#.\n..###..\n");
    // A centre in the corner leaves only a quarter of the circle, and the rest must be cut off.
    EXPECT_EQ(
        Draw(4, 3, [](BaseImage& image) { DrawBaseImageCircle(image, 0, 0, 1, 255, 255, 255, 0, true); }),
        "##..\n#...\n....\n");
}

TEST(ImageDrawing, FillsMirrorsAndHalves) {
    EXPECT_EQ(Draw(4, 2,
                   [](BaseImage& image) {
                       // Of columns -2 to 0 and rows 1 to 9 only the lower left pixel is inside.
                       // The two mirrorings take it to the upper right.
                       FillBaseImageRect(image, -2, 1, 3, 9, 1, 0, 0, 0);
                       MirrorBaseImageX(image);
                       MirrorBaseImageY(image);
                   }),
              "...#\n....\n");
    const uint32_t square[] = {0, ~0u, ~0u, ~0u};
    uint32_t half = 0;
    EXPECT_EQ(BltHalfScaleAverage(Argb, reinterpret_cast<uint8_t*>(&half), 4,
                                  reinterpret_cast<const uint8_t*>(square), 8, 2, 2),
              0);
    // Each channel is the average of one 0 and three 255: 765 / 4 = 191, or BF.
    EXPECT_EQ(half, 0xBFBFBFBFu);
    // A size of 3 x 1 can't be split into squares of 2 x 2, so it is refused.
    EXPECT_EQ(BltHalfScaleAverage(Argb, reinterpret_cast<uint8_t*>(&half), 4,
                                  reinterpret_cast<const uint8_t*>(square), 8, 3, 1),
              -1);
}

// Unpacks one 4 x 4 block and returns one of its pixels, counted row by row. The unpacked image
// takes the place of the compressed one. Blocks of BlockDxt1 have 8 bytes and leave the rest of
// the array unused.
uint32_t UnpackBlock(int kind, const std::array<uint8_t, 16>& block, int pixel) {
    BaseImage image;
    image.format = Argb;
    image.format.kind = uint8_t(kind);
    AllocatePixels(image, 16);
    std::memcpy(image.pixels, block.data(), 16);
    image.width = image.height = 4;
    EXPECT_EQ(DecompressBaseImageDXT(image), 0);
    return GetBaseImagePixelARGB(image, pixel % 4, pixel / 4);
}

TEST(BlockCompression, ColorsAndAlphaOfEachKind) {
    // Two colours, then two bits for each pixel: 0, 1, 2, 3.
    const std::array<uint8_t, 16> descending{0xFF, 0xFF, 0, 0, 0xE4};
    // The first colour is larger than the second, so steps 2 and 3 are mixtures: two thirds of
    // white give AA, one third gives 55. In E4 the lowest two bits belong to pixel 0, so the
    // pixels take steps 0 to 3 in turn.
    EXPECT_EQ(UnpackBlock(BlockDxt1, descending, 2), 0xFFAAAAAAu);
    EXPECT_EQ(UnpackBlock(BlockDxt1, descending, 3), 0xFF555555u);
    const std::array<uint8_t, 16> equal{0, 0xF8, 0, 0xF8, 0xE4};
    // When the first colour isn't larger, step 2 is the average of the two and step 3 is
    // transparent.
    EXPECT_EQ(UnpackBlock(BlockDxt1, equal, 2), 0xFFFF0000u);
    EXPECT_EQ(UnpackBlock(BlockDxt1, equal, 3), 0x00FF0000u);
    // Alpha 8 of 15, colour 198: premultiplied ones are divided, at most up to 255.
    const std::array<uint8_t, 16> plainAlpha{0x08, 0, 0, 0, 0, 0, 0, 0, 0x18, 0xC6, 0x18, 0xC6};
    // The colour has 24 of 31 in red and blue, which gives 197 or C5, and 48 of 63 in green, which
    // gives 194 or C2. Alpha 8 of 15 becomes 88.
    EXPECT_EQ(UnpackBlock(BlockDxt3, plainAlpha, 0), 0x88C5C2C5u);
    // 197 * 255 / 136 is 369, so each channel stops at 255.
    EXPECT_EQ(UnpackBlock(BlockDxt2, plainAlpha, 0), 0x88FFFFFFu);
    // With alpha 0 there is nothing to divide by; the pixel becomes 0.
    EXPECT_EQ(UnpackBlock(BlockDxt2, plainAlpha, 1), 0u);
    // Alpha steps from 255 to 0; the second pixel takes step 2.
    const std::array<uint8_t, 16> steps{255, 0, 2 << 3, 0, 0, 0, 0, 0, 0x18, 0xC6, 0x18, 0xC6};
    // Step 2 is six sevenths of the way to the first alpha: 255 * 6 / 7 = 218.
    EXPECT_EQ(UnpackBlock(BlockDxt5, steps, 1) >> 24, 218u);
    BaseImage other;
    other.format.kind = BlockBc7;
    EXPECT_EQ(DecompressBaseImageDXT(other), -1);
}

TEST(Premultiply, TurnsImagesWithAlphaIntoPremultipliedOnes) {
    BaseImage image;
    ASSERT_EQ(MakeBaseImageWithFormat(1, 1, Abgr, image), 0);
    SetBaseImagePixel(image, 0, 0, {255, 100, 0, 128});
    ASSERT_EQ(PremultiplyBaseImageAlpha(image), 0);
    // At alpha 128, red 255 becomes 128 or 80, and green 100 becomes 50 or 32.
    EXPECT_EQ(GetBaseImagePixelARGB(image, 0, 0), 0x80803200u);
    // The table is read by colour, then alpha: 25 * 255 / 50 is 127. A colour above its alpha
    // would give 510 in the next line and is limited to 255.
    EXPECT_EQ(UnpremultiplyTable()[25][50], 127);
    EXPECT_EQ(UnpremultiplyTable()[100][50], 255);
}

TEST(YuvFrames, EveryLayoutShowsTheSameFrame) {
    // Brightness runs from 16 for black to 235 for white, and 128 for U and V means no colour.
    EXPECT_EQ(YuvToColor(16, 128, 128), (PaletteEntry{0, 0, 0, 255}));
    EXPECT_EQ(YuvToColor(235, 128, 128), (PaletteEntry{254, 254, 254, 255}));
    // 4 x 2 pixels, brightness 50 to 57, U 90, V 200.
    const std::vector<uint8_t> y{50, 51, 52, 53, 54, 55, 56, 57};
    // Packed layouts keep two pixels in four bytes, with one U and one V for both. The function
    // given sets their order.
    const auto packed = [&](auto order) {
        std::vector<uint8_t> frame;
        for (size_t i = 0; i < 8; i += 2)
            for (uint8_t byte : order(y[i], y[i + 1])) frame.push_back(byte);
        return frame;
    };
    // Planar layouts have all brightness values first, then the colour bytes.
    const auto planar = [&](std::vector<uint8_t> colors) {
        std::vector<uint8_t> frame = y;
        frame.insert(frame.end(), colors.begin(), colors.end());
        return frame;
    };
    using Quad = std::array<uint8_t, 4>;
    const struct {
        const char* name;
        std::vector<uint8_t> frame;
        int (*toImage)(const uint8_t*, int, int, BaseImage&);
        int (*toPlanes)(const uint8_t*, int, int, uint8_t*, uint8_t*);
    } layouts[] = {
        {"NV11", planar({90, 200, 90, 200}), YuvToXRGB8_NV11, YuvToYAndUV_NV11},
        {"NV12", planar({90, 200, 90, 200}), YuvToXRGB8_NV12, YuvToYAndUV_NV12},
        {"YV12", planar({200, 200, 90, 90}), YuvToXRGB8_YV12, YuvToYAndUV_YV12},
        {"YUY2", packed([](uint8_t a, uint8_t b) {
             return Quad{a, 90, b, 200};
         }),
         YuvToXRGB8_YUY2, YuvToYAndUV_YUY2},
        {"UYVY", packed([](uint8_t a, uint8_t b) {
             return Quad{90, a, 200, b};
         }),
         YuvToXRGB8_UYVY, YuvToYAndUV_UYVY},
        {"YVYU", packed([](uint8_t a, uint8_t b) {
             return Quad{a, 200, b, 90};
         }),
         YuvToXRGB8_YVYU, YuvToYAndUV_YVYU},
    };
    for (const auto& layout : layouts) {
        BaseImage image;
        MakeBaseImageXRGB8(4, 2, image);
        layout.toImage(layout.frame.data(), 4, 2, image);
        for (int i = 0; i < 8; ++i)
            EXPECT_EQ(GetBaseImagePixelARGB(image, i % 4, i / 4) | 0xFF000000,
                      std::bit_cast<uint32_t>(YuvToColor(50 + i, 90, 200)))
                << layout.name << i;
        std::vector<uint8_t> yPlane(8), uvPlane(8);
        layout.toPlanes(layout.frame.data(), 4, 2, yPlane.data(), uvPlane.data());
        EXPECT_EQ(yPlane, y) << layout.name;
        // U and V alternate in the result whatever their order was in the frame. Just the first
        // two pairs are compared.
        EXPECT_EQ(std::vector<uint8_t>(uvPlane.begin(), uvPlane.begin() + 4),
                  (std::vector<uint8_t>{90, 200, 90, 200}))
            << layout.name;
    }
}

} // namespace
