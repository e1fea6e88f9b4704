#include "library/core/Log.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Masks.h"
#include "library/graphics/Screen.h"
#include "library/graphics/filter/GraphFilter.h"
#include "library/graphics/software/SoftwareBackend.h"
#include "library/image/YuvFrames.h"
#include "library/image/filter/Kernels.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <cstring>
#include <functional>
#include <random>

using namespace ReRuv;

namespace {

BaseImage Picture(int width, int height, uint32_t (*pixelAt)(int x, int y)) {
    BaseImage image;
    MakeBaseImageARGB8(width, height, image);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const uint32_t pixel = pixelAt(x, y);
            std::memcpy(image.At(x, y), &pixel, 4);
        }
    return image;
}

uint32_t PixelOf(const BaseImage& image, int x = 0, int y = 0) { return GetBaseImagePixelARGB(image, x, y); }

template <class Filter>
uint32_t FilterOne(uint32_t pixel, Filter filter, uint32_t present = 0) {
    BaseImage source = Picture(1, 1, [](int, int) { return 0u; }),
              target = Picture(1, 1, [](int, int) { return 0u; });
    std::memcpy(source.pixels, &pixel, 4);
    std::memcpy(target.pixels, &present, 4);
    filter(source, target);
    return PixelOf(target);
}

TEST(ColorFilters, Hsb) {
    const auto hsb = [](uint32_t pixel, bool absolute, float hue, float saturation = 0, float brightness = 0,
                        bool premultiplied = false) {
        return FilterOne(pixel, [&](const BaseImage& from, BaseImage& to) {
            FilterHsb(from, to, absolute, hue, saturation, brightness, premultiplied);
        });
    };
    EXPECT_EQ(hsb(0x80FF0000, false, 120), 0x8000FD00u);
    EXPECT_EQ(hsb(0xFFC08040, false, 180), hsb(0xFFC08040, false, -180));
    EXPECT_EQ(hsb(0xFFC08040, true, 360), hsb(0xFFC08040, true, 0));
    EXPECT_EQ(hsb(0xFFC08040, false, 0, -100), 0xFF808080u);
    EXPECT_EQ(hsb(0xFFFF0000, false, 0, 0, 100), 0xFFFEFEFEu);
    EXPECT_EQ(hsb(0xFFFF0000, false, 0, 0, -100), 0xFF000000u);
    // Values far outside of the scale must not wrap around or divide by zero.
    EXPECT_EQ(hsb(0xFF123456, false, 9e9f, 9e9f, 9e9f), hsb(0xFF123456, false, 180, 100, 100));
    EXPECT_EQ(hsb(0x80800000, false, 120, 0, 0, true), 0x80007E00u);
}

TEST(ColorFilters, Level) {
    const auto level = [](int value, const LevelSettings& levels) {
        return FilterOne(
                   0xFF000000u | uint32_t(value),
                   [&](const BaseImage& from, BaseImage& to) { FilterLevel(from, to, levels, false); }) &
               0xFF;
    };
    for (int value = 0; value < 256; ++value) EXPECT_EQ(level(value, {}), uint32_t(std::max(value - 1, 0)));
    EXPECT_EQ(level(63, {.gamma = 2}), 125u);
    EXPECT_EQ(level(255, {.outputLow = 50, .outputHigh = 100}), 99u);
    // Without a range between low and high, the level is a hard step.
    EXPECT_EQ(level(99, {.inputLow = 100, .inputHigh = 100}), 0u);
    EXPECT_EQ(level(100, {.inputLow = 100, .inputHigh = 100}), 254u);
}

