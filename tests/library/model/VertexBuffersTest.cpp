/*
 * Lays out vertices and indices for both cards and compares the buffers byte for byte, then checks
 * how lists share buffers, how packs repeat them, and how shapes move vertices. Finishing a
 * builder sets up the buffers of a base, after which each triangle list knows its place in them;
 * refreshing the shapes of a model gives it vertices of its own beside the shared ones. Other
 * tests make a write fail halfway or start the setup from a loading thread, where the card must
 * still be used by the main thread alone.
 */
#include "library/model/VertexBuffers.h"
#include "library/core/loading/AsyncLoad.h"
#include "library/model/ShapeRefresh.h"
#include "library/model/VertexFormats.h"
#include "tests/library/model/ModelScreen.h"

#include <thread>

using namespace ReRuv;
using namespace TestSupport;
using enum VertexKind;

namespace {

using Bytes = std::vector<uint8_t>;
using Indices = std::vector<uint16_t>;

Bytes Floats(std::initializer_list<float> values) {
    const auto* first = reinterpret_cast<const uint8_t*>(values.begin());
    return {first, first + values.size() * sizeof(float)};
}

Bytes Joined(const std::vector<Bytes>& pieces) {
    Bytes all;
    for (const Bytes& piece : pieces) all.insert(all.end(), piece.begin(), piece.end());
    return all;
}

// Adds one vertex whose fields all have different values.
ModelTriangleListBase& AddTellingVertex(ModelBuilder& builder, VertexKind kind, bool bump, int uvSets) {
    builder.AddMaterial().normalMap = bump ? 0 : NoTexture;
    // The numbers run on through position, normal, the rest of the frame and the texture
    // coordinates, so a field in the wrong place shows at once.
    const Geometry::Point point{{1, 2, 3}, {{4, 5, 6}, {7, 8, 9}, {10, 11, 12}}, {}};
    ModelMeshBase& mesh = builder.AddMesh(builder.AddFrame(), {{point}, {0, 0, 0}});
    mesh.uvSets = uvSets;
    mesh.vertices[0] = {
        .diffuse = 0xA1B1C1D1, .specular = 0xA2B2C2D2, .uv = {{{13, 14}, {15, 16}, {17, 18}}}};
    ModelTriangleListBase& list = mesh.lists[0];
    list.kind = kind;
    // All kinds but Rigid and FourWeights get 8 here, FreeSkin included.
    list.bonesPerVertex = kind == Rigid ? 0 : kind == FourWeights ? 4 : 8;
    list.weights = {{1, 21}, {2, 22}, {3, 23}, {90, 24}, {5, 25}, {6, 26}, {7, 27}, {8, 28}};
    return list;
}

TEST(ModelVertexBuffers, HoldEachKindOfVertexByteForByte) {
    const Bytes position = Floats({1, 2, 3}), normal = Floats({4, 5, 6}),
                frame = Floats({7, 8, 9, 10, 11, 12});
    // The older card takes colors in the byte order of a little-endian 0xAARRGGBB, the newer one
    // with red and blue swapped.
    const Bytes bgra = {0xD1, 0xC1, 0xB1, 0xA1, 0xD2, 0xC2, 0xB2, 0xA2};
    const Bytes rgba = {0xB1, 0xC1, 0xD1, 0xA1, 0xB2, 0xC2, 0xD2, 0xA2};
    // Each pair of coordinates is filled up to four floats with 1, 1.
    const Bytes uv0 = Floats({13, 14, 1, 1}), uv1 = Floats({15, 16, 1, 1}), uv2 = Floats({17, 18, 1, 1});
    // Bones are stored as three times their number in one byte, so 1, 2, 3 become 3, 6, 9, and
    // bone 90 wraps around: 270 - 256 = 14.
    const Bytes noUv = Floats({0, 0, 1, 1}), spare(32), bones0 = {3, 6, 9, 14}, bones1 = {15, 18, 21, 24};
    const Bytes weights0 = Floats({21, 22, 23, 24}), weights1 = Floats({25, 26, 27, 28});
    // The older layout puts bones, weights and bump frame between position and normal, so its
    // common part starts at the normal. The newer one starts with all common fields and adds the
    // rest behind them.
    const Bytes older = Joined({normal, bgra, uv0, uv1}), newer = Joined({position, normal, rgba, uv0, uv1});
    // The stride is the sum of the fields: an older rigid vertex without texture coordinates takes
    // 12 + 12 + 8 + 32 = 64 bytes. With a single set of coordinates both cards get that set twice,
    // and the newer one leaves out a third set.
    const struct {
        int api;
        VertexKind kind;
        bool bump;
        int uvSets, stride;
        std::vector<Bytes> fields;
    } cases[] = {
        {Direct3D9Api, Rigid, false, 0, 64, {position, normal, bgra, spare}},
        {Direct3D9Api, Rigid, false, 1, 96, {position, normal, bgra, uv0, uv0, spare}},
        {Direct3D9Api, Rigid, false, 3, 112, {position, older, uv2, spare}},
        {Direct3D9Api, Rigid, true, 2, 88, {position, frame, older}},
        {Direct3D9Api, FourWeights, false, 2, 84, {position, bones0, weights0, older}},
        {Direct3D9Api, FourWeights, true, 2, 108, {position, bones0, weights0, frame, older}},
        {Direct3D9Api, EightWeights, false, 2, 104, {position, bones0, bones1, weights0, weights1, older}},
        {Direct3D9Api,
         EightWeights,
         true,
         2,
         128,
         {position, bones0, bones1, weights0, weights1, frame, older}},
        {Direct3D11Api, Rigid, false, 0, 64, {position, normal, rgba, noUv, noUv}},
        {Direct3D11Api, Rigid, false, 1, 64, {position, normal, rgba, uv0, uv0}},
        {Direct3D11Api, Rigid, true, 3, 88, {newer, frame}},
        {Direct3D11Api, FourWeights, false, 2, 84, {newer, bones0, weights0}},
        {Direct3D11Api, FourWeights, true, 2, 108, {newer, frame, bones0, weights0}},
        {Direct3D11Api, EightWeights, false, 2, 104, {newer, bones0, weights0, bones1, weights1}},
        {Direct3D11Api, EightWeights, true, 2, 128, {newer, frame, bones0, weights0, bones1, weights1}},
        {Direct3D11Api, FreeSkin, false, 2, 64, {newer}},
    };
    for (const int api : BothCards) {
        const ModelScreen screen(api);
        for (const auto& one : cases) {
            if (one.api != api) continue;
            SCOPED_TRACE(&one - cases);
            ModelBuilder builder;
            const ModelTriangleListBase& list = AddTellingVertex(builder, one.kind, one.bump, one.uvSets);
            builder.Finish();
            EXPECT_EQ(list.place.buffer->stride, one.stride);
            // The base has only one vertex, so the whole buffer is one stride long.
            EXPECT_EQ(screen.Contents<uint8_t>(list.place.buffer->vertices), Joined(one.fields));
        }
    }
}

TEST(ModelVertexBuffers, GiveEachCopyInAPackItsOwnBonesAndVertices) {
    for (const int api : BothCards) {
        const ModelScreen screen(api);
        ModelBuilder builder;
        builder.base.packDraw = true;
        builder.AddMaterial();
        ModelFrameBase& frame = builder.AddFrame();
        ModelTriangleListBase& rigid = builder.AddMesh(frame, Square(1)).lists[0];
        ModelTriangleListBase& skinned = builder.AddMesh(frame, Square(1)).lists[0];
        // Each vertex hangs half on bone 0 and half on bone 1, so a copy of this list takes up two
        // bones, while a copy of the rigid one takes up one.
        builder.Skin(*skinned.mesh, FourWeights, [](auto) {
            return std::vector<BoneWeight>{{0, .5}, {1, .5}};
        });
        rigid.instancesPerDraw = 3;
        skinned.instancesPerDraw = 2;
        rigid.bodyIndices = skinned.bodyIndices = {0, 1, 2};
        rigid.outlineIndices = {3, 2, 1};
        skinned.outlineIndices = {};
        builder.Finish();

        ASSERT_EQ(rigid.place.buffer, skinned.place.buffer);
        // The rigid list has 3 copies of 3 body indices, so its outline starts at 9 and ends at
        // 18, where the skinned list goes on. Its 3 copies of 4 vertices put the skinned ones at
        // 12.
        EXPECT_EQ(std::tuple(rigid.place.firstOutlineIndex, skinned.place.firstVertex,
                             skinned.place.firstBodyIndex),
                  std::tuple(9, 12, 18));
        // Each copy adds 4 to the indices of the one before, so 0, 1, 2 turns into 4, 5, 6 and
        // then 8, 9, 10. The skinned list starts at 0 again, because its indices count from its
        // own first vertex.
        EXPECT_EQ(screen.Contents<uint16_t>(rigid.place.buffer->indices),
                  (Indices{0, 1, 2, 4, 5, 6, 8, 9, 10, 3, 2, 1, 7, 6, 5, 11, 10, 9, 0, 1, 2, 4, 5, 6}));
        const Bytes vertices = screen.Contents<uint8_t>(rigid.place.buffer->vertices);
        const Bytes whole = Floats({1, 0, 0, 0}), halves = Floats({.5, .5, 0, 0});
        // Rigid copies step by one bone, which is stored as 3. The second skinned copy steps by
        // two bones, so 6 is added to all four entries, even to those with a weight of 0.
        const Bytes copies[] = {Joined({{0, 0, 0, 0}, whole}), Joined({{3, 0, 0, 0}, whole}),
                                Joined({{6, 0, 0, 0}, whole}), Joined({{0, 3, 0, 0}, halves}),
                                Joined({{6, 9, 6, 6}, halves})};
        for (int vertex = 0; vertex < 20; ++vertex) {
            // Rigid vertices share the buffer with skinned ones and so carry bones and weights as
            // well, 84 bytes in all. The 4 bytes of bones and 16 of weights follow the position at
            // 12 on the older card and the common fields at 64 on the newer one.
            const auto bones = vertices.begin() + vertex * 84 + (api == Direct3D9Api ? 12 : 64);
            EXPECT_EQ(Bytes(bones, bones + 20), copies[vertex / 4]) << vertex;
        }
    }
}

TEST(ModelVertexBuffers, AreSharedUpToALimitAndNeverEmpty) {
    const ModelScreen screen(Direct3D11Api);
    ModelBuilder builder;
    builder.AddMaterial();
    builder.AddMaterial().normalMap = 0;
    ModelFrameBase& frame = builder.AddFrame();
    for (int i = 0; i < 7; ++i) builder.AddMesh(frame, Square(1)).lists[0].vertices.resize(60000);
    // Has no triangles, and its bump-mapped material calls for another layout, so it can't slip
    // into the buffers of the others. No empty buffer may be made for it.
    builder.AddMesh(frame, {Square(1).points, {}}, 1);
    builder.Finish();

    const auto place = [&](size_t mesh) { return frame.meshes[mesh].lists[0].place; };
    // Six lists of 60000 vertices still fit together, and the sixth starts at 5 * 60000 = 300000.
    // The seventh begins a new buffer.
    EXPECT_EQ(place(5).buffer, place(0).buffer);
    EXPECT_EQ(place(5).firstVertex, 300000);
    EXPECT_NE(place(6).buffer, place(0).buffer);
    EXPECT_EQ(place(6).firstVertex, 0);
    EXPECT_EQ(place(7).buffer, nullptr);
    builder.Finish(); // a second call must build nothing
    // Two vertex buffers and two index buffers, one pair for the first six lists and one for the
    // seventh.
    EXPECT_EQ(screen.watch.Count("CreateBuffer"), 4);
}

TEST(ModelVertexBuffers, OfTheOlderCardLeaveOutWhatItCannotDraw) {
    // Without shaders only plain rigid lists get a place: no bump maps, packs or weights. FreeSkin
    // gets none on this card either way.
    for (const bool shaders : {true, false}) {
        const ModelScreen screen(Direct3D9Api, shaders ? nullptr : Lessen);
        const auto isPlaced = [](VertexKind kind, bool bump, bool packs) {
            ModelBuilder builder;
            const ModelTriangleListBase& list = AddTellingVertex(builder, kind, bump, 1);
            builder.base.packDraw = packs;
            builder.Finish();
            return list.place.buffer != nullptr;
        };
        EXPECT_TRUE(isPlaced(Rigid, false, false));
        EXPECT_EQ(isPlaced(Rigid, true, false), shaders);
        EXPECT_EQ(isPlaced(Rigid, false, true), shaders);
        EXPECT_EQ(isPlaced(FourWeights, false, false), shaders);
        EXPECT_FALSE(isPlaced(FreeSkin, false, false));
    }
}

TEST(ModelVertexBuffers, AreMadeAllOrNotAtAll) {
    ModelScreen screen(Direct3D9Api);
    ModelBuilder builder;
    const ModelTriangleListBase& first = AddTellingVertex(builder, Rigid, false, 1);
    AddTellingVertex(builder, FourWeights, false, 1);
    const int buffers = screen.watch.LivingBuffers();
    // The two lists differ in layout and need a pair of buffers each. The third buffer belongs to
    // the second pair, so the failure comes when the first pair is already complete. This also
    // replaces the screen's own callback, so Contents can't be used in this test.
    screen.watch.seeBufferWrite = [&](auto&&...) {
        if (screen.watch.Count("CreateBuffer") == 3) screen.watch.failing = {"WriteBuffer"};
    };
    EXPECT_EQ(Model_SetupBaseVertexBuffers(builder.base.handle), -1);
    // The finished first pair must be given up too, or the base would be left with only some of
    // its lists in place.
    EXPECT_EQ(first.place.buffer, nullptr);
    EXPECT_EQ(screen.watch.LivingBuffers(), buffers);

    screen.watch.failing = {};
    builder.Finish();
    EXPECT_EQ(screen.watch.LivingBuffers(), buffers + 4);
    EXPECT_EQ(Model_SetupBaseVertexBuffers(-1), -1);
}

TEST(ModelVertexBuffers, ALoadingThreadLeavesTheCardToTheMainOne) {
    ModelScreen screen(Direct3D11Api);
    InitAsyncLoad();
    StartAsyncLoadThreads(2);
    ModelBuilder builder;
    const ModelTriangleListBase& first = AddTellingVertex(builder, Rigid, false, 1);
    AddTellingVertex(builder, FourWeights, false, 1);
    const auto setUpInTheBackground = [&] {
        // Starts as neither 0 nor -1, so a request that did not run can't pass for a result.
        int result = 1;
        QueueAsyncLoadRequest(
            [&] { result = Model_SetupBaseVertexBuffers(builder.base.handle, true, true); });
        while (GetAsyncLoadRequestCount() > 0) RunMainThreadRequests(), std::this_thread::yield();
        return result;
    };

    // Writing the second pair of buffers fails, so the first pair must be released.
    std::set<std::thread::id> threads;
    screen.watch.seeBufferWrite = [&](auto&&...) {
        threads.insert(std::this_thread::get_id());
        if (screen.watch.Count("CreateBuffer") != 3) return;
        screen.watch.failing = {"WriteBuffer"};
        // Wraps the first vertex buffer in a pointer whose deleter notes the thread that lets it
        // go. The deleter holds the old pointer, so the buffer itself lives until then. This
        // relies on the first list already having its place while the second pair is written.
        Platform::SharedBuffer& watched = first.place.buffer->vertices;
        watched = {watched.get(), [&threads, watched](auto) { threads.insert(std::this_thread::get_id()); }};
    };
    EXPECT_EQ(setUpInTheBackground(), -1);
    screen.watch.failing = {};
    EXPECT_EQ(setUpInTheBackground(), 0);
    EXPECT_NE(first.place.buffer, nullptr);
    // Both the writes and the release after the failure must have happened on this thread.
    EXPECT_EQ(threads, std::set{std::this_thread::get_id()});
    StopAsyncLoadThreads();
    EndAsyncLoad();
}

TEST(ModelWorkBuffer, GrowsWithRoomToSpare) {
    // A small request gets 16400 bytes, and the buffer stays as it is until one byte more is asked
    // for, which doubles it.
    EXPECT_EQ(Model_ReserveWorkBuffer(1).size(), 16400u);
    EXPECT_EQ(Model_ReserveWorkBuffer(16400).size(), 16400u);
    EXPECT_EQ(Model_ReserveWorkBuffer(16401).size(), 32800u);
    // No screen ends the back end in this test, so the buffer has to be released here.
    Model_EndBackEnd();
}

// Two frames, each with a square at a depth of 0 and two shapes that push it back by 1 and by 10.
int ShapedBase(VertexKind kind, int copies = 1) {
    ModelBuilder builder;
    builder.base.packDraw = copies > 1;
    builder.AddMaterial();
    for (int frame = 0; frame < 2; ++frame) {
        ModelMeshBase& mesh = builder.AddMesh(builder.AddFrame(), Square(2));
        mesh.lists[0].instancesPerDraw = copies;
        // The full weight lies on bone 0, so the kinds differ in layout but not in shape.
        if (kind != Rigid) builder.Skin(mesh, kind, [](auto) { return std::vector<BoneWeight>{{0, 1}}; });
        for (const float depth : {1.f, 10.f})
            builder.AddShape(mesh, [=](auto) { return Vec3F{0, 0, depth}; });
    }
    return builder.Finish();
}

// Only what is marked as changed is worked out again, so both the model and its frame 0 are marked
// first. Changes to other frames don't show through here.
float RefreshedDepth(ModelHandleData& model) {
    model.shapesChanged = model.frames[0].shapesChanged = true;
    EXPECT_EQ(Model_RefreshShapeVertices(model.handle), 0);
    return model.meshes[0].lists[0].PositionOf(3).z;
}

TEST(ModelShapes, AddUpByTheirRatesAndModes) {
    using enum ShapeMode;
    const ModelScreen screen(Direct3D11Api);
    ModelHandleData& model = *FindModel(Model_CreateFromBase(ShapedBase(Rigid)));
    const AttachedAnimation::FrameEntry entry{.blendRate = .5, .shapeRates = {4, 0}};
    // Slot 1 stays empty and the last animation has its second field set, so of the three only
    // slot 0 adds to the rates.
    model.attachSlots = {AttachedAnimation{{entry}}, {}, AttachedAnimation{{entry}, true}};
    const struct {
        ShapeState first, second;
        float depth;
    } cases[] = {
        {{OwnRate, .5}, {OwnRate, 1}, 10.5},
        {{OwnRate, 1e-8f}, {OwnRate, -1}, 0},
        {{Off, 1}, {OwnRate, .5}, 5},
        {{WithAnimations, 1}, {WithAnimations, 0}, 3},
    };
    // The depth is the sum of rate times push. In the first case that is .5 * 1 + 1 * 10 = 10.5. A
    // tiny or negative rate adds nothing. With animations the first rate becomes 1 + .5 * 4 = 3,
    // while a second animation that counted would make it 5.
    for (const auto& [first, second, depth] : cases) {
        model.frames[0].shapes = {first, second};
        EXPECT_EQ(RefreshedDepth(model), depth);
    }

    // The refresh after this gets no mark from the test, so detaching has to leave one itself.
    // Without the animation the rate falls back to 1.
    ASSERT_EQ(Model_DetachAnimation(model.handle, 0), 0);
    Model_RefreshShapeVertices(model.handle);
    EXPECT_EQ(model.meshes[0].lists[0].PositionOf(3).z, 1);

    model.frames[1].shapes[0].rate = 1; // changed without a mark that says so
    model.shapesOff = true;
    EXPECT_EQ(RefreshedDepth(model), 0);
    model.shapesOff = false;
    EXPECT_EQ(RefreshedDepth(model), 1);
    // Frame 1 was not marked, so its new rate has not reached its mesh.
    EXPECT_EQ(model.meshes[1].lists[0].PositionOf(3).z, 0);
}

TEST(ModelShapes, ChangeOnlyThePositionsAndOnlyInTheirModel) {
    for (const int api : BothCards) {
        const ModelScreen screen(api);
        for (const auto& [kind, copies] :
             {std::pair(Rigid, 1), {Rigid, 3}, {EightWeights, 1}, {FreeSkin, 1}}) {
            const int base = ShapedBase(kind, copies);
            ModelHandleData& model = *FindModel(Model_CreateFromBase(base));
            ModelHandleData& other = *FindModel(Model_CreateFromBase(base));
            model.frames[0].shapes[1].rate = 1;
            EXPECT_EQ(RefreshedDepth(model), 10);
            // The other model shares the base but must not see the change.
            EXPECT_EQ(RefreshedDepth(other), 0);

            const ModelTriangleList& list = model.meshes[0].lists[0];
            // A FreeSkin list gets no vertex buffer of its own, so there is nothing more to
            // compare.
            ASSERT_EQ(list.ownVertices == nullptr, kind == FreeSkin);
            if (kind == FreeSkin) continue;
            const ModelVertexBuffer& shared = *list.base->place.buffer;
            std::vector wanted = screen.Contents<uint32_t>(shared.vertices);
            // The shared buffer also holds the mesh of the second frame, which is cut off here.
            // Four vertices of stride bytes make stride words: 64 words for one copy at a stride
            // of 64.
            wanted.resize(size_t(copies * shared.stride)); // four vertices, counted in 32-bit words
            // The position comes first in a vertex, so z is its third word. At a stride of 64 the
            // words 2, 18, 34 and 50 change, and all others must equal the shared ones.
            for (size_t z = 2; z < wanted.size(); z += size_t(shared.stride) / 4)
                wanted[z] = std::bit_cast<uint32_t>(10.f);
            EXPECT_EQ(screen.Contents<uint32_t>(list.ownVertices), wanted);
        }
    }
}

} // namespace
