// What a 3-D model is made of. A base holds what all copies share; a model is one copy that can be drawn,
// with matrices, colours and materials of its own. Both are trees of frames; a frame has meshes, a mesh has
// one material and lists of triangles. Records never move, so they point at each other; each frees what it
// owns.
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

// False when there is no memory; it then stays as it was.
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
    FreeSkin, // any number of bones; always skinned by the processor
};

// A bone is one of the list's `usedBones`; with a free skin one of the frame's `skinBones`, and -1 ends them.
struct BoneWeight {
    int bone = 0;
    float weight = 0;
};

struct ListVertex {
    Vec3F position, normal;
    int meshVertex = 0;
};

// Holds the lists of one class of vertices, one behind the other. Indices have 16 bits.
struct ModelVertexBuffer {
    int vertexCount = 0, indexCount = 0;
    const Platform::VertexLayout* layout = nullptr;
    int stride = 0;
    Platform::SharedBuffer vertices, indices; // never null once a list points here
};

struct BufferPlace {
    ModelVertexBuffer* buffer = nullptr; // null: the list is drawn from memory, or not at all
    int firstVertex = 0, firstBodyIndex = 0, firstOutlineIndex = 0;
};

// A vertex for the fixed function, whose stages read no more than three sets of UV.
struct CpuVertex {
    enum { DiffuseLevel = 1, SpecularLevel = 2, SpherePlace = 2, UvSets = 3 }; // the sets of a toon material

    Vec3F position, normal;
    uint32_t diffuse = 0, specular = 0;
    std::array<Platform::Float4, UvSets> uv{};
};

struct CpuOutlineVertex {
    Vec3F position;
    uint32_t color = 0;
};

// What the drawing makes at its first need, and keeps.
struct ListDrawData {
    TrackedVector<CpuVertex> cpuVertices;
    TrackedVector<CpuOutlineVertex> outlineVertices;
    TrackedVector<std::byte> skinnedVertices; // of a free skin, as its buffer holds them
    bool skinnedForThisDraw = false;
};

struct ModelTriangleListBase {
    ModelMeshBase* mesh = nullptr;
    VertexKind kind = VertexKind::Rigid;
    TrackedVector<ListVertex> vertices;
    size_t bonesPerVertex = 0;         // 0, 4, 8, or any
    TrackedVector<BoneWeight> weights; // so many for each vertex
    TrackedVector<int> usedBones;      // in the frame's `skinBones`; at most `MaxListBones`
    TrackedVector<uint16_t> bodyIndices, outlineIndices;
    int instancesPerDraw = 1; // of a base that is drawn in packs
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
    int position = 0, normal = 0;                // in those of the frame
    uint32_t diffuse = 0xFFFFFFFF, specular = 0; // 0xAARRGGBB
    std::array<Uv, MaxUvSets> uv{};
};

struct ModelMeshBase {
    ModelFrameBase* frame = nullptr;
    int material = 0; // in those of the base, and of each model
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
    Vec3F position, normal; // added at a rate of 1
};

// A deformation of some meshes of one frame.
struct ModelShape {
    struct Target {
        int mesh = 0; // in those of the frame
        TrackedVector<ShapeVertex> vertices;
    };
    TrackedVector<Target> targets;
};

struct ModelFrameBase {
    int parent = -1;                                 // an earlier frame
    CompactMat4F localToWorld = IdentityModelMatrix; // with which a model begins
    Vec3F boxMinimum, boxMaximum;
    bool alwaysDraw = false; // also when the box is out of view
    bool animated = false;
    TrackedVector<Vec3F> positions;
    TrackedVector<NormalRecord> normals;
    TrackedVector<int> skinBones; // in the model's `boneMatrices`
    RecordList<ModelMeshBase> meshes;
    TrackedVector<ModelShape> shapes;
};

constexpr size_t BufferClassCount = 3 * 2 * (MaxUvSets + 1); // kinds of layout, tangents or none, sets of UV
using BufferChain = std::list<ModelVertexBuffer, TrackedAllocator<ModelVertexBuffer>>;

struct ModelBaseHandleData : HandleRecord {
    int referenceCount = 1; // its maker and its models
    TrackedVector<ModelHandleData*> models;

    RecordList<ModelFrameBase> frames;
    RecordList<ModelMaterialBase> materials;
    RecordList<ModelTextureBase> textures;
    int skinBoneCount = 0;
    PhysicsDescription physics;
    TrackedVector<TrackedVector<std::byte>> blocks; // whatever else its maker wants to live as long

    bool sortByMaterial = false; // and not by transparency
    bool packDraw = false;       // one draw shows many instances, so buffers hold each list several times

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

// A bit for each frame and mesh that says that something of it is stale; bit 0 stands for the whole model.
using ChangeBits = TrackedVector<bool>;

// The bit of a frame or mesh. Those of all that lies below it follow, up to `end`.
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

// Triangles of a model, frame or mesh as the processor sees them, and a tree of blocks to find them by.
template <size_t Count>
struct ReferenceData {
    std::array<TrackedVector<std::byte>, Count> buffers;
    TrackedVector<TrackedVector<std::byte>> blockChain;
};

struct ModelTriangleList {
    ModelTriangleListBase* base = nullptr;
    // Only of a mesh with shapes, and then in place of the base's positions and of its vertex buffer.
    TrackedVector<Vec3F> shapedPositions;
    Platform::SharedBuffer ownVertices; // begins with the list's first vertex; may be null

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
    TrackedVector<ShapedVertex> shapeBuffer; // by mesh vertex

    ChangeMark colorChange;
    DrawColors own, effective;           // the drawing uses the second
    std::optional<bool> semiTransparent; // nothing until somebody asks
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
    size_t number = 0; // in the frames of its model
    ModelFrame *parent = nullptr, *firstChild = nullptr, *nextSibling = nullptr;
    std::span<ModelMesh> meshes;

    CompactMat4F localToWorld = IdentityModelMatrix;
    TrackedVector<const CompactMat4F*> skinBones; // into the model's `boneMatrices`
    std::optional<Mat4F> textureTransform;
    ChangeMark matrixChange;
    bool needsRefresh = false;

    TrackedVector<ShapeState> shapes; // by the shapes of its base
    bool shapesChanged = false;

    ChangeMark colorChange;
    DrawColors own, effective;
    ReferenceData<4> reference;
};

struct AttachedAnimation {
    struct FrameEntry {
        float blendRate = 1;
        TrackedVector<float> shapeRates; // by the shapes of the frame
    };
    TrackedVector<std::optional<FrameEntry>> frames; // by frame; nothing where it moves none
    bool leavesShapes = false;

    const FrameEntry* EntryOf(const ModelFrame& frame) const {
        return frame.number < frames.size() && frames[frame.number] ? &*frames[frame.number] : nullptr;
    }
};

struct ModelDrawSettings {
    bool multiplyAlpha = false; // its textures hold colours that are multiplied by their alpha
    Platform::DepthState depth{.test = true};
    bool wireFrame = false;
    int maxAnisotropy = 1;
    bool suppressBody = false, suppressOutline = false;
};

struct ModelHandleData : HandleRecord {
    ModelBaseHandleData* base = nullptr;

    // In the order of the base. None of them grows.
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

    // For the next draw in packs. Of each instance the matrices of all bones, then those of all frames.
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