TEST(ColorFilters, Others) {
    const ColorLevels red{255, 0, 0, 255}, blue{0, 0, 255, 100};
    const BaseImage gradient = Picture(512, 1, [](int x, int) { return 0xFF000000u | uint32_t(x); });
    const struct {
        const char* what;
        uint32_t pixel, expected;
        std::function<void(const BaseImage&, BaseImage&)> filter;
    } cases[] = {
        {"white without tint", 0xFFFFFFFF, 0xFFFEFEFE,
         [](auto& from, auto& to) { FilterMono(from, to, 0, 0); }},
        {"sepia", 0xFF808080, 0xFF937C60, [](auto& from, auto& to) { FilterMono(from, to, -14, 11); }},
        {"nothing is brighter than white", 0xFFFFFFFF, 0xFFFFFFFF,
         [&](auto& from, auto& to) { FilterBrightClip(from, to, ClipGreater, 255, &red, false); }},
        {"everything is darker", 0xFFFFFFFF, 0xFFFF0000,
         [&](auto& from, auto& to) { FilterBrightClip(from, to, ClipLess, 255, &red, false); }},
        {"clipped pixels keep the target", 0xFF101010, 0x12345678,
         [](auto& from, auto& to) { FilterBrightClip(from, to, ClipLess, 128, nullptr, false); }},
        {"inverted ramp", 0xFF646464, 0xFFFDFDFD,
         [](auto& from, auto& to) { FilterBrightnessScale(from, to, 200, 100, false); }},
        {"its dark end", 0xFFC8C8C8, 0xFF000000,
         [](auto& from, auto& to) { FilterBrightnessScale(from, to, 200, 100, false); }},
        {"yellow at half lightness stays yellow", 0xFF646400, 0xFFFFFF00,
         [](auto& from, auto& to) { FilterBrightnessScale(from, to, 0, 99, false); }},
        {"invert", 0x80FF0010, 0x8000FFEF, [](auto& from, auto& to) { FilterInvert(from, to, false); }},
        {"invert premultiplied", 0x80800000, 0x80008080,
         [](auto& from, auto& to) { FilterInvert(from, to, true); }},
        {"two colours, dark", 0xFF101010, 0xFFFF0000,
         [&](auto& from, auto& to) { FilterTwoColor(from, to, 128, red, blue, false); }},
        {"two colours, bright", 0xFF909090, 0x640000FF,
         [&](auto& from, auto& to) { FilterTwoColor(from, to, 128, red, blue, false); }},
        {"white is entry 254", 0x00FFFFFF, 0xFF0001FC,
         [&](auto& from, auto& to) { FilterGradientMap(from, to, gradient, false, false); }},
        {"reversed it is entry 1", 0x00FFFFFF, 0xFF000002,
         [&](auto& from, auto& to) { FilterGradientMap(from, to, gradient, true, false); }},
        {"replace", 0x640000FF, 0xFFFF0000,
         [&](auto& from, auto& to) { FilterReplacement(from, to, blue, red, false); }},
        {"only the very colour", 0x650000FF, 0x650000FF,
         [&](auto& from, auto& to) { FilterReplacement(from, to, blue, red, false); }},
        {"multiply with alpha", 0xFFFFFFFF, 0xFFFEFEFE,
         [](auto& from, auto& to) { FilterPremultipliedAlpha(from, to); }},
        {"and divide", 0x80408000, 0x807FFF00,
         [](auto& from, auto& to) { FilterInterpolatedAlpha(from, to); }},
    };
    for (const auto& test : cases)
        EXPECT_EQ(FilterOne(test.pixel, test.filter, 0x12345678), test.expected) << test.what;
}

// The blur by its definition, one pixel at a time.
int BlurredLevel(const std::vector<int>& line, int at, int count, float strength) {
    std::vector<float> weights;
    float total = 0;
    for (int i = 0; i < count; ++i) {
        weights.push_back(std::exp(-0.5f * float(i * i) / strength));
        total += i ? 2 * weights.back() : weights.back();
    }
    const auto level = [&](int place) { return line[size_t(std::clamp(place, 0, int(line.size()) - 1))]; };
    const auto weight = [&](int i) { return int(weights[size_t(i)] / total * 65536); };
    int sum = 0;
    for (int i = 1; i < count; ++i)
        sum += weight(i) *
               (level(at - 2 * i + 1) + level(at - 2 * i) + level(at + 2 * i - 1) + level(at + 2 * i));
    return (level(at) * weight(0) + (sum >> 1)) >> 16;
}

TEST(AreaFilters, GaussBlursRowsThenColumns) {
    std::minstd_rand random(3);
    BaseImage source, target;
    MakeBaseImageARGB8(23, 19, source);
    MakeBaseImageARGB8(23, 19, target);
    for (int i = 0; i < 23 * 19 * 4; ++i) source.pixels[i] = uint8_t(random() >> 9);
    for (auto [width, count] : {std::pair{1, 4}, {16, 8}, {99, 16}}) {
        FilterGauss(source, target, width, 3.5f);
        for (int channel = 0; channel < 4; ++channel) {
            std::vector<std::vector<int>> columns(23, std::vector<int>(19));
            for (int y = 0; y < 19; ++y) {
                std::vector<int> row;
                for (int x = 0; x < 23; ++x) row.push_back(source.At(x, y)[channel]);
                for (int x = 0; x < 23; ++x)
                    columns[size_t(x)][size_t(y)] = BlurredLevel(row, x, count, 3.5f);
            }
            for (int y = 0; y < 19; ++y)
                for (int x = 0; x < 23; ++x)
                    ASSERT_EQ(target.At(x, y)[channel], BlurredLevel(columns[size_t(x)], y, count, 3.5f))
                        << width;
        }
    }
    FilterGauss(source, target, 16, 0);
    EXPECT_EQ(std::memcmp(source.pixels, target.pixels, 23 * 19 * 4), 0);
}

