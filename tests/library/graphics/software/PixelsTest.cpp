// The exact result for single pixels in every blend mode.
#include "library/graphics/DrawSettings.h"
#include "library/graphics/software/BlendRows32.h"
#include "library/graphics/software/SoftwareDraw.h"
#include "tests/library/graphics/software/Canvas.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

using namespace ReRuv;

namespace {

enum SourceKind { Plain, Keyed, AlphaTested, AlphaRead }; // AlphaRead draws without transparency
enum Kernel { Blit = 1, Stretched = 2, Triangle = 4, AllKernels = 7 };

constexpr uint32_t White = 0xFFFFFF;

struct PixelCase {
    int mode, param;
    SourceKind kind;
    uint32_t source, target, expected;
    uint32_t bright = White;
    int graph = -1; // weight of a blend graph
    int kernels = AllKernels;
    uint32_t key = 0;
};

constexpr int Width = 7, Height = 3; // a full SIMD vector and a remainder

SoftwareImage MakeImage(int format, uint32_t pixel, bool alpha = false) {
    SoftwareImage image;
    EXPECT_EQ(MemImgSetup(image, Width, Height, {.format = format, .alpha = alpha}), 0);
    MemImgFillRect(image, nullptr, pixel);
    return image;
}

// Draws over a whole image and returns the pixel that results, or ~0 when the pixels differ.
uint32_t DrawOver(int format, const PixelCase& c, Kernel kernel) {
    Canvas to = MakeImage(format, c.target);
    SoftwareImage from = MakeImage(format, c.source, c.kind >= AlphaTested);
    from.shared->transparentColor = c.kind == Keyed ? c.key : c.source;
    const SoftwareImage graph = MakeImage(Grey8, uint32_t(std::max(c.graph, 0)));
    const SoftwareImage* weights = c.graph >= 0 ? &graph : nullptr;
    MemImgSetBlendGraphParams(to.state, 128, 255); // makes the graph's byte the weight
    MemImgSetBlendMode(to.state, c.mode, c.param);
    MemImgSetBright(to.state, c.bright);
    const bool transparent = c.kind == Keyed || c.kind == AlphaTested;
    if (kernel == Blit) MemImgBlit(to, from, 0, 0, transparent, weights);
    if (kernel == Stretched) MemImgStretchBlit(to, from, Width, 0, 0, Height, transparent, weights);
    if (kernel == Triangle) { // larger than the image, so that it covers all of it
        const std::array corners = {SoftwareVertex{0, 0, 0, 0}, SoftwareVertex{20, 0, 5, 0},
                                    SoftwareVertex{0, 20, 0, 2}};
        MemImgTriangle(to, &from, corners, transparent, weights, 0);
    }
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x)
            if (to.RawPixel(x, y) != to.RawPixel(0, 0)) return ~0u;
    return to.RawPixel(0, 0);
}

void Check(int format, std::span<const PixelCase> cases) {
    for (const PixelCase& c : cases) {
        for (const Kernel kernel : {Blit, Stretched, Triangle}) {
            if (!(c.kernels & kernel)) continue;
            EXPECT_EQ(DrawOver(format, c, kernel), c.expected)
                << std::hex << "mode " << c.mode << " param " << c.param << " kind " << c.kind << " source "
                << c.source << " target " << c.target << " bright " << c.bright << " graph " << c.graph
                << " kernel " << kernel;
        }
    }
}

constexpr uint32_t Word(uint32_t red, uint32_t green, uint32_t blue) { return red << 11 | green << 5 | blue; }

} // namespace

