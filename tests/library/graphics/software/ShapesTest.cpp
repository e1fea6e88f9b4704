// Which pixels shapes and images reach, and which source pixel lands where.
#include "library/graphics/software/SoftwareDraw.h"
#include "tests/library/graphics/software/Canvas.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <functional>
#include <numbers>
#include <random>
#include <string>

using namespace ReRuv;

namespace {

// PixelAt and Text read four bytes for each pixel, so only images in the default format can be
// read back through them. Text shows untouched pixels as '.', so the pictures also rely on new
// memory being zero.
SoftwareImage MakeImage(int width, int height, int format = Rgb32) {
    SoftwareImage image;
    EXPECT_EQ(MemImgSetupPlain(image, width, height, format), 0);
    return image;
}

// The pitch counts bytes, so the row is found before the cast and the column after it, where one
// step is a whole pixel. Nothing checks x and y. The pointer is writable even for a const image,
// which is how Letters fills its pixels.
uint32_t* PixelAt(const SoftwareImage& image, int x, int y) {
    return reinterpret_cast<uint32_t*>(image.pixels + y * image.shared->pitch) + x;
}

// An image whose pixels are letters, row by row from "a".
SoftwareImage Letters(int width, int height) {
    SoftwareImage image = MakeImage(width, height);
    // With a width of 3, i = 4 is column 1 of row 1 and gets 'e'. More than 26 pixels would run
    // past 'z'.
    for (int i = 0; i < width * height; ++i) *PixelAt(image, i % width, i / width) = uint32_t('a' + i);
    image.shared->transparent = false;
    return image;
}

// Every row starts with a line break, so an expected picture begins with "\n" and has none at its
// end. A pixel of 0 becomes '.', and of any other value only the lowest byte is kept as the
// character.
std::string Text(const SoftwareImage& image) {
    std::string text;
    for (int y = 0; y < image.height; ++y) {
        text += "\n";
        for (int x = 0; x < image.width; ++x)
            text += *PixelAt(image, x, y) ? char(*PixelAt(image, x, y)) : '.';
    }
    return text;
}

// Each call draws on a new image, so no picture can depend on the one before it.
std::string Drawn(int width, int height, const std::function<void(Canvas&)>& draw) {
    Canvas image = MakeImage(width, height);
    draw(image);
    return Text(image);
}

} // namespace

TEST(SoftwareShapes, Lines) {
    const auto line = [](int x1, int y1, int x2, int y2) {
        return Drawn(6, 5, [=](Canvas& to) { MemImgLine(to, x1, y1, x2, y2, '#'); });
    };
    // The end point isn't drawn: from 0 to 4 the columns 0 to 3 are coloured, and from 4 to 0 the
    // columns 4 to 1.
    EXPECT_EQ(line(0, 0, 4, 0), "\n####..\n......\n......\n......\n......");
    EXPECT_EQ(line(4, 0, 0, 0), "\n.####.\n......\n......\n......\n......");
    // The line falls half a row per column, and halves go to the next row: column 1 at 0.5 lands
    // in row 1, column 3 at 1.5 in row 2.
    EXPECT_EQ(line(0, 0, 4, 2), "\n#.....\n.##...\n...#..\n......\n......");
    EXPECT_EQ(line(0, 0, 4, 4), "\n#.....\n.#....\n..#...\n...#..\n......");
    // A line whose start is also its end has no pixels, because the end is left out.
    EXPECT_EQ(line(3, 3, 3, 3), "\n......\n......\n......\n......\n......");
    EXPECT_EQ(line(-50, 1, 50, 1), "\n......\n######\n......\n......\n......");
    EXPECT_EQ(line(2, 2, 2, -20), "\n..#...\n..#...\n..#...\n......\n......");
    EXPECT_EQ(line(6, 0, 9, 9), "\n......\n......\n......\n......\n......");

    // The line ends beyond the last column, so it leaves the area halfway.
    Canvas wide = MakeImage(100, 100);
    // The line moves one column in 50 rows. In row 24 it is at 99.48, which is still column 99; in
    // row 25 it is at 99.5, which rounds to column 100, outside the image.
    MemImgLine(wide, 99, 0, 100, 50, '#');
    EXPECT_EQ(*PixelAt(wide, 99, 24), uint32_t('#'));
    EXPECT_EQ(*PixelAt(wide, 99, 25), 0u);

    // An end that is cut off just beyond the area must still be moved along the line.
    Canvas screen = MakeImage(640, 480);
    // The line falls 32 rows in 2000 columns, 0.016 per column. It leaves the last row, 479, when
    // 470 + 0.016 x reaches 479.5, at x = 593.75, so the columns 0 to 593 are coloured: 594
    // pixels. A cut end that kept its old row would change the slope and this number.
    MemImgLine(screen, 0, 470, 2000, 502, '#');
    EXPECT_EQ(std::ranges::count(Text(screen), '#'), 594);
}

