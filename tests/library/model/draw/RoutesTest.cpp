// A mesh can be drawn in several ways, each with code of its own. The test compares their pictures.
#include "library/model/draw/MeshLists.h"
#include "library/model/draw/d3d9/CpuVertices.h"
#include "tests/library/model/draw/Stage.h"

namespace {

// `build` changes the description before the model is made from it, and `arrange` changes the
// finished model. `Draw` calls them in this order.
struct Look {
    const char* name;
    std::function<void(ModelBuilder&, ModelMaterialBase&)> build;
    std::function<void(ModelHandleData&)> arrange = [](ModelHandleData&) {};
    // Up to `strayPixels` pixels may differ by more than `tolerance`. The two shader routes are
    // held to a fixed limit instead.
    int tolerance = 3, strayPixels = 0; // allowed between the fixed function and the shaders
};

// The function returned here keeps its own copy of the lights. It runs after `Draw` has set a
// single sun and replaces it, so an empty list gives a scene without light.
auto WithLights(std::vector<SceneLight> lights) {
    return [=](ModelBuilder&, ModelMaterialBase&) { SetSceneLights(lights); };
}
auto WithFog(Platform::FogMode mode) {
    // One set of values serves all modes: linear fog uses the range from 3 to 6, and the
    // exponential modes use the density of 0.2.
    return [=](ModelBuilder&, ModelMaterialBase&) { SetFog({true, mode, 0x2040FF, 3, 6, 0.2f}); };
}
auto Blended(int mode) {
    return [=](ModelBuilder&, ModelMaterialBase& material) {
        // A parameter of 150 out of 255 weights the blend by about 0.59, so the wall and the ball
        // both have a part in the result.
        material.blendMode = mode, material.blendParam = 150;
    };
}
auto Layered(LayerBlend blend) {
    return [=](ModelBuilder& builder, ModelMaterialBase& material) {
        material.diffuseTexture = builder.AddTexture(Checkered(0xFF8080FF, 0xFFFF8080));
        material.subTexture = builder.AddTexture(Checkered(0xFF204020, 0xFF408060));
        material.subTextureBlend = blend;
    };
}

// The lights must be defined above `Looks`, which copies them while it is initialized. Objects of
// one source file are initialized in the order of their definitions.
const SceneLight Red = Lamp(LightKind::Point, {3, 0, -3}, {0.6f, 0, 0, 1});
const SceneLight Green = Lamp(LightKind::Spot, {-2, -2, -3}, {0, 0.7f, 0, 1});
const SceneLight Blue = Lamp(LightKind::Point, {0, 4, -2}, {0, 0, 0.9f, 1});

// The plain look has to stay first, because `AgreeOnEveryLook` compares every other look with it
// to prove that it has an effect.
const Look Looks[] = {
    {"sunlit", [](ModelBuilder&, ModelMaterialBase&) {}},
    {"three kinds of light", WithLights({Red, Sun({0, -1, 0}), Green})},
    {"five lights", WithLights({Red, Sun({0, -1, 0}, 0.2f), Green, Blue, Sun({1, 0, 0}, 0.2f)}), [](auto&) {},
     8},
    {"no light", WithLights({})},
    {"linear fog", WithFog(Platform::FogMode::Linear)},
    {"exponential fog", WithFog(Platform::FogMode::Exponential)},
    {"squared fog", WithFog(Platform::FogMode::ExponentialSquared)},
    {"alpha", Blended(BlendAlpha)},
    {"added", Blended(BlendAdd)},
    {"subtracted", Blended(BlendSubtract)},
    {"multiplied", Blended(BlendMultiply)},
    // The fixed function adds the highlight only after the blend, so there is none here.
    {"multiplied by a share", Blended(BlendWeightedMultiply),
     [](ModelHandleData& model) { model.materials[0].colors.specular = {}; }},
    {"second texture added", Layered(LayerAdd)},
    {"second texture twice, scaled and moved", Layered(LayerMultiplyTwice),
     [](ModelHandleData& model) {
         model.textures[0].scaleU = 2;
         // The transform needs a value before one of its entries can be changed. Starting from the
         // identity leaves the moved coordinate as the only difference.
         model.frames[0].textureTransform = Mat4F::Identity();
         model.frames[0].textureTransform->m[3][1] = 0.1f;
     }},
    {"colours of vertices",
     [](ModelBuilder& builder, ModelMaterialBase&) {
         // `Draw` adds the ball before it calls `build`, so this frame and its mesh exist already.
         ModelMeshBase& mesh = builder.base.frames[0].meshes[0];
         mesh.useVertexDiffuse = mesh.useVertexSpecular = true;
         for (MeshVertex& vertex : mesh.vertices) vertex.diffuse = 0xFF20C0F0, vertex.specular = 0xFF800000;
     }},
    {"alpha test",
     [](ModelBuilder& builder, ModelMaterialBase& material) {
         // Odd columns have an alpha of 64 and even ones 255. The test keeps what is less than
         // 128, so the faint columns stay and the opaque ones become holes.
         const auto holes = [](int x, int) { return x % 2 ? 0x40FFFFFF : 0xFFFFFFFF; };
         material.diffuseTexture = builder.AddTexture(GraphOf({.alphaChannel = true}, {8, 8}, holes));
         material.alphaTest = {true, Platform::Compare::Less, 128};
     }},
    {"scaled colours", [](ModelBuilder&, ModelMaterialBase&) {},
     [](ModelHandleData& model) {
         model.own.scaled = true;
         model.own.scale = {{{0.3f, 1, 1, 0.7f}, {1, 0, 1, 1}, {0, 0, 0, 0}, {}}};
     }},
    {"first toon kind",
     [](ModelBuilder&, ModelMaterialBase& material) {
         material.type = ToonMaterial1;
         material.diffuseGradation = material.specularGradation = SmoothToonRamp;
         material.outlineDotWidth = 3;
         material.outlineColor = {0, 0, 1, 1};
         // This replaces the sun of `Draw`, so that the toon shading is compared under a point
         // light, a directional light and a spotlight together.
         SetSceneLights(std::array{Red, Sun({0, -0.6f, 0.8f}, 0.5f), Green});
     },
     [](auto&) {}, 12, 30},
    {"second toon kind",
     [](ModelBuilder& builder, ModelMaterialBase& material) {
         // The last column is 15, where the first two components are 128 + 120 = 248 and 240, so
         // both still fit into a byte.
         const auto ramp = [](int x, int) { return PackColorARGB(128 + 8 * x, 16 * x, 255, 255); };
         material.type = ToonMaterial2;
         material.diffuseGradation = builder.AddTexture(GraphOf({}, {16, 16}, ramp));
         material.sphereMap = builder.AddTexture(Checkered(0xFF000000, 0xFF004040));
     },
     [](auto&) {}, 6, 10},
};

// A glossy ball in front of a grey wall.
Pixels Draw(const Look& look) {
    // Lights and fog are global and may be left over from the look before. They are reset ahead of
    // `build`, which may then set its own.
    SetSceneLights(std::array{Sun({0.48f, -0.6f, 0.64f})});
    SetFog({});
    ModelBuilder builder;
    ModelMaterialBase& material = builder.AddMaterial();
    material.colors = {
        {0.8f, 0.6f, 0.5f, 1}, {0.6f, 0.6f, 0.3f, 1}, {0.4f, 0.4f, 0.4f, 1}, {0, 0, 0.1f, 0}, 8};
    builder.AddMesh(builder.AddFrame(Leaning(0.5f, 0.2f, 0, 0)), Ball(1.2f, 40)).cullMode = 1;
    look.build(builder, material);
    ModelHandleData& model = ModelOf(builder);
    look.arrange(model);

    ClearDrawTarget();
    DrawBoxPrimitive(0, 0, ScreenSize.width, ScreenSize.height, 0xFF909090, true);
    Model_Draw(model.handle);
    return Shown();
}

std::vector<Pixels> DrawLooks(Way way) {
    // All looks of one way share a stage, and the picture at an index belongs to the look at the
    // same index. The stage ends with this function, before the next way sets up its own.
    const Stage stage(way);
    std::vector<Pixels> pictures;
    for (const Look& look : Looks) pictures.push_back(Draw(look));
    return pictures;
}

// A ball bent by two bones. With eight weights, the second four name one of the bones again.
ModelHandleData& BentBall(VertexKind kind) {
    ModelBuilder builder;
    builder.AddMaterial();
    ModelMeshBase& mesh = builder.AddMesh(builder.AddFrame(), Ball(1));
    builder.Skin(mesh, kind, [&](const Vec3F& position) {
        const auto bones = BottomToTop(position);
        if (kind == VertexKind::FourWeights) return bones;
        // The weight of the top bone is split in two, and the halves sit in different groups of
        // four. Weights of 0.4 below and 0.6 above become 0.3, then 0.4 and 0.3 in the second
        // group. The sum is the same, so the ball must bend alike, but only if the second group is
        // read too.
        const BoneWeight halfTop{1, bones[1].weight / 2};
        return std::vector<BoneWeight>{halfTop, {}, {}, {}, bones[0], halfTop};
    });
    builder.AddShape(mesh, [](const Vec3F& position) { return Vec3F{position.x / 2, 0, 0}; });
    ModelHandleData& model = ModelOf(builder);
    model.boneMatrices = {Moved(-0.3f, 0, 0), Leaning(0.8f, 0.3f, 0.2f, 0)};
    model.frames[0].shapes[0].rate = 1;
    // The rate is written straight into the shape, so both the frame and the model have to be
    // marked as changed by hand.
    model.frames[0].shapesChanged = model.shapesChanged = true;
    return model;
}

// Black is the empty background in these pictures, and the red is that of outlines with the colour
// {1, 0, 0, 1}. Pixels are counted by exact equality.
constexpr uint32_t Black = 0xFF000000, OutlineRed = 0xFFFF0000;

int Count(const Pixels& picture, uint32_t color) { return int(std::ranges::count(picture, color)); }

} // namespace