TEST(BlendFilters, ValuesOfEachKind) {
    const struct {
        GraphBlendFilterType kind;
        uint32_t under, over, expected;
    } cases[] = {
        {GraphBlendFilterType::Normal, 0xFF000000, 0xFFFFFFFF, 0xFFFEFEFE},
        {GraphBlendFilterType::Multiple, 0xFF808080, 0xFF808080, 0xFF404040},
        {GraphBlendFilterType::Difference, 0xFF0A0A0A, 0xFFC8C8C8, 0xFF000000},
        {GraphBlendFilterType::Add, 0xFFC8C8C8, 0xFFC8C8C8, 0xFFFEFEFE},
        {GraphBlendFilterType::Screen, 0xFF000000, 0xFF000000, 0xFF000000},
        {GraphBlendFilterType::Overlay, 0xFF404040, 0xFF808080, 0xFF404040},
        {GraphBlendFilterType::Dodge, 0xFF010101, 0xFFFFFFFF, 0xFFFEFEFE},
        {GraphBlendFilterType::Burn, 0xFFFEFEFE, 0xFF000000, 0xFF000000},
        {GraphBlendFilterType::Darken, 0xFF102030, 0xFF201040, 0xFF101030},
        {GraphBlendFilterType::Lighten, 0xFF102030, 0xFF201040, 0xFF1F203F},
        {GraphBlendFilterType::SoftLight, 0xFF404040, 0xFF000000, 0xFF101010},
        {GraphBlendFilterType::HardLight, 0xFF404040, 0xFF404040, 0xFF202020},
        {GraphBlendFilterType::Exclusion, 0xFF000000, 0xFF404040, 0xFF3F3F3F},
        {GraphBlendFilterType::NormalWithAlpha, 0x00123456, 0xFF445566, 0xFF445566},
        {GraphBlendFilterType::NormalWithAlpha, 0x00123456, 0x00445566, 0x00000000},
        {GraphBlendFilterType::AddWithAlpha, 0xFF102030, 0xFF010203, 0xFF112233},
        {GraphBlendFilterType::MultiplyAlphaOnly, 0x80102030, 0x80FFFFFF, 0x40102030},
    };
    for (const auto& test : cases) {
        BaseImage under, over, target;
        for (BaseImage* image : {&under, &over, &target}) MakeBaseImageARGB8(1, 1, *image);
        std::memcpy(under.pixels, &test.under, 4);
        std::memcpy(over.pixels, &test.over, 4);
        FilterBlend(under, over, target, int(test.kind), 1);
        EXPECT_EQ(PixelOf(target), test.expected) << int(test.kind);
        if (test.kind < GraphBlendFilterType::NormalWithAlpha) {
            FilterBlend(under, over, target, int(test.kind), 0);
            EXPECT_EQ(PixelOf(target), test.under) << int(test.kind);
        }
    }
}

class GraphFilters : public testing::Test {
protected:
    void SetUp() override {
        SetLogEnabled(false);
        SetScreenMode(32, 24, 32, 60);
        ASSERT_EQ(Graphics_InitializeWith(MakeSoftwareBackend(GetDrawSettings(), GetMaskPlane())), 0);
    }
    void TearDown() override { Graphics_Shutdown(); }

    static int MakeGraphOf(const BaseImage& image) {
        const int graph = MakeGraphOfSize(image.width, image.height, true);
        UploadBaseImageToGraph(image, nullptr, {0, 0, image.width, image.height}, 0, 0, graph);
        return graph;
    }
    static uint32_t PixelIn(int graph, int x, int y) {
        BaseImage pixel;
        EXPECT_EQ(ReadGraphPixels(graph, {x, y, x + 1, y + 1}, pixel), 0);
        return PixelOf(pixel);
    }
    const BaseImage ramp =
        Picture(16, 16, [](int x, int y) { return 0xFF000000u | uint32_t(x * 16) << 8 | uint32_t(y * 16); });
};

