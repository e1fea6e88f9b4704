// Small pictures made by formulas, and functions that read a target's pixels.
#pragma once

#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/GraphRecords.h"
#include "library/graphics/Graphs.h"
#include "library/image/BaseImage.h"
#include "library/image/ColorValue.h"
#include "tests/support/CardScreen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <functional>

using namespace ReRuv;
using TestSupport::CardScreen;
using TestSupport::DeviceWatch;
using TestSupport::Lessen;

constexpr IntSize ScreenSize{64, 48};
using Pixels = std::vector<uint32_t>;
using Paint = std::function<uint32_t(int x, int y)>;

// Both kinds of image take 4 bytes a pixel here, so the paint's whole value is copied, its top
// byte too even when alpha is false.
inline BaseImage ImageOf(IntSize size, bool alpha, const Paint& paint) {
    BaseImage image;
    (alpha ? MakeBaseImageARGB8 : MakeBaseImageXRGB8)(size.width, size.height, image);
    for (int y = 0; y < size.height; ++y)
        for (int x = 0; x < size.width; ++x) {
            const uint32_t pixel = paint(x, y);
            std::memcpy(image.At(x, y), &pixel, sizeof pixel);
        }
    return image;
}

// A failed upload is only noted as a test failure, and the graph is returned all the same.
inline int GraphOf(const GraphSetupParams& setup, IntSize size, const Paint& paint) {
    const int graph = MakeGraph(setup, size);
    const BaseImage image = ImageOf(size, setup.alphaChannel, paint);
    EXPECT_EQ(UploadBaseImageToGraph(image, nullptr, {0, 0, size.width, size.height}, 0, 0, graph), 0);
    return graph;
}

// Neighbouring pixels differ much, so that a picture that is off by one pixel is noticed.
inline uint32_t Motley(int x, int y) {
    return PackColorARGB(40 + x * 67, 30 + y * 53, 90 + (x + y) * 29, 255);
}

// A failed read gives an empty list, so that at(0) in a caller throws instead of reading past the
// end.
inline Pixels PixelsOf(int graph, const IntRect& rect) {
    BaseImage image;
    if (ReadGraphPixels(graph, rect, image) != 0) return {};
    const auto* first = reinterpret_cast<const uint32_t*>(image.pixels);
    // Takes the rows as one run, which holds only while ReadGraphPixels leaves no gap between
    // them.
    return {first, first + rect.Width() * rect.Height()};
}

inline Pixels Shown() { return PixelsOf(BackScreen, {0, 0, ScreenSize.width, ScreenSize.height}); }
inline uint32_t ShownAt(int x, int y) { return PixelsOf(BackScreen, {x, y, x + 1, y + 1}).at(0); }

// The largest difference in any channel.
inline int Difference(uint32_t a, uint32_t b) {
    int largest = 0;
    for (const int shift : {0, 8, 16, 24})
        largest = std::max(largest, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
    return largest;
}

// Allows 2 steps in each channel for rounding. If the check fails, shown is evaluated a second
// time for the message.
#define EXPECT_COLOR(shown, wanted) EXPECT_LE(Difference(shown, wanted), 2) << std::hex << "shows " << (shown)
