/*
 * Stores lights, fog and material in the shared pipeline settings and wraps the drawing of a
 * shadow map in a begin and an end. The plain setters name the changed group, while the two
 * Graphics_ calls go directly to the active Direct3D 9 renderer. BeginShadowMapDraw saves target,
 * area, matrices and shadow slots in shadowMapDraw before it switches to the light's view.
 * EndShadowMapDraw has to follow, since it alone puts them back.
 */
#include "library/graphics/Lighting.h"

#include "library/graphics/DeviceObjects.h"
#include "library/graphics/FrontEnd.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/graphics/filter/GraphFilter.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {
namespace {

constexpr int BlurWidth = 8;
constexpr uint32_t Farthest = 0xFFFFFFFF;

// The settings to restore after drawing into a shadow map.
struct ShadowMapDraw {
    int map, target, face, level;
    IntRect area;
    Mat4D view, projection, viewport;
    std::array<int, ShadowMapSlots> slots;
};
std::optional<ShadowMapDraw> shadowMapDraw;

// Puts the eye one radius before the centre, against the light's direction: centre 0, direction
// (0, -1, 0) and radius 10 give an eye at (0, 10, 0). A zero direction has no view and gives an
// empty result.
std::optional<Mat4D> ViewOfLight(const ShadowView& view) {
    if (view.direction == Vec3D{}) return {};
    const Vec3D direction = view.direction.Normalize();
    // An up vector parallel to the direction would leave the view undefined, so a steep light,
    // with y at 0.9 or beyond either way, uses the z axis.
    const Vec3D up = std::abs(direction.y) < 0.9 ? Vec3D{0, 1, 0} : Vec3D{0, 0, 1};
    return Mat4D::LookAt(view.centre - direction * view.radius, view.centre, up);
}

// All three matrices change between one begin and one end, so they are announced as a single
// change.
void SetViewMatrices(const Mat4D& view, const Mat4D& projection, const Mat4D& viewport) {
    PipelineSettings& pipeline = BeginPipelineChange();
    pipeline.view = view;
    pipeline.projection = projection;
    pipeline.viewport = viewport;
    EndPipelineChange(TransformSettings);
}

} // namespace

// Sorts the lights into the order of the card's slots. Shaders expect the shadow flags in the same order.
int SetSceneLights(std::span<const SceneLight> lights) {
    if (lights.size() > D3D9::MaxLights) return -1;
    std::vector sorted(lights.begin(), lights.end());
    // Higher kinds come first. The stable sort keeps lights of one kind in the caller's order, so
    // their slots are predictable.
    std::ranges::stable_sort(sorted, std::greater(), [](const SceneLight& one) { return one.light.kind; });
    return SetPipelineSetting(&PipelineSettings::lights, sorted, LightSettings);
}

int SetGlobalAmbientLight(uint32_t argb) {
    return SetPipelineSetting(&PipelineSettings::ambient, argb, LightSettings);
}

int SetMaterialParams(const Platform::Material& material) {
    return SetPipelineSetting(&PipelineSettings::material, material, MaterialSettings);
}

int SetFog(const Platform::FogState& fog) {
    return SetPipelineSetting(&PipelineSettings::fog, fog, FogSettings);
}

int Graphics_Light_RefreshDevice() {
    if (D3D9::Renderer* renderer = D3D9::ActiveRenderer()) renderer->preparation.RefreshLights();
    return 0;
}

int Graphics_Hardware_ApplyFogEnable() {
    if (D3D9::Renderer* renderer = D3D9::ActiveRenderer())
        renderer->cache.SetFogEnable(GetPipelineSettings().fog.enabled);
    return 0;
}

int BeginShadowMapDraw(int shadowMap, const ShadowView& shadowView) {
    const ShadowMapRecord* map = GetShadowMapRecord(shadowMap);
    const double diameter = 2 * shadowView.radius;
    // Seen from the eye, the sphere lies between distance 0 and its diameter, so radius 10 needs a
    // depth range of 20.
    const auto view = ViewOfLight(shadowView), projection = Mat4D::Ortho(diameter, 0, diameter, 1);
    if (!map || !view || !projection || IsDrawingShadowMap()) return -1;

    const FrontEnd& front = Front();
    const PipelineSettings& pipeline = front.pipeline;
    shadowMapDraw = {shadowMap,           front.settings.target, front.target.face,
                     front.target.level,  front.settings.area,   pipeline.view,
                     pipeline.projection, pipeline.viewport,     pipeline.shadowMaps};
    // The slots are emptied so that no draw samples the map while it is the target.
    for (int slot = 0; slot < ShadowMapSlots; ++slot) SetShadowMapSlot(slot, -1);
    SetShadowMapMatrix(shadowMap, Mat4DToMat4F(*view * *projection));

    const auto [width, height] = map->image->size;
    SetDrawTarget(shadowMap);
    ClearDrawTarget();
    // Starts each pixel at the farthest value, so places where nothing is drawn cast no shadow.
    front.backend->Fill(*map->image, {0, 0, width, height}, Farthest);
    SetViewMatrices(*view, *projection, Mat4D::Viewport(width / 2.0, height / 2.0, width, height));
    return 0;
}

int EndShadowMapDraw() {
    if (!shadowMapDraw) return -1;
    // Emptying the saved state first makes a second end without a begin return -1.
    const ShadowMapDraw draw = *std::exchange(shadowMapDraw, {});
    SetViewMatrices(draw.view, draw.projection, draw.viewport);
    Graphics_SetRenderTargetSlot(0, draw.target, draw.face, draw.level);
    SetDrawAreaRect(draw.area.left, draw.area.top, draw.area.right, draw.area.bottom);

    // The handle is looked up again because the map may have been deleted since the begin. Target
    // and camera are restored even then, and the result is -1.
    const ShadowMapRecord* map = GetShadowMapRecord(draw.map);
    int result = map ? 0 : -1;
    if (map && map->blurStrength > 0)
        result = ApplyGraphFilter(draw.map, GraphFilterType::Gauss, BlurWidth, map->blurStrength);
    // The slots return after the blur, so the filter also runs with none occupied.
    for (int slot = 0; slot < ShadowMapSlots; ++slot) SetShadowMapSlot(slot, draw.slots[size_t(slot)]);
    return result;
}

bool IsDrawingShadowMap() { return TargetImage() && TargetImage()->setup.shadowMap; }

int CountShadowMapsInUse() {
    return int(std::ranges::count_if(GetPipelineSettings().shadowMaps, [](int map) { return map > 0; }));
}

} // namespace ReRuv