TEST(SoftwareShapes, CirclesAndOvals) {
    // The centre is pixel (4, 3), the middle of the 9 x 7 picture. The flag "shifted" sets both
    // shifts of the oval at once.
    const auto oval = [](int radiusX, int radiusY, bool filled, bool shifted = false) {
        return Drawn(
            9, 7, [=](Canvas& to) { MemImgOval(to, 4, 3, radiusX, radiusY, '#', filled, shifted, shifted); });
    };
    EXPECT_EQ(oval(1, 1, true),
              "\n.........\n.........\n....#....\n...###...\n....#....\n.........\n.........");
    EXPECT_EQ(oval(1, 1, false),
              "\n.........\n.........\n....#....\n...#.#...\n....#....\n.........\n.........");
    EXPECT_EQ(oval(2, 1, true),
              "\n.........\n.........\n....#....\n..#####..\n....#....\n.........\n.........");
    EXPECT_EQ(oval(1, 2, true),
              "\n.........\n....#....\n....#....\n...###...\n....#....\n....#....\n.........");
    EXPECT_EQ(oval(3, 2, true),
              "\n.........\n...###...\n.#######.\n.#######.\n.#######.\n...###...\n.........");
    // A negative radius counts like the positive one: this is the edge of the filled oval of radii
    // 3 and 2 above.
    EXPECT_EQ(oval(-3, 2, false),
              "\n.........\n...###...\n.##...##.\n.#.....#.\n.##...##.\n...###...\n.........");
    EXPECT_EQ(oval(2, 3, true),
              "\n...###...\n...###...\n..#####..\n..#####..\n..#####..\n...###...\n...###...");
    // Without shifts this oval takes columns 1 to 7 and rows 1 to 5. With both it loses the last
    // column and the last row, so it is 6 by 4 pixels, exactly twice the radii, with its centre
    // between pixels.
    EXPECT_EQ(oval(3, 2, true, true),
              "\n.........\n...##....\n.######..\n.######..\n...##....\n.........\n.........");
    // One upright bar and one level bar couldn't be equal, so an oval with a zero radius must not
    // be drawn as a bar.
    EXPECT_EQ(oval(0, 2, true), oval(2, 0, true));

    const auto circle = [](int radius, bool filled) {
        return Drawn(9, 7, [=](Canvas& to) { MemImgCircle(to, 4, 3, radius, '#', filled); });
    };
    EXPECT_EQ(circle(0, true),
              "\n.........\n.........\n.........\n....#....\n.........\n.........\n.........");
    EXPECT_EQ(circle(2, true),
              "\n.........\n...###...\n..#####..\n..#####..\n..#####..\n...###...\n.........");
    // A dot just outside the image must show when its shift moves it inside.
    EXPECT_EQ(Drawn(2, 1, [](Canvas& to) { MemImgCircle(to, 2, 0, 0, '#', false, true); }), "\n.#");
    // Circles and ovals have functions of their own, which must agree pixel by pixel. From radius
    // 5 on the shape passes all four sides of the picture, so the cutting at the edges is compared
    // too.
    for (int radius = 1; radius < 9; ++radius) {
        EXPECT_EQ(circle(radius, true), oval(radius, radius, true)) << radius;
        EXPECT_EQ(circle(radius, false), oval(radius, radius, false)) << radius;
    }
}

// Filled circles and ovals must blend each pixel once.
TEST(SoftwareShapes, FilledRoundsBlendEvenly) {
    Canvas to = MakeImage(60, 60);
    // The area cuts both shapes: the circle would reach from 2 to 58, the oval from column 1 and
    // down to row 51. Cut rows must blend evenly as well.
    MemImgSetDrawArea(to.state, {5, 5, 55, 50});
    MemImgSetBlendMode(to.state, 1, 128);
    MemImgCircle(to, 30, 30, 28, 0xFFFFFF, true);
    MemImgOval(to, 10, 48, 9, 3, 0, true); // partly over the circle, partly over black
    for (int i = 0; i < 3600; ++i) {
        const uint32_t pixel = *PixelAt(to, i % 60, i / 60);
        // White at half strength over black gives 7F, and black at half strength over that gives
        // 3F. A pixel that is blended twice would show as about BF in the circle or about 1F in
        // the oval, and neither value is allowed here.
        EXPECT_TRUE(pixel == 0 || pixel == 0x7F7F7F || pixel == 0x3F3F3F) << i;
    }
}

