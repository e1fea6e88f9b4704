/*
 * Draws small models on a Direct3D 11 screen and checks which meshes are gathered and in what
 * order, how colors and visibility pass down from model to frames to meshes, what counts as
 * semi-transparent, and when a draw that was put off takes place. A test adds frames to the
 * builder, then lets the fixture finish the base and create a model from it. Later changes go to
 * either one: what is changed in the base shows in the models made from it, what is changed in a
 * model does not reach the next one.
 */
#include "library/model/DeferredDraw.h"
#include "authoring/PictureFiles.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Lighting.h"
#include "library/graphics/Transforms.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/model/DrawColors.h"
#include "tests/library/model/ModelScreen.h"

#include <cmath>

using namespace ReRuv;
using namespace TestSupport;

namespace {

class ModelDraw : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(SetCamera({.eye = {0, 0, -10}}), 0); }

    // Adds a frame that holds one square with a material of its own.
    ModelFrameBase& AddFrame(int parent = -1, const CompactMat4F& place = IdentityModelMatrix) {
        builder.AddMaterial();
        ModelFrameBase& frame = builder.AddFrame(place, parent);
        // The mesh uses the newest material, and each frame gets one mesh, so frame, mesh and
        // material share one number when a test adds frames only through here.
        builder.AddMesh(frame, Square(2), int(builder.base.materials.size()) - 1);
        return frame;
    }
    ModelHandleData& Model() { return *FindModel(Model_CreateFromBase(builder.Finish())); }

    // Subtracting the address of the first mesh turns each gathered pointer back into a mesh
    // number, so expectations can list plain numbers in drawing order.
    static std::vector<int> Drawn(ModelHandleData& model) {
        std::vector<int> numbers;
        for (const ModelMesh* mesh : Model_GatherMeshes(model))
            numbers.push_back(int(mesh - model.meshes.data()));
        return numbers;
    }

    ModelScreen screen{Direct3D11Api};
    ModelBuilder builder;
};

TEST_F(ModelDraw, TakesOpaqueMeshesFirstOrGoesByMaterial) {
    // Material 2 is named before it exists; the later frames add it before the base is finished.
    for (const int material : {2, 0, 2, 1}) AddFrame().meshes[0].material = material;
    builder.base.materials[2].blendParam = 128;
    builder.base.frames[0].meshes[0].transparentGroup = 1;
    ModelHandleData& model = Model();
    // Meshes 0 and 2 use the blended material 2, so the opaque 1 and 3 come first. Group 1 puts
    // mesh 0 behind mesh 2.
    EXPECT_EQ(Drawn(model), (std::vector{1, 3, 2, 0}));
    builder.base.sortByMaterial = true;
    // The materials now run 0, 1, 2, 2. The group no longer counts, and the two equal ones keep
    // their mesh order.
    EXPECT_EQ(Drawn(model), (std::vector{1, 3, 0, 2}));
}

TEST_F(ModelDraw, LeavesOutFramesThatTheCameraCannotSee) {
    AddFrame(-1, Moved(7.5, 0, 0)); // only its edge is in view
    AddFrame(-1, Moved(9, 0, 0));
    // Behind the eye, which stands at z = -10.
    AddFrame(-1, Moved(0, 0, -20));
    AddFrame(-1, Moved(9, 0, 0)).alwaysDraw = true;
    // Covers the screen, though all its corners lie outside.
    AddFrame(-1, {{{{100, 0, 0, 0}, {0, 100, 0, 0}, {0, 0, 1, 0}}}});
    ModelHandleData& model = Model();
    EXPECT_EQ(Drawn(model), (std::vector{0, 3, 4}));
    builder.base.packDraw = true;
    EXPECT_EQ(Drawn(model).size(), 5u);
}

TEST_F(ModelDraw, PassesColorsDownTheTree) {
    // Builds the chains 0 - 2 - 4 and 1 - 3, so mesh 4 takes on changes of frame 0 while mesh 3
    // does not.
    for (const int parent : {-1, -1, 0, 1, 2}) AddFrame(parent);
    ModelHandleData& model = Model();
    const auto halve = [](auto& part) {
        part.own = {.scaled = true, .scale = {{{.5, 1, 1, 1}}}, .opacity = .5};
        Model_SetChangeBits(part.colorChange);
    };
    const auto shareOf = [&](size_t number) {
        ModelMesh& mesh = model.meshes[number];
        Model_RefreshDrawMaterial(mesh);
        EXPECT_EQ(mesh.effective.scaled ? mesh.effective.scale[0][0] : 1, mesh.effective.opacity);
        return mesh.effective.opacity;
    };
    EXPECT_EQ(shareOf(4), 1);
    halve(model.frames[0]);
    EXPECT_EQ(shareOf(4), .5); // a mesh that is asked before its parents must see their change
    halve(model.meshes[4]);
    EXPECT_EQ(shareOf(4), .25);
    EXPECT_EQ(shareOf(3), 1);
    halve(model);
    // Three halves meet in mesh 4, those of the model, of frame 0 and of the mesh itself: .5 * .5
    // * .5 = .125. Mesh 3 gets only the model's.
    EXPECT_EQ(shareOf(4), .125);
    EXPECT_EQ(shareOf(3), .5);

    model.frames[2].own.visible = false;
    Model_SetChangeBits(model.frames[2].colorChange);
    // Hiding frame 2 hides its child 4 as well.
    EXPECT_EQ(Drawn(model), (std::vector{0, 1, 3}));
}

TEST_F(ModelDraw, TakesTreesOfAnyDepth) {
    // Makes frames 0 to 3000, each the child of the one before. The opacity of frame 0 has to come
    // down through all of them to the only mesh.
    for (int parent = -1; parent < 3000; ++parent) builder.AddFrame(IdentityModelMatrix, parent);
    AddFrame(3000);
    ModelHandleData& model = Model();
    model.frames[0].own.opacity = .5;
    EXPECT_EQ(Model_GetMeshSemiTransparency(model.handle, 0), 1);
}

