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

// Around the origin, facing a viewer who looks along z; its points run row by row from the upper left.
Geometry Square(float side, int cells = 1);
Geometry Ball(float radius, int cells = 16);

ReRuv::CompactMat4F Moved(float x, float y, float z);

class ModelBuilder {
public:
    ReRuv::ModelBaseHandleData& base = *ReRuv::FindModelBase(ReRuv::Model_CreateBase());

    ReRuv::ModelMaterialBase& AddMaterial(int type = ReRuv::PlainMaterial);
    int AddTexture(int graph); // its number; the base owns the graph
    ReRuv::ModelFrameBase& AddFrame(const ReRuv::CompactMat4F& localToWorld = ReRuv::IdentityModelMatrix,
                                    int parent = -1);

    // With one rigid list and one set of UV; the same triangles serve body and outline.
    ReRuv::ModelMeshBase& AddMesh(ReRuv::ModelFrameBase& frame, const Geometry& geometry, int material = 0);

    // `weigh` names bones by their numbers in the model's `boneMatrices`. The frame is always drawn.
    using Weigh = std::function<std::vector<ReRuv::BoneWeight>(const ReRuv::Vec3F& position)>;
    void Skin(ReRuv::ModelMeshBase& mesh, ReRuv::VertexKind kind, const Weigh& weigh);

    // The next shape of the mesh's frame.
    using Offset = std::function<ReRuv::Vec3F(const ReRuv::Vec3F& position)>;
    void AddShape(ReRuv::ModelMeshBase& mesh, const Offset& offset);

    int Finish(); // the base, with its buffers
};

} // namespace TestSupport
