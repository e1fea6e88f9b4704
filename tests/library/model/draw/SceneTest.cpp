// One scene with all kinds of materials, compared with stored pictures.
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/DeviceObjects.h"
#include "tests/library/model/draw/Stage.h"

namespace {

constexpr IntSize SceneSize{320, 200};
// The fog and the background share this colour, so the far end of the floor fades into the
// background without an edge.
constexpr uint32_t Haze = 0xFF8098B8;

// Returns the index of the new material, which is what a mesh refers to. With the default gloss of
// 0 the material has no highlight.
int AddMaterial(ModelBuilder& builder, int type, const Platform::Float4& color, float gloss = 0) {
    builder.AddMaterial(type).colors = {color, color, {gloss, gloss, gloss, 1}, {}, 20};
    return int(builder.base.materials.size()) - 1;
}

// From the left: a bumpy ball, a toon ball, a skinned ball that leans, and a ball with a shape. A transparent
// pane stands behind the toon ball, but comes first in the model.
ModelHandleData& BuildScene() {
    ModelBuilder builder;
    // This refers to the vector and not to an element, so it stays valid while materials are
    // added.
    auto& materials = builder.base.materials;
    // The material is an argument, so it has been added by the time the mesh is. After each call
    // `materials.back()` is therefore the material of that mesh.
    const auto add = [&](const CompactMat4F& place, const Geometry& geometry, int material) -> auto& {
        return builder.AddMesh(builder.AddFrame(place), geometry, material);
    };

    add(Moved(-1.2f, 1.6f, 2), Square(3.2f), AddMaterial(builder, PlainMaterial, {0.2f, 1, 1, 0.5f}));

    // The matrix lays the upright square flat: its y becomes depth, shifted by 9, and its height
    // becomes 0.
    add({{{{1, 0, 0, 0}, {0, 0, -1, 0}, {0, 1, 0, 9}}}}, Square(30, 10),
        AddMaterial(builder, PlainMaterial, {1, 1, 1, 1}));
    materials.back().diffuseTexture = builder.AddTexture(Checkered(0xFFE0D8C0, 0xFFA09070));

    add(Moved(-3.4f, 1, 0), Ball(1, 24), AddMaterial(builder, PlainMaterial, {0.9f, 0.2f, 0.2f, 1}, 0.6f));
    materials.back().normalMap = builder.AddTexture(Ripples());

    add(Moved(-1.1f, 1.25f, 0), Ball(1, 24), AddMaterial(builder, ToonMaterial1, {1, 0.7f, 0.2f, 1}, 0.5f))
        .cullMode = 1;
    materials.back().outlineWidth = 0.07f;

    auto& skinned =
        add(IdentityModelMatrix, Ball(1, 24), AddMaterial(builder, PlainMaterial, {0.2f, 0.8f, 0.3f, 1}));
    // The frame is the identity, so the place of this ball comes from the two bone matrices set
    // below.
    builder.Skin(skinned, VertexKind::FourWeights, BottomToTop);

    auto& shaped =
        add(Moved(3.6f, 1, -0.5f), Ball(0.9f, 24), AddMaterial(builder, PlainMaterial, {0.4f, 0.4f, 1, 1}));
    builder.AddShape(shaped, [](const Vec3F& at) { return Vec3F{at.x * -at.y, at.y > 0 ? at.y : 0, 0}; });

    ModelHandleData& model = ModelOf(builder);
    model.boneMatrices = {Moved(1, 1, 0), Leaning(0.6f, 1.3f, 2.2f, 0)};
    // The texture of the floor was added first and so has index 0. Repeating it affects none of
    // the balls.
    model.textures[0].scaleU = model.textures[0].scaleV = 3;
    // The ball with the shape was added last, so its frame is at the back.
    model.frames.back().shapes[0].rate = 1;
    model.frames.back().shapesChanged = model.shapesChanged = true;
    return model;
}

// Draws the model twice, first into the shadow map and then onto the screen, where it receives the
// shadows of the first pass. Camera and fog are set up before both.
Picture DrawScene(const ModelHandleData& model, int shadowMap) {
    SetCamera({.eye = {0, 4, -9}, .target = {0, 1.2, 0}, .verticalAngle = 0.7, .farClip = 50});
    SetFog({true, Platform::FogMode::Linear, Haze, 8, 30});
    BeginShadowMapDraw(shadowMap, {{0.48, -0.6, 0.64}, {0, 1, 1}, 8});
    Model_Draw(model.handle);
    EndShadowMapDraw();
    // The map is put into its slot only after drawing into it has ended, because a texture cannot
    // be read while it is the target.
    SetShadowMapSlot(0, shadowMap);

    ClearDrawTarget();
    DrawBoxPrimitive(0, 0, SceneSize.width, SceneSize.height, Haze, true);
    Model_Draw(model.handle);
    DrawGraphAt(4, 4, Checkered(0xFFFFFFFF, 0xFF000000), false); // must look as if no model had been drawn
    return ScreenPicture();
}

} // namespace

TEST(ModelScene, LooksAsItIsStored) {
    for (const Way way : Ways) {
        const Stage stage(way, SceneSize);
        const int shadowMap = MakeShadowMap(512, 512);
        GetShadowMapRecord(shadowMap)->depthTolerance = 0.006f;
        const Picture picture = DrawScene(BuildScene(), shadowMap);
        // Both shader ways are compared with the same stored picture, so they may not drift apart.
        // The fixed function has a picture of its own.
        const auto name = way == Way::FixedFunction ? "models/fixed-function" : "models/shaders";
        EXPECT_EQ(CompareWithStored(picture, name, 6, 0.005), "") << int(way);
    }
}

TEST(ModelScene, ComesBackAfterTheDeviceWasLost) {
    for (const Way way : ShaderWays) {
        Stage stage(way);
        ModelBuilder builder;
        builder.AddMaterial(ToonMaterial1).outlineWidth = 0.1f;
        // The free skin is drawn from memory by the older shaders, and the second ball from
        // buffers, so both kinds of drawing have to come back.
        builder.Skin(builder.AddMesh(builder.AddFrame(), Ball(1)), VertexKind::FreeSkin, BottomToTop);
        builder.AddMesh(builder.AddFrame(Moved(1, 0, 0)), Ball(1));
        ModelHandleData& model = ModelOf(builder);
        const Pixels before = PictureOf(model);
        // Counted after the first picture, when the buffers needed for drawing exist.
        const int buffers = stage.watch.LivingBuffers();

        stage.watch.lost = true;
        ASSERT_EQ(Graphics_Hardware_CheckDeviceLost(), 1);
        // The model is not built again, and still every pixel must be the same. The equal number
        // of buffers below shows that none was left behind and none is missing.
        EXPECT_EQ(CountDiffering(PictureOf(model), before, 0), 0);
        EXPECT_EQ(stage.watch.LivingBuffers(), buffers);
    }
}
