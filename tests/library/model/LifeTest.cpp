/*
 * Builds bases and models that hold one of each kind of resource, ends them in many orders and
 * through lost devices, mode changes and shutdown, and checks that nothing stays behind. Most of
 * the leak checks take a snapshot of living blocks, graphs, buffers and textures first and compare
 * it with one taken after the models and the back end have ended. The last tests cover how
 * reference data is found by frame and mesh, and how the default textures come back once they are
 * gone.
 */
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/GraphRecords.h"
#include "library/graphics/Graphs.h"
#include "library/image/BaseImage.h"
#include "library/model/DefaultTextures.h"
#include "library/model/DeferredDraw.h"
#include "library/model/ShapeRefresh.h"
#include "library/model/VertexFormats.h"
#include "tests/library/model/ModelScreen.h"

#include <algorithm>

using namespace ReRuv;
using namespace TestSupport;

namespace {

// A model base with everything that one can own: a graph, buffers, a shape, bodies and a joint.
int RichBase() {
    ModelBuilder builder;
    builder.AddMaterial().diffuseTexture = builder.AddTexture(MakeGraphOfSize(4, 4, false));
    builder.AddShape(builder.AddMesh(builder.AddFrame(), Square(1)), [](auto) { return Vec3F{0, 0, 1}; });
    builder.base.physics = {.bodies = {{{0, 0, 0}, 1, 0}, {{1, 0, 0}}}, .joints = {{0, 1}}};
    builder.base.blocks.emplace_back(100);
    return builder.Finish();
}

// Adds what a model can hold beyond its base: a graph that replaces a texture, an attached
// animation, a reference buffer and, through the refresh, vertices of its own. The check for
// physics makes sure that the later counts cover bodies too.
int RichModel(int base) {
    ModelHandleData& model = *FindModel(Model_CreateFromBase(base));
    EXPECT_NE(model.physics, nullptr);
    model.textures[0].replacement = TextureImage{OwnedGraph(MakeGraphOfSize(4, 4, false))};
    model.attachSlots = {AttachedAnimation{{AttachedAnimation::FrameEntry{1, {1}}}}};
    model.frames[0].reference.buffers[3].resize(100);
    Model_RefreshShapeVertices(model.handle);
    return model.handle;
}

auto Living(const DeviceWatch& watch) {
    return std::tuple(GetTrackedBlockCount(), GetGraphHandleCount(), watch.LivingBuffers(),
                      watch.LivingTextures());
}

TEST(ModelLife, EndsInAnyOrderWithoutATrace) {
    for (const int api : BothCards) {
        const ModelScreen screen(api);
        const auto before = Living(screen.watch);
        std::array order{0, 0, 1, 2}; // deletes the base once too often
        // The order starts out sorted, so next_permutation goes through all 4! / 2! = 12 different
        // orders before it comes back to the first.
        do {
            const int base = RichBase();
            const std::array handles{base, RichModel(base), RichModel(base)};
            for (const int next : order) {
                // Either model must keep the base alive, even when the base's handle has already
                // been deleted twice.
                const bool isNeeded = FindModel(handles[1]) || FindModel(handles[2]);
                EXPECT_TRUE(!isNeeded || FindModelBase(base));
                DeleteHandle(handles[size_t(next)]);
            }
            EXPECT_EQ(FindModelBase(base), nullptr);
            // Lets go of what the back end keeps for itself, so that the comparison sees only what
            // bases and models left behind.
            Model_EndBackEnd();
            EXPECT_EQ(Living(screen.watch), before);
        } while (std::ranges::next_permutation(order).found);

        RichModel(RichBase());
        // Nothing was deleted here, so Model_End has to end both base and model. The screen's
        // destructor calls it once more, so a second call must do no harm.
        Model_End();
        EXPECT_EQ(Living(screen.watch), before);
    }
}

TEST(ModelLife, ABaseCountsItsHoldersAndOutlivesAChangeOfTheMode) {
    const ModelScreen screen(Direct3D11Api);
    const int base = RichBase(), other = RichBase(), model = RichModel(base);
    ASSERT_EQ(Graphics_Screen_ChangeMode(32, 32, -1, false, -1), 0);
    EXPECT_EQ(FindModel(model), nullptr);

    // Each deletion takes away one holder, and only the last one ends the base. The other base
    // still counts 3 holders and must go at shutdown all the same.
    FindModelBase(base)->referenceCount = FindModelBase(other)->referenceCount = 3;
    for (int holders = 3; holders > 0; --holders) {
        EXPECT_NE(FindModelBase(base), nullptr);
        DeleteHandle(base);
    }
    EXPECT_EQ(FindModelBase(base), nullptr);
    Graphics_Shutdown();
    EXPECT_EQ(FindModelBase(other), nullptr);
}

TEST(ModelLife, GoesOnAfterALostDevice) {
    for (const int api : BothCards) {
        ModelScreen screen(api);
        const auto before = Living(screen.watch);
        const int base = RichBase(), model = RichModel(base);
        const ModelTriangleList& list = FindModel(model)->meshes[0].lists[0];
        // Looks the buffers up anew at each call, because the ones from before the loss are
        // replaced.
        const auto contents = [&] {
            return std::pair(screen.Contents<uint8_t>(list.base->place.buffer->vertices),
                             screen.Contents<uint8_t>(list.ownVertices));
        };
        const auto oldContents = contents();
        // Weak pointers, since shared ones would keep the old buffers alive and the check for
        // their release would fail.
        const std::weak_ptr oldShared = list.base->place.buffer->vertices, oldOwn = list.ownVertices;

        screen.watch.lost = true;
        ASSERT_EQ(Graphics_Hardware_CheckDeviceLost(), 1);
        EXPECT_TRUE(oldShared.expired() && oldOwn.expired());
        Model_RefreshShapeVertices(model);
        EXPECT_EQ(contents(), oldContents);

        DeleteHandle(base);
        DeleteHandle(model);
        Model_EndBackEnd();
        EXPECT_EQ(Living(screen.watch), before);
    }
}

TEST(ModelLife, EndsQuietlyWhenTheCardDoesNotComeBack) {
    ModelScreen screen(Direct3D11Api);
    const int model = RichModel(RichBase());
    // Leaves a draw waiting, so that the loss of the device meets it halfway.
    Model_Draw(model);
    screen.watch.lost = true;
    screen.watch.failing = {"Open"};
    ASSERT_EQ(Graphics_Hardware_CheckDeviceLost(), 1);
    EXPECT_EQ(screen.watch.LivingBuffers(), 0);
    EXPECT_EQ(Model_Draw(model), -1);
    EXPECT_EQ(DeleteHandle(model), 0);
}

TEST(ModelLife, CostsNothingUntilThereIsOne) {
    {
        // A plain CardScreen, because ModelScreen would call Model_Start before the counts could
        // be taken.
        const CardScreen screen(Direct3D11Api, {64, 48});
        const auto before = Living(screen.watch);
        EXPECT_EQ(Model_Start(), 0);
        EXPECT_EQ(Living(screen.watch), before);
        EXPECT_TRUE(screen.watch.calls.empty());
        Model_End();
    }
    const ModelScreen screen(SoftwareApi);
    EXPECT_EQ(Model_CreateBase(), -1);
    EXPECT_EQ(DeleteAllModelHandles(), -1);
    EXPECT_EQ(Model_SetupAllVertexBuffers(), -1);
    EXPECT_EQ(Model_ReleaseAllVertexBuffers(), 0);
}

TEST(ModelReferenceData, IsFoundByFrameAndMesh) {
    const ModelScreen screen(Direct3D11Api);
    ModelBuilder builder;
    builder.AddMaterial();
    for (int frame = 0; frame < 2; ++frame) builder.AddMesh(builder.AddFrame(), Square(1));
    ModelHandleData& model = *FindModel(Model_CreateFromBase(builder.Finish()));
    // Checks the capacity and not the size, since the memory has to be given back and not just
    // marked as empty.
    const auto releases = [&](auto& data, size_t buffer, int frame, int mesh) {
        data.buffers[buffer].resize(8);
        data.blockChain.resize(2);
        return Model_ReleaseReferenceBuffer(model.handle, frame, true, false, mesh) == 0 &&
               Model_ReleaseBlockChain(model.handle, frame, mesh) == 0 &&
               data.buffers[buffer].capacity() + data.blockChain.capacity() == 0;
    };
    EXPECT_TRUE(releases(model.reference, 2, -1, -1));
    EXPECT_TRUE(releases(model.frames[1].reference, 2, 1, -1));
    // For the same flags a mesh gives up buffer 1, where a model or a frame gives up buffer 2.
    EXPECT_TRUE(releases(model.meshes[1].reference, 1, 1, 0));
    // There is no frame 7, so the mesh number counts through the whole model and finds the same
    // mesh as the line before.
    EXPECT_TRUE(releases(model.meshes[1].reference, 1, 7, 1));
    EXPECT_EQ(Model_ReleaseBlockChain(model.handle, 2, -1), -1);
    EXPECT_EQ(Model_ReleaseBlockChain(model.handle, 1, 1), -1);
    EXPECT_EQ(Model_DetachAnimation(model.handle, 0), -1);
}

// Reads one pixel of row 7, so the graph must be at least 8 high. A failed read gives 0, which
// matches none of the expected colors, since those are all opaque.
uint32_t PixelOf(int graph, int x) {
    BaseImage image;
    uint32_t pixel = 0;
    if (ReadGraphPixels(graph, {x, 7, x + 1, 8}, image) == 0) std::memcpy(&pixel, image.pixels, sizeof pixel);
    return pixel;
}

TEST(ModelDefaultTextures, AreMadeWhenNeededAndAgainWhenGone) {
    const ModelScreen screen(Direct3D9Api);
    EXPECT_EQ(Model_GetBuiltInToonGraph(0), -1);
    EXPECT_EQ(Model_GetBuiltInToonGraph(-3), -1);
    EXPECT_EQ(GetGraphHandleCount(), 0);
    ASSERT_EQ(Model_SetupNoTextureHandles(), 0);
    EXPECT_EQ(PixelOf(Model_GetBlackGraph(), 7), 0xFF000000);
    // The gray of the smooth ramp equals the column: 200 is 0xC8.
    EXPECT_EQ(PixelOf(Model_GetBuiltInToonGraph(SmoothToonRamp), 200), 0xFFC8C8C8);

    const int bands = Model_GetBuiltInToonGraph(BandedToonRamp);
    // The ramp must keep its handle when all graphs are deleted, yet be made anew after it was
    // deleted by that handle.
    DeleteAllGraphHandles();
    EXPECT_EQ(Model_GetBuiltInToonGraph(BandedToonRamp), bands);
    DeleteGraphHandle(bands);
    for (const auto& [x, color] :
         {std::pair(63, 0xFF000000), {64, 0xFF555555}, {191, 0xFFAAAAAA}, {192, ~0u}})
        EXPECT_EQ(PixelOf(Model_GetBuiltInToonGraph(BandedToonRamp), x), color);

    // The callback does nothing, so the white graph has to come back without the caller's help. It
    // is taken away again so that no later test runs into it.
    SetGraphicsRestoreCallback([] {});
    Graphics_RestoreDevice();
    SetGraphicsRestoreCallback(nullptr);
    EXPECT_EQ(PixelOf(Model_GetWhiteGraph(), 7), 0xFFFFFFFF);
}

} // namespace
