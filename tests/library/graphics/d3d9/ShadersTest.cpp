// Shaders, their constants, and the states and objects that only they and models need.
#include "library/graphics/DeviceObjects.h"
#include "library/graphics/d3d11/Backend.h"
#include "library/graphics/d3d11/Blit.h"
#include "library/graphics/d3d9/GraphDraws.h"
#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/d3d9/RegisterLayout.h"
#include "tests/library/graphics/d3d9/TestImages.h"

using namespace D3D9;
using enum RegisterKind;

namespace {

// Fills the whole target with the user's shaders. False when they can't be used.
bool DrawWithShaders(bool filterConstants) {
    Renderer& renderer = *ActiveRenderer();
    if (!renderer.preparation.PrepareUserShaderState(0, DeclarationByFormatCode(Shader2D), filterConstants))
        return false;
    const BatchVertex2DBlend corners[] = {{-1, -1}, {200, -1}, {-1, 200}};
    renderer.batch.DrawNow<BatchVertex2DBlend>(Shader2D, Primitive::Triangles, corners);
    return true;
}

void DrawAtDepth(float z, uint32_t color) {
    SetPipelineSetting(&PipelineSettings::drawZ, z, DepthSettings);
    DrawBoxPrimitive(0, 0, 4, 4, color, true);
}

} // namespace

TEST(Constants, BelongToTheHighestEnabledLayer) {
    CardScreen screen(Direct3D9Api, ScreenSize);
    ConstantStore& store = ActiveRenderer()->constants;
    const auto write = [&](int layer, int first, float value, size_t count = 1) {
        const std::vector<Float4> values(count, {value});
        store.Write(PixelFloat, layer, first, std::as_bytes(std::span(values)));
    };
    const auto held = [&](int number) { return store.Sent(PixelFloat, number)[0]; };

    write(FilterLayer, 100, 1, 4);
    write(ModelLayer, 101, 2);
    EXPECT_EQ(screen.watch.Count("SetRegisters"), 0);
    store.SetLayerMask(0b0111);
    EXPECT_EQ(screen.watch.Count("SetRegisters"), 1);
    write(FilterLayer, 101, 3, 2);
    EXPECT_EQ(held(101), 2);
    EXPECT_EQ(held(102), 3);
    store.Reset(PixelFloat, ModelLayer, 101, 1);
    EXPECT_EQ(held(101), 3);
    EXPECT_TRUE(store.UsedArea(PixelFloat, ModelLayer).none());

    write(FilterLayer, PixelRegister::Numbers, 9);
    write(FilterLayer, 223, 9, 5); // only one fits: 223 is the last register
    store.SetLayerMask(0b0001);
    EXPECT_EQ(store.Sent(PixelFloat, PixelRegister::Numbers), (Float4{0, 0.5, 1, 2}));
    EXPECT_EQ(held(101), 3); // no active layer sets it, so the card keeps the old value
}

TEST(StateCache, TellsTheCardOnlyOfChangesAndSendsWaitingDrawsFirst) {
    CardScreen screen(Direct3D9Api, ScreenSize);
    StateCache& cache = ActiveRenderer()->cache;
    DrawBoxPrimitive(0, 0, 4, 4, 0xFFFFFFFF, true);
    screen.watch.calls.clear();
    cache.SetCulling(0);
    cache.forceApply = true;
    cache.SetCulling(0);
    cache.forceApply = false;
    cache.SetCulling(1);
    cache.SetCulling(3);
    EXPECT_EQ(screen.watch.calls, (std::vector<std::string_view>{"SetRaster", "Draw", "SetRaster"}));

    static int modelsDrawn;
    modelsDrawn = 0;
    ActiveRenderer()->pendingModelDraw = [] { ++modelsDrawn; };
    cache.SetMaxAnisotropy(1);
    EXPECT_EQ(modelsDrawn, 0);
    cache.SetSamplerFilter(2, FilterUse::Minify, Platform::Filter::Linear);
    EXPECT_EQ(modelsDrawn, 1);
    EXPECT_EQ(cache.State().drawMode, SamplingBySampler);
    DrawBoxPrimitive(0, 0, 4, 4, 0xFFFFFFFF, true);
    EXPECT_EQ(cache.State().samplers[2].minify, Platform::Filter::Point);
    EXPECT_EQ(cache.State().raster.culling, Platform::Culling::None);
}