TEST(SoftwarePixels, ThirtyTwoBits) {
    const PixelCase cases[] = {
        // Copying takes the pixel's top byte along; every blend leaves the target's.
        {0, 0, Plain, 0xAB804020, 0x12000000, 0xAB804020},
        {0, 9, Plain, 0xAB8040FF, 0x12000000, 0x128040FE, 0xFFFFFE},
        {0, 255, Keyed, 0xAB804020, 0x12345678, 0xAB804020, White, -1, AllKernels, 0x00804020},
        {0, 255, Keyed, 0xAB804020, 0x12345678, 0x12345678, White, -1, AllKernels, 0xAB804020},
        {0, 255, AlphaTested, 0xFFFF0000, 0x120000FF, 0xFFFF0000},
        {0, 255, AlphaTested, 0x80FF0000, 0x120000FF, 0x127F007F},
        {0, 255, AlphaTested, 0x00FF0000, 0x120000FF, 0x120000FF},
        {0, 255, AlphaRead, 0x00FF0000, 0x120000FF, 0x00FF0000, White, -1, Blit},
        {0, 255, AlphaRead, 0xFFFF0000, 0x120000FF, 0x12FE0000, White, -1, Stretched | Triangle},
        {0, 255, Plain, 0x00FF0000, 0x120000FF, 0x12FE0000, White, 255},
        {0, 255, AlphaRead, 0xFFFF0000, 0x120000FF, 0x12FD0001, White, 255},
        {0, 255, AlphaTested, 0xFFFF0000, 0x120000FF, 0x12FE0000, White, 255},

        {1, 0, Plain, 0xFFFFFFFF, 0x12345678, 0x12345678},
        {1, 255, Plain, 0xABFFFFFF, 0x12345678, 0xABFFFFFF},
        {1, 128, Plain, 0x000064FF, 0x12FF6400, 0x127F647F},
        {1, 254, Plain, 0x00FF0000, 0x000000FF, 0x00FD0001},
        {1, 254, AlphaTested, 0xFF000000, 0x00FFFFFF, 0x00010101},
        {1, 254, AlphaRead, 0xFF000000, 0x00FFFFFF, 0x00020202},
        {1, 254, AlphaRead, 0xFFFF0000, 0x000000FF, 0x00FB0003, White, 255},
        {1, 128, Plain, 0x00123456, 0x00C8C8C8, 0x00646464, 0x000000},
        {1, 128, Plain, 0x00123456, 0x00C8C8C8, 0x00C8C8C8, White, 0},

        // Adding and subtracting work on the whole 32-bit word, not on each channel.
        {2, 0, Plain, 0x00FFFFFF, 0x12345678, 0x12345678},
        {2, 255, Plain, 0x00808080, 0x00808080, 0x01FFFFFF},
        {2, 255, Plain, 0x00010101, 0x00010101, 0x00010102},
        {2, 255, Plain, 0x00000001, 0x000000FF, 0x000001FF},
        {2, 255, Plain, 0x00640000, 0x00C80000, 0x01FF0000},
        {2, 255, Plain, 0x00FFFFFF, 0x12345678, 0x00345678, White, 0},
        {2, 255, AlphaTested, 0xFFFF0000, 0x00000000, 0x00FF0000},
        {2, 255, AlphaRead, 0xFFFF0000, 0x00000000, 0x00FD0000},
        {2, 255, Plain, 0x00FF0000, 0x00000000, 0x00FD0000, White, 255},
        {2, 128, AlphaRead, 0xFFFF0000, 0x00000000, 0x007F0000},
        {3, 0, Plain, 0x00FFFFFF, 0x12345678, 0x12345678},
        {3, 255, Plain, 0x00000000, 0xFF646464, 0x00656564},
        {3, 255, Plain, 0x00FFFFFF, 0x00FFFFFF, 0x00010100},
        {3, 255, Plain, 0x00000100, 0x00006400, 0x00016500},
        {3, 255, Plain, 0x00C80000, 0x00640000, 0x00000100},
        {3, 255, Plain, 0x00010203, 0x00345678, 0x00355575},
        {3, 255, Plain, 0x00000081, 0x00808080, 0x00818000},

        {4, 0, Plain, 0x00FFFFFF, 0x12FF0001, 0x12FE0000},
        {4, 128, AlphaTested, 0xFFFFFFFF, 0x12FFFFFF, 0x12FEFEFE},
        {4, 128, AlphaRead, 0xFFFFFFFF, 0x12FFFFFF, 0x12FDFDFD},
        {4, 128, AlphaRead, 0xC8C8C8C8, 0x12C8C8C8, 0x127A7A7A},
        {4, 128, AlphaTested, 0x00FFFFFF, 0x12345678, 0x12345678, White, -1, Stretched},
        {4, 128, AlphaTested, 0x00FFFFFF, 0x12345678, 0x12000000, White, -1, Blit | Triangle},
        {4, 128, Plain, 0x00FFFFFF, 0x12345678, 0x12000000, White, 0},

        {10, 0, Plain, 0x00000000, 0x12345678, 0x12345678},
        {10, 255, Plain, 0x00000000, 0x12000000, 0x12FEFEFE},
        {10, 255, Plain, 0x00FFFFFF, 0x12FFFFFF, 0x12000000},
        {10, 1, Plain, 0x00FFFFFF, 0x00FFFFFF, 0x00FEFEFE},
        {10, 128, Plain, 0x00ABCDEF, 0x00C8C8C8, 0x00646464, 0x000000},
        {10, 255, AlphaTested, 0xFF000000, 0x00000000, 0x00FEFEFE},
        {10, 255, AlphaRead, 0xFF000000, 0x00000000, 0x00FDFDFD},
        {10, 255, AlphaRead, 0xFF0000FF, 0x000000FF, 0x00FCFC02, White, 255},

        {11, 0, Plain, 0x00000000, 0x12345678, 0x12345678},
        {11, 255, Plain, 0x00808080, 0x12C8C8C8, 0x12646464},
        {11, 128, Plain, 0x00000000, 0x00C8C9FF, 0x0064647F},
        {11, 128, Plain, 0x00FFFFFF, 0x00C8C8C8, 0x00C7C7C7},
        {11, 255, AlphaRead, 0xFF000000, 0x00FFFFFF, 0x00010101},
        {11, 255, AlphaRead, 0xFF000000, 0x00FFAB55, 0x00020100, White, 255},

        {7, 255, Plain, 0x00FFFFFF, 0x12345678, 0x12345678},
        {-1, 255, Plain, 0x00FFFFFF, 0x12345678, 0x12345678},
    };
    Check(Rgb32, cases);
}

