// What the card draws by other rules than software, and how few calls it takes.
#include "library/graphics/PipelineSettings.h"
#include "library/graphics/Transforms.h"
#include "library/graphics/d3d9/GraphDraws.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/graphics/d3d9/Shapes.h"
#include "tests/library/graphics/d3d9/TestImages.h"

#include <numbers>
#include <random>

namespace {

constexpr uint32_t Red = 0xFFFF0000, Green = 0xFF00FF00, Blue = 0xFF0000FF, Black = 0xFF000000;

int Plain(uint32_t argb, IntSize size = {4, 4}) {
    return GraphOf({.alphaChannel = true}, size, [=](int, int) { return argb; });
}

// Returns the box around everything that isn't black, and clears the screen.
IntRect Covered() {
    // The box starts inside out, with its left and top at the far edges, so the first pixel found
    // sets all four sides. If the screen is entirely black, the result stays inside out.
    IntRect box{ScreenSize.width, ScreenSize.height, 0, 0};
    for (int i = 0; const uint32_t pixel : Shown()) {
        const int x = i % ScreenSize.width, y = i / ScreenSize.width;
        if (pixel != Black)
            box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                   std::max(box.bottom, y + 1)};
        ++i;
    }
    ClearDrawTarget();
    return box;
}

// Counts the draw calls that `draw` causes, including those for what it leaves in the batch. Draws
// that were already waiting are sent by the same flush and counted too, so the batch should be
// empty beforehand.
int SendsOf(const std::function<void()>& draw) {
    const int before = GetGraphicsState().drawCallCount;
    draw();
    ActiveBackend()->Flush();
    return GetGraphicsState().drawCallCount - before;
}

} // namespace

// Draws a half-transparent (200, 100, 40) over (64, 128, 192) with an alpha of 128.
TEST(CardDraws, BlendByTheirFormulas) {
    struct Case {
        int mode, param;
        uint32_t wanted;
    };
    // With `BlendNone` the parameter of 9 has no effect: red is halfway between 200 and 64, which
    // is 132 or 0x84. `BlendSubtract` takes half the source away, so red stops at 0 (64 - 100) and
    // green is 128 - 50 = 78 or 0x4E. The unknown mode 77 must leave the target as it was.
    constexpr Case Cases[] = {
        {BlendNone, 9, 0x80847274},
        {BlendAlpha, 128, 0x7062799A},
        {BlendSubtract, 255, 0x40004EAC},
        {BlendMultiply, 255, 0x4032321E},
        {8, 255, 0x804080C0},
        {9, 255, 0x4096320A},
        {12, 255, 0x80A0C0B0},
        {BlendCopy, 255, 0x80C86428},
        {15, 255, 0xC0E8A488},
        {17, 128, 0xA09492A4},
        {19, 128, 0x40004EAC},
        {23, 255, 0x00000000},
        {26, 255, 0x8052727E},
        {28, 255, 0xC0847274},
        {BlendByUser, 255, 0x80406428},
        {77, 255, 0x804080C0},
    };
    // Runs the same table on a full card and on one with a lower pixel shader version, since both
    // must give the same colours. The plus signs turn the lambdas into function pointers, without
    // which the list would have no common type.
    for (const auto arrange :
         {+[](DeviceWatch&) {},
          +[](DeviceWatch& watch) { watch.lessen = [](auto& caps) { caps.pixelShaderVersion = 0x104; }; }}) {
        const CardScreen screen(Direct3D9Api, ScreenSize, arrange);
        const int target = MakeRenderTargetGraph(4, 4, true), graph = Plain(0x80C86428);
        SetDrawTarget(target);
        // Operation 3 takes the smaller value of each channel.
        SetPipelineSetting(&PipelineSettings::userBlend, {true, {1, 1, 3, 1, 1, 3}}, BlendSettings);
        for (const auto& [mode, param, wanted] : Cases) {
            SCOPED_TRACE(testing::Message() << "mode " << mode << ", shaders " << GetShaderModelVersion());
            // The blend changes the target, so it has to be filled anew for each case.
            FillGraph(target, 0x804080C0);
            SetBlendModeAndParam(mode, param);
            DrawGraphAt(0, 0, graph, true);
            EXPECT_COLOR(ShownAt(1, 1), wanted);
        }
    }
}