TEST(StateCache, AWaitingModelIsDrawnUnderTheSettingsThatItWasAskedWith) {
    CardScreen screen(Direct3D9Api, ScreenSize);
    const int graph = MakeRenderTargetGraph(8, 8, false);
    const auto now = [] {
        const DrawSettings& settings = GetDrawSettings();
        return std::tuple(settings.blendMode, settings.bright, settings.filterMode, settings.area,
                          settings.blendGraph, settings.target);
    };
    const std::function<void()> changes[] = {[] { SetBlendModeAndParam(BlendAdd, 9); },
                                             [] { SetBrightColor(1, 2, 3); },
                                             [] { SetDrawFilterMode(1); },
                                             [] { SetDrawAreaRect(1, 1, 5, 5); },
                                             [&] { SetBlendGraph(graph, 1, 1); },
                                             [&] { SetDrawTarget(graph); }};
    static std::function<void()> model;
    for (const auto& change : changes) {
        std::optional<decltype(now())> seen;
        model = [&] { seen = now(); };
        ActiveRenderer()->pendingModelDraw = [] { model(); };
        const auto before = now();
        change();
        EXPECT_TRUE(seen == before) << "the waiting model must be drawn before change " << &change - changes;
    }
}

TEST(StateCache, MirrorsSpaceIntoRegisters) {
    const CardScreen screen(Direct3D9Api, ScreenSize);
    Renderer& renderer = *ActiveRenderer();
    const auto vertex = [&](int number) { return renderer.constants.Sent(VertexFloat, number); };
    const auto pixel = [&](int number) { return renderer.constants.Sent(PixelFloat, number); };

    PipelineSettings& settings = BeginPipelineChange();
    settings.lights = {
        {{.kind = Platform::LightKind::Point, .ambient = {1, 0.5, 0, 1}, .position = {1, 2, 3}, .range = 4}},
        {{.kind = Platform::LightKind::Directional, .direction = {0, 0, 1}}, {true, false, true}}};
    settings.material = {.ambient = {0.5, 0.5, 0.5, 1}, .emissive = {0.25}, .power = 7};
    settings.ambient = 0xFFFF0000;
    settings.view.m[3][0] = 10;
    settings.fog = {true, Platform::FogMode::Linear, 0x00FF00, 2, 6, 0.5};
    EndPipelineChange(AllSettings);
    renderer.preparation.Prepare(WithLighting | WithFog | InSpace);

    constexpr int Point = VertexRegister::Lights + LightRegisters; // the directional light comes first
    EXPECT_EQ(vertex(VertexRegister::Lights + 1), (Float4{0, 0, 1, 0}));
    EXPECT_EQ(vertex(Point), (Float4{11, 2, 3, 1}));
    EXPECT_EQ(vertex(Point + 4), (Float4{0.5, 0.25, 0, 1}));
    EXPECT_EQ(vertex(Point + 5)[0], 16);
    EXPECT_EQ(vertex(Point + 6)[2], 100000);
    EXPECT_EQ(pixel(PixelRegister::Lights + LightRegisters), vertex(Point));
    EXPECT_EQ(pixel(PixelRegister::Ambient), (Float4{0.75, 0, 0, 1}));
    EXPECT_EQ(vertex(VertexRegister::Material + 2)[0], 7);
    EXPECT_EQ(vertex(VertexRegister::View), (Float4{1, 0, 0, 10}));
    EXPECT_EQ(vertex(VertexRegister::Fog), (Float4{1.5, -0.25, 0.5, 2.7182817f}));
    EXPECT_EQ(pixel(PixelRegister::FogColor), (Float4{0, 1, 0, 1}));
    EXPECT_EQ(renderer.cache.State().maxEnabledLightIndex, 1);

    EXPECT_EQ(vertex(VertexRegister::ShadowMatrices + 5), (Float4{0, 0, 0, -1}));
    const int map = MakeShadowMap(8, 8);
    SetShadowMapSlot(1, map);
    EXPECT_EQ(vertex(VertexRegister::ShadowMatrices + 5), (Float4{0, 1, 0, 0}));
    EXPECT_EQ(pixel(PixelRegister::ShadowParameters + 1), (Float4{1, 0.002f, 0.0007f, 1}));
    EXPECT_EQ(pixel(PixelRegister::ShadowParameters + 2), (Float4{0, 1, 1, 0}));
    DrawBoxPrimitive(0, 0, 1, 1, 0, true);
    EXPECT_EQ(renderer.cache.State().textures[9], EntriesOf(*FindGraphOrShadowMap(map)).front().texture);
    DeleteHandle(map);
    EXPECT_EQ(pixel(PixelRegister::ShadowParameters + 1), (Float4{1, 1, 0, 1}));

    SetPipelineSetting(&PipelineSettings::lights, {}, LightSettings);
    renderer.preparation.Prepare(WithLighting);
    EXPECT_TRUE(renderer.cache.State().lightEnabled.none());
}

