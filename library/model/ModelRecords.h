// The records of 3-D models. A base holds the data that all copies share; a model is one copy that can be
// drawn, with its own matrices, colours and materials. Both are trees of frames. A frame has meshes, and a
// mesh has one material and lists of triangles. Records never move in memory, so they may point at each
// other.
#pragma once

#include "library/core/HandleTable.h"
#include "library/core/Matrix.h"
#include "library/core/memory/TrackedMemory.h"
#include "library/model/Materials.h"
#include "library/model/Physics.h"

#include <deque>
#include <list>
#include <span>

namespace ReRuv {

struct ModelFrame;
struct ModelFrameBase;
struct ModelHandleData;
struct ModelMesh;
struct ModelMeshBase;

template <class Record>
using RecordList = std::deque<Record, TrackedAllocator<Record>>; // grows without moving its records

// False when there is no memory; the vector is then unchanged.
template <class Value>
bool TryResize(TrackedVector<Value>& values, size_t size) try {
    values.resize(size);
    return true;
} catch (const std::bad_alloc&) {
    return false;
}

constexpr int MaxListBones = 54, MaxUvSets = 8;
constexpr CompactMat4F IdentityModelMatrix{{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}}};

// The base

enum class VertexKind : uint16_t {
    Rigid, // moves with its frame
    FourWeights,
    EightWeights,
    FreeSkin, // any number of bones per vertex; always skinned by the processor
};

// `bone` is an index into the list's `usedBones`. For a free skin it is an index into the frame's
// `skinBones`, and -1 ends a vertex's weights.
struct BoneWeight {
    int bone = 0;
    float weight = 0;
};

struct ListVertex {
    Vec3F position, normal;
    int meshVertex = 0;
};

// Holds triangle lists with the same vertex layout, one after the other. Indices have 16 bits.
struct ModelVertexBuffer {
    int vertexCount = 0, indexCount = 0;
    const Platform::VertexLayout* layout = nullptr;
    int stride = 0;
    Platform::SharedBuffer vertices, indices; // not null while a list uses this buffer
};

struct BufferPlace {
    ModelVertexBuffer* buffer = nullptr; // null: the list is drawn from main memory, or not at all
    int firstVertex = 0, firstBodyIndex = 0, firstOutlineIndex = 0;
};

// A vertex for the fixed-function pipeline, whose stages read up to three sets of UV coordinates.
struct CpuVertex {
    enum { DiffuseLevel = 1, SpecularLevel = 2, SpherePlace = 2, UvSets = 3 }; // UV sets of toon materials

    Vec3F position, normal;
    uint32_t diffuse = 0, specular = 0;
    std::array<Platform::Float4, UvSets> uv{};
};

struct CpuOutlineVertex {
    Vec3F position;
    uint32_t color = 0;
};

// Vertices in main memory, created when a draw first needs them.
struct ListDrawData {
    TrackedVector<CpuVertex> cpuVertices;
    TrackedVector<CpuOutlineVertex> outlineVertices;
    TrackedVector<std::byte> skinnedVertices; // for a free skin, in the layout of its vertex buffer
    bool skinnedForThisDraw = false;
};

struct ModelTriangleListBase {
    ModelMeshBase* mesh = nullptr;
    VertexKind kind = VertexKind::Rigid;
    TrackedVector<ListVertex> vertices;
    size_t bonesPerVertex = 0;         // 0, 4 or 8; any number for a free skin
    TrackedVector<BoneWeight> weights; // `bonesPerVertex` for each vertex
    TrackedVector<int> usedBones;      // indices into the frame's `skinBones`, at most `MaxListBones`
    TrackedVector<uint16_t> bodyIndices, outlineIndices;
    int instancesPerDraw = 1; // used when the base has `packDraw`
    BufferPlace place;
    ListDrawData drawData;

    std::span<const BoneWeight> WeightsOf(size_t vertex) const {
        return std::span(weights).subspan(vertex * bonesPerVertex, bonesPerVertex);
    }
};

struct Uv {
    float u = 0, v = 0;
};