TEST(SoftwareShapes, Triangles) {
    const auto triangle = [](std::array<SoftwareVertex, 3> corners) {
        // Without a source image the triangle is filled with the plain colour.
        return Drawn(6, 6, [=](Canvas& to) { MemImgTriangle(to, nullptr, corners, false, nullptr, '#'); });
    };
    // Both ends of a row are coloured, unlike the end of a line: row 0 has the five columns 0 to
    // 4. The lowest row is left out, so the corner at (0, 4) doesn't show.
    const std::string expected = "\n#####.\n####..\n###...\n##....\n......\n......";
    // The same corners in the same direction, each time with another one first. The start must not
    // matter.
    EXPECT_EQ(triangle({{{0, 0}, {4, 0}, {0, 4}}}), expected);
    EXPECT_EQ(triangle({{{0, 4}, {0, 0}, {4, 0}}}), expected);
    EXPECT_EQ(triangle({{{4, 0}, {0, 4}, {0, 0}}}), expected);
    // The middle corner splits the right side into two edges. Row 1 reaches from 0.4, rounded to
    // 0, to that corner at column 1. In row 4 the sides are at 1.6 and 1.75, so both give column 2
    // and one pixel remains.
    EXPECT_EQ(triangle({{{0, 0}, {1, 1}, {2, 5}}}), "\n#.....\n##....\n.#....\n.#....\n..#...\n......");
    // Three corners on one line enclose nothing, so not even that line is drawn.
    EXPECT_EQ(triangle({{{0, 0}, {2, 2}, {4, 4}}}), "\n......\n......\n......\n......\n......\n......");
}

TEST(SoftwareShapes, LargeBoxesEndWhereTheyShould) {
    const SoftwareImage image = MakeImage(300, 300);
    // The canvas shares its pixels with the image, so the loop below can read from the image what
    // was drawn on the canvas.
    Canvas to = image;
    MemImgSetDrawArea(to.state, {0, 10, 300, 290});
    // No box means the whole image, which is still cut to the draw area: rows 10 to 289 are
    // filled.
    MemImgFillBox(to, nullptr, '#');
    for (int i = 0; i < 300 * 300; ++i)
        ASSERT_EQ(*PixelAt(image, i % 300, i / 300), i / 300 >= 10 && i / 300 < 290 ? uint32_t('#') : 0u)
            << i;
}

TEST(SoftwareShapes, StretchedImages) {
    const auto stretch = [](int width, int x1, int x2, IntRect area = {0, 0, 9, 1}) {
        return Drawn(9, 1, [&](Canvas& to) {
            MemImgSetDrawArea(to.state, area);
            MemImgStretchBlit(to, Letters(width, 1), x1, 0, x2, 1, false, nullptr);
        });
    };
    // Column i takes source pixel i * 3 / 7, rounded down: column 2 gives 6 / 7 and is still 'a',
    // column 3 gives 9 / 7 and is 'b'.
    EXPECT_EQ(stretch(3, 0, 7), "\naaabbcc..");
    // Swapped ends mirror the image, but the steps still run from the left. So the three columns
    // go to 'c' here, and the result isn't the exact mirror image of the line above.
    EXPECT_EQ(stretch(3, 7, 0), "\ncccbbaa..");
    // Cutting off columns on the left must move the start in the source along: column 2 is still
    // 'a', as in the uncut picture.
    EXPECT_EQ(stretch(3, 0, 7, {2, 0, 9, 1}), "\n..abbcc..");
    // Columns 0, 1 and 2 take the source pixels 0, 7 / 3 and 14 / 3, rounded down to 0, 2 and 4.
    // The letters between are dropped, not mixed in.
    EXPECT_EQ(stretch(7, 0, 3), "\nace......");
    EXPECT_EQ(stretch(3, 4, 4), "\n.........");
    // Widths that overflow when they are computed in too few bits.
    EXPECT_EQ(stretch(3, -65527, 9), "\nccccccccc");
    // A width of 4,000,000,000 doesn't fit in a signed 32-bit number. The picture shows its very
    // middle, which lies in the second of three letters.
    EXPECT_EQ(stretch(3, -2000000000, 2000000000), "\nbbbbbbbbb");
}

