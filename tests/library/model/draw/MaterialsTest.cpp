// Single pixels of a square that faces the camera, compared with colours worked out by hand.
#include "library/graphics/GraphMovies.h"
#include "library/graphics/Masks.h"
#include "library/model/DefaultTextures.h"
#include "library/model/draw/MeshMaterial.h"
#include "library/movie/MovieHandles.h"
#include "tests/library/model/draw/Stage.h"
#include "tests/support/MovieFiles.h"

namespace {

// The channels of the wall are 128, about half of 255, so the blend results can be worked out by
// hand and both a lighter and a darker result stay in range.
constexpr uint32_t Wall = 0xFF808080;

// All four texels are alike, so neither the filter nor the exact texture coordinate can change the
// colour that a pixel gets. The alpha channel is asked for because the blend test needs the alpha
// of the colour.
int Filled(uint32_t color) {
    return GraphOf({.alphaChannel = true}, {2, 2}, [=](int, int) { return color; });
}

// An unlit square that covers the pixels from (17, 9) to (47, 39).
ModelHandleData& SquareWith(int graph) {
    // Lighting is a global setting and not part of the model. A test that needs light has to turn
    // it on again after this call.
    SetUseLighting(false);
    ModelBuilder builder;
    builder.AddMaterial().diffuseTexture = builder.AddTexture(graph);
    builder.AddMesh(builder.AddFrame(), Square(2));
    return ModelOf(builder);
}

// The wall covers the whole screen, so the pixel at (32, 24), which lies well inside the square,
// has a known colour behind it for blending.
uint32_t BeforeTheWall(const ModelHandleData& model) {
    ClearDrawTarget();
    DrawBoxPrimitive(0, 0, ScreenSize.width, ScreenSize.height, Wall, true);
    Model_Draw(model.handle);
    return ShownAt(32, 24);
}

} // namespace

// The texture is red and half opaque. The blend parameter halves its alpha, and a quarter of green is added.
TEST(ModelMaterials, BlendAlikeWithStraightAndPremultipliedTextures) {
    // The source is (255, 64, 0) with an alpha of about a quarter. Alpha blending gives red 255 /
    // 4 + 128 * 3 / 4 = 160 = 0xA0, and adding gives 128 + 64 = 192 = 0xC0. The weighted
    // multiplication scales the wall by 3/4 + 1/4 * source, which for green is 128 * 0.8125 = 104
    // = 0x68.
    const std::pair<int, uint32_t> cases[] = {
        {BlendAlpha, 0xFFA07060},    {BlendAdd, 0xFFC09080},          {BlendSubtract, 0xFF407080},
        {BlendMultiply, 0xFF802000}, {BlendInverseAlpha, 0xFF6090A0}, {BlendWeightedMultiply, 0xFF806860},
        {BlendNone, 0xFFFF4000},     {BlendCopy, 0xFFFF4000},
    };
    for (const Way way : ShaderWays) {
        const Stage stage(way);
        for (const bool premultiplied : {false, true}) {
            // Premultiplied red is 255 * 128 / 255 = 0x80. The setting on the next line must agree
            // with the texture, since the same colours are expected for both kinds.
            ModelHandleData& model = SquareWith(Filled(premultiplied ? 0x80800000 : 0x80FF0000));
            model.settings.multiplyAlpha = premultiplied;
            model.materials[0].additive = {0, 64, 0};
            model.materials[0].blendParam = 128;
            for (const auto& [mode, color] : cases) {
                // The mode is changed on the finished mesh, so one model serves for all modes
                // without being built again.
                model.meshes[0].blendMode = mode;
                EXPECT_COLOR(BeforeTheWall(model), color)
                    << std::dec << " in blend mode " << mode << ", " << premultiplied;
            }
        }
    }
}

TEST(ModelMaterials, ASpecularMapColorsTheHighlight) {
    for (const Way way : ShaderWays) {
        const Stage stage(way);
        ModelHandleData& model = SquareWith(Filled(0xFFFF8000));
        // This has to follow `SquareWith`, which turns the lighting off.
        SetUseLighting(true);
        SetSceneLights(std::array{Sun({0, 0, 1}, 1)});
        // With black diffuse light the texture adds nothing as a diffuse texture. What remains is
        // the highlight of 0.5, and as a specular map the same texture scales it: 0.5 * (255, 128,
        // 0) gives 0x804000.
        model.materials[0].colors = {.diffuse = {0, 0, 0, 1}, .specular = {0.5f, 0.5f, 0.5f, 1}};
        EXPECT_COLOR(BeforeTheWall(model), 0xFF808080);
        model.materials[0].specularMap = 0;
        EXPECT_COLOR(BeforeTheWall(model), 0xFF804000);
    }
}