TEST(SoftwarePixels, SixteenBits) {
    const uint32_t white = Word(31, 63, 31);
    const PixelCase cases[] = {
        {0, 0, Plain, white, 0, 0x7BEF, 0x808080},
        {0, 0, Plain, Word(31, 0, 0), 0, Word(30, 0, 0), White, 255},
        {0, 0, Keyed, white, 0, white, White, -1, AllKernels, 0x1FFFF},
        {1, 128, Plain, Word(31, 63, 0), Word(0, 0, 31), Word(15, 31, 16)},
        {1, 128, Plain, 0, Word(0, 63, 0), Word(0, 32, 0)},
        {1, 254, AlphaTested, 0xFF0000, Word(31, 0, 0), Word(1, 0, 0)},
        {1, 254, AlphaRead, 0xFF0000, Word(31, 0, 0), 0},
        {1, 128, Plain, white, 0, Word(7, 15, 7), 0x808080},
        {2, 4, Plain, white, Word(3, 5, 7), Word(3, 5, 7)},
        {2, 255, Plain, Word(0, 2, 0), Word(0, 62, 0), Word(1, 62, 0)},
        {2, 255, Plain, Word(0, 1, 0), Word(0, 63, 0), Word(0, 63, 0)},
        {2, 255, Plain, Word(15, 0, 1), Word(15, 0, 31), Word(29, 1, 31)},
        {2, 255, AlphaRead, 0x80001F, 0, Word(0, 0, 11), 0xFFFFC8},
        {2, 255, AlphaRead, 0xFF0000 | white, 0, Word(30, 62, 30)},
        {3, 255, Plain, 0, white, Word(31, 62, 31)},
        {3, 255, Plain, Word(0, 0, 5), Word(0, 0, 3), Word(1, 0, 0)},
        {3, 255, Plain, Word(1, 1, 1), white, Word(31, 62, 30)},
        {3, 255, Plain, Word(0, 2, 0), Word(31, 0, 0), Word(30, 0, 0)},
        {4, 9, Plain, white, white, Word(30, 62, 30)},
        {4, 9, Plain, white, white, Word(29, 61, 29), White, 255},
        {10, 255, Plain, 0, Word(9, 9, 9), white},
        {10, 128, Plain, Word(0, 0, 31), Word(0, 0, 31), Word(15, 31, 16)},
        {10, 255, Plain, 0, 0, Word(15, 31, 15), 0x808080},
        {11, 128, Plain, 0, Word(31, 0, 0), Word(16, 0, 0)},
        {11, 128, AlphaRead, 0xFF0000, Word(31, 0, 0), Word(15, 0, 0)},
        {11, 128, AlphaRead, 0xC80000 | Word(1, 1, 0), Word(18, 18, 0),
         Word(10, 11, 0)}, // green has more bits
        {11, 255, AlphaRead, 0xFF0000 | Word(0, 1, 0), Word(0, 63, 0), Word(0, 1, 0)},
        {11, 255, AlphaRead, 0xFF0000 | Word(0, 1, 0), Word(0, 63, 0), 0, 0xFFFFFE},
    };
    Check(Rgb16, cases);
}

