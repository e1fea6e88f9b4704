/*
 * Bends flat grids of triangles into squares and balls and enters them in the tables of a model
 * base. Meshes refer to the point tables of their frame by index and to the frame itself by
 * pointer. A frame therefore comes first, then its meshes, and bones or shapes after that, since
 * both work on the vertices that a mesh already has. `Finish` comes last because it builds the
 * vertex buffers from the records.
 */
#include "tests/support/ModelBuilder.h"

#include "library/model/VertexBuffers.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

using namespace ReRuv;

namespace TestSupport {
namespace {

// A grid of triangles. `pointAt` gives the point at u (to the right) and v (down), from 0 to 1.
Geometry Grid(int cells, const std::function<Geometry::Point(float u, float v)>& pointAt) {
    // Two cells per side give 3 × 3 points and 4 × 6 = 24 indices. Indices have 16 bits, so
    // `cells` may be 255 at most, and it must not be 0, because it divides.
    Geometry grid;
    const int side = cells + 1;
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column) {
            grid.points.push_back(pointAt(float(column) / float(cells), float(row) / float(cells)));
            // The last row and column only close the cells before them and start none of their
            // own.
            if (row == cells || column == cells) continue;
            // With two cells the first one becomes the triangles 0, 1, 3 and 3, 1, 4. Both run the
            // same way round.
            for (const int step : {0, 1, side, side, 1, side + 1})
                grid.indices.push_back(uint16_t(row * side + column + step));
        }
    return grid;
}

void Enclose(ModelFrameBase& frame, const Vec3F& point) {
    Vec3F &low = frame.boxMinimum, &high = frame.boxMaximum;
    low = {std::min(low.x, point.x), std::min(low.y, point.y), std::min(low.z, point.z)};
    high = {std::max(high.x, point.x), std::max(high.y, point.y), std::max(high.z, point.z)};
}

// Returns the index of a value in the table, after appending the value if it is new.
int PlaceIn(TrackedVector<int>& table, int value) {
    if (std::ranges::count(table, value) == 0) table.push_back(value);
    return int(std::ranges::find(table, value) - table.begin());
}

} // namespace

Geometry Square(float side, int cells) {
    // v grows downwards but y upwards, hence the swapped subtraction: a square of side 2 starts at
    // (-1, 1).
    return Grid(cells, [side](float u, float v) {
        return Geometry::Point{
            {(u - 0.5f) * side, (0.5f - v) * side, 0}, {{0, 0, -1}, {1, 0, 0}, {0, -1, 0}}, {u, v}};
    });
}

Geometry Ball(float radius, int cells) {
    return Grid(cells, [radius](float u, float v) {
        // The points at u = 0 and u = 1 coincide but stay separate, so that the texture can run
        // from 0 to 1 without jumping back at the seam.
        const float around = 2 * std::numbers::pi_v<float> * u, down = std::numbers::pi_v<float> * v;
        const Vec3F normal{std::sin(down) * std::cos(around), std::cos(down),
                           std::sin(down) * std::sin(around)};
        // It depends on `around` alone and so keeps the length 1 at the poles, where all points of
        // a row coincide.
        const Vec3F tangent{-std::sin(around), 0, std::cos(around)};
        return Geometry::Point{normal * radius, {normal, tangent, normal.Cross(tangent)}, {u, v}};
    });
}

CompactMat4F Moved(float x, float y, float z) { return {{{{1, 0, 0, x}, {0, 1, 0, y}, {0, 0, 1, z}}}}; }

ModelMaterialBase& ModelBuilder::AddMaterial(int type) {
    base.materials.emplace_back().type = type;
    return base.materials.back();
}

int ModelBuilder::AddTexture(int graph) {
    base.textures.emplace_back().graph = OwnedGraph(graph);
    return int(base.textures.size()) - 1;
}

ModelFrameBase& ModelBuilder::AddFrame(const CompactMat4F& localToWorld, int parent) {
    ModelFrameBase& frame = base.frames.emplace_back();
    // The matrix is stored as it is given, not multiplied by that of the parent.
    frame.localToWorld = localToWorld;
    frame.parent = parent;
    return frame;
}

