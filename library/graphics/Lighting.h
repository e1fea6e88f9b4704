// Lights, fog and shadows of what stands in space. Calls give 0 or -1.
#pragma once

#include "library/graphics/PipelineSettings.h"

#include <span>

namespace ReRuv {

int SetSceneLights(std::span<const SceneLight> lights); // those that shine from now on
int SetGlobalAmbientLight(uint32_t argb);
int SetMaterialParams(const Platform::Material& material); // of vertices; a model has its own
int SetFog(const Platform::FogState& fog);

// The card gets lights and fog with the next draw that needs them; these give them at once. Directional
// lights take the first slots, then come spots, then points.
int Graphics_Light_RefreshDevice();
int Graphics_Hardware_ApplyFogEnable();

// Sunlight on a ball of the world, which should hold all that casts or takes a shadow.
struct ShadowView {
    Vec3D direction, centre;
    double radius = 1;
};

// Between the two, models are drawn into the emptied map as the light sees them. Its pixels hold the
// projected depth, 0 to 1. The end blurs the map if it has a `blurStrength`, and brings target and camera
// back. Then `SetShadowMapSlot` makes it cast its shadows.
int BeginShadowMapDraw(int shadowMap, const ShadowView& view);
int EndShadowMapDraw();
bool IsDrawingShadowMap();

int CountShadowMapsInUse(); // slots that hold one; none while a map is drawn

} // namespace ReRuv