TEST(ModelTextures, AreSampledAsTheySay) {
    using enum TextureFilter;
    const auto halves = [](int x, int) { return x == 0 ? 0xFF000000 : 0xFFFFFFFF; };
    for (const Way way : Ways) {
        const Stage stage(way);
        ModelHandleData& model = SquareWith(GraphOf({}, {2, 2}, halves));
        // The texels are grey, so the lowest byte is enough as the level. Only the U address is
        // set, because the texels differ only from left to right.
        const auto levelAt = [&](int x, TextureFilter filter, Platform::Address address) {
            model.textures[0].filter = filter;
            model.textures[0].addressU = address;
            PictureOf(model);
            return int(ShownAt(x, 24) & 255);
        };
        // Pixel 30 lies just left of the middle, where the black texel meets the white one. The
        // nearest texel is still black, while the linear filter already mixes in white.
        EXPECT_EQ(levelAt(30, Point, Platform::Address::Wrap), 0);
        EXPECT_NEAR(levelAt(30, Linear, Platform::Address::Wrap), 100, 15);
        // Pixel 18 is close to the left edge. When the texture wraps, the linear filter reaches
        // the white texel of the opposite side; when it clamps, only black is within reach.
        EXPECT_NEAR(levelAt(18, Linear, Platform::Address::Wrap), 85, 15);
        EXPECT_EQ(levelAt(18, Linear, Platform::Address::Clamp), 0);
    }
}

TEST(ModelTextures, ShowTheGraphThatComesFirst) {
    const Stage stage(Way::Newer);
    // The graphs look the same, because only their handles are compared. Each step below adds a
    // graph or a flag and leaves the earlier ones in place, so the order of precedence shows.
    const int own = Filled(0), second = Filled(0), replacement = Filled(0), users = Filled(0);
    ModelHandleData& model = SquareWith(own);
    ModelTextureBase& base = model.base->textures[0];
    ModelTexture& texture = model.textures[0];
    model.materials[0].sphereMap = 0;
    // The graphs that are shown as a plain texture and as a sphere map.
    const auto shown = [&] {
        return std::pair(TextureOf(model.meshes[0], 0).graph, SphereMapOf(model.meshes[0]).graph);
    };
    EXPECT_EQ(shown(), std::pair(own, own));
    // A texture without an image falls back to a sphere map that changes nothing: black where the
    // map is added, white where it multiplies. The plain texture is not affected.
    base.noImage = true;
    EXPECT_EQ(shown(), std::pair(own, Model_GetBlackGraph()));
    model.materials[0].sphereMapBlend = LayerMultiply;
    EXPECT_EQ(shown(), std::pair(own, Model_GetWhiteGraph()));
    base.secondGraph = second;
    EXPECT_EQ(shown(), std::pair(second, second));
    texture.replacement = TextureImage{OwnedGraph(replacement)};
    EXPECT_EQ(shown(), std::pair(replacement, replacement));
    // This flag holds back only the replacement, so the sphere map returns to the second graph.
    // The graph of the user, set next, shows in both places in spite of the flag.
    texture.keepOffSphere = true;
    EXPECT_EQ(shown(), std::pair(replacement, second));
    texture.user = {users};
    EXPECT_EQ(shown(), std::pair(users, users));
}

TEST(ModelTextures, ShowTheFrameThatTheirMovieHasReached) {
    const Stage stage(Way::Newer);
    Movie_Initialize();
    const int movie = LoadImageFileToGraph(MovieFilePath("colors.ogv"));
    ModelHandleData& model = SquareWith(-1);
    model.textures[0].user = {movie};
    // Both positions are drawn with one model, so the second round fails if the frame of the first
    // is kept. The tolerance leaves room for what video compression does to the colours.
    for (const auto& [milliseconds, color] : {std::pair(700, 0x00FF00u), {1200, 0x0000FFu}}) {
        ASSERT_EQ(SeekGraphMovie(movie, milliseconds), 0);
        PictureOf(model);
        EXPECT_PRED3(IsNearColor, ShownAt(32, 32), color, 12);
    }
    DeleteGraphHandle(movie);
    Movie_Terminate();
}

TEST(ModelSettings, AWireFrameShowsOnlyEdgesAndOnlyOfTheModel) {
    for (const Way way : Ways) {
        const Stage stage(way);
        ModelHandleData& model = SquareWith(Filled(0xFFFF0000));
        model.settings.wireFrame = true;
        // Two triangles have four sides and a shared diagonal, and each of these five lines is 31
        // pixels long, from 17 to 47. The corners are counted more than once, which takes 6 from
        // 155.
        EXPECT_NEAR(double(std::ranges::count(PictureOf(model), 0xFFFF0000)), 5 * 31, 10);
        model.settings.suppressBody = true;
        // The wire frame is still on. If it leaked into other drawing, the box of the wall would
        // have no filled middle and this pixel would not show it.
        EXPECT_COLOR(BeforeTheWall(model), Wall);
    }
}

TEST(ModelSettings, AMaskKeepsTheModelOff) {
    for (const Way way : Ways) {
        const Stage stage(way);
        const ModelHandleData& model = SquareWith(Filled(0xFFFF0000));
        CreateMaskPlane();
        // Nothing is cleared between the rounds, so the mask that blocks must come first. In the
        // other order the red of the first round would still be there.
        for (const auto& [mask, color] : {std::pair(1, 0xFF000000), {0, 0xFFFF0000}}) {
            FillMaskPlane(mask);
            Model_Draw(model.handle);
            EXPECT_COLOR(ShownAt(32, 24), color);
        }
        DeleteMaskPlane();
    }
}
