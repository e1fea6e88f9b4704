// Software images: their memory, their views, and the side buffers that they keep for quick drawing.
#include "library/graphics/software/SideBuffers.h"
#include "library/graphics/software/SoftwareDraw.h"
#include "library/image/BaseImage.h"

#include <gtest/gtest.h>

#include <cstring>

using namespace ReRuv;

namespace {

// The numbers are copied as they are, four bytes for each pixel. With a single row the pitch
// doesn't matter.
BaseImage Row(std::vector<uint32_t> pixels, bool alpha) {
    BaseImage image;
    const int width = int(pixels.size());
    alpha ? MakeBaseImageARGB8(width, 1, image) : MakeBaseImageXRGB8(width, 1, image);
    std::memcpy(image.pixels, pixels.data(), pixels.size() * 4);
    return image;
}

// Makes an image of the same size and converts all pixels into it. Loading counts as done with any
// result that isn't negative, while the setup must return exactly 0.
SoftwareImage Load(const BaseImage& pixels, const SoftwareImageSetup& setup) {
    SoftwareImage image;
    EXPECT_EQ(MemImgSetup(image, pixels.width, pixels.height, setup), 0);
    EXPECT_GE(MemImgLoadBaseImage(image, pixels, nullptr, {0, 0, pixels.width, pixels.height}, 0, 0, true),
              0);
    return image;
}

} // namespace

TEST(SoftwareImages, Memory) {
    // Each call sets up a new image, because one that is already set up is refused. A refused
    // setup shows as -1.
    const auto pitch = [](int width, SoftwareImageSetup setup) {
        SoftwareImage image;
        return MemImgSetup(image, width, 3, setup) == 0 ? image.shared->pitch : -1;
    };
    // Rows are rounded up to 16 bytes: one pixel of 2 bytes takes 16, and 100 pixels of 4 bytes
    // take 400, which is already a multiple.
    EXPECT_EQ(pitch(1, {.format = Rgb16}), 16);
    EXPECT_EQ(pitch(100, {.format = Rgb32}), 400);
    // With alpha a 16-bit pixel takes 4 bytes: 9 * 4 = 36, rounded up to 48. Palette indices and
    // greys stay at one byte even with alpha: 9 becomes 16.
    EXPECT_EQ(pitch(9, {.format = Rgb16, .alpha = true}), 48);
    EXPECT_EQ(pitch(9, {.format = Rgb32, .palette = true, .alpha = true}), 16);
    EXPECT_EQ(pitch(9, {.format = Grey8, .alpha = true}), 16);
    EXPECT_EQ(pitch(100, {.format = Rgb32, .pitch = 512}), 512);
    EXPECT_EQ(pitch(100, {.format = Rgb32, .pitch = 300}), -1); // rows would overlap
    EXPECT_EQ(pitch(0, {.format = Rgb32}), -1);
    EXPECT_EQ(pitch(INT32_MAX, {.format = Rgb32}), -1);
    EXPECT_EQ(pitch(4, {.format = 4}), -1);

    SoftwareImage image;
    EXPECT_EQ(MemImgSetupPlain(image, 4, 4, Rgb32), 0);
    // A second setup must fail while the image still holds its pixels; after the release it works
    // again.
    EXPECT_EQ(MemImgSetup(image, 4, 4, {}), -1);
    MemImgRelease(image);
    EXPECT_FALSE(MemImgIsValid(image));
    EXPECT_EQ(MemImgSetup(image, 4, 4, {}), 0);
}

TEST(SoftwareImages, KnowThePowerOfTwoOfTheirPitch) {
    // With 2 bytes for each pixel, width 128 makes 256 bytes, 2 to the power of 8. Width 100 makes
    // 200, and no power of two is near, hence -1. Width 5 makes 10 bytes, which are padded to 16,
    // 2 to the power of 4.
    for (const auto& [width, log2] : {std::pair{128, 8}, {100, -1}, {4, -1}, {5, 4}}) {
        SoftwareImage image;
        MemImgSetupPlain(image, width, 1, Rgb16);
        EXPECT_EQ(image.shared->pitchLog2, log2) << width;
    }
}