TEST(SoftwareShapes, TurnedImages) {
    // The angle is in radians. One scale is used for both directions.
    const auto turned = [](int width, int height, double angle, float scale = 1, bool turnX = false) {
        return Drawn(9, 7, [=](Canvas& to) {
            MemImgRotateBlit(to, Letters(width, height), 4, 3, float(angle), scale, scale, false, turnX,
                             false, nullptr);
        });
    };
    const double half = std::numbers::pi;
    // The middle of the image goes to pixel (4, 3): here that is 'e'.
    EXPECT_EQ(turned(3, 3, 0),
              "\n.........\n.........\n...abc...\n...def...\n...ghi...\n.........\n.........");
    // Positive angles turn clockwise: the upper row "abcd" becomes the right column, read
    // downwards.
    EXPECT_EQ(turned(4, 2, half / 2),
              "\n.........\n....ea...\n....fb...\n....gc...\n....hd...\n.........\n.........");
    // An even size has no middle pixel, so turning moves it by one: this image takes columns 3 to
    // 6, while the unturned one below that is also 4 pixels wide takes columns 2 to 5.
    EXPECT_EQ(turned(4, 2, half),
              "\n.........\n.........\n.........\n...hgfe..\n...dcba..\n.........\n.........");
    // Each target pixel takes one source pixel, so at 45 degrees some are met twice, as 'k' is,
    // and others not at all, as 'b', 'e', 'h' and 'n'.
    EXPECT_EQ(turned(4, 4, half / 4),
              "\n.........\n....a....\n...ifc...\n..mjkgd..\n...okl...\n....p....\n.........");
    EXPECT_EQ(turned(2, 2, 0, 2),
              "\n.........\n..aabb...\n..aabb...\n..ccdd...\n..ccdd...\n.........\n.........");
    EXPECT_EQ(turned(4, 2, 0, 1, true),
              "\n.........\n.........\n...dcba..\n...hgfe..\n.........\n.........\n.........");
    EXPECT_EQ(turned(3, 3, 1, 0),
              "\n.........\n.........\n.........\n.........\n.........\n.........\n.........");
}

TEST(SoftwareShapes, ADotBecomesAWholeBarAtEveryAngle) {
    for (int degrees = 0; degrees < 360; degrees += 20) {
        const std::string bar = Drawn(100, 100, [=](Canvas& to) {
            const float angle = float(degrees * std::numbers::pi / 180);
            MemImgRotateBlit(to, Letters(1, 1), 50, 50, angle, 32, 16, false, false, false, nullptr);
        });
        // The area is 512 pixels at any angle; the tolerance of 10 is for the steps along slanted
        // edges. Half the diagonal of the bar is about 18 pixels, so around (50, 50) nothing is
        // cut off.
        EXPECT_NEAR(std::ranges::count(bar, 'a'), 32 * 16, 10) << degrees;
    }
}

// Different ways to draw the same picture.
TEST(SoftwareShapes, WaysToTheSamePicture) {
    const SoftwareImage letters = Letters(5, 4);
    const auto drawn = [](const std::function<void(Canvas&)>& draw) { return Drawn(9, 7, draw); };
    const std::string plain = drawn([&](Canvas& to) { MemImgBlit(to, letters, 2, 1, false, nullptr); });
    EXPECT_EQ(plain, "\n.........\n..abcde..\n..fghij..\n..klmno..\n..pqrst..\n.........\n.........");
    // The corners go upper left, upper right, lower left, lower right. The right and lower ones
    // lie one past the last pixel: 2 + 5 = 7 and 1 + 4 = 5.
    const std::array<IntPoint, 4> corners{{{2, 1}, {7, 1}, {2, 5}, {7, 5}}};
    EXPECT_EQ(drawn([&](Canvas& to) { MemImgQuad(to, letters, corners, false, nullptr); }), plain);
    EXPECT_EQ(drawn([&](Canvas& to) {
                  // Mirrored in both directions twice, at an unchanged size, the letters must come
                  // back to their places.
                  Canvas mirrored = MakeImage(5, 4);
                  MemImgStretchBlit(mirrored, letters, 5, 4, 0, 0, false, nullptr);
                  MemImgStretchBlit(to, mirrored, 7, 5, 2, 1, false, nullptr);
              }),
              plain);
}