struct MeshVertex {
    int position = 0, normal = 0;                // indices into those of the frame
    uint32_t diffuse = 0xFFFFFFFF, specular = 0; // 0xAARRGGBB
    std::array<Uv, MaxUvSets> uv{};
};

struct ModelMeshBase {
    ModelFrameBase* frame = nullptr;
    int material = 0; // index into the materials of the base and of each model
    bool useVertexDiffuse = false, useVertexSpecular = false, hasVertexAlpha = false;
    int cullMode = 0; // as `PipelineSettings::cullMode`
    bool hasShapes = false;
    int transparentGroup = 0; // semi-transparent meshes of group 0 are drawn before the others
    int uvSets = 0;
    TrackedVector<MeshVertex> vertices;
    RecordList<ModelTriangleListBase> lists;
};

struct NormalRecord {
    Vec3F normal, tangent, binormal;
};

struct ShapeVertex {
    int meshVertex = 0;
    Vec3F position, normal; // offsets, multiplied by the shape's rate
};

// A deformation of some meshes of one frame.
struct ModelShape {
    struct Target {
        int mesh = 0; // index into the frame's meshes
        TrackedVector<ShapeVertex> vertices;
    };
    TrackedVector<Target> targets;
};

struct ModelFrameBase {
    int parent = -1;                                 // index of an earlier frame
    CompactMat4F localToWorld = IdentityModelMatrix; // initial matrix of the model's frame
    Vec3F boxMinimum, boxMaximum;
    bool alwaysDraw = false; // even when the box is out of view
    bool animated = false;
    TrackedVector<Vec3F> positions;
    TrackedVector<NormalRecord> normals;
    TrackedVector<int> skinBones; // indices into the model's `boneMatrices`
    RecordList<ModelMeshBase> meshes;
    TrackedVector<ModelShape> shapes;
};

constexpr size_t BufferClassCount = 3 * 2 * (MaxUvSets + 1); // vertex kinds, tangents or none, UV sets
using BufferChain = std::list<ModelVertexBuffer, TrackedAllocator<ModelVertexBuffer>>;

struct ModelBaseHandleData : HandleRecord {
    int referenceCount = 1; // one for the creator and one for each model
    TrackedVector<ModelHandleData*> models;

    RecordList<ModelFrameBase> frames;
    RecordList<ModelMaterialBase> materials;
    RecordList<ModelTextureBase> textures;
    int skinBoneCount = 0;
    PhysicsDescription physics;
    TrackedVector<TrackedVector<std::byte>> blocks; // further data that must live as long as the base

    bool sortByMaterial = false; // draws meshes in order of material, not of transparency
    bool packDraw = false;       // one draw shows many instances, so buffers contain each list several times

    bool buffersRequested = false, buffersBuilt = false;
    std::array<BufferChain, BufferClassCount> buffers;

    size_t MatricesPerInstance() const { return size_t(skinBoneCount) + frames.size(); }

    template <class Visit>
    void ForEachList(const Visit& visit) {
        for (ModelFrameBase& frame : frames)
            for (ModelMeshBase& mesh : frame.meshes)
                for (ModelTriangleListBase& list : mesh.lists) visit(list);
    }
};

// The model

// One bit for each frame and mesh, set while its derived values are out of date. Bit 0 is for the whole
// model.
using ChangeBits = TrackedVector<bool>;

// The bit of a model, frame or mesh. The bits of everything below it follow, up to `end`.
struct ChangeMark {
    ChangeBits* bits = nullptr;
    size_t own = 0, end = 0;

    bool IsSet() const { return (*bits)[own]; }
};

struct DrawColors {
    bool visible = true;
    bool scaled = false;
    std::array<Platform::Float4, 4> scale{}; // for diffuse, ambient, specular and emissive, when `scaled`
    float opacity = 1;
};

// Triangles of a model, frame or mesh in main memory, and blocks of a tree for searching them.
template <size_t Count>
struct ReferenceData {
    std::array<TrackedVector<std::byte>, Count> buffers;
    TrackedVector<TrackedVector<std::byte>> blockChain;
};