TEST(ModelRoutes, AgreeOnEveryLook) {
    const auto fixed = DrawLooks(Way::FixedFunction), older = DrawLooks(Way::OlderShaders),
               newer = DrawLooks(Way::Newer);
    for (size_t i = 0; const Look& look : Looks) {
        // The fixed function is measured against the older shaders with the limits of the look.
        // The two shader routes must then agree to within 1 at every pixel.
        EXPECT_LE(CountDiffering(fixed[i], older[i], look.tolerance), look.strayPixels) << look.name;
        EXPECT_EQ(CountDiffering(newer[i], older[i], 1), 0) << look.name;
        // `i == 0` is used as an index: the first look is compared with the second, and all others
        // with the first. Without this check, a look that no route draws would pass as agreement.
        EXPECT_GT(CountDiffering(older[i], older[i == 0], 10), 100)
            << look.name << " must show in the picture";
        ++i;
    }
}

TEST(ModelRoutes, SkinAlikeByShaderAndByProcessor) {
    // The picture of the first way with four weights becomes the reference for every later
    // combination.
    Pixels first;
    for (const Way way : Ways) {
        Stage stage(way);
        for (const VertexKind kind :
             {VertexKind::FourWeights, VertexKind::EightWeights, VertexKind::FreeSkin}) {
            // The stage is kept for all three kinds, so calls of the kind before would otherwise
            // be counted again.
            stage.watch.calls.clear();
            const Pixels picture = PictureOf(BentBall(kind));
            // The processor bends the vertices for the fixed function in every case, and for the
            // older shaders only with a free skin. Such vertices are drawn from memory, the others
            // from buffers.
            const bool fromMemory =
                way == Way::FixedFunction || (way != Way::Newer && kind == VertexKind::FreeSkin);
            EXPECT_EQ(stage.watch.Count(fromMemory ? "DrawIndexed" : "DrawBuffers"), 1);
            if (first.empty()) first = picture;
            EXPECT_LE(CountDiffering(picture, first, 3), 2) << int(way) << " " << int(kind);
        }
    }
    // Pictures that are all empty would agree as well. More than 800 pixels must therefore be
    // something other than background.
    EXPECT_LT(Count(first, Black), std::ssize(first) - 800);
}