ModelMeshBase& ModelBuilder::AddMesh(ModelFrameBase& frame, const Geometry& geometry, int material) {
    ModelMeshBase& mesh = frame.meshes.emplace_back();
    mesh.frame = &frame;
    mesh.material = material;
    mesh.uvSets = 1;
    ModelTriangleListBase& list = mesh.lists.emplace_back();
    list.mesh = &mesh;
    for (const auto& [position, directions, uv] : geometry.points) {
        // The number is taken before the vertex is appended, so it is the index that the vertex
        // gets in the mesh.
        list.vertices.push_back({position, directions.normal, int(mesh.vertices.size())});
        // Positions and normals are counted through the whole frame. After a square with 4 points,
        // the next mesh in the frame starts at position 4, though its own vertices start at 0.
        mesh.vertices.push_back(
            {.position = int(frame.positions.size()), .normal = int(frame.normals.size()), .uv = {uv}});
        frame.positions.push_back(position);
        frame.normals.push_back(directions);
        Enclose(frame, position);
    }
    list.bodyIndices.assign(geometry.indices.begin(), geometry.indices.end());
    list.outlineIndices = list.bodyIndices;
    return mesh;
}

void ModelBuilder::Skin(ModelMeshBase& mesh, VertexKind kind, const Weigh& weigh) {
    ModelTriangleListBase& list = mesh.lists.front();
    const bool isFree = kind == VertexKind::FreeSkin;
    // The box of the frame was made from the unmoved points, and bones can carry them out of it.
    mesh.frame->alwaysDraw = true;
    list.kind = kind;
    // The kind counts in groups of four: one with the value 2 gives 8 weights per vertex.
    list.bonesPerVertex = 4 * size_t(kind);
    for (const ListVertex& vertex : list.vertices) {
        std::vector<BoneWeight> bones = weigh(vertex.position);
        for (BoneWeight& weighed : bones) {
            // Must be read before `weighed.bone` is replaced by a place in a table below.
            base.skinBoneCount = std::max(base.skinBoneCount, weighed.bone + 1);
            const int inFrame = PlaceIn(mesh.frame->skinBones, weighed.bone);
            // A free skin refers to the bones of the frame directly, other kinds through the
            // list's own table. If the frame holds bones {7, 3} and this list uses only bone 3,
            // `usedBones` is {1} and the weight names 0.
            weighed.bone = isFree ? inFrame : PlaceIn(list.usedBones, inFrame);
        }
        // The weights of all vertices lie in one row without separators, so each vertex needs
        // exactly the same number. Surplus bones are cut off at the end, and missing ones are
        // filled with weight 0.
        bones.resize(list.bonesPerVertex, {isFree ? -1 : 0, 0});
        list.weights.insert(list.weights.end(), bones.begin(), bones.end());
    }
}

void ModelBuilder::AddShape(ModelMeshBase& mesh, const Offset& offset) {
    ModelFrameBase& frame = *mesh.frame;
    mesh.hasShapes = true;
    // Every call makes a new shape with a single target. The loop below finds the mesh by its
    // address, so the mesh must lie in the frame that it points to.
    ModelShape::Target& target = frame.shapes.emplace_back().targets.emplace_back();
    while (&frame.meshes[size_t(target.mesh)] != &mesh) ++target.mesh;
    for (int number = 0; const MeshVertex& vertex : mesh.vertices) {
        const Vec3F position = frame.positions[size_t(vertex.position)];
        target.vertices.push_back({number++, offset(position)});
        // The box takes in the fully moved points as well as the old ones, and so everything
        // between them. `offset` is asked twice and must answer the same.
        Enclose(frame, position + offset(position));
    }
}

int ModelBuilder::Finish() {
    // A failure marks the test as failed but does not stop it; the handle is returned all the
    // same.
    EXPECT_EQ(Model_SetupBaseVertexBuffers(base.handle), 0);
    return base.handle;
}

} // namespace TestSupport
