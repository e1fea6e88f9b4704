// The processor's work for lists that the fixed-function pipeline draws: skinning, lighting of toon
// materials, and the vertices of outlines. The arrays are created at their first use, and kept.
#pragma once

#include "library/graphics/d3d9/Renderer.h"
#include "library/model/ModelRecords.h"

namespace ReRuv {

// False without memory; true also when the array already exists.
bool Model_D3D9_CreateCpuVertices(ModelTriangleListBase& list);
bool Model_D3D9_CreateCpuOutlineVertices(ModelTriangleListBase& list);

void PlaceCpuVertices(const ModelFrame& frame, const ModelTriangleList& list); // skins, once for each draw

// Call these after `PlaceCpuVertices`.
void PlaceCpuOutlineVertices(ModelTriangleListBase& list, float width, const Platform::Float4& color);
void Model_D3D9_ComputeToonLighting(const D3D9::Renderer& renderer, const ModelMesh& mesh,
                                    ModelTriangleListBase& list, const Mat4F& world);

Vec3F RgbToMaxBrightness(const Vec3F& color); // the largest channel becomes 1; grey and black give white

} // namespace ReRuv
