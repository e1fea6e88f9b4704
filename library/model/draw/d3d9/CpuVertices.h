// What the processor does for a list that the fixed function draws: it skins the vertices, lights those of
// toon materials and pushes out those of the outline. The arrays are made at their first use, and kept.
#pragma once

#include "library/graphics/d3d9/Renderer.h"
#include "library/model/ModelRecords.h"

namespace ReRuv {

// False without memory; true also when the array is there already.
bool Model_D3D9_CreateCpuVertices(ModelTriangleListBase& list);
bool Model_D3D9_CreateCpuOutlineVertices(ModelTriangleListBase& list);

void PlaceCpuVertices(const ModelFrame& frame, const ModelTriangleList& list); // once for each draw

// Both after the vertices were placed.
void PlaceCpuOutlineVertices(ModelTriangleListBase& list, float width, const Platform::Float4& color);
void Model_D3D9_ComputeToonLighting(const D3D9::Renderer& renderer, const ModelMesh& mesh,
                                    ModelTriangleListBase& list, const Mat4F& world);

Vec3F RgbToMaxBrightness(const Vec3F& color); // the largest channel becomes 1; grey and black give white

} // namespace ReRuv
