/*
 * Stores the matrices for 3-D draws in the pipeline settings, and uses them on the processor to
 * project points and to test boxes. The plain setters and `SetCamera` change the settings under
 * `TransformSettings`, while the direct calls leave the settings alone and write to the card's
 * state cache. Matrices combine from left to right: view, projection, viewport. The world matrix
 * has no part in these products, so points and corners must already be in world coordinates.
 */
#include "library/graphics/Transforms.h"

#include "library/graphics/DrawSettings.h"
#include "library/graphics/d3d9/Renderer.h"

namespace ReRuv {
namespace {

int SetMatrix(Mat4D PipelineSettings::*field, const Mat4D& matrix) {
    return SetPipelineSetting(field, matrix, TransformSettings);
}

// The card's state, after drawing what is still batched; null in software.
D3D9::StateCache* FlushedCache() {
    D3D9::Renderer* renderer = D3D9::ActiveRenderer();
    if (!renderer) return nullptr;
    // Batched draws belong to the old matrix, so they must reach the card before the caller
    // changes it.
    renderer->Flush();
    return &renderer->cache;
}

// One bit for each face of the view frustum, set when the projected point lies outside that face.
unsigned FacesBeyond(const Vec4D& point) {
    const auto [x, y, z, w] = point;
    unsigned faces = 0;
    // Tested before any division by w, so points behind the camera need no special case. The first
    // test ends up in the highest of six bits: (3, 0, 1, 2) fails only w < x and gives binary
    // 010000.
    for (const bool isBeyond : {x < -w, w < x, y < -w, w < y, z < 0, w < z}) faces = faces << 1 | isBeyond;
    return faces;
}

} // namespace

int Graphics_Transform_SetWorldMatrix(const Mat4D& matrix) {
    return SetMatrix(&PipelineSettings::world, matrix);
}

int Graphics_Transform_SetViewMatrix(const Mat4D& matrix) {
    return SetMatrix(&PipelineSettings::view, matrix);
}

int Graphics_Transform_SetProjectionMatrix(const Mat4D& matrix) {
    return SetMatrix(&PipelineSettings::projection, matrix);
}

int Graphics_Transform_SetViewportMatrix(const Mat4D& matrix) {
    return SetMatrix(&PipelineSettings::viewport, matrix);
}

int SetCamera(const Camera& camera) {
    const double width = GetDrawSettings().targetSize.width, height = GetDrawSettings().targetSize.height;
    // The width is the divisor of the aspect ratio below, which is 0.75 for 640x480.
    if (width == 0) return -1;
    const auto view = Mat4D::LookAt(camera.eye, camera.target, camera.up);
    const auto projection =
        Mat4D::PerspectiveFov(camera.verticalAngle, camera.nearClip, camera.farClip, height / width);
    if (!view || !projection) return -1;

    // Reached only with both matrices valid, so a rejected camera leaves the old settings whole.
    PipelineSettings& pipeline = BeginPipelineChange();
    pipeline.view = *view;
    pipeline.projection = *projection;
    pipeline.viewport = Mat4D::Viewport(width / 2, height / 2, width, height);
    pipeline.nearClip = camera.nearClip;
    pipeline.farClip = camera.farClip;
    return EndPipelineChange(TransformSettings);
}

int Graphics_Transform_Use3DMatrix(bool skipWorld) {
    SetPipelineSetting(&PipelineSettings::inSpace, true, TransformSettings);
    // Sending the stored matrix also replaces one that was sent directly before.
    return skipWorld ? 0 : Graphics_Transform_SetWorldMatrixDirect(Mat4DToMat4F(GetPipelineSettings().world));
}

int Graphics_Transform_Use2DMatrix() {
    return SetPipelineSetting(&PipelineSettings::inSpace, false, TransformSettings);
}

int Graphics_Transform_SetWorldMatrixDirect(const Mat4F& matrix) {
    if (D3D9::StateCache* cache = FlushedCache()) cache->SetWorldTransform(matrix);
    return 0;
}

int Graphics_Transform_SetTextureMatrix(bool use, const Mat4F& matrix, int stage) {
    if (stage < 0 || stage >= Platform::StageCount) return -1;
    // Without `use` the matrix is ignored and the stage's transform is removed. In software there
    // is nothing to set, which still counts as success.
    if (D3D9::StateCache* cache = FlushedCache())
        cache->SetTextureTransform(use ? std::optional(matrix) : std::nullopt, stage);
    return 0;
}

Vec3D ProjectPositionToScreenDivideW(const Vec3D& position) {
    const PipelineSettings& pipeline = GetPipelineSettings();
    const Mat4D toScreen = pipeline.view * pipeline.projection * pipeline.viewport;
    const auto [x, y, z, w] = Vec4D{position.x, position.y, position.z, 1}.Transform(toScreen);
    return w == 0 ? Vec3D{} : Vec3D{x / w, y / w, z / w};
}

bool Graphics_Camera_IsBoxOutsideView(std::span<const Vec3F, 8> corners) {
    const Mat4D project = GetPipelineSettings().view * GetPipelineSettings().projection;
    // Starts with all bits set; each corner keeps only the faces that it lies beyond as well. A
    // box with one corner past the left face and the others past the top ends at 0 and counts as
    // visible, so false doesn't prove that it can be seen.
    unsigned beyondAll = ~0u;
    for (const auto& [x, y, z] : corners) beyondAll &= FacesBeyond(Vec4D{x, y, z, 1}.Transform(project));
    return beyondAll != 0;
}

} // namespace ReRuv
