// How points in space get to the screen. Draws of pictures and shapes heed none of it. Calls give 0 or -1.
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
// View, projection and viewport, for the whole draw target as it is now. -1 when it sees nothing.
int SetCamera(const Camera& camera);

// Which projection the card has: the one that was set, or one that turns pixels into the draw area. The first
// also gives it the stored world matrix back.
int Graphics_Transform_Use3DMatrix(bool skipWorld = false);
int Graphics_Transform_Use2DMatrix();

// Straight to the card, without being stored: they hold until the stored ones are sent again.
int Graphics_Transform_SetWorldMatrixDirect(const Mat4F& matrix);
int Graphics_Transform_SetTextureMatrix(bool use, const Mat4F& matrix, int stage);

Vec3D ProjectPositionToScreenDivideW(const Vec3D& position); // of the world, in pixels; 0 in the eye's plane

// True when all corners lie beyond one and the same face of what the camera sees.
bool Graphics_Camera_IsBoxOutsideView(std::span<const Vec3F, 8> corners);

} // namespace ReRuv