// Scripts may pass any numbers. The sanitizers watch the memory.
TEST(SoftwareShapes, SurviveExtremeArguments) {
    // A fixed seed makes a failing run repeatable with the same compiler. Another compiler may
    // evaluate the arguments of a call in another order and so hand out the numbers differently.
    std::mt19937 random(11);
    const auto pick = [&](std::initializer_list<int> values) {
        return values.begin()[random() % values.size()];
    };
    // The values lie around image sizes, powers of two and the ends of int. The last entry is
    // evaluated on every call, so each number takes two steps of the generator. It gives -16 to
    // 47, around the edges of the 40 x 30 image.
    const auto number = [&] {
        return pick({0,
                     1,
                     2,
                     7,
                     30,
                     -1,
                     -5,
                     -40,
                     4095,
                     4097,
                     8192,
                     32768,
                     65536,
                     -65536,
                     1 << 24,
                     -(1 << 24),
                     INT32_MAX,
                     INT32_MIN,
                     INT32_MAX - 1,
                     int(random() % 64) - 16});
    };
    const auto factor = [&] {
        const float values[] = {0, 1, 0.5f, -1, 1e-9f, 1e9f, 3.7f, 1e30f, NAN, INFINITY, -0.3f};
        return values[random() % std::size(values)];
    };
    // The loop compares no pictures. A round fails by crashing, by a sanitizer report or by an
    // image that can't be made.
    for (int i = 0; i < 20000; ++i) {
        const int format = pick({Rgb16, Rgb32});
        Canvas to = MakeImage(40, 30, format);
        SoftwareImage from, part;
        const bool palette = random() % 4 == 0;
        MemImgSetup(from, 1 + int(random() % 20), 1 + int(random() % 20),
                    {.format = format, .palette = palette, .alpha = random() % 2 == 0});
        // A rectangle that doesn't fit leaves the part invalid. Then the whole image is drawn, so
        // that the round isn't wasted.
        MemImgMakeSubImage(part, from, number(), number(), number(), number());
        if (!MemImgIsValid(part)) part = from;
        const SoftwareImage graph = MakeImage(3, 3, Grey8);
        const SoftwareImage* weights = random() % 3 ? nullptr : &graph;
        MemImgSetDrawArea(to.state, {number(), number(), number(), number()});
        // Random areas are often empty, and nothing would be drawn in them, so half of the rounds
        // take the whole image instead.
        if (random() % 2) MemImgSetDrawArea(to.state, {0, 0, 40, 30});
        MemImgSetBlendMode(to.state, pick({0, 1, 2, 3, 4, 10, 11}), number());
        MemImgSetBright(to.state, random() % 2 ? 0xFFFFFF : uint32_t(random()));
        const bool transparent = random() % 2 == 0;
        const int x1 = number(), y1 = number(), x2 = number(), y2 = number();
        switch (random() % 9) {
        case 0: MemImgBlit(to, part, x1, y1, transparent, weights); break;
        case 1: MemImgStretchBlit(to, part, x1, y1, x2, y2, transparent, weights); break;
        case 2:
            MemImgRotateBlit(to, part, x1, y1, factor(), factor(), factor(), transparent, random() % 4 == 0,
                             random() % 4 == 0, weights);
            break;
        case 3: {
            const std::array<IntPoint, 4> corners{{{x1, y1}, {x2, y1}, {number(), y2}, {number(), number()}}};
            MemImgQuad(to, part, corners, transparent, weights);
            break;
        }
        case 4: {
            const std::array<SoftwareVertex, 3> corners{{{x1, y1}, {x2, y2}, {number(), number()}}};
            MemImgTriangle(to, nullptr, corners, transparent, weights, uint32_t(random()));
            break;
        }
        case 5: {
            const IntRect box{x1, y1, x2, y2};
            MemImgFillBox(to, &box, uint32_t(random()));
            break;
        }
        case 6: MemImgLine(to, x1, y1, x2, y2, uint32_t(random())); break;
        // The remainder limits the size but keeps the sign: -65536 % 5000 is -536, so negative
        // radii still occur. The random "transparent" serves as the flag for filling here.
        case 7: MemImgCircle(to, x1 % 100, y1 % 100, x2 % 5000, uint32_t(random()), transparent); break;
        default:
            MemImgOval(to, x1 % 100, y1 % 100, x2 % 5000, y2 % 5000, uint32_t(random()), transparent, true);
        }
    }
}