TEST(SoftwareImages, LoadAndCopyBetweenFormats) {
    const BaseImage pixels = Row({0x80FF8008, 0xFF000000}, true);
    const SoftwareImage words = Load(pixels, {.format = Rgb16, .alpha = true});
    // Alpha 80 lies above the 16 colour bits. Red FF gives F800, green 80 gives 0400 and blue 08
    // gives 0001, together FC01.
    EXPECT_EQ(words.RawPixel(0, 0) & 0xFFFFFF, 0x80FC01u);
    // Grey images take the red value, not an average of the channels.
    EXPECT_EQ(Load(pixels, {.format = Grey8}).RawPixel(0, 0), 0xFFu);

    uint32_t own[2] = {};
    SoftwareImage wide;
    // The image works on the caller's array, so "own" must outlive it. Two pixels of 4 bytes need
    // the pitch of 8.
    MemImgSetup(wide, 2, 1, {.alpha = true, .pitch = 8, .memory = reinterpret_cast<uint8_t*>(own)});
    EXPECT_EQ(MemImgCopyRect(wide, words, nullptr, 0, 0), 0);
    // The mask leaves out the low bits that 16-bit colours can't hold: three of red, two of green
    // and three of blue.
    EXPECT_EQ(own[0] & 0xFFF8FCF8, 0x80F88008u);

    uint8_t indices[] = {2, 5};
    BaseImage paletted{pixels};
    paletted.format = *MemImgGetColorFormat(Rgb32, false, true);
    paletted.format.palette[5] = {.blue = 8, .green = 0, .red = 255};
    paletted.pixels = indices;
    const SoftwareImage chosen = Load(paletted, {.format = Rgb16, .palette = true});
    // The highest index in use is 5, so six colours are kept.
    EXPECT_EQ(chosen.shared->colorCount, 6);
    EXPECT_EQ(chosen.shared->colors[chosen.RawPixel(1, 0)], 0xF801u);

    const BaseImage tooSmall = Row({0}, false);
    // The second image has one pixel, but the rectangle takes two, so loading is refused.
    EXPECT_EQ(MemImgLoadBaseImage(wide, pixels, &tooSmall, {0, 0, 2, 1}, 0, 0, false), -1);
}

TEST(SoftwareImages, ViewsShareTheirPixels) {
    SoftwareImage image, part;
    MemImgSetupPlain(image, 6, 4, Rgb32);
    // Views that reach outside, have a negative width or overflow when position and width are
    // added must leave the part invalid.
    MemImgMakeSubImage(part, image, 3, 2, 4, 2); // a column too many
    MemImgMakeSubImage(part, image, 3, 2, -1, 2);
    MemImgMakeSubImage(part, image, INT32_MAX, 2, 3, 2);
    EXPECT_FALSE(MemImgIsValid(part));
    MemImgMakeSubImage(part, image, 3, 2, 3, 2);
    // The rectangle counts from the corner of the view and is cut to it. Its column 1 is column 4
    // of the whole image, so only columns 4 and 5 of row 2 may change.
    const IntRect beyond{1, -5, 90, 1};
    MemImgFillRect(part, &beyond, 7);
    const auto* row = reinterpret_cast<const uint32_t*>(image.pixels + 2 * image.shared->pitch);
    EXPECT_EQ(std::vector(row, row + 6), (std::vector<uint32_t>{0, 0, 0, 0, 7, 7}));
    MemImgRelease(image);
    EXPECT_EQ(reinterpret_cast<const uint32_t*>(part.pixels)[1], 7u); // the view keeps the pixels alive
}

TEST(SoftwareImages, SideBuffers) {
    using Codes = std::vector<uint8_t>;
    const SoftwareImageSetup keyed{.format = Rgb32, .transparentColor = 0xFF000000, .sideBuffers = true};
    EXPECT_EQ(Load(Row(std::vector<uint32_t>(130, 0xFF000000), false), keyed).shared->skipTable,
              (Codes{0x3F, 0x3F, 0x01, 0xC0}));
    EXPECT_EQ(Load(Row(std::vector<uint32_t>(64, 0xFF000009), false), keyed).shared->skipTable,
              (Codes{0x7F, 0xC0}));

    const SoftwareImageSetup alpha{.format = Rgb32, .alpha = true, .sideBuffers = true};
    const BaseImage pixels = Row({0x00FFFFFF, 0x00000000, 0x803264C8, 0xFFFFFFFF}, true);
    SoftwareImage image = Load(pixels, alpha);
    EXPECT_EQ(image.shared->skipTable, (Codes{0x01, 0x80, 0x40, 0xC0}));
    // Each colour is multiplied by alpha / 256 and rounded down, while alpha stays: at alpha 80,
    // C8 becomes 64, and even at alpha FF white becomes FE. Pixels with alpha 0 become 0
    // altogether, whatever colour they had.
    EXPECT_EQ(image.shared->premultiplied, (std::vector<uint32_t>{0, 0, 0x80193264, 0xFFFEFEFE}));
    SoftwareImage part;
    MemImgMakeSubImage(part, image, 2, 0, 2, 1);
    // Column 0 of the view is column 2 of the image, so the row must start that much further on.
    EXPECT_EQ(PremultipliedRow(part, 0)[0], 0x80193264u);

    // Side buffers must not change a picture, and become invalid when the pixels change.
    SoftwareImage drawn, expected;
    MemImgSetupPlain(drawn, 6, 2, Rgb32);
    MemImgSetupPlain(expected, 6, 2, Rgb32);
    const SoftwareDrawState state{.area = {0, 0, 6, 2}};
    MemImgBlit({drawn, state}, image, 1, 1, true, nullptr);
    MemImgBlit({expected, state}, Load(pixels, {.format = Rgb32, .alpha = true}), 1, 1, true, nullptr);
    EXPECT_EQ(std::memcmp(drawn.pixels, expected.pixels, size_t(drawn.shared->pitch) * 2), 0);
    EXPECT_TRUE(image.shared->sideBuffersValid);
    // Drawing from the image left the side buffers valid; loading even a part of the pixels must
    // not.
    EXPECT_GE(MemImgLoadBaseImage(image, pixels, nullptr, {0, 0, 2, 1}, 1, 0, true), 0);
    EXPECT_FALSE(image.shared->sideBuffersValid);
}