// Solid colours divide the bright colour by 256, except in triangles.
TEST(SoftwarePixels, SolidColors) {
    struct {
        int format, mode, param;
        uint32_t color, target, boxed, triangle, bright = White;
    } const cases[] = {
        {Rgb32, 0, 0, 0xFF102030, 0x12345678, 0xFF102030, 0xFF102030},
        {Rgb32, 0, 0, 0xFFFFFFFF, 0x12345678, 0xFFFEFEFD, 0xFFFFFFFE, 0xFFFFFE},
        {Rgb32, 1, 128, 0x00FF0000, 0x12000000, 0x127F0000, 0x127F0000},
        {Rgb32, 2, 255, 0x00FFFFFF, 0x00F0F0F0, 0x01FFFFFF, 0x01FFFFFF},
        {Rgb32, 10, 128, 0x00FF0000, 0x12000000, 0x127F7F7F, 0x127F7F7F, 0x000000},
        {Rgb32, 10, 255, 0x00000000, 0x12000000, 0x12FEFEFE, 0x12FEFEFE},
        {Rgb16, 0, 0, 0xFFFF, 0, 0x7BEF, 0x7BEF, 0x808080},
        {Rgb16, 1, 128, Word(31, 0, 0), Word(0, 0, 31), Word(15, 0, 16), Word(15, 0, 16)},
        {Rgb16, 3, 255, 0, Word(0, 63, 0), Word(1, 62, 0), Word(1, 62, 0)},
        {Rgb16, 4, 255, 0xFFFF, 0xFFFF, Word(30, 62, 30), Word(30, 62, 30)},
        {Rgb32, 5, 255, 0x00FFFFFF, 0x12345678, 0x12345678, 0x12345678},
    };
    for (const auto& c : cases) {
        const SoftwareDrawState state{{0, 0, Width, Height}, c.mode, c.param, c.bright};
        SoftwareImage box = MakeImage(c.format, c.target), triangle = MakeImage(c.format, c.target);
        MemImgFillBox({box, state}, nullptr, c.color);
        const std::array corners = {SoftwareVertex{0, 0}, SoftwareVertex{20, 0}, SoftwareVertex{0, 20}};
        MemImgTriangle({triangle, state}, nullptr, corners, false, nullptr, c.color);
        EXPECT_EQ(box.RawPixel(6, 2), c.boxed) << std::hex << c.mode << " " << c.color;
        EXPECT_EQ(triangle.RawPixel(6, 2), c.triangle) << std::hex << c.mode << " " << c.color;
    }
}