TEST_F(GraphFilters, WorkInPlaceAndAreCutToBothGraphs) {
    const int graph = MakeGraphOf(ramp), other = MakeGraphOfSize(16, 16, true);
    EXPECT_EQ(ApplyGraphFilter(graph, GraphFilterType::Invert), 0);
    EXPECT_EQ(PixelIn(graph, 1, 2), 0xFFFFEFDFu);

    EXPECT_EQ(ApplyGraphFilterRect(graph, other, {-10, 0, 99, 1}, 0, 0, GraphFilterType::Invert), 0);
    EXPECT_EQ(PixelIn(other, 9, 0), 0u);
    EXPECT_EQ(PixelIn(other, 12, 0), 0xFF002000u);
    EXPECT_EQ(PixelIn(other, 12, 1), 0u);
    EXPECT_EQ(ApplyGraphFilterRect(graph, other, {0, 0, 4, 4}, 16, 0, GraphFilterType::Invert), 0);

    EXPECT_EQ(ApplyGraphFilterRect(graph, other, {4, 0, 4, 4}, 0, 0, GraphFilterType::Invert), -1);
    EXPECT_EQ(ApplyGraphFilter(graph, GraphFilterType(29)), -1);
    EXPECT_EQ(ApplyGraphFilter(12345, GraphFilterType::Invert), -1);
    DeleteGraphHandle(other);
    EXPECT_EQ(ApplyGraphFilterToGraph(graph, other, GraphFilterType::Invert), -1);
}

TEST_F(GraphFilters, DownScaleInPlaceLeavesTheSmallPictureAlone) {
    const int graph = MakeGraphOf(ramp);
    EXPECT_EQ(ApplyGraphFilter(graph, GraphFilterType::DownScale, 3), 0); // divides each side by 4
    EXPECT_EQ(PixelIn(graph, 0, 0), 0xFF001818u);
    EXPECT_EQ(PixelIn(graph, 3, 3), 0xFF00D8D8u);
    EXPECT_EQ(PixelIn(graph, 4, 3), 0u);
}

TEST_F(GraphFilters, DrawToTheScreen) {
    const int graph = MakeGraphOf(ramp);
    SetBlendModeAndParam(BlendAdd, 17);
    EXPECT_EQ(ApplyGraphFilterRect(graph, BackScreen, {0, 0, 16, 16}, 5, 6, GraphFilterType::Invert), 0);
    EXPECT_EQ(GetDrawScreenPixel(6, 8), 0xFFFFEFDF);
    int mode, parameter;
    GetBlendModeAndParam(&mode, &parameter);
    EXPECT_EQ(std::pair(mode, parameter), std::pair(int(BlendAdd), 17));
}

TEST_F(GraphFilters, BlendTwoGraphs) {
    const int graph = MakeGraphOf(ramp),
              white = MakeGraphOf(Picture(16, 16, [](int, int) { return 0xFFFFFFFFu; }));
    const GraphFilterWork run{.source = graph,
                              .target = graph,
                              .rect = {0, 0, 16, 16},
                              .type = int(GraphBlendFilterType::Normal),
                              .blend = true,
                              .blendGraph = white,
                              .blendRatio = 999};
    EXPECT_EQ(GraphFilterDispatch(run), 0);
    EXPECT_EQ(PixelIn(graph, 0, 0), 0xFFFEFEFEu);
    DeleteGraphHandle(white);
    EXPECT_EQ(GraphFilterDispatch(run), -1);
}

TEST_F(GraphFilters, FilmPlanesBecomeColors) {
    const int y = MakeGraphOf(Picture(8, 4, [](int x, int) { return x < 4 ? 0xFF000064u : 0xFF0000EBu; }));
    const int uv = MakeGraphOf(Picture(4, 2, [](int x, int) { return x < 2 ? 0xFF00B45Au : 0xFF008080u; }));
    const int film = MakeGraphOfSize(8, 4, true);
    EXPECT_EQ(ApplyGraphFilterRect(y, film, {0, 0, 8, 4}, 0, 0, GraphFilterType::YuvPlanes, uv), 0);
    const uint32_t color = std::bit_cast<uint32_t>(YuvToColor(100, 0x5A, 0xB4));
    EXPECT_EQ(PixelIn(film, 3, 3), color);
    EXPECT_EQ(ApplyGraphFilterRect(y, film, {0, 0, 4, 4}, 0, 0, GraphFilterType::YuvPlanesWithAlpha, uv), 0);
    EXPECT_EQ(PixelIn(film, 3, 3), (color & 0xFFFFFF) | 0xFE000000);
    const int odd = MakeGraphOfSize(3, 2, true);
    EXPECT_EQ(ApplyGraphFilterRect(y, film, {0, 0, 8, 4}, 0, 0, GraphFilterType::YuvPlanes, odd), -1);
}

} // namespace
