/*
 * Draws the program's icon from formulas at the first call and hands out the same pixels after
 * that.
 */
#include "library/window/GameIcon.h"

#include <cmath>
#include <cstdlib>

namespace ReRuv {
namespace {

uint32_t Mix(uint32_t from, uint32_t to, double share) {
    // Blends each 8-bit channel by itself and leaves the top byte 0, so PixelAt adds the opaque
    // 0xFF.
    uint32_t color = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const double a = from >> shift & 255, b = to >> shift & 255;
        color |= uint32_t(std::lround(a + (b - a) * share)) << shift;
    }
    return color;
}

// A cut gem: four facets of different light on a dark rounded ground.
uint32_t PixelAt(double x, double y) {
    constexpr double Corner = 0.3;
    // Distances count only within a corner: at (0.9, 0.9) it is 0.28, inside the ground, and at
    // (0.95, 0.95) it is 0.35, which gives an empty pixel.
    const double cornerX = std::max(std::abs(x) - (1 - Corner), 0.0),
                 cornerY = std::max(std::abs(y) - (1 - Corner), 0.0);
    if (std::hypot(cornerX, cornerY) > Corner) return 0;
    if (std::abs(x) / 0.62 + std::abs(y) / 0.78 > 1) return 0xFF000000 | Mix(0x2A3550, 0x161B2C, (y + 1) / 2);
    // Gives 0.9 at the upper left, 0.55 at the upper right and lower left, and 0.2 at the lower
    // right.
    const double light = (x < 0 ? 0.55 : 0.2) + (y < 0 ? 0.35 : 0.0);
    const bool table = std::abs(x) / 0.62 + std::abs(y) / 0.78 < 0.45;
    return 0xFF000000 | Mix(0x0F6B7A, 0xBFF6EE, table ? std::min(light + 0.25, 1.0) : light);
}

} // namespace

const GameIconPixels& GameIcon() {
    static const GameIconPixels pixels = [] {
        GameIconPixels drawn{};
        for (int y = 0; y < GameIconSide; ++y)
            for (int x = 0; x < GameIconSide; ++x)
                drawn[size_t(y * GameIconSide + x)] =
                    PixelAt((x + 0.5) / GameIconSide * 2 - 1, (y + 0.5) / GameIconSide * 2 - 1);
        return drawn;
    }();
    return pixels;
}

} // namespace ReRuv
