/*
 * Fits the screen picture into the client area and converts points between the two with integers.
 * PictureArea supplies the rectangle that both conversions expect. Products are formed in 64 bits,
 * since two int factors could overflow.
 */
#include "library/window/ScreenScaling.h"

#include <cstdint>

namespace ReRuv {
namespace {

int Scale(int value, int from, int to) { return int(int64_t(value) * to / from); }

// An enlarged pixel covers several points: gives the first, which leads back to the same pixel.
int FirstPointOf(int pixel, int from, int to) {
    // With 640 pixels on 1440 points, pixel 1 starts at 2.25 and gives point 3; point 2 would lead
    // back to pixel 0.
    const int64_t product = int64_t(pixel) * to;
    return int(product / from + (product % from > 0));
}

} // namespace

IntRect PictureArea(IntSize client, IntSize screen, bool keepShape) {
    if (client.width <= 0 || client.height <= 0 || screen.width <= 0 || screen.height <= 0) return {};
    IntSize size = client;
    if (keepShape) {
        // Compares the two shapes by cross products, without division. A 1920 by 1080 client is
        // wider than a 640 by 480 screen, so the height is filled, the width becomes 1440 and the
        // picture starts at 240.
        const bool isWide = int64_t(client.width) * screen.height > int64_t(client.height) * screen.width;
        if (isWide)
            size.width = Scale(screen.width, screen.height, client.height);
        else
            size.height = Scale(screen.height, screen.width, client.width);
    }
    const int left = (client.width - size.width) / 2, top = (client.height - size.height) / 2;
    return {left, top, left + size.width, top + size.height};
}

IntPoint ScreenPointToImage(IntPoint point, const IntRect& pictureArea, IntSize screen) {
    if (pictureArea.IsEmpty()) return point;
    const auto toPixel = [](int distance, int length, int pixels) { // rounds down, also left of the picture
        const int64_t product = int64_t(distance) * pixels;
        // Division cuts towards zero, so a negative remainder needs one less: one point left of
        // the picture gives pixel -1, not 0.
        return int(product / length - (product % length < 0));
    };
    return {toPixel(point.x - pictureArea.left, pictureArea.Width(), screen.width),
            toPixel(point.y - pictureArea.top, pictureArea.Height(), screen.height)};
}

IntPoint ImagePointToScreen(IntPoint pixel, const IntRect& pictureArea, IntSize screen) {
    if (pictureArea.IsEmpty() || screen.width <= 0 || screen.height <= 0) return pixel;
    return {pictureArea.left + FirstPointOf(pixel.x, screen.width, pictureArea.Width()),
            pictureArea.top + FirstPointOf(pixel.y, screen.height, pictureArea.Height())};
}

} // namespace ReRuv
