/*
 * Turns the vertices of a triangle list into the bytes of a vertex buffer. `VertexWriter` looks up
 * each field in the layout and skips those that are absent, so the steps for surface and bones
 * needn't know which back end or kind of layout they write for. The newer back end's layouts are
 * built at compile time and picked from a table. Apart from this, one scratch block is kept
 * between calls and grows on demand.
 */
#include "library/model/VertexFormats.h"

#include "library/core/Log.h"

#include <cstring>

namespace ReRuv {
namespace {

using enum Platform::VertexInput;
using Platform::InputType;
using Platform::VertexLayout;

constexpr int RegistersPerMatrix = 3;
constexpr size_t BonesPerSet = 4;

constexpr VertexLayout NewerLayout(bool bump, int boneSets) {
    using enum InputType;
    VertexLayout layout{{Position, Float3}, {Normal, Float3},    {Diffuse, Rgba},
                        {Specular, Rgba},   {TexCoord0, Float4}, {Platform::TexCoord(1), Float4}};
    if (bump) layout.Append(Tangent, Float3), layout.Append(Binormal, Float3);
    if (boneSets >= 1) layout.Append(BlendIndices0, Bytes4), layout.Append(BlendWeights0, Float4);
    if (boneSets >= 2) layout.Append(BlendIndices1, Bytes4), layout.Append(BlendWeights1, Float4);
    return layout;
}

// The first index tells whether there is a normal map, the second is the number of bone sets. The
// second is also the number of the `VertexKind`, so the two orders must match.
constexpr VertexLayout NewerLayouts[2][3] = {
    {NewerLayout(false, 0), NewerLayout(false, 1), NewerLayout(false, 2)},
    {NewerLayout(true, 0), NewerLayout(true, 1), NewerLayout(true, 2)},
};

// Writes the fields of one vertex, and ignores fields that the layout lacks.
struct VertexWriter {
    std::byte* vertex;
    const VertexLayout& layout;

    // Copies the size of the value, whatever type the element has, so the caller's type must fit
    // the element.
    template <class Value>
    void Put(Platform::VertexInput input, const Value& value) const {
        const VertexLayout::Element& element = layout.elements[size_t(input)];
        if (element.type != InputType::None) std::memcpy(vertex + element.offset, &value, sizeof value);
    }

    // 0x80FF4020 becomes 0x802040FF: red and blue change places, alpha and green stay. Layouts
    // with another colour type get the value as it is.
    void PutColor(Platform::VertexInput input, uint32_t argb) const {
        const uint32_t abgr = (argb & 0xFF00FF00) | (argb >> 16 & 0xFF) | (argb & 0xFF) << 16;
        Put(input, layout.TypeOf(input) == InputType::Rgba ? abgr : argb);
    }