TEST(Shaders, OfTheBackEndAllCompile) {
    const CardScreen screen(Direct3D9Api, ScreenSize);
    Renderer& renderer = *ActiveRenderer();
    std::vector<std::string> names = {"Base2DVertexShader.vso", "ps_mask_blend.pso",
                                      "ps_mask_blend_use_grhandle_chg_reverse.pso"};
    for (int type = PlainType; type <= PremultipliedFourfoldType; ++type) {
        names.push_back(BasicShader{false, type}.Name());
        for (int flags = 0; flags < 4; ++flags)
            names.push_back(BasicShader{true, type, 0, bool(flags & 1), bool(flags & 2)}.Name());
        names.push_back(BasicShader{true, type, 1 + type % 3}.Name());
    }
    for (const std::string& name : names) {
        const SharedShader& shader = renderer.shaders.Find(name);
        EXPECT_TRUE(shader && renderer.device->Compiles(*shader)) << name;
    }
    EXPECT_FALSE(renderer.shaders.Find("ps_mask_blend_use_grhandle_chx.pso"));

    // The vertex shader must place pixels as the fixed function does, also inside a draw area.
    SetDrawAreaRect(8, 8, 40, 40);
    renderer.cache.BindVertexShader(renderer.shaders.Find("Base2DVertexShader.vso"), true);
    DrawTrianglePrimitive(20, 20, 30, 20, 20, 30, 0xFFFFFFFF, true);
    EXPECT_EQ(ShownAt(22, 22), 0xFFFFFFFF);
    EXPECT_EQ(ShownAt(18, 22), 0xFF000000);
}