TEST(CardDraws, HeedTheSettingsThatOnlyTheyHave) {
    const CardScreen screen(Direct3D11Api, ScreenSize);
    const int target = MakeRenderTargetGraph(4, 4, true), graph = Plain(0x80C86428);
    // The pixel is read before the settings are reset. Whatever is set ahead of a call therefore
    // holds for that call alone, and the next block starts from the defaults.
    const auto drawn = [&] {
        FillGraph(target, 0x40000000);
        DrawGraphAt(0, 0, graph, true);
        const uint32_t pixel = ShownAt(1, 1);
        ResetDrawSettings();
        return pixel;
    };
    SetDrawTarget(target);
    DrawGraphAt(0, 0, graph, false);
    EXPECT_COLOR(ShownAt(1, 1), 0xFFC86428u); // drawn without transparency, the result is opaque

    SetPipelineSetting(&PipelineSettings::keepTargetAlpha, true, BlendSettings);
    uint32_t pixel = drawn();
    // The alpha of the target, 0x40, stays. The colour is still blended at one half over black:
    // 200, 100, 40 become 100, 50, 20.
    EXPECT_COLOR(pixel, 0x40643214u);

    SetPipelineSetting(&PipelineSettings::ignoreImageColor, true, BlendSettings);
    SetBrightColor(0, 255, 0);
    pixel = drawn();
    // Green comes from the bright colour and the alpha from the image, so green is 255 / 2 = 128.
    // The alpha is 128 / 2 + 64 / 2 = 96 or 0x60, as the target's alpha is no longer kept.
    EXPECT_COLOR(pixel, 0x60008000u);

    // The graph's alpha is exactly 128 and so not greater than 128. Nothing is drawn, and the fill
    // colour remains.
    SetAlphaTestForDraw(int(Platform::Compare::Greater), 128);
    EXPECT_EQ(drawn(), 0x40000000u);

    SetPipelineSetting(&PipelineSettings::blendGraphKind, BlendGraphKind::Mix, BlendSettings);
    SetBlendGraph(Plain(0x800000F0), 64, 0);
    SetBlendModeAndParam(BlendCopy, 255);
    pixel = drawn();
    // A share of 64 / 255, about a quarter, comes from the blend graph. Blue is 40 * 3/4 + 240 / 4
    // = 90 or 0x5A, and red, which the blend graph lacks, falls from 200 to 150.
    EXPECT_COLOR(pixel, 0x80964B5Au);

    // The mask is placed relative to the screen, two pixels to the left, so (1, 1) gets its last column.
    SetPipelineSetting(&PipelineSettings::blendGraphKind, BlendGraphKind::AlphaMask, BlendSettings);
    SetPipelineSetting(&PipelineSettings::blendGraphOnScreen, true, BlendSettings);
    SetPipelineSetting(&PipelineSettings::blendGraphPosition, {-2, 0}, BlendSettings);
    // The shift by 30 puts the column number into the top two bits of the alpha, which gives 0,
    // 0x40, 0x80 and 0xC0. Column 3 thus turns the graph's alpha of 0x80 into 128 * 192 / 255 = 96
    // or 0x60.
    SetBlendGraph(GraphOf({.alphaChannel = true}, {4, 4}, [](int x, int) { return uint32_t(x) << 30; }), 0,
                  0);
    SetBlendModeAndParam(BlendCopy, 255);
    pixel = drawn();
    EXPECT_COLOR(pixel, 0x60C86428u);
}

TEST(CardDraws, SampleSmoothlyOnlyInsideTheDrawnPart) {
    const CardScreen screen(Direct3D11Api, ScreenSize);
    // A red frame surrounds the 2 x 2 part, whose left column is green and right column blue. Red
    // on the screen would mean that the filter has read beyond the part.
    const auto framed = [](int x, int y) { return x % 3 == 0 || y % 3 == 0 ? Red : x == 1 ? Green : Blue; };
    const int part = CreateDerivedGraph(1, 1, 2, 2, GraphOf({}, {4, 4}, framed));
    SetDrawFilterMode(1);
    DrawGraphStretched(0, 0, 8, 8, part, false);
    DrawGraphAtF(10.4f, 0.4f, part, false);
    DrawGraphRotated(30, 20, 6, 0.5, part, false);
    DrawGraphRotatedAboutPoint(50, 20, 0, 0, 5, 7, 0.5, part, false);
    EXPECT_EQ(std::ranges::count_if(Shown(), [](uint32_t pixel) { return (pixel & 0xFF0000) > 0x020000; }),
              0);
    EXPECT_EQ(ShownAt(0, 0), Green);
    // Pixel 3 has its centre at 3.5 / 4 = 0.875 in the part, and the centres of the two columns
    // are at 0.5 and 1.5. The distance from the first is 0.375.
    EXPECT_COLOR(ShownAt(3, 7), 0xFF009F60u); // three eighths of the way from green to blue
}

