// Which shaders each back end chooses for a material and its lights.
#include "library/graphics/DeviceObjects.h"
#include "library/model/draw/d3d11/ShaderChoice.h"
#include "tests/library/model/draw/Stage.h"

namespace {

constexpr LightKind Point = LightKind::Point, Spot = LightKind::Spot, Far = LightKind::Directional;

// Each value is a bit of its own, so a case can combine several with |.
enum Circumstance { Fog = 1, Shadow = 2, IntoShadowMap = 4, Unlit = 8, Outline = 16, Bump = 32, Gloss = 64 };

// Type and material describe what is drawn, while `Arrange` turns the lights and most
// circumstances into settings of the library. The test then asks both back ends and compares their
// answers with `older` and `newer`.
struct Case {
    const char* name;
    int type;
    MaterialValues material;
    std::vector<LightKind> lights;
    unsigned circumstances;
    int boneSets;
    // The numbers are for Vertex20, Pixel20, Vertex30 and Pixel30, in this order. Each is a sum of
    // digits times their place values. For the skinned case with three lights, 28 + 120 + 320 is
    // 14 * 2 for the lights, 3 * 40 for the fog and 1 * 320 for one bone set.
    D3D9::ModelShaderVariants older;
    // The entry of the vertex shader, then that of the pixel shader. The same skinned case has the
    // digits 14 for lights, 3 * 20 for fog and 1 * 160 for bones here, on top of the start of its
    // family. The flag after them is set in the cases with four or more lights.
    D3D11::ModelShaderChoice newer;
};

// Numbers of the first shaders in the families of the newer back end.
enum {
    // Each start is the one before plus the size of that family, the product of its radices. The
    // family at 2 has 2 * 3 * 2 * 4 = 48 shaders, so the next begins at 50. A new value for a
    // digit moves all starts after it.
    PixelLitVertex = 2,
    PixelLitToon1 = 50,
    PixelLitToon2 = 242,
    PixelLitPlain = 314,
    Special = 554,
    ShadowOutlineVertex = 572,
    OutlineVertex = 578,
    ShadowVertex = 602,
    UnlitVertex = 608,
    LitVertex = 632,
    ShadowToon = 1592,
    ShadowPlain = 1616,
    UnlitToon1 = 1618,
    UnlitToon2 = 1622,
    UnlitPlain = 1626,
    LitToon1 = 1636,
    LitToon2 = 1956,
    LitPlain = 2076,
};

// The indices name no real textures. Shaders are only chosen and compiled here, and nothing is
// drawn.
constexpr MaterialValues TwoTextures{
    .diffuseTexture = 0, .subTexture = 1, .subTextureBlend = LayerMultiply, .specularMap = 2};
constexpr MaterialValues AddedSphere{.sphereMap = 0},
    MultipliedSphere{.sphereMap = 0, .sphereMapBlend = LayerMultiply};
constexpr MaterialValues Above{.alphaTest = {true, Platform::Compare::Greater}};
constexpr MaterialValues Below{.alphaTest = {true, Platform::Compare::Less}};

// Where a case has fog, its mode is 3.
// clang-format off
const Case Cases[] = {
    {"no light", 0, Above, {}, 0, 0, {{0, 0, 0, 0}}, {LitVertex, LitPlain}},
    {"one sun", 0, Below, {Far}, Gloss, 0, {{21, 9, 0, 57}}, {LitVertex + 10, LitPlain + 9}},
    {"three lights, skinned", 0, {}, {Point, Far, Spot}, Fog, 1,
     {{28 + 120 + 320, 12, 3 + 8, 2 * 35}}, {LitVertex + 160 + 60 + 14, LitPlain + 12}},
    {"layers, bump and shadow", 0, TwoTextures, {Point}, Bump | Shadow, 2,
     {{2 + 160 + 640 + 960, 2 + 20 + 40 + 3 * 3840 + 19200, 4 + 16 + 24, 2 + 168 + 336 + 3 * 16128 + 80640}},
     {LitVertex + 480 + 320 + 80 + 1, LitPlain + 200 + 120 + 20 + 2}},
    {"six lights", 0, {}, {Far, Far, Far, Far, Far, Far}, Fog, 0,
     {{38 + 120, 18, 3, 166}, true}, {PixelLitVertex + 3, PixelLitPlain + 10, true}},
    {"unlit", 0, TwoTextures, {Far}, Unlit | Fog, 0,
     {{120, 40 + 3 * 3840, 3, 336 + 3 * 16128}}, {UnlitVertex + 3, UnlitPlain + 6}},
    {"first toon", 1, {}, {Point}, Gloss, 0,
     {{3, 3 + 1920 + 160 + 80, 0, 3 + 161280 + 1344 + 672}}, {LitVertex + 1, LitToon1 + 80 + 40 + 2}},
    {"first toon, four lights", 1, {}, {Point, Point, Point, Point}, 0, 0,
     {{6, 6 + 1920 + 160, 0, 8 + 161280 + 1344}, true}, {PixelLitVertex, PixelLitToon1 + 48 + 24 + 6, true}},
    {"first toon, unlit", 1, {}, {}, Unlit, 0,
     {{0, 1920 + 160, 0, 161280 + 1344}}, {UnlitVertex, UnlitToon1 + 2}},
    {"second toon", 2, AddedSphere, {Point}, 0, 0,
     {{2, 2 + 2880 + 640, 0, 2 + 169344 + 5376}}, {LitVertex + 1, LitToon2 + 40 + 2}},
    {"second toon, four lights", 2, MultipliedSphere, {Point, Point, Point, Point}, 0, 0,
     {{6, 6 + 2880 + 320, 0, 8 + 169344 + 2688}, true}, {PixelLitVertex, PixelLitToon2 + 12 + 6, true}},
    {"second toon, unlit", 2, Below, {}, Unlit, 0, {{0, 2880, 0, 169344}}, {UnlitVertex, UnlitToon2 + 1}},
    {"special", 5, {}, {Far}, Fog, 1, {{320, 5 * 230400, 3 + 8, 0}}, {UnlitVertex + 8, Special + 10}},
    {"into a shadow map", 0, {}, {Point}, IntoShadowMap, 1,
     {{2 + 320 + 3840, 2 + 76800, 8, 2}}, {ShadowVertex + 2, ShadowPlain}},
    {"toon into a shadow map", 2, AddedSphere, {}, IntoShadowMap, 0,
     {{3840, 2880 + 640 + 76800, 0, 169344 + 5376}}, {ShadowVertex, ShadowToon + 12 + 8}},
    {"outline", 1, TwoTextures, {Far}, Outline | Fog | Bump, 2,
     {{195 * 40 + 640, 0, 16, 0}}, {OutlineVertex + 16 + 4 + 3, UnlitPlain}},
    {"outline into a shadow map", 1, {}, {}, Outline | IntoShadowMap, 0,
     {{192 * 40, 76800, 0, 0}}, {ShadowOutlineVertex, ShadowPlain}},
};
// clang-format on

void Arrange(D3D9::Renderer& renderer, const Case& given, int shadowMap) {
    std::vector<SceneLight> lights;
    for (const LightKind kind : given.lights) lights.push_back({{.kind = kind}});
    SetSceneLights(lights);
    SetFog({(given.circumstances & Fog) != 0, Platform::FogMode::Linear});
    // Every setting is written for every case, also to switch it off, so nothing carries over from
    // the case before. No case both reads the map and draws into it.
    SetShadowMapSlot(1, given.circumstances & Shadow ? shadowMap : -1);
    SetDrawTarget(given.circumstances & IntoShadowMap ? shadowMap : BackScreen);
    // No model is drawn that could bring the device up to date, so lights and fog are passed on by
    // hand before the shaders are chosen.
    Graphics_Light_RefreshDevice();
    Graphics_Hardware_ApplyFogEnable();
    renderer.cache.SetLighting(!(given.circumstances & Unlit));
}

} // namespace