TEST(Shaders, OfTheUserGetTexturesConstantsAndTargets) {
    CardScreen screen(Direct3D9Api, ScreenSize);
    const int shader = LoadPixelShaderFromMemory(R"(
        uniform sampler2D sampler2, sampler3;
        layout(location = 1) out vec4 target1;
        vec4 Shade() {
            target1 = registers.floats[0];
            return vec4(texture(sampler2, vec2(0.5)).r, texture(sampler3, vec2(0.5)).g, 0, 1);
        })");
    const int map = MakeShadowMap(4, 4, 32), second = MakeRenderTargetGraph(64, 48, true);
    EXPECT_EQ(SetDrawTarget(map), 0);
    DrawBoxPrimitive(0, 0, 4, 4, 0xFF400000, true);
    SetDrawTarget(BackScreen);

    EXPECT_FALSE(DrawWithShaders(true));
    EXPECT_EQ(SetUserVertexShader(shader), -1);
    EXPECT_EQ(SetUserPixelShader(shader), 0);
    SetShaderTextureSlot(2, map);
    SetShaderTextureSlot(3, GraphOf({}, {1, 1}, [](int, int) { return 0xFF008000; }));
    EXPECT_EQ(Graphics_SetRenderTargetSlot(1, second), 0);
    ActiveRenderer()->constants.Write(PixelFloat, FilterLayer, 0, {{0, 0, 1, 1}});
    EXPECT_TRUE(DrawWithShaders(true));
    EXPECT_COLOR(ShownAt(9, 9), 0xFF408000u);
    EXPECT_EQ(PixelsOf(second, {9, 9, 10, 10}), Pixels{0xFF0000FF});

    DrawGraphAt(0, 0, second, false); // a plain draw doesn't write into `second`, so it may read it
    EXPECT_EQ(ShownAt(9, 9), 0xFF0000FF);
    DrawBoxPrimitive(0, 0, 20, 20, 0xFF445566, true);
    EXPECT_EQ(PixelsOf(second, {9, 9, 10, 10}), Pixels{0xFF0000FF});

    DeleteGraphHandle(second);
    DrawBoxPrimitive(0, 0, 20, 20, 0xFF112233, true); // uses the back end's own shader again
    EXPECT_EQ(ShownAt(9, 9), 0xFF112233);

    EXPECT_EQ(Graphics_Shader_CreateHandle(2, ""), -1);
    EXPECT_EQ(LoadPixelShaderFromMemory("nonsense"), -1);
    EXPECT_EQ(std::exchange(screen.watch.reports, {}).size(), 1u);
}

TEST(Shaders, OfTheUserPlaceTheVertices) {
    const CardScreen screen(Direct3D9Api, ScreenSize);
    SetUserVertexShader(Graphics_Shader_CreateHandle(
        VertexShaderKind, "in vec4 position; vec4 Place() { return vec4(position.xy / 100.0, 0, 1); }"));
    SetUserPixelShader(LoadPixelShaderFromMemory("vec4 Shade() { return vec4(1); }"));
    EXPECT_TRUE(DrawWithShaders(false));
    EXPECT_EQ(ShownAt(50, 10), 0xFFFFFFFF); // the vertex shader reaches only the upper right quarter
    EXPECT_EQ(ShownAt(10, 10), 0xFF000000);
}

TEST(Blit, LeavesEveryStateAsItWas) {
    const CardScreen screen(Direct3D11Api, ScreenSize);
    D3D11::Backend& backend = *D3D11::ActiveBackend();
    const int graph = GraphOf({}, {8, 8}, Motley);
    const int shader = LoadPixelShaderFromMemory(R"(
        uniform sampler2D sampler0;
        layout(std140) uniform PixelConstants3 { vec4 factor; };
        vec4 Shade() { return texture(sampler0, coordinates0.xy) * factor; })");
    backend.filterConstants.values[1] = 1;
    backend.filterConstants.isDirty = true;
    backend.filterConstants.Commit(backend.renderer.device);

    SetDrawAreaRect(0, 0, 4, 4);
    SetBlendModeAndParam(BlendAdd, 255);
    DrawBoxPrimitive(0, 0, 9, 9, 0xFF101010, true);
    D3D11::Blit blit{.source = {EntriesOf(*FindGraph(graph)->image).front().texture, IntRect{2, 2, 4, 4}},
                     .target = {backend.renderer.device.subBackBuffer},
                     .targetRect = IntRect{10, 10, 14, 14}};
    BlitTextureRect(backend.renderer, blit);
    blit.targetRect = {20, 10, 22, 12};
    blit.pixelShader = GetShaderRecord(shader)->object;
    BlitTextureRect(backend.renderer, blit);
    DrawBoxPrimitive(0, 0, 9, 9, 0xFF101010, true);

    EXPECT_EQ(ShownAt(13, 10), Motley(3, 2));
    EXPECT_EQ(ShownAt(21, 10), Motley(3, 2) & 0xFF00FF00);
    EXPECT_EQ(PixelsOf(BackScreen, {3, 3, 5, 4}), (Pixels{0xFF202020, 0xFF000000}));
}