TEST_F(ModelDraw, KnowsWhatShowsThrough) {
    ModelMeshBase& base = AddFrame().meshes[0];
    builder.base.materials[0].diffuseTexture = builder.AddTexture(-1);
    builder.base.textures[0].semiTransparentWithAlphaImage = true;
    // Every call makes a new model, so changes to a model don't add up from one check to the next,
    // while changes to the base do. There is no mesh 1, hence the -1.
    const auto after = [&](const std::function<void(ModelMesh&, ModelTexture&)>& change) {
        ModelHandleData& model = Model();
        change(model.meshes[0], model.textures[0]);
        EXPECT_EQ(Model_GetMeshSemiTransparency(model.handle, 1), -1);
        return Model_GetMeshSemiTransparency(model.handle, 0);
    };
    EXPECT_EQ(after([](auto&, auto&) {}), 0);
    EXPECT_EQ(after([](auto& mesh, auto&) { mesh.blendMode = BlendNone; }), 1);
    EXPECT_EQ(after([](auto& mesh, auto&) { mesh.material->blendParam = 9, mesh.blendParam = 255; }), 0);
    // NaN is neither below 1 nor equal to it, so a plain test for less than 1 would take this mesh
    // for opaque.
    EXPECT_EQ(after([](auto& mesh, auto&) { mesh.own.opacity = NAN; }), 1);
    EXPECT_EQ(after([](auto& mesh, auto&) { mesh.own.scaled = true; }), 1);
    EXPECT_EQ(after([](auto& mesh, auto&) { mesh.material->colors.diffuse[3] = .9f; }), 1);
    base.useVertexDiffuse = true;
    EXPECT_EQ(after([](auto& mesh, auto&) { mesh.material->colors.diffuse[3] = .9f; }), 0);
    builder.base.textures[0].hasAlphaImage = true;
    EXPECT_EQ(after([](auto&, auto&) {}), 1);
    EXPECT_EQ(after([](auto&, auto& texture) { texture.replacement.emplace(); }), 0);
    EXPECT_EQ(after([](auto&, auto& texture) {
                  texture.replacement.emplace(), texture.user = {-1, true};
              }),
              1);
}

// A draw resets the count of instances, so the count tells when the draw has happened.
TEST_F(ModelDraw, WaitsUntilSomethingWouldChangeUnderIt) {
    AddFrame();
    builder.base.materials[0].additive = {9, 9, 9};
    ModelHandleData &model = Model(), &next = Model();
    model.settings.depth.bias = -0.0001f; // this bias must not stay set after the draw
    SetAdditiveColor(1, 2, 3);
    const std::function<void()> changes[] = {
        [] { SetFog({.enabled = true}); },
        [] {
            SetCamera({.eye = {0, 0, -5}});
        },
        [&] { Model_Draw(next.handle); },
        [] { DrawBoxPrimitive(0, 0, 64, 48, 0x2040FF, true); },
    };
    for (const auto& change : changes) {
        model.packInstanceCount = 1;
        ASSERT_EQ(Model_Draw(model.handle), 0);
        EXPECT_EQ(model.packInstanceCount, 1);
        change();
        EXPECT_EQ(model.packInstanceCount, 0) << &change - changes;
    }
    EXPECT_EQ(GetPipelineSettings().additive, 0x010203u);
    // The box covers the whole screen and was asked for last, so its color must lie over the model
    // at x = 32, y = 24.
    EXPECT_EQ(Authoring::ScreenPicture().pixels[24 * 64 + 32], 0xFF2040FF);

    Model_Draw(model.handle);
    // Deleting the model has to drop its waiting draw. The calls are cleared after the deletion,
    // so only those of the flush would show.
    DeleteHandle(model.handle);
    screen.watch.calls.clear();
    EXPECT_EQ(Model_FlushPendingModelDraw(), 0);
    EXPECT_TRUE(screen.watch.calls.empty());
}

TEST_F(ModelDraw, TakesMatricesThatWereSetOneByOneAndGivesTheWorldBack) {
    AddFrame(-1, Moved(3, 0, 0));
    const ModelHandleData& model = Model();
    SetUseLighting(false);
    Mat4D world = Mat4D::Identity();
    world.m[3][0] = 100; // models don't use the world matrix, since their frames have their own
    Graphics_Transform_SetWorldMatrix(world);
    Graphics_Transform_SetViewMatrix(*Mat4D::LookAt({0, 0, 10}, {}, {0, 1, 0})); // seen from behind
    Graphics_Transform_SetProjectionMatrix(*Mat4D::Ortho(12, 1, 20, 0.75));
    Graphics_Transform_SetViewportMatrix(Mat4D::Viewport(32, 24, 64, 48));
    Model_Draw(model.handle);

    const Vec3D middle = ProjectPositionToScreenDivideW({3, 0, 0});
    // The projection shows 12 units over 48 pixels, 4 pixels for each. Seen from behind, x runs to
    // the left, so the square at x = 3 lands at 32 - 3 * 4 = 20, and its mirror image at 44 must
    // stay black.
    EXPECT_NEAR(middle.x, 20, 1e-6);
    const auto picture = Authoring::ScreenPicture();
    EXPECT_EQ(picture.pixels[24 * 64 + 20], 0xFFFFFFFF);
    EXPECT_EQ(picture.pixels[24 * 64 + 44], 0xFF000000);
    EXPECT_EQ(D3D9::ActiveRenderer()->cache.State().world, Mat4DToMat4F(world));
}

} // namespace