// A palette pixel is drawn as an opaque pixel of its colour. But the key is compared with the index, and
// subtracting nothing still draws.
TEST(SoftwarePixels, Palettes) {
    const auto drawOver = [](int mode, int param, uint32_t index, uint32_t key, uint32_t target) {
        Canvas to = MakeImage(Rgb32, target);
        SoftwareImage from;
        MemImgSetup(from, Width, Height, {.format = Rgb32, .palette = true, .transparentColor = key});
        from.shared->colors[3] = from.shared->colors[5] = 0x5A112233;
        MemImgFillRect(from, nullptr, index);
        MemImgSetBlendMode(to.state, mode, param);
        MemImgBlit(to, from, 0, 0, true, nullptr);
        return to.RawPixel(6, 2);
    };
    EXPECT_EQ(drawOver(0, 255, 3, 5, 1), 0x5A112233u);
    EXPECT_EQ(drawOver(0, 255, 5, 5, 1), 1u);
    EXPECT_EQ(drawOver(0, 255, 3, 259, 1), 0x5A112233u);
    EXPECT_EQ(drawOver(1, 0, 3, 5, 0x12345678), 0x12345678u);
    EXPECT_EQ(drawOver(3, 0, 3, 5, 0x20B2BCAA), 0x00B3BDAAu);
}

namespace {

// Adding and subtracting work on the whole word, with guard bits in the lowest bits of red and green.
uint32_t PackedSum(uint32_t target, uint32_t term, bool subtracts) {
    constexpr uint32_t Guards = 0x1010100, Unguarded = 0xFEFEFF;
    if (subtracts) {
        const uint32_t difference = (target | Guards) - (term & Unguarded), kept = difference & Guards;
        return difference & (kept - (kept >> 8));
    }
    const uint32_t sum = (target & Unguarded) + (term & Unguarded), carry = sum & Guards;
    return (carry - (carry >> 8)) | ((target | term) & ~Unguarded & White) | sum;
}

// What each mode gives at 32 bits, one channel at a time.
uint32_t ByFormula(const PixelCase& c) {
    const uint32_t alpha = c.source >> 24;
    const int64_t a = c.kind < AlphaTested || (c.kind == AlphaTested && alpha == 255) ? 256 : alpha;
    const int64_t g = c.graph < 0 ? 256 : c.graph, p = c.mode == 0 || c.mode == 4 ? 256 : c.param;
    if (c.mode == 0 && c.bright == White && a * g == 65536) return c.source;
    const bool isSum = c.mode == 2 || c.mode == 3;
    uint32_t mixed = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const int64_t d = c.target >> shift & 255, bright = c.bright >> shift & 255;
        int64_t x = c.source >> shift & 255;
        if (c.mode == 10) x = 255 - x;
        if (c.bright != White) x = x * bright / 255;
        if (c.mode == 11) x = x * d >> 8;
        const int64_t result = isSum         ? (a * g == 65536 ? x * p / 255 : x * p * a * g >> 24)
                               : c.mode == 4 ? x * d * a * g >> 24
                                             : d + ((x - d) * p * a * g >> 24);
        mixed |= uint32_t(result) << shift;
    }
    return isSum ? PackedSum(c.target, mixed, c.mode == 3) : mixed | (c.target & ~White);
}

// Draws a row of different pixels at its own size.
void DrawRow(Canvas& to, const SoftwareImage& from, Kernel kernel, bool transparent,
             const SoftwareImage* weights) {
    const std::array corners = {SoftwareVertex{0, 0, 0, 0}, SoftwareVertex{64, 0, 64, 0},
                                SoftwareVertex{0, 64, 0, 64}};
    if (kernel == Blit) MemImgBlit(to, from, 0, 0, transparent, weights);
    if (kernel == Stretched) MemImgStretchBlit(to, from, 0, 0, from.width, 2, transparent, weights);
    if (kernel == Triangle) MemImgTriangle(to, &from, corners, transparent, weights, 0);
}

} // namespace

