// Small models, put together in memory. `Model_Start` must have run.
//
//     ModelBuilder builder;
//     builder.AddMaterial().colors.diffuse = {1, 0, 0, 1};
//     builder.AddMesh(builder.AddFrame(Moved(0, 1, 0)), Ball(1), 0);
//     const int model = Model_CreateFromBase(builder.Finish());
#pragma once

#include "library/model/ModelHandles.h"
#include "library/model/ModelRecords.h"

#include <functional>

namespace TestSupport {

struct Geometry { // its triangles run clockwise as they are seen from outside
    struct Point {
        ReRuv::Vec3F position;
        ReRuv::NormalRecord directions;
        ReRuv::Uv uv;
    };
    std::vector<Point> points;
    std::vector<uint16_t> indices;
};

// Shapes around the origin. The square faces a viewer who looks along z, and its points run row by row from
// the upper left corner.
Geometry Square(float side, int cells = 1);
Geometry Ball(float radius, int cells = 16);

ReRuv::CompactMat4F Moved(float x, float y, float z);

class ModelBuilder {
public:
    ReRuv::ModelBaseHandleData& base = *ReRuv::FindModelBase(ReRuv::Model_CreateBase());

    ReRuv::ModelMaterialBase& AddMaterial(int type = ReRuv::PlainMaterial);
    int AddTexture(int graph); // returns its number; the base takes over the graph
    ReRuv::ModelFrameBase& AddFrame(const ReRuv::CompactMat4F& localToWorld = ReRuv::IdentityModelMatrix,
                                    int parent = -1);

    // Adds a mesh with one rigid triangle list and one set of UV, which serve its body and its outline.
    ReRuv::ModelMeshBase& AddMesh(ReRuv::ModelFrameBase& frame, const Geometry& geometry, int material = 0);

    // Binds a mesh to bones, which `weigh` names by index in `boneMatrices`. Its frame is always drawn.
    using Weigh = std::function<std::vector<ReRuv::BoneWeight>(const ReRuv::Vec3F& position)>;
    void Skin(ReRuv::ModelMeshBase& mesh, ReRuv::VertexKind kind, const Weigh& weigh);

    // Adds a shape (morph target) to the frame of the mesh.
    using Offset = std::function<ReRuv::Vec3F(const ReRuv::Vec3F& position)>;
    void AddShape(ReRuv::ModelMeshBase& mesh, const Offset& offset);

    int Finish(); // builds the buffers and returns the base's handle
};

} // namespace TestSupport