TEST(ModelShaderNumbers, FollowMaterialAndCircumstances) {
    // The choice of the newer back end takes the same renderer as an argument, so both choices can
    // be checked in one state and on one stage.
    const Stage stage(Way::OlderShaders);
    D3D9::Renderer& renderer = *D3D9::ActiveRenderer();
    const int shadowMap = MakeShadowMap(8, 8);
    for (const Case& given : Cases) {
        SCOPED_TRACE(given.name);
        Arrange(renderer, given, shadowMap);
        const ModelMaterialBase base{given.material, given.type, given.circumstances & Bump ? 0 : NoTexture};
        // The material keeps a pointer to `base`, which therefore has to live as long as it does.
        const ModelMaterial material{given.material, &base};
        const MeshPass pass = given.circumstances & Outline ? MeshPass::Outline : MeshPass::Body;

        const auto body =
            WithMaterial(ModelShader_UpdateVariant(renderer), material, given.circumstances & Gloss);
        // The variants of an outline come from the renderer alone and ignore the material. The
        // bone sets are added afterwards for body and outline alike.
        const auto older =
            WithBoneSets(pass == MeshPass::Body ? body : OutlineVariants(renderer), given.boneSets);
        EXPECT_EQ(older.numbers, given.older.numbers);
        EXPECT_EQ(older.manyLights, given.older.manyLights);
        EXPECT_TRUE(ModelShader_Select(renderer, older));

        const auto newer = D3D11::ChooseModelShaders(renderer, material, given.boneSets, pass);
        EXPECT_EQ(newer.vertexEntry, given.newer.vertexEntry);
        EXPECT_EQ(newer.pixelEntry, given.newer.pixelEntry);
        EXPECT_EQ(newer.perPixel, given.newer.perPixel);
        for (const int entry : {newer.vertexEntry, newer.pixelEntry})
            EXPECT_TRUE(CompileModelShader(renderer.device, D3D11::ModelShaderSource(entry)));
    }
    // The last family starts at 2076 and has 2 * 5 * 2 * 10 * 2 = 400 shaders, which makes 2476.
    EXPECT_EQ(D3D11::ModelShaderEntryCount(), 2476);
}