TEST(ModelRoutes, APackLooksLikeItsInstancesOneByOne) {
    for (const Way way : ShaderWays) {
        Stage stage(way);
        const auto build = [](bool packed) -> ModelHandleData& {
            ModelBuilder builder;
            builder.AddMaterial(ToonMaterial1).outlineColor = {1, 0, 0, 1};
            builder.base.materials[0].outlineWidth = 0.1f;
            builder.Skin(builder.AddMesh(builder.AddFrame(), Ball(0.4f, 8)), VertexKind::FourWeights,
                         BottomToTop);
            builder.AddMesh(builder.AddFrame(), Ball(0.3f, 8));
            builder.base.packDraw = packed;
            // With two instances per draw, the three instances below need a full batch and one
            // that is only partly filled.
            builder.base.ForEachList([](ModelTriangleListBase& list) { list.instancesPerDraw = 2; });
            return ModelOf(builder);
        };
        ModelHandleData &single = build(false), &pack = build(true);
        for (const float x : {-1.3f, 0.0f, 1.3f}) {
            const CompactMat4F bottom = Moved(x, 0, 0), top = Moved(x, 1, 0), frame = Moved(x, -0.8f, 0);
            single.boneMatrices = {bottom, top};
            single.frames[1].localToWorld = frame;
            // Nothing is cleared between these draws, so the three instances gather in one
            // picture.
            Model_DrawModelNow(single);
            // Each instance brings four matrices: those of its two bones, then those of its two
            // frames. The first frame was added without a place, hence the identity. The pack
            // needs the same order for each instance.
            pack.packMatrices.insert(pack.packMatrices.end(), {bottom, top, IdentityModelMatrix, frame});
        }
        const Pixels oneByOne = Shown();
        pack.packInstanceCount = 3;
        // The draws of the single model must not be counted with those of the pack.
        stage.watch.calls.clear();
        EXPECT_LE(CountDiffering(PictureOf(pack), oneByOne, 1), 2);
        EXPECT_EQ(stage.watch.Count("DrawBuffers"), 2 * 2 * 2); // meshes, passes, batches
        // The first draw has used up the count of instances.
        EXPECT_EQ(Count(PictureOf(pack), Black), std::ssize(oneByOne));
    }
}