TEST(CardDraws, TurnOntoWholePixels) {
    const CardScreen screen(Direct3D9Api, ScreenSize);
    // Goes to the renderer directly, because the positions here have fractions, while the calls in
    // `aboutMiddle` take whole ones.
    const auto turned = [](IntSize size, Turn turn) {
        const GraphDraw draw{FindGraph(Plain(Red, size))->image.get(), {0, 0, size.width, size.height}};
        D3D9::DrawGraphRotated(*D3D9::ActiveRenderer(), draw, turn);
        return Covered();
    };
    const auto aboutMiddle = [](IntSize size, double rate, double angle) {
        EXPECT_EQ(DrawGraphRotated(10, 10, rate, angle, Plain(Red, size), true), 0);
        return Covered();
    };
    constexpr double Quarter = std::numbers::pi / 2;
    // Four pixels about 10 cover 8 to 11. Three pixels have a middle pixel of their own, which is
    // 10, and cover 9 to 11.
    EXPECT_EQ(aboutMiddle({4, 4}, 1, 0), (IntRect{8, 8, 12, 12}));
    EXPECT_EQ(aboutMiddle({3, 3}, 1, 0), (IntRect{9, 9, 12, 12}));
    // One odd side moves the other along: the four columns start at 9 here, and at 8 in the square
    // above. The fast variant further down starts the same graph at 8.
    EXPECT_EQ(aboutMiddle({4, 3}, 1, 0), (IntRect{9, 9, 13, 12}));
    EXPECT_EQ(aboutMiddle({4, 3}, 1, Quarter), (IntRect{9, 9, 12, 13}));
    EXPECT_EQ(aboutMiddle({4, 3}, 2, 0), (IntRect{6, 7, 14, 13}));
    DrawGraphRotatedFast(10, 10, 1, 0, Plain(Red, {4, 3}), true);
    EXPECT_EQ(Covered(), (IntRect{8, 8, 12, 11}));
    DrawGraphRotatedFast(10, 10, 2, float(Quarter), Plain(Red, {4, 2}), true);
    EXPECT_EQ(Covered(), (IntRect{8, 6, 12, 14}));
    // The position goes to the nearest whole pixel before the graph is placed: 10.3 gives a box
    // about 10, and 10.6 in the next line one about 11.
    EXPECT_EQ(turned({4, 4}, {.at = {10.3, 10}, .angle = Quarter}), (IntRect{8, 8, 12, 12}));
    EXPECT_EQ(turned({4, 2}, {.at = {10.6, 10}, .rateX = 2, .fast = true}), (IntRect{7, 8, 15, 12}));
}

TEST(CardDraws, TakeTheCallersCorners) {
    const CardScreen screen(Direct3D9Api, ScreenSize, Lessen);
    const int graph = GraphOf({}, {8, 8}, Motley);
    // The corners go from left to right and then down, as in a triangle strip. Half the width of
    // the graph and a quarter of its height are shown at their own size, so pixel (5, 4) gets
    // column 4 + 3 and row 1.
    const GraphQuad quad{{{{2, 3, 0.5f, 0}, {6, 3, 1, 0}, {2, 5, 0.5f, 0.25f}, {6, 5, 1, 0.25f}}}};
    EXPECT_EQ(DrawGraphQuadList({&quad, 1}, graph, false), 0);
    EXPECT_EQ(ShownAt(5, 4), Motley(7, 1));
    EXPECT_EQ(Covered(), (IntRect{2, 3, 6, 5}));
    EXPECT_EQ(DrawGraphQuadList({&quad, 1}, GraphOf({}, {70, 8}, Motley), false), -1);

    // These corners go around the shape, unlike those of the quad above. The outline includes its
    // outermost points: the corner at x = 9 makes the box end at 10.
    D3D9::ShapePainter(*D3D9::ActiveRenderer(), Red).Quadrangle({{{2, 2}, {9, 3}, {8, 9}, {1, 7}}}, false);
    EXPECT_EQ(ShownAt(5, 5), Black);
    EXPECT_EQ(Covered(), (IntRect{1, 2, 10, 10}));

    std::vector<Vertex2D> strip = {
        {0, 0, 0, 1, Red}, {32, 0, 0, 1, Blue}, {0, 4, 0, 1, Red}, {32, 4, 0, 1, Blue}};
    SetBrightColor(255, 255, 128);
    EXPECT_EQ(DrawPrimitive2D(strip, TriangleStrip, -1, false), 0);
    // In the middle of the strip red and blue are both near 127. The bright colour then halves the
    // blue to about 65, even though no graph is involved.
    EXPECT_COLOR(ShownAt(16, 2), 0xFF7E0041u);
    EXPECT_EQ(Covered(), (IntRect{0, 0, 32, 4}));
    // Two vertices make no triangle, so nothing may reach the card.
    EXPECT_EQ(SendsOf([&] { DrawPrimitive2D(std::span(strip).first(2), TriangleStrip, -1, false); }), 0);

    SetBrightColor(255, 255, 255);
    // Direct3D 9 has its pixel centres at whole coordinates, so -0.5 to 7.5 covers exactly the
    // pixels 0 to 7. These vertices bypass the public calls and carry that shift themselves.
    std::vector<Vertex2D> six = {{-0.5, -0.5}, {7.5, -0.5}, {-0.5, 7.5},
                                 {7.5, 7.5},   {-0.5, 7.5}, {7.5, -0.5}};
    const GraphDraw whole{FindGraph(graph)->image.get(), {0, 0, 8, 8}};
    D3D9::DrawGraphTileVertices(*D3D9::ActiveRenderer(), six, Platform::Primitive::Triangles, &whole,
                                {.uvFromGraph = true, .turnX = true});
    // Mirrored over eight columns, pixel 1 shows column 7 - 1 = 6.
    EXPECT_EQ(ShownAt(1, 2), Motley(6, 2));

    const std::vector<Vertex2D> twice = {
        {0, 0}, {.x = 16, .u = 2}, {.y = 8, .v = 1}, {.x = 16, .y = 8, .u = 2, .v = 1}};
    SetTextureAddressModeUV(Platform::Address::Wrap, Platform::Address::Clamp);
    EXPECT_EQ(DrawPrimitive2D(twice, TriangleStrip, graph, false), 0);
    // The graph is repeated after 8 pixels, so pixel 11 shows column 3.
    EXPECT_EQ(ShownAt(11, 2), Motley(3, 2));
}