TEST(SoftwarePixels, AgreeWithTheFormulas) {
    constexpr int Count = 19;
    std::mt19937 random(7);
    const auto below = [&](uint32_t limit) { return uint32_t(random() % limit); };
    const int modes[] = {0, 1, 2, 3, 4, 10, 11};
    for (int i = 0; i < 10000; ++i) {
        PixelCase all{modes[below(7)], int(below(254)) + 1, SourceKind(below(4)), 0, 0, 0};
        if (below(2)) all.bright = random() & White;
        const Kernel kernel = Kernel(1 << below(3));
        const bool hasGraph = below(2), palette = all.kind < AlphaTested && below(2);
        if (kernel == Blit && all.kind == AlphaRead && all.mode == 0) continue; // may copy alpha too

        SoftwareImage from, graph, target;
        MemImgSetup(from, Count, 1,
                    {.palette = palette, .alpha = all.kind >= AlphaTested, .transparentColor = 200});
        MemImgSetupPlain(graph, Count, 1, Grey8);
        MemImgSetupPlain(target, Count, 1, Rgb32);
        std::vector<PixelCase> cases(Count, all);
        for (int x = 0; PixelCase & c : cases) {
            c.source =
                palette ? uint32_t(random()) & White : uint32_t(random()) | (below(4) ? 0x01000000 : ~White);
            c.target = uint32_t(random());
            if (hasGraph) c.graph = graph.pixels[x] = uint8_t(random());
            if (palette)
                from.shared->colors[from.pixels[x] = uint8_t(x)] = c.source;
            else
                std::memcpy(from.At(x, 0), &c.source, 4);
            std::memcpy(target.At(x++, 0), &c.target, 4);
        }
        Canvas to = target;
        MemImgSetBlendGraphParams(to.state, 128, 255);
        MemImgSetBlendMode(to.state, all.mode, all.param);
        MemImgSetBright(to.state, all.bright);
        DrawRow(to, from, kernel, all.kind == Keyed || all.kind == AlphaTested, hasGraph ? &graph : nullptr);
        for (int x = 0; const PixelCase& c : cases)
            ASSERT_EQ(to.RawPixel(x++, 0), ByFormula(c))
                << std::hex << "mode " << c.mode << " param " << c.param << " kind " << c.kind << " source "
                << c.source << " target " << c.target << " bright " << c.bright << " graph " << c.graph
                << " kernel " << kernel << " palette " << palette;
    }
}

// Processors differ in the size of their vectors, but pictures must not differ.
TEST(SoftwarePixels, AgreeOnEveryProcessor) {
    std::mt19937 random(9);
    for (int i = 0; i < 20000; ++i) {
        BlendRule rule{BlendRule::Mode(random() % 6), BlendRule::Source(random() % 5), random() % 2 == 0,
                       random() % 2 == 0};
        rule.param = uint32_t(random() % 255) + 1;
        rule.bright = uint32_t(random());
        rule.inverted = rule.mode == BlendRule::Blend && random() % 2;
        rule.paintsClear = rule.mode == BlendRule::Multiply && random() % 2;
        constexpr int Count = 21;
        std::array<uint32_t, Count> from, narrow, usual;
        std::array<uint8_t, Count> weights;
        for (size_t pixel = 0; pixel < Count; ++pixel) {
            from[pixel] = uint32_t(random()) | (random() % 3 ? 0 : 0xFF000000);
            if (random() % 3 == 0) from[pixel] &= 0xFFFFFF;
            narrow[pixel] = usual[pixel] = uint32_t(random());
            weights[pixel] = uint8_t(random());
        }
        rule.key = from[3];
        const int count = int(random() % Count) + 1;
        Rows32<16>::Choose(rule)(rule, narrow.data(), from.data(), weights.data(), count);
        ChooseBlendRow32(rule)(rule, usual.data(), from.data(), weights.data(), count);
        ASSERT_EQ(narrow, usual) << "mode " << rule.mode << " source " << rule.source << " count " << count;
    }
}
