/*
 * Runs the graph filters on the card and checks the pixels they leave. Where software has the same
 * filter, Results runs the list from Cases on one back end at a time, and the pictures are
 * compared case by case within a tolerance; the other tests compare with numbers that follow from
 * the formulas. The pictures are functions of x and y, so a wanted pixel can be computed for any
 * place. A screen has to be made before the graphs that live on it.
 */
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/DeviceObjects.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/PipelineSettings.h"
#include "library/graphics/VertexDraws.h"
#include "library/graphics/filter/GraphFilter.h"
#include "library/graphics/filter/gpu/FilterCaches.h"
#include "library/image/BaseImage.h"
#include "library/image/filter/Kernels.h"
#include "tests/support/CardScreen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstring>

using namespace ReRuv;
using TestSupport::CardScreen;
using enum GraphFilterType;

namespace {

using Pixels = std::vector<uint32_t>;
constexpr IntSize Size{24, 16}, ScreenSize{32, 32};

// Nothing is masked, so a channel outside 0 to 255 would spill into its neighbour.
uint32_t Argb(int alpha, int red, int green, int blue) {
    return uint32_t(alpha << 24 | red << 16 | green << 8 | blue);
}
// Within Size, the channels stay inside a byte and no colour exceeds its pixel's alpha: alpha is
// at least 160 here, while red, green and blue end at 148, 150 and 140.
uint32_t Colorful(int x, int y) { return Argb(160 + 5 * y, 10 + 6 * x, 150 - 9 * y, x * y % 5 * 30 + 20); }
uint32_t Other(int x, int y) { return Argb(255 - 4 * x, 140 - 8 * y, 20 + 5 * x, 60 + 3 * y); }

int Graph(IntSize size, const std::function<uint32_t(int, int)>& pixelAt,
          GraphSetupParams setup = {.alphaChannel = true}) {
    BaseImage image;
    MakeBaseImageARGB8(size.width, size.height, image);
    for (int y = 0; y < size.height; ++y)
        for (int x = 0; x < size.width; ++x) {
            const uint32_t pixel = pixelAt(x, y);
            std::memcpy(image.At(x, y), &pixel, sizeof pixel);
        }
    const int graph = MakeGraph(setup, size);
    EXPECT_EQ(UploadBaseImageToGraph(image, nullptr, {0, 0, size.width, size.height}, 0, 0, graph), 0);
    return graph;
}

// Copies row by row, since an image's pitch may exceed its width.
Pixels PixelsOf(int graph, IntSize size = Size) {
    BaseImage image;
    Pixels pixels(size_t(size.width * size.height));
    if (ReadGraphPixels(graph, {0, 0, size.width, size.height}, image) != 0) return {};
    for (int y = 0; y < size.height; ++y)
        std::memcpy(&pixels[size_t(y * size.width)], image.Row(y), size_t(size.width) * 4);
    return pixels;
}

// The largest difference in any channel of any pixel.
int Difference(const Pixels& first, const Pixels& second) {
    // Empty lists and lists of unequal length start at 256, more than two bytes can differ, so
    // that a failed read can't pass.
    int worst = first.size() == second.size() && !first.empty() ? 0 : 256;
    for (size_t i = 0; i < std::min(first.size(), second.size()); ++i)
        for (int shift = 0; shift < 32; shift += 8)
            worst = std::max(worst, std::abs(int(first[i] >> shift & 255) - int(second[i] >> shift & 255)));
    return worst;
}

struct Case {
    int type;
    std::vector<double> arguments;
    int tolerance = 2;
    bool blend = false;
};
// Holds the place of a graph that exists only once the screen does. Results puts the handle there,
// so no case may use -7 as a plain number.
constexpr double OtherGraph = -7;

std::vector<Case> Cases() {
    // Some tolerances are large: software turns hues in whole numbers, and the older back end rounds them to
    // a byte between its passes.
    std::vector<Case> cases = {{int(Mono), {80, -60}},
                               {int(Gauss), {8, 200}},
                               {int(Gauss), {32, 2000}},
                               {int(DownScale), {4}},
                               {int(BrightClip), {2, 91, 0}},
                               {int(BrightClip), {5, 91, 1, 0x102030, 200}},
                               {int(BrightnessScale), {30, 200}, 5},
                               {int(Hsb), {0, 100, -50, 40}, 5},
                               {int(Hsb), {1, 200, 20, -40}, 5},
                               {int(Invert), {}},
                               {int(Level), {5, 200, 130, 10, 240}, 4},
                               {int(TwoColor), {91, 0xFF0000, 255, 0x00FF00, 128}},
                               {int(GradientMap), {OtherGraph, 1}, 6},
                               {int(Replacement), {10, 150, 20, 160, 1, 2, 3, 4}},
                               {int(PremultipliedAlpha), {}},
                               {int(InterpolatedAlpha), {}},
                               {int(Invert) + 18, {}, 3},
                               {int(Hsb) + 18, {0, -60, 0, 0}, 6},
                               {int(GraphBlendFilterType::ChannelMix), {6, 0, 3, 5}, 0, true}};
    for (const int mode : {0, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 31})
        cases.push_back({mode, {}, 3, true});
    return cases;
}

// Avoids pixels that the renderers treat by different rules. The newer back end blurs the lowest rows with a
// row that is still sharp, and only shaders apply the source's alpha to a gradient.
uint32_t SourcePixel(const Case& each, int x, int y) {
    // The lowest four rows get one colour, which a blur along the row leaves as it was, so sharp
    // and blurred rows are alike there.
    if (!each.blend && each.type == int(Gauss) && y >= 12) return Colorful(12, 12);
    return Colorful(x, y) | (!each.blend && each.type == int(GradientMap) ? 0xFF000000 : 0);
}

// Gives one picture for each case, in the order of Cases. The screen ends with the function,
// before a call for another back end makes its own.
std::vector<Pixels> Results(int api) {
    const CardScreen screen(api, ScreenSize);
    std::vector<Pixels> results;
    for (Case each : Cases()) {
        const int graph = Graph(Size, [&](int x, int y) { return SourcePixel(each, x, y); });
        const int other = Graph(Size, Other);
        std::ranges::replace(each.arguments, OtherGraph, other);
        // Source and target are the same graph, so the filters are tried in place.
        EXPECT_EQ(GraphFilterDispatch({graph,
                                       graph,
                                       {0, 0, Size.width, Size.height},
                                       0,
                                       0,
                                       each.type,
                                       each.arguments,
                                       each.blend,
                                       other,
                                       200}),
                  0);
        results.push_back(PixelsOf(graph));
    }
    return results;
}

struct CardFilter : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(, CardFilter, testing::Values(Direct3D9Api, Direct3D11Api));

TEST_P(CardFilter, GivesWhatSoftwareGives) {
    const auto software = Results(SoftwareApi), card = Results(GetParam());
    for (size_t i = 0; const Case& each : Cases()) {
        EXPECT_LE(Difference(card[i], software[i]), each.tolerance)
            << "type " << each.type << (each.blend ? ", two images blended" : "");
        ++i;
    }
}

TEST_P(CardFilter, AScreenFilterReadsNothingBackAndLeavesTheSettings) {
    CardScreen screen(GetParam(), ScreenSize);
    const int target = MakeRenderTargetGraph(Size.width, Size.height, false);
    SetDrawTarget(target);
    DrawBoxPrimitive(0, 0, 99, 99, 0xFF0000, true);
    // These settings would spoil a filter that heeded them: it would add to the red and reach only
    // one pixel.
    SetBlendModeAndParam(BlendAdd, 255);
    SetDrawAreaRect(0, 0, 1, 1);
    ApplyGraphFilter(target, Hsb, 0, 120, 0, 0);
    ApplyGraphFilter(target, Gauss, 16, 900);
    // The settings are still in force here, so just the first pixel gets 0x80 of blue on top of
    // the green.
    DrawBoxPrimitive(0, 0, 99, 99, 0x000080, true);
    EXPECT_EQ(screen.watch.Count("Read"), 0);

    Pixels wanted(size_t(Size.width * Size.height), 0xFF00FF00);
    wanted[0] = 0xFF00FF80;
    EXPECT_LE(Difference(PixelsOf(target), wanted), 1);
}

TEST_P(CardFilter, PartsOfTiledGraphsGoToTheirPlaceOnAnyTarget) {
    CardScreen screen(GetParam(), ScreenSize, [](TestSupport::DeviceWatch& watch) {
        watch.lessen = [](Platform::DeviceCaps& caps) { caps.maxTextureWidth = caps.maxTextureHeight = 32; };
    });
    // The 40 columns don't fit one texture of 32, and this graph shows columns 28 to 35, across
    // the cut.
    const int source = CreateDerivedGraph(28, 1, 8, 4, Graph({40, 6}, Colorful));
    const int plain = Graph(ScreenSize, [](int, int) { return 0xFF000000; });
    for (const int target : {plain, MakeRenderTargetGraph(32, 32, false), int(BackScreen)}) {
        // The rectangle starts at column 30 and row 2 of the whole picture and is 6 x 3 large, but
        // from column 27 of the target just 5 columns fit. With the Hsb values at 0 the colours
        // stay.
        ASSERT_EQ(ApplyGraphFilterRect(source, target, {2, 1, 8, 4}, 27, 20, Hsb, 0, 0, 0, 0), 0);
        Pixels wanted(32 * 32, 0xFF000000);
        for (int y = 0; y < 3; ++y)
            for (int x = 0; x < 5; ++x)
                wanted[size_t((20 + y) * 32 + 27 + x)] =
                    Colorful(30 + x, 2 + y) | (target == plain ? 0 : 0xFF000000);
        EXPECT_LE(Difference(PixelsOf(target, ScreenSize), wanted), 3) << target;
    }
}

TEST_P(CardFilter, FollowsItsFormulaWhereSoftwareHasNone) {
    CardScreen screen(GetParam(), ScreenSize);
    // Filters one row into a target prefilled with 0x01020304, so that a filter which reports
    // success but writes nothing can be recognised.
    const auto filtered = [](Pixels row, int width, GraphFilterType type, auto... arguments) {
        const int source = Graph({int(row.size()), 1}, [&](int x, int) { return row[size_t(x)]; });
        const int target = Graph({width, 1}, [](int, int) { return 0x01020304; });
        EXPECT_EQ(ApplyGraphFilterToGraph(source, target, type, arguments...), 0);
        return PixelsOf(target, {width, 1});
    };
    constexpr uint32_t FilmRed = 0xFF515AF0, FilmGrey = 0xFF7E8080; // Y, U, V
    EXPECT_LE(Difference(filtered({FilmRed, FilmGrey}, 1, YuvPacked), {0xFFFF0000}), 2);
    // The right half of the row holds the alpha as a grey: its Y of 126 becomes (126 - 16) * 255 /
    // 219 = 128, or 0x80.
    EXPECT_LE(Difference(filtered({FilmRed, FilmGrey}, 1, YuvPackedWithAlpha), {0x80FF0000}), 2);

    // At twice the width, each pixel lies a quarter beside its texel. Its level is 64, plus 128 times the
    // kernel's sum over the texels on the right.
    const Pixels edge = {0x40000000, 0x40000000, 0x40000000, 0xC0000000, 0xC0000000, 0xC0000000};
    const auto around = [](const Pixels& row) { return Pixels(row.begin() + 4, row.begin() + 8); };
    // Pixels 4 to 7 are the two on each side of the edge. Pixel 5 lies at 2.75, which is 0.75 and
    // 1.75 from the first two texels on the right; their weights 0.297 and -0.047 make 0.25, and
    // 64 + 32 = 96. For pixel 4 a weight of -0.141 gives 46.
    EXPECT_LE(Difference(around(filtered(edge, 12, Bicubic, 12, 1)),
                         {46u << 24, 96u << 24, 160u << 24, 210u << 24}),
              1);
    EXPECT_LE(Difference(around(filtered(edge, 12, Lanczos3, 12, 1)),
                         {51u << 24, 91u << 24, 165u << 24, 205u << 24}),
              1);

    // The second four numbers are taken off before the first four scale the rest: red is (96 - 32)
    // * 2 = 128 and alpha 128 - 64 = 64. The Direct3D 9 back end leaves the target alone, though
    // the call returns 0.
    EXPECT_LE(Difference(filtered({0x80604020}, 1, FloatColorScale, 2, 0.5, 1, 1, 0.125, 0, 0, 0.25),
                         {GetParam() == Direct3D11Api ? 0x40802020u : 0x01020304u}),
              1);

    const int white = Graph({1, 1}, [](int, int) { return 0xFFFFFFFF; }), layer = Graph(Size, Other);
    const std::array<double, 4> complements{12, 13, 6, 3};
    // The point lays the white pixel over (5, 7) of the layer. Red and green come inverted from
    // there, blue as it is, and alpha stays 255.
    GraphFilterDispatch({white, white, {0, 0, 1, 1}, 0, 0, 1, complements, true, layer, 0, IntPoint{5, 7}});
    EXPECT_EQ(PixelsOf(white, {1, 1}), Pixels{(Other(5, 7) ^ 0xFFFF00) | 0xFF000000});
}

TEST_P(CardFilter, AGreyIsNeitherAboveNorBelowItsOwnLevel) {
    CardScreen screen(GetParam(), ScreenSize);
    // Each level is tried, because a brightness weighed from three channels can land a hair beside
    // the level and would then be painted over.
    for (uint32_t level = 0; level < 256; ++level) {
        const uint32_t grey = 0xFF000000 | level * 0x010101;
        const int graph = Graph({1, 1}, [&](int, int) { return grey; });
        ApplyGraphFilter(graph, BrightClip, ClipGreater, level, 1, 0xFF0000, 255);
        ApplyGraphFilter(graph, BrightClip, ClipLess, level, 1, 0x00FF00, 255);
        ASSERT_EQ(PixelsOf(graph, {1, 1}), Pixels{grey});
    }
}

// Where the blur reaches below the picture, the older back end repeats the blurred last row, the newer one
// the sharp one.
TEST_P(CardFilter, BlursWithItsOwnRowBelowThePicture) {
    CardScreen screen(GetParam(), ScreenSize);
    const int graph = Graph({16, 7}, [](int x, int) { return x < 8 ? 0xFF000000 : 0xFF0000FF; });
    ASSERT_EQ(ApplyGraphFilter(graph, Gauss, 8, 100), 0);
    const Pixels blurred = PixelsOf(graph, {16, 7});
    // The pixel left of the edge takes 0.3 of the bright side, and 0.3 * 255 = 77. In the last
    // row, the newer back end mixes in 0.3 of a sharp black pixel, which leaves 0.7 * 77 = 54.
    EXPECT_NEAR(blurred.at(7) & 255, 77, 3);
    EXPECT_NEAR(blurred.at(6 * 16 + 7) & 255, GetParam() == Direct3D9Api ? 77 : 54, 3);
}

TEST_P(CardFilter, BlursAShadowMap) {
    CardScreen screen(GetParam(), ScreenSize);
    const int map = MakeShadowMap(16, 1), seen = Graph({16, 1}, Other);
    SetDrawTarget(map);
    DrawBoxPrimitive(0, 0, 16, 1, 0x000000, true);
    DrawBoxPrimitive(8, 0, 16, 1, 0xFFFFFF, true);
    SetDrawTarget(BackScreen);
    ASSERT_EQ(ApplyGraphFilter(map, Gauss, 8, 100), 0);
    // Brings the map's level into a plain graph, where it can be read as red.
    ApplyGraphFilterToGraph(map, seen, Invert);
    // The level is inverted: 1 less 0.4 for the pixel itself and 0.3 for its right side.
    EXPECT_NEAR(PixelsOf(seen, {16, 1}).at(8) >> 16 & 255, 77, 2);
}

TEST_P(CardFilter, GoesOnAfterItsShadersAndTablesAreGone) {
    CardScreen screen(GetParam(), ScreenSize);
    const auto levelled = [] {
        const int graph = Graph(Size, Colorful);
        ApplyGraphFilter(graph, Level, 0, 255, 200, 0, 255);
        return PixelsOf(graph);
    };
    const Pixels first = levelled();
    screen.watch.lost = true;
    ASSERT_EQ(Graphics_Hardware_CheckDeviceLost(), 1);
    // What the filter had made on the lost device can't be used any more, so equal pixels show
    // that it was made anew.
    EXPECT_EQ(levelled(), first);
    DeleteAllGraphHandles();
    EXPECT_EQ(levelled(), first);

    // Without the reset, the shaders kept from before would serve and nothing would be compiled. A
    // filter that can't get its shader leaves the picture as it was.
    ResetFilterCaches();
    screen.watch.failing = {"Compiles"};
    EXPECT_EQ(levelled(), PixelsOf(Graph(Size, Colorful)));
}

// Draws a wall with a plate in front of its right half, and expects a shadow beside the plate's edge.
void ExpectShadeBesideAStep(int samples) {
    constexpr double Near = 1, Far = 11;
    CardScreen screen(Direct3D11Api, ScreenSize);
    PipelineSettings& camera = BeginPipelineChange();
    camera.nearClip = Near, camera.farClip = Far;
    // These entries give a depth of Far / (Far - Near) * (1 - Near / distance), the same formula
    // as drawZ below, so that stored depths turn back into the right distances. The wall at 5 gets
    // 0.88 and the plate at 4.5 gets 0.856.
    camera.projection.m[2][2] = Far / (Far - Near), camera.projection.m[3][2] = -Near * Far / (Far - Near);
    camera.projection.m[2][3] = 1, camera.projection.m[3][3] = 0;
    camera.depth2D = {.test = true};
    EndPipelineChange(AllSettings);

    const int scene = MakeGraph(
        {.renderTarget = true, .ownDepthBuffer = true, .depthBits = 24, .multisampleCount = samples},
        ScreenSize);
    SetDrawTarget(scene);
    for (const auto& [left, distance] : {std::pair{0, 5.0}, {16, 4.5}}) {
        SetPipelineSetting(&PipelineSettings::drawZ, float(Far / (Far - Near) * (1 - Near / distance)),
                           DepthSettings);
        // Wall and plate are both white, so a difference in colour can come only from the filter.
        DrawBoxPrimitive(left, 0, 32, 32, 0xFFFFFF, true);
    }
    SetDrawTarget(BackScreen);
    // One normal for all pixels makes wall and plate flat and parallel.
    const int normals = Graph(ScreenSize, [](int, int) { return 0xFF808000; });
    ASSERT_EQ(ApplyGraphFilterToGraph(normals, scene, SSAO, scene, 2.0, 0.005, 0.2, 1.0, 0xFF0000, 2.0), 0);

    const Pixels row = PixelsOf(scene, ScreenSize);
    EXPECT_LE(Difference({row[16 * 32 + 3], row[16 * 32 + 28]}, {0xFFFFFFFF, 0xFFFFFFFF}), 1);
    // Column 14 lies two pixels beside the plate. Shading towards red leaves alpha and red at 255
    // and lowers blue.
    EXPECT_EQ(row[16 * 32 + 14] >> 16, 0xFFFFu);
    EXPECT_LT(row[16 * 32 + 14] & 255, 235u);
}

TEST(CardFilters, OcclusionDarkensBesideAStep) { ExpectShadeBesideAStep(0); }
TEST(CardFilters, OcclusionReadsTheDepthsOfAMultisampledScene) { ExpectShadeBesideAStep(4); }

} // namespace