TEST(ModelRoutes, TheFixedFunctionDrawsAPackOnceWhereTheModelIs) {
    const Stage stage(Way::FixedFunction);
    const auto draw = [](bool packed) {
        ModelBuilder builder;
        builder.AddMaterial();
        builder.AddMesh(builder.AddFrame(Moved(1, 0, 0)), Square(1));
        // No number of instances is set here. The model must show all the same, whereas with
        // shaders a pack without instances left draws nothing.
        builder.base.packDraw = packed;
        return PictureOf(ModelOf(builder));
    };
    const Pixels packed = draw(true);
    EXPECT_EQ(packed, draw(false));
    // Two empty pictures would be equal too, so something has to show.
    EXPECT_LT(Count(packed, Black), std::ssize(packed));
}

TEST(ModelRoutes, AnOutlineKeepsItsWidthOnTheScreenAndNeedsNoBody) {
    for (const Way way : Ways) {
        const Stage stage(way);
        ModelBuilder builder;
        ModelMaterialBase& toon = builder.AddMaterial(ToonMaterial1);
        toon.outlineColor = {1, 0, 0, 1};
        toon.outlineDotWidth = 4;
        toon.normalMap = builder.AddTexture(Ripples()); // changes the normals inside the vertices
        builder.Skin(builder.AddMesh(builder.AddFrame(), Ball(1, 32)), VertexKind::FourWeights, BottomToTop);
        ModelHandleData& model = ModelOf(builder);
        // The lower edge of the rectangle is exclusive, so 24 to 25 is a single row. It crosses
        // the ball at its widest, where the outline is cut once on each side.
        const auto inMiddleRow = [&] {
            PictureOf(model);
            return Count(PixelsOf(BackScreen, {0, 24, ScreenSize.width, 25}), OutlineRed);
        };

        model.settings.suppressBody = true;
        // Without the body, the outline shows as a filled disc: 32 pixels of ball and 4 more on
        // either side make 40. With the body in front, only the two rims of 4 remain.
        EXPECT_NEAR(inMiddleRow(), 32 + 2 * 4, 2);
        model.settings.suppressBody = false;
        EXPECT_NEAR(inMiddleRow(), 2 * 4, 2);
        model.settings.suppressOutline = true;
        EXPECT_EQ(inMiddleRow(), 0);
        model.settings.suppressOutline = false;
        // The outline is switched on again just before, so its absence now comes from the alpha
        // alone. The value is tiny but not zero: a material that is practically invisible has no
        // outline either.
        model.materials[0].colors.diffuse[3] = 1e-7f;
        EXPECT_EQ(inMiddleRow(), 0);
    }
}

