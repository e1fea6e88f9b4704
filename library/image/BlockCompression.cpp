/*
 * Unpacks DXT1 to DXT5 blocks into ARGB8 pixels. DecompressBaseImageDXT walks the blocks of each
 * picture's largest level in memory order and hands them to DecodeBlock, which builds four colours
 * and, except for DXT1, 16 alpha levels, and then looks up each pixel. The pictures of a cube map
 * end up below each other in one tall image. The source is replaced only at the end, so a failure
 * leaves it as it was.
 */
#include "library/image/BlockCompression.h"

#include "library/files/ByteReader.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace ReRuv {
namespace {

using Colors = std::array<ArgbPixel, 4>;

// Scales 5 or 6 bits to the range 0 to 255 and rounds down: red 16 gives 16 * 255 / 31 = 131.
ArgbPixel ExpandR5G6B5(uint16_t color) {
    return {uint8_t((color & 31) * 255 / 31), uint8_t((color >> 5 & 63) * 255 / 63),
            uint8_t((color >> 11) * 255 / 31), 255};
}

// A weighted mean, rounded down: 255 and 0 with 2 parts to 1 give 510 / 3 = 170. The alpha of the
// inputs is ignored.
ArgbPixel Mix(const ArgbPixel& first, const ArgbPixel& second, int firstParts, int secondParts) {
    const auto mix = [=](int a, int b) {
        return uint8_t((a * firstParts + b * secondParts) / (firstParts + secondParts));
    };
    return {mix(first.blue, second.blue), mix(first.green, second.green), mix(first.red, second.red), 255};
}

// The order of the two stored colours matters only with `holes`, which is set for DXT1: if the
// first isn't the larger number, one colour lies between them and the fourth is transparent.
Colors BlockColors(uint16_t first, uint16_t second, bool holes) {
    const ArgbPixel a = ExpandR5G6B5(first), b = ExpandR5G6B5(second);
    if (!holes || first > second) return {a, b, Mix(a, b, 2, 1), Mix(a, b, 1, 2)};
    ArgbPixel hole = Mix(a, b, 1, 1);
    hole.alpha = 0;
    return {a, b, Mix(a, b, 1, 1), hole};
}

std::array<uint8_t, 16> PlainAlpha(uint64_t block) { // 4 bits a pixel
    std::array<uint8_t, 16> alpha;
    // 15 * 17 is 255, so the 16 steps cover the whole range evenly.
    for (int i = 0; i < 16; ++i) alpha[i] = uint8_t((block >> 4 * i & 15) * 17);
    return alpha;
}

std::array<uint8_t, 16> SteppedAlpha(uint64_t block) { // two levels, then 3 bits a pixel
    const int a = int(block & 255), b = int(block >> 8 & 255), steps = a > b ? 7 : 5;
    std::array<uint8_t, 8> levels{uint8_t(a), uint8_t(b)};
    // With a = 210 and b = 0 there are 7 steps, and levels[2] is 6 * 210 / 7 = 180. With 5 steps
    // only entries 2 to 5 are filled here; entry 6 stays 0 and entry 7 becomes 255.
    for (int i = 1; i < steps; ++i) levels[size_t(i + 1)] = uint8_t(((steps - i) * a + i * b) / steps);
    if (steps == 5) levels[7] = 255;
    std::array<uint8_t, 16> alpha;
    for (int i = 0; i < 16; ++i) alpha[i] = levels[block >> (16 + 3 * i) & 7];
    return alpha;
}

// Level 64 at alpha 128 becomes 64 * 255 / 128 = 127. A level above its alpha would pass 255 and
// is capped. At alpha 0 there is nothing to divide by: the colour turns black with `blackHoles`
// and otherwise stays.
void Unpremultiply(ArgbPixel& pixel, bool blackHoles) {
    if (pixel.alpha == 0 && !blackHoles) return;
    const auto divide = [&](int level) {
        return uint8_t(pixel.alpha ? std::min(level * 255 / pixel.alpha, 255) : 0);
    };
    pixel = {divide(pixel.blue), divide(pixel.green), divide(pixel.red), pixel.alpha};
}

std::array<ArgbPixel, 16> DecodeBlock(int kind, const uint8_t* bytes) {
    ByteReader reader({bytes, size_t(kind == BlockDxt1 ? 8 : 16)});
    const uint64_t alphaPart = kind == BlockDxt1 ? 0 : reader.U64();
    const uint16_t first = reader.U16(), second = reader.U16();
    const Colors colors = BlockColors(first, second, kind == BlockDxt1);
    const uint32_t choices = reader.U32();

    std::array<ArgbPixel, 16> pixels;
    for (int i = 0; i < 16; ++i) pixels[i] = colors[choices >> 2 * i & 3];
    if (kind == BlockDxt1) return pixels;
    // DXT1 has returned by now, so the first case means DXT2 and DXT3.
    const auto alpha = kind <= BlockDxt3 ? PlainAlpha(alphaPart) : SteppedAlpha(alphaPart);
    for (int i = 0; i < 16; ++i) {
        pixels[i].alpha = alpha[i];
        if (kind == BlockDxt2 || kind == BlockDxt4) Unpremultiply(pixels[i], kind == BlockDxt2);
    }
    return pixels;
}

} // namespace

int64_t GetBlockDataSize(int kind, int width, int height, int levels) {
    int64_t size = 0;
    for (int level = 0; level < std::max(levels, 1); ++level) {
        // Partial blocks count as whole ones: 5 x 5 pixels need 2 * 2 = 4 blocks, 32 bytes in DXT1
        // and 64 in the others.
        size += int64_t((width + 3) / 4) * ((height + 3) / 4) * (kind == BlockDxt1 ? 8 : 16);
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
    return size;
}

int DecompressBaseImageDXT(BaseImage& image) {
    const int kind = image.format.kind;
    if (kind == PlainPixels) return 0;
    if (kind > BlockDxt5 || !image.pixels) return -1;
    const int blockSize = kind == BlockDxt1 ? 8 : 16;
    const int across = (image.width + 3) / 4, down = (image.height + 3) / 4;
    const int pictures = std::max(image.imageCount, 1);
    const int64_t pictureSize = GetBlockDataSize(kind, image.width, image.height, image.mipMapCount);

    BaseImage unpacked;
    SetupColorFormatARGB8(unpacked.format);
    // Whole blocks are allocated so that the 4 x 4 pixels of those at the edges fit too: a 5 x 5
    // picture gets 8 x 8. The size limits apply to all pictures together.
    if (!AllocateBaseImage(unpacked, int64_t(across) * 4, int64_t(down) * 4 * pictures)) return -1;
    for (int picture = 0; picture < pictures; ++picture) {
        // Steps over the smaller levels of the earlier pictures as well.
        const uint8_t* block = image.pixels + picture * pictureSize;
        for (int y = 0; y < down; ++y)
            for (int x = 0; x < across; ++x, block += blockSize) {
                const auto pixels = DecodeBlock(kind, block);
                for (int row = 0; row < 4; ++row)
                    std::memcpy(unpacked.At(4 * x, (picture * down + y) * 4 + row), &pixels[size_t(row) * 4],
                                16);
            }
    }
    // Only the visible size shrinks; the pitch keeps the padding. The height is that of one
    // picture, so the next one starts 4 * down rows further on, not `height` rows.
    unpacked.width = image.width;
    unpacked.height = image.height;
    unpacked.imageCount = image.imageCount;
    image = std::move(unpacked);
    return 0;
}

} // namespace ReRuv