struct ModelTriangleList {
    ModelTriangleListBase* base = nullptr;
    // Only for meshes with shapes. They replace the positions and the vertex buffer of the base.
    TrackedVector<Vec3F> shapedPositions;
    Platform::SharedBuffer ownVertices; // contains only this list's vertices; may be null

    const Vec3F& PositionOf(size_t vertex) const {
        return shapedPositions.empty() ? base->vertices[vertex].position : shapedPositions[vertex];
    }
};

struct ShapedVertex {
    Vec3F position, normal;
};

struct ModelMesh {
    ModelFrame* frame = nullptr;
    ModelMeshBase* base = nullptr;
    ModelMaterial* material = nullptr;
    TrackedVector<ModelTriangleList> lists;
    TrackedVector<ShapedVertex> shapeBuffer; // one for each mesh vertex

    ChangeMark colorChange;
    DrawColors own, effective;           // draws use `effective`, which includes the values of the frame
    std::optional<bool> semiTransparent; // the cached answer of `IsSemiTransparent`
    int blendMode = -1, blendParam = -1; // -1: the material's
    ReferenceData<2> reference;

    int BlendMode() const { return blendMode == -1 ? material->blendMode : blendMode; }
    int BlendParam() const { return blendParam == -1 ? material->blendParam : blendParam; }
};

enum class ShapeMode { WithAnimations, OwnRate, Off };

struct ShapeState {
    ShapeMode mode = ShapeMode::WithAnimations;
    float rate = 0;
};

struct ModelFrame {
    ModelHandleData* model = nullptr;
    ModelFrameBase* base = nullptr;
    size_t number = 0; // index in the model's `frames`
    ModelFrame *parent = nullptr, *firstChild = nullptr, *nextSibling = nullptr;
    std::span<ModelMesh> meshes;

    CompactMat4F localToWorld = IdentityModelMatrix;
    TrackedVector<const CompactMat4F*> skinBones; // into the model's `boneMatrices`
    std::optional<Mat4F> textureTransform;
    ChangeMark matrixChange;
    bool needsRefresh = false;

    TrackedVector<ShapeState> shapes; // one for each shape of the base
    bool shapesChanged = false;

    ChangeMark colorChange;
    DrawColors own, effective;
    ReferenceData<4> reference;
};

struct AttachedAnimation {
    struct FrameEntry {
        float blendRate = 1;
        TrackedVector<float> shapeRates; // one for each shape of the frame
    };
    TrackedVector<std::optional<FrameEntry>> frames; // by frame number; empty for frames at rest
    bool leavesShapes = false;

    const FrameEntry* EntryOf(const ModelFrame& frame) const {
        return frame.number < frames.size() && frames[frame.number] ? &*frames[frame.number] : nullptr;
    }
};

struct ModelDrawSettings {
    bool multiplyAlpha = false; // the colours of the textures are premultiplied by alpha
    Platform::DepthState depth{.test = true};
    bool wireFrame = false;
    int maxAnisotropy = 1;
    bool suppressBody = false, suppressOutline = false;
};

struct ModelHandleData : HandleRecord {
    ModelBaseHandleData* base = nullptr;

    // In the order of the base. These never change their size.
    TrackedVector<ModelFrame> frames;
    TrackedVector<ModelMesh> meshes;
    TrackedVector<ModelMaterial> materials;
    TrackedVector<ModelTexture> textures;
    TrackedVector<CompactMat4F> boneMatrices;

    ModelDrawSettings settings;
    DrawColors own;
    ChangeBits colorChanges, matrixChanges;
    ChangeMark colorChange;
    bool shapesChanged = false, shapesOff = false;

    // For the next draw of a base with `packDraw`: for each instance, the matrices of all bones, then of all
    // frames.
    int packInstanceCount = 0;
    TrackedVector<CompactMat4F> packMatrices;

    TrackedVector<std::optional<AttachedAnimation>> attachSlots;
    bool matricesNeedRefresh = false, attachChanged = false, animationIsCurrent = false;

    ReferenceData<4> reference;
    ModelPhysics physics;

    const ModelTexture* FindTexture(int number) const {
        return number >= 0 && number < std::ssize(textures) ? &textures[size_t(number)] : nullptr;
    }
};

} // namespace ReRuv