TEST(CardDraws, OfVertexListsRepeatTheGraphAsTheSettingsSay) {
    using enum Platform::Address;
    const CardScreen screen(Direct3D9Api, ScreenSize);
    const int graph = GraphOf({}, {4, 4}, Motley);
    const Vertex2D strip[] = {{0, 0}, {.x = 8, .u = 2}, {.y = 8, .v = 2}, {.x = 8, .y = 8, .u = 2, .v = 2}};
    EXPECT_EQ(SetTextureAddressModeUV(Wrap, Mirror, 0), 0);
    EXPECT_EQ(DrawPrimitive2D(strip, TriangleStrip, graph, false), 0);
    // Column 5 wraps around to 1. Row 5 lies in the mirrored half, where rows 4, 5, 6, 7 show 3,
    // 2, 1, 0.
    EXPECT_EQ(ShownAt(5, 5), Motley(1, 2));
}

TEST(CardDraws, InSpaceWaitInTheBatchToo) {
    using namespace D3D9;
    const CardScreen screen(Direct3D9Api, ScreenSize);
    Renderer& renderer = *ActiveRenderer();
    const auto square = [&](float left, unsigned flags) {
        renderer.preparation.Prepare(flags | InSpace | WithVertexColor);
        renderer.batch.AppendQuad<BatchVertex3DColor>({left, 0, 0, Red}, {left + 4, 0, 0, Red},
                                                      {left, 4, 0, Red}, {left + 4, 4, 0, Red});
    };
    Mat4D moved = Mat4D::Identity();
    // Row 3 of the matrix holds the translation, so the squares move down by 10.
    moved.m[3][1] = 10;
    Graphics_Transform_SetWorldMatrix(moved);
    // The first two squares have the same flags and share a draw call. The lighting of the third
    // forces a second one.
    EXPECT_EQ(SendsOf([&] { square(0, 0), square(8, 0), square(16, WithLighting); }), 2);
    EXPECT_EQ(Covered(), (IntRect{0, 10, 12, 14})); // the third square is lit, but there is no light

    renderer.preparation.BindTexture(TextureOfHandle(Plain(Green)));
    renderer.preparation.Prepare(InSpace | Textured);
    renderer.batch.AppendQuad<BatchVertex3DTextured>({0, 0}, {4, 0}, {0, 4}, {4, 4});
    EXPECT_EQ(ShownAt(2, 12), Green);
}

