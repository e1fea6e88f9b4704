/*
 * Changes pixels in place by treating each as a number of up to four bytes. Fills and circles
 * compute one pixel value and hand it to `FillSpan`, which cuts off columns and rows, so their
 * callers may pass places outside of the image. The mirrors swap bytes without looking at colours.
 * `BltHalfScaleAverage` stands apart: it takes raw pointers and pitches and must split pixels into
 * channels. Starting and ending the manager have to alternate, which `started` keeps track of.
 */
#include "library/image/ImageDrawing.h"

#include "library/image/ColorValue.h"
#include "library/image/Premultiply.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

namespace ReRuv {
namespace {

bool started = false;

// `right` is exclusive.
void FillSpan(BaseImage& image, int64_t left, int64_t right, int64_t y, uint32_t pixel) {
    // The clipping is done in 64 bits, and only then are the coordinates narrowed to int.
    left = std::max<int64_t>(left, 0);
    right = std::min<int64_t>(right, image.width);
    if (y < 0 || y >= image.height || left >= right) return;
    const int bytes = image.format.bytesPerPixel;
    uint8_t* row = image.At(int(left), int(y));
    if (bytes == 1) {
        std::memset(row, int(pixel & 255), size_t(right - left));
        return;
    }
    // Copies the low bytes of the number: in a format of 3 bytes, 0x112233 is stored as 33 22 11.
    for (; left < right; ++left, row += bytes) std::memcpy(row, &pixel, size_t(bytes));
}

bool HasSmallPixels(const BaseImage& image) {
    return image.format.kind == PlainPixels && image.format.bytesPerPixel >= 1 &&
           image.format.bytesPerPixel <= 4;
}

// Each channel is summed on its own, so no carry runs into its neighbour. The result is rounded
// down: 255, 255, 0, 0 give 510 / 4 = 127.
uint32_t AverageChannels(const ColorFormat& format, const std::array<uint32_t, 4>& pixels) {
    uint32_t average = 0;
    for (const ChannelBits& channel : {format.red, format.green, format.blue, format.alpha}) {
        uint32_t sum = 0;
        for (uint32_t pixel : pixels) sum += channel.Of(pixel);
        average |= sum / 4 << channel.shift;
    }
    // Unused bits come out as 1, whatever the four pixels held.
    return average | format.unused.mask;
}

} // namespace

int FillBaseImageColor(BaseImage& image, int red, int green, int blue, int alpha) {
    return FillBaseImageRect(image, 0, 0, image.width, image.height, red, green, blue, alpha);
}

int FillBaseImageRect(BaseImage& image, int x, int y, int width, int height, int red, int green, int blue,
                      int alpha) {
    if (x >= image.width || y >= image.height || width <= 0 || height <= 0) return -1;
    // Formats that can't be filled stay unchanged and still give 0, whereas the circle gives -1
    // for them.
    if (!HasSmallPixels(image)) return 0;
    const uint32_t pixel = image.format.bytesPerPixel == 1
                               ? uint32_t(red)
                               : MakeColorValue(image.format, red, green, blue, alpha);
    const int64_t bottom = std::min<int64_t>(int64_t(y) + height, image.height);
    for (int64_t row = std::max(y, 0); row < bottom; ++row)
        FillSpan(image, x, int64_t(x) + width, row, pixel);
    return 0;
}

int DrawBaseImageCircle(BaseImage& image, int x, int y, int radius, int red, int green, int blue, int alpha,
                        bool filled) {
    if (radius < 0 || !HasSmallPixels(image)) return -1;
    // Unlike in `FillBaseImageRect`, `red` is a real level here even for a palette, and the
    // nearest index is drawn.
    const uint32_t pixel = MakeColorValue(image.format, red, green, blue, alpha);
    const int64_t middleX = x, middleY = y;
    // A row can come up several times, first with its widest span: only that one is filled.
    std::vector<bool> done(size_t(image.height));
    const auto fill = [&](int64_t row, int64_t reach) {
        // The range must be tested first, as `done` has entries only for rows of the image.
        if (row < 0 || row >= image.height || done[size_t(row)]) return;
        done[size_t(row)] = true;
        FillSpan(image, middleX - reach, middleX + reach + 1, row, pixel);
    };
    const auto dot = [&](int64_t right, int64_t down) {
        for (int64_t column : {middleX - right, middleX + right})
            for (int64_t row : {middleY - down, middleY + down})
                FillSpan(image, column, column + 1, row, pixel);
    };

    if (filled) fill(middleY, radius);
    // Walks one eighth of the circle in whole numbers and mirrors it to the others; the sign of
    // `error` tells when `down` must shrink. Radius 2 starts with `error` -1 and marks (0, 2),
    // then with 5 marks (1, 2), after which `down` is 1 and the loop ends. Radius 0 gives a single
    // pixel.
    int64_t across = 0, down = radius, error = 3 - 2 * down;
    for (; across <= down; ++across) {
        if (filled) {
            fill(middleY + across, down);
            fill(middleY - across, down);
            // The row at `down` is filled only when `down` is about to shrink, because `across` is
            // then at its widest for that row. Filling earlier would mark it as done with too
            // short a span.
            if (error >= 0) {
                fill(middleY + down, across);
                fill(middleY - down, across);
            }
        } else {
            dot(down, across);
            dot(across, down);
        }
        if (error < 0)
            error += 4 * across + 6;
        else
            error += 4 * (across - down--) + 10;
    }
    return 0;
}

int MirrorBaseImageX(BaseImage& image) {
    if (image.width == 0 || image.height == 0) return -1;
    if (!HasSmallPixels(image)) return 0;
    const int bytes = image.format.bytesPerPixel;
    // The sides meet in the middle, so a middle column stays: width 5 swaps 0 with 4 and 1 with 3.
    for (int y = 0; y < image.height; ++y)
        for (int left = 0, right = image.width - 1; left < right; ++left, --right)
            std::swap_ranges(image.At(left, y), image.At(left, y) + bytes, image.At(right, y));
    return 0;
}

int MirrorBaseImageY(BaseImage& image) {
    if (image.format.IsCompressed()) return -1;
    if (!HasSmallPixels(image)) return 0;
    // Only the pixels are swapped, not the padding up to the pitch.
    const int64_t bytes = int64_t(image.width) * image.format.bytesPerPixel;
    for (int top = 0, bottom = image.height - 1; top < bottom; ++top, --bottom)
        std::swap_ranges(image.Row(top), image.Row(top) + bytes, image.Row(bottom));
    return 0;
}

int BltHalfScaleAverage(const ColorFormat& format, uint8_t* target, int targetPitch, const uint8_t* source,
                        int sourcePitch, int width, int height) {
    if (width <= 0 || height <= 0 || (width % 2 && width != 1) || (height % 2 && height != 1)) return -1;
    if (format.IsChannelFormat() || (format.bitDepth != 16 && format.bitDepth != 32)) return -1;
    const int bytes = format.bytesPerPixel;
    // A step of 0 reads the same pixel again, so a side of 1 needs no other divisor: in a 1 x 1
    // image all four reads agree and the average equals the pixel.
    const int stepX = width > 1 ? bytes : 0, stepY = height > 1 ? sourcePitch : 0;
    for (int y = 0; y < std::max(height / 2, 1); ++y)
        for (int x = 0; x < std::max(width / 2, 1); ++x) {
            // Target column 3 reads source columns 6 and 7.
            const uint8_t* corner = source + int64_t(y) * 2 * stepY + int64_t(x) * 2 * stepX;
            std::array<uint32_t, 4> pixels{}; // if a side is 1, its pixels are read twice
            std::memcpy(&pixels[0], corner, size_t(bytes));
            std::memcpy(&pixels[1], corner + stepX, size_t(bytes));
            std::memcpy(&pixels[2], corner + stepY, size_t(bytes));
            std::memcpy(&pixels[3], corner + stepY + stepX, size_t(bytes));
            const uint32_t average = AverageChannels(format, pixels);
            std::memcpy(target + int64_t(y) * targetPitch + int64_t(x) * bytes, &average, size_t(bytes));
        }
    return 0;
}

int StartBaseImageManager() {
    if (started) return -1;
    PremultiplyTable(); // builds the tables now, so that the first picture doesn't wait for them
    UnpremultiplyTable();
    started = true;
    return 0;
}

int EndBaseImageManager() {
    if (!started) return -1;
    // Only the flag is reset, so the manager can be started again.
    started = false;
    return 0;
}

} // namespace ReRuv