TEST(ModelShaderNumbers, TheOlderBackEndTakesThePairThatItCanHave) {
    using namespace D3D9;
    // These are static so that the lambda below can use them without a capture.
    static std::vector<ModelShaderTable> held, asked;
    const Stage stage(Way::FixedFunction);
    Renderer& renderer = *ActiveRenderer();
    EXPECT_FALSE(ModelShader_Select(renderer, {}));
    // -1 asks for no shader at all. That succeeds even here, where no shader can be had, and
    // leaves none set.
    EXPECT_TRUE(ModelShader_Select(renderer, {{-1, -1, 0, 0}}));
    EXPECT_FALSE(renderer.cache.State().vertexShader);

    FillModelShaderTables([](ModelShaderTable table, int number) {
        asked.push_back(table);
        // Only the tables in `held` give code. An empty result stands for a shader that cannot be
        // had, and `asked` records the order of the attempts.
        return std::ranges::count(held, table) ? LibraryModelShaderCode(table, number) : std::nullopt;
    });
    held = {Vertex20, Pixel20}, asked = {};
    // Many lights call for the newer pair first. Its vertex shader is refused, so its pixel shader
    // is not even asked for, and the choice falls back to the older pair.
    EXPECT_TRUE(ModelShader_Select(renderer, {{}, true}));
    EXPECT_EQ(asked, (std::vector{Vertex30, Vertex20, Pixel20}));
    held = {Vertex30, Pixel30}, asked = {};
    // Without many lights the older pair is tried first. Vertex30 with number 0 was refused above
    // and is asked for again, so a refusal is not remembered.
    EXPECT_TRUE(ModelShader_Select(renderer, {{1, 1, 0, 0}}));
    EXPECT_EQ(asked, (std::vector{Vertex20, Vertex30, Pixel30}));
    // Only the older pair of shaders can draw outlines.
    EXPECT_FALSE(ModelShader_Select(renderer, OutlineVariants(renderer)));
}

TEST(ModelShaderNumbers, TheNewerBackEndTriesAgainAfterARefusal) {
    Stage stage(Way::Newer);
    ModelBuilder builder;
    builder.AddMaterial();
    builder.AddMesh(builder.AddFrame(), Square(1));
    ModelHandleData& model = ModelOf(builder);
    // While shaders cannot be created, the draw must be left out without any call to
    // `DrawBuffers`.
    stage.watch.failing = {"CreateShader"};
    PictureOf(model);
    EXPECT_EQ(stage.watch.Count("DrawBuffers"), 0);
    stage.watch.failing = {};
    for (int draw = 0; draw < 2; ++draw) PictureOf(model);
    EXPECT_EQ(stage.watch.Count("DrawBuffers"), 2);
    // The first draw stops at the one shader that was refused. The second creates a vertex and a
    // pixel shader, and the third uses them again without creating more.
    EXPECT_EQ(stage.watch.Count("CreateShader"), 1 + 2);
}