    // Bone 5 of a copy whose first bone is 10 becomes register 45. Registers must fit in a byte,
    // so the sum of both may be at most 85. Unused places keep weight 0 and add nothing.
    void PutBones(Platform::VertexInput indicesInput, Platform::VertexInput weightsInput,
                  std::span<const BoneWeight> bones, int firstBone) const {
        std::array<uint8_t, BonesPerSet> indices{};
        Platform::Float4 weights{};
        for (size_t i = 0; i < std::min(bones.size(), BonesPerSet); ++i) {
            indices[i] = uint8_t((firstBone + bones[i].bone) * RegistersPerMatrix);
            weights[i] = bones[i].weight;
        }
        Put(indicesInput, indices);
        Put(weightsInput, weights);
    }
};

void WriteSurface(const VertexWriter& writer, const ModelMeshBase& mesh, const MeshVertex& vertex) {
    const NormalRecord& directions = mesh.frame->normals[size_t(vertex.normal)];
    writer.Put(Normal, directions.normal);
    writer.Put(Tangent, directions.tangent);
    writer.Put(Binormal, directions.binormal);
    writer.PutColor(Diffuse, vertex.diffuse);
    writer.PutColor(Specular, vertex.specular);
    // A mesh without UV sets gets 0, 0 in each set.
    for (int set = 0; set < MaxUvSets; ++set) {
        const Uv uv = mesh.uvSets == 0 ? Uv{} : vertex.uv[size_t(set < mesh.uvSets ? set : 0)];
        writer.Put(Platform::TexCoord(set), Platform::Float4{uv.u, uv.v, 1, 1});
    }
}

// With `packDraw`, the vertices of a rigid list have a single bone, the list's frame.
void WriteBones(const VertexWriter& writer, const ModelTriangleListBase& list, size_t vertex, int copy) {
    // Static, because the span below refers to it.
    static constexpr BoneWeight Frame[] = {{0, 1}};
    const bool isRigid = list.kind == VertexKind::Rigid;
    const std::span<const BoneWeight> bones = isRigid ? Frame : list.WeightsOf(vertex);
    // Must match the order in which `ForEachMatrixBatch` stages matrices: one for each rigid copy,
    // otherwise one for each used bone. With 10 used bones, copy 2 starts at bone 20.
    const int firstBone = isRigid ? copy : copy * int(list.usedBones.size());
    writer.PutBones(BlendIndices0, BlendWeights0, bones, firstBone);
    if (bones.size() > BonesPerSet)
        writer.PutBones(BlendIndices1, BlendWeights1, bones.subspan(BonesPerSet), firstBone);
}

// `size` becomes nonzero only after a successful allocation, so a failure leads to an empty span.
struct {
    TrackedBytes bytes;
    size_t size = 0;
} workBuffer;

} // namespace

const VertexLayout& Model_D3D11_VertexLayout(bool bump, VertexKind kind) {
    return NewerLayouts[bump][kind == VertexKind::FreeSkin ? 0 : int(kind)];
}

int Model_D3D11_GetVertexSize(bool bump, VertexKind kind) {
    return Model_D3D11_VertexLayout(bump, kind).size;
}

// `out` needs room for `copies` times the list's vertices at `stride` bytes each, and `positions`,
// unless empty, an entry for each vertex. The writer moves on without a reset, so the copies
// follow each other directly and differ only in their bones.
void Model_WriteVertices(std::span<std::byte> out, const VertexLayout& layout, int stride,
                         const ModelTriangleListBase& list, std::span<const Vec3F> positions, int copies) {
    VertexWriter writer{out.data(), layout};
    for (int copy = 0; copy < copies; ++copy)
        for (size_t i = 0; i < list.vertices.size(); ++i, writer.vertex += stride) {
            const ListVertex& vertex = list.vertices[i];
            writer.Put(Position, positions.empty() ? vertex.position : positions[i]);
            WriteSurface(writer, *list.mesh, list.mesh->vertices[size_t(vertex.meshVertex)]);
            WriteBones(writer, list, i, copy);
        }
}

std::span<std::byte> Model_ReserveWorkBuffer(size_t size) {
    constexpr size_t Headroom = 16384, Step = 16;
    // The old block is freed before the new one is allocated, so its contents are lost and earlier
    // spans become invalid. A request for 1000 bytes reserves 17392, which spares small increases
    // a new allocation.
    if (workBuffer.size < size) {
        workBuffer = {};
        const size_t wanted = (size + Headroom + Step - 1) / Step * Step;
        workBuffer.bytes.reset(static_cast<uint8_t*>(TrackedCalloc(wanted)));
        if (workBuffer.bytes)
            workBuffer.size = wanted;
        else
            LogFormat("モデル処理用の汎用バッファの作成に失敗しました( サイズ %d byte )\n", int(wanted));
    }
    // The span covers the whole block and may be longer than requested.
    return std::as_writable_bytes(std::span(workBuffer.bytes.get(), workBuffer.size));
}

void Model_EndBackEnd() { workBuffer = {}; }

} // namespace ReRuv