TEST(DepthBuffers, AreTheTargetsOwnOrLentOrTheScreens) {
    const CardScreen screen(Direct3D9Api, ScreenSize);
    const int small = MakeRenderTargetGraph(8, 8, false), large = MakeRenderTargetGraph(100, 8, false);
    const int deep = MakeGraph({.renderTarget = true, .ownDepthBuffer = true, .depthBits = 24}, {100, 8});
    SetPipelineSetting(&PipelineSettings::depth2D, {.test = true}, DepthSettings);
    const auto hides = [](int target) {
        SetDrawTarget(target);
        ClearDrawTarget();
        DrawAtDepth(0.8f, 0xFF0000FF); // shows only if clearing has reset the depth buffer, too
        const bool isCleared = ShownAt(1, 1) == 0xFF0000FF;
        DrawAtDepth(0.2f, 0xFFFF0000);
        DrawAtDepth(0.5f, 0xFF00FF00);
        return isCleared && ShownAt(1, 1) == 0xFFFF0000;
    };
    EXPECT_TRUE(hides(BackScreen));
    EXPECT_TRUE(hides(small));
    EXPECT_TRUE(hides(deep));
    EXPECT_FALSE(hides(large));
    EXPECT_EQ(SetDepthBufferGraph(small), -1);
    EXPECT_EQ(SetDepthBufferGraph(deep), 0);
    EXPECT_TRUE(hides(large));
}

TEST(Declarations, LieAsTheirVerticesDo) {
    using enum Platform::VertexInput;
    const auto offset = [](const VertexLayout& layout, Platform::VertexInput input) {
        return layout.elements[size_t(input)].offset;
    };
    constexpr int Sizes[] = {28, 20, 28, 40, 40, 16, 24, 48, 88, 84};
    for (int code = 0; code < VertexFormatCount; ++code)
        EXPECT_EQ(DeclarationByFormatCode(VertexFormatCode(code)).size, Sizes[code]);
    EXPECT_EQ(offset(UserShaderDeclaration3D(true), Tangent), 40);
    EXPECT_EQ(ModelDeclaration(false, 0, 0).size, 32);
    EXPECT_EQ(offset(ModelDeclaration(false, 1, 1), TexCoord0), 52);
    EXPECT_EQ(offset(ModelDeclaration(true, 2, 8), Normal), 76);
    EXPECT_EQ(offset(ModelDeclaration(true, 2, 8), Platform::TexCoord(7)), 208);
}

TEST(Declarations, OfModelsAreBoundByTheirKind) {
    struct Vertex {
        float x, y, z;
        uint8_t bones[4];
        float weights[4], normal[3];
        uint32_t diffuse = 0xFF00FF00, specular = 0;
    };
    const Vertex vertices[] = {{0, 0}, {40, 0}, {0, 40}};
    const CardScreen screen(Direct3D9Api, ScreenSize);
    Renderer& renderer = *ActiveRenderer();
    const auto buffer = renderer.device->CreateBuffer(Platform::BufferUse::Vertices, sizeof vertices);
    renderer.device->WriteBuffer(*buffer, 0, std::as_bytes(std::span(vertices)));
    renderer.preparation.Prepare(WithVertexColor | InSpace);
    renderer.cache.BindVertexDeclarationByKind(false, 1, 0);
    EXPECT_TRUE(renderer.device->DrawBuffers(
        Primitive::Triangles, {.vertices = buffer.get(), .stride = sizeof(Vertex), .count = 3}));
    EXPECT_EQ(ShownAt(10, 10), 0xFF00FF00);
}

TEST(BrightnessVolume, GivesEachColourAtItsBrightest) {
    const CardScreen screen(Direct3D9Api, ScreenSize);
    Device& device = ActiveRenderer()->device;
    const auto texel = [&](int x, int y, int z) {
        uint32_t color = 0;
        device->Read({device.BrightnessVolume(), 0, z}, {x, y, x + 1, y + 1}, &color, sizeof color);
        return color;
    };
    EXPECT_EQ(texel(20, 10, 0), 0xFFFF7F00);
    EXPECT_EQ(texel(7, 0, 3), 0xFFFFFFFF);
}