TEST(ModelRoutes, DrawOnlyTheListThatIsAskedFor) {
    for (const Way way : Ways) {
        const Stage stage(way);
        ModelBuilder builder;
        builder.AddMaterial(ToonMaterial1).outlineWidth = 0.1f;
        ModelMeshBase& mesh = builder.AddMesh(builder.AddFrame(), Square(1));
        // The second list is a copy that then loses its outline, so the two lists need different
        // numbers of draws and cannot be mistaken for each other.
        mesh.lists.push_back(mesh.lists[0]);
        mesh.lists[1].outlineIndices.clear();
        ModelHandleData& model = ModelOf(builder);
        // List 0 takes two draws, for body and outline, and list 1 takes one for its body. -1
        // stands for all lists, 2 + 1 = 3, and 2 is past the end and draws nothing.
        for (const auto& [list, draws] : {std::pair{-1, 3}, {0, 2}, {1, 1}, {2, 0}}) {
            const int before = GetGraphicsState().drawCallCount;
            Model_DrawMesh(model.meshes[0], list);
            EXPECT_EQ(GetGraphicsState().drawCallCount - before, draws) << list;
        }
    }
}

TEST(ModelRoutes, AMeshWithoutLightLeavesTheNextOneLit) {
    for (const Way way : Ways) {
        const Stage stage(way);
        ModelBuilder builder;
        builder.AddMaterial(FirstSpecialMaterial);
        builder.AddMaterial();
        // The order matters: the unlit mesh is drawn first, so a lighting state that it left
        // behind would spoil the second. That one lacks texture coordinates, so the vertex layout
        // changes between the two as well.
        builder.AddMesh(builder.AddFrame(Moved(-1.5f, 0, 0)), Square(1), 0);
        builder.AddMesh(builder.AddFrame(), Square(1), 1).uvSets = 0;
        PictureOf(ModelOf(builder));
        EXPECT_COLOR(ShownAt(9, 24), 0xFFFFFFFF);
        // 0.8 * 0.64 = 0.512, and 0.512 * 255 = 130.6, which rounds to 131 = 0x83.
        EXPECT_COLOR(ShownAt(32, 24), 0xFF838383); // 0.8 times 0.64
    }
}

TEST(ModelRoutes, ACardWithoutShadersDrawsToonsAsWell) {
    // The name stays empty because `Draw` does not read it.
    const Look banded{"", [](ModelBuilder&, ModelMaterialBase& material) {
                          material.type = ToonMaterial1;
                          material.colors.specular = {1, 1, 1, 1};
                          material.specularGradation = SmoothToonRamp;
                      }};
    // Both pictures come from the fixed function. They differ only in what the card claims to
    // support, which `arrange` can lower through the watch of the stage.
    const auto draw = [&](const std::function<void(DeviceWatch&)>& arrange) {
        const Stage stage(Way::FixedFunction, ScreenSize, arrange);
        return Draw(banded);
    };
    const auto lessenButKeepSizes = [](DeviceWatch& watch) {
        watch.lessen = [](Platform::DeviceCaps& caps) { caps.pixelShaderVersion = caps.temporaryStage = 0; };
    };
    EXPECT_EQ(CountDiffering(draw(lessenButKeepSizes), draw({}), 3), 0);
}

TEST(ModelMath, BrightensColorsAndJoinsMatrices) {
    // The colour is scaled until its largest component is 1: here 0.4 needs a factor of 2.5. Black
    // has no component that could be scaled up, and the result for it is white.
    EXPECT_EQ(RgbToMaxBrightness({0.2f, 0.4f, 0.1f}), (Vec3F{0.5f, 1, 0.25f}));
    EXPECT_EQ(RgbToMaxBrightness({0.3f, 0.3f, 0.3f}), (Vec3F{1, 1, 1}));
    EXPECT_EQ(RgbToMaxBrightness({}), (Vec3F{1, 1, 1}));

    // The translation stands in the last row and the last column is 0, 0, 0, 1, which is why the
    // compact form can do without that column. All entries are small whole numbers, so the
    // products are exact and may be compared with ==.
    const Mat4D first{{{{0, 1, 0, 0}, {-1, 0, 0, 0}, {0, 0, 2, 0}, {1, 2, 3, 1}}}};
    const Mat4D then{{{{3, 0, 0, 0}, {0, 0, 1, 0}, {0, -1, 0, 0}, {4, 5, 6, 1}}}};
    EXPECT_EQ(CompactMat4DMultiply(Mat4DToCompactMat4D(first), Mat4DToCompactMat4D(then)),
              Mat4DToCompactMat4D(first * then));
}