TEST(CardDraws, AreSentOnlyWhenSomethingForcesIt) {
    CardScreen screen(Direct3D11Api, ScreenSize);
    const int sheet = Plain(Red), other = Plain(Green);
    const auto sprites = [&](int count) {
        return [=] {
            for (int i = 0; i < count; ++i) {
                SetBlendModeAndParam(BlendAlpha, 1 + i % 200);
                // Parts of the same sheet must not break up the batch, nor may the changing blend
                // parameter. The part is deleted straight after its draw, so a waiting draw can't
                // depend on its handle.
                const int cut = CreateDerivedGraph(1, 1, 2, 2, sheet);
                DrawGraphAt(i % 60, 0, cut, true);
                DeleteGraphHandle(cut);
            }
        };
    };
    EXPECT_EQ(SendsOf(sprites(389)), 1);
    EXPECT_EQ(SendsOf(sprites(390)), 2); // the vertex array is sent before it is full

    screen.watch.calls.clear();
    DrawGraphAt(0, 0, other, true);
    // This draw lies just outside the screen and has to be dropped before it changes the texture.
    // Otherwise the two draws of `other` would be split.
    DrawGraphAt(ScreenSize.width, 0, sheet, true);
    DrawGraphAt(0, 0, other, true);
    ActiveBackend()->Flush();
    EXPECT_EQ(screen.watch.calls, (std::vector<std::string_view>{"SetTexture", "Draw"}));

    // The last corner is (9, 1) + (1, 9), so the quad is a parallelogram and fits into the batch
    // of the sprites. With (20, 20) in the next check it isn't one and takes a draw call of its
    // own.
    EXPECT_EQ(SendsOf([&] {
                  DrawGraphQuad({0, 0}, {9, 1}, {1, 9}, {10, 10}, sheet, true), sprites(1)();
              }),
              1);
    EXPECT_EQ(SendsOf([&] {
                  DrawGraphQuad({0, 0}, {9, 1}, {1, 9}, {20, 20}, sheet, true), sprites(1)();
              }),
              2);
    EXPECT_EQ(screen.watch.Count("DrawIndexed"), 1);

    const int wipe = GraphOf({.blendImage = true}, {4, 4}, Motley);
    EXPECT_EQ(SendsOf([&] { SetBlendGraph(wipe, 255, 64), sprites(1000)(); }), 0);

    DrawGraphAt(0, 40, other, true);
    // The blend graph set inside the lambda above is still in force and has to be taken off before
    // the draw that is checked.
    SetBlendGraph(-1, 0, 0);
    DrawGraphAt(0, 40, other, false);
    DeleteGraphHandle(other); // its draw still waits in the batch
    EXPECT_NE(ShownAt(1, 41), Black);
}

TEST(CardDraws, SurviveExtremeArguments) {
    const CardScreen screen(Direct3D9Api, ScreenSize, Lessen);
    const int graph = GraphOf({.keyed = true}, {70, 66}, Motley),
              wipe = GraphOf({.blendImage = true}, {66, 5}, Motley);
    // The fixed seed makes the runs of one build repeat the same calls. Another compiler may
    // evaluate the arguments of a call in a different order and so hand out the numbers
    // differently.
    std::mt19937 random(7);
    const auto any = [&] {
        constexpr int Extremes[] = {INT32_MIN, INT32_MAX, -70000, 70000};
        // Five times out of six this is a number from -20 to 79, and otherwise one of the
        // extremes.
        return random() % 6 ? int(random() % 100) - 20 : Extremes[random() % 4];
    };
    const auto point = [&] { return PointF{any() * 1.5, any() * 0.7}; };
    for (int round = 0; round < 150; ++round) {
        SetDrawAreaRect(any(), any(), 60, 40);
        SetDrawFilterMode(round % 3);
        SetBlendGraph(round % 5 ? -1 : wipe, any(), any());
        // The cut can miss the graph altogether, in which case the draws below get a handle of -1
        // and have to bear that as well.
        const int part = CreateDerivedGraph(any(), any(), any(), any(), graph);
        DrawGraphAt(any(), any(), part, true);
        DrawGraphStretched(any(), any(), any(), any(), part, true);
        DrawGraphRotated(any(), any(), any() / 10.0, any(), part, true);
        DrawGraphQuad(point(), point(), point(), point(), part, true);
        DrawBoxPrimitive(any(), any(), any(), any(), Red, false);
        DrawLinePrimitive(any(), any(), any(), any(), Red, any());
        DrawTrianglePrimitive(any(), any(), any(), any(), any(), any(), Red, round % 2);
        DrawOvalPrimitive(any(), any(), any(), any(), Red, round % 2, any());
    }
    const IntRect covered = Covered();
    // The draw area ended at (60, 40) in all rounds, so clipping to that must take nothing away.
    EXPECT_EQ(ClipRect(covered, {0, 0, 60, 40}), covered);
}
