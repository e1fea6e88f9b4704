// The matrices that take 3-D points to the screen. They don't affect draws of pictures and shapes. Calls
// return 0 or -1.
#pragma once

#include "library/core/Matrix.h"

#include <span>

namespace ReRuv {

int Graphics_Transform_SetWorldMatrix(const Mat4D& matrix);
int Graphics_Transform_SetViewMatrix(const Mat4D& matrix);
int Graphics_Transform_SetProjectionMatrix(const Mat4D& matrix);
int Graphics_Transform_SetViewportMatrix(const Mat4D& matrix);

struct Camera {
    Vec3D eye, target, up{0, 1, 0};
    double verticalAngle = 1; // in radians
    double nearClip = 1, farClip = 2000;
};
// Sets view, projection and viewport for the whole current draw target. -1 for a camera without a valid view.
int SetCamera(const Camera& camera);

// Select the card's projection: the stored one, or a 2-D one from pixels of the draw area. The first call
// also sends the stored world matrix, unless `skipWorld` is set.
int Graphics_Transform_Use3DMatrix(bool skipWorld = false);
int Graphics_Transform_Use2DMatrix();

// Send a matrix to the card without storing it. It holds until the stored one is sent again.
int Graphics_Transform_SetWorldMatrixDirect(const Mat4F& matrix);
int Graphics_Transform_SetTextureMatrix(bool use, const Mat4F& matrix, int stage);

// From world coordinates to pixels of the screen. All 0 for a point in the plane of the camera.
Vec3D ProjectPositionToScreenDivideW(const Vec3D& position);

// True when all corners lie outside the same face of the view frustum.
bool Graphics_Camera_IsBoxOutsideView(std::span<const Vec3F, 8> corners);

} // namespace ReRuv
