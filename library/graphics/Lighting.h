// Lights, fog and shadows for draws in 3-D. Calls return 0 or -1.
#pragma once

#include "library/graphics/PipelineSettings.h"

#include <span>

namespace ReRuv {

int SetSceneLights(std::span<const SceneLight> lights); // replaces all lights
int SetGlobalAmbientLight(uint32_t argb);
int SetMaterialParams(const Platform::Material& material); // for vertex draws; models have their own
int SetFog(const Platform::FogState& fog);

// Lights and fog normally reach the card with the next draw that needs them; these calls send them at once.
// Directional lights take the first slots, then spot lights, then point lights.
int Graphics_Light_RefreshDevice();
int Graphics_Hardware_ApplyFogEnable();

// Directional light on a sphere of the world, which should contain everything that casts or receives a
// shadow.
struct ShadowView {
    Vec3D direction, centre;
    double radius = 1;
};

// Between these two calls, models are drawn into the cleared map as seen from the light. Its pixels hold the
// projected depth, 0 to 1. The second call blurs the map if it has a `blurStrength`, and restores draw target
// and camera. Afterwards `SetShadowMapSlot` puts the map to use.
int BeginShadowMapDraw(int shadowMap, const ShadowView& view);
int EndShadowMapDraw();
bool IsDrawingShadowMap();

int CountShadowMapsInUse(); // occupied slots; 0 while a shadow map is being drawn

} // namespace ReRuv
