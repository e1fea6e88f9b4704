/*
 * Converts the device state into the numbers that shaders read from uniform blocks.
 * DeviceValuesOf() works out what depends on the first target and its viewport, along with a few
 * plain settings; SpaceValuesOf() gathers matrices, material, fog and lights. Both only read the
 * state and return a fresh value, so sending it to OpenGL is left to the caller.
 */
#include "platform/gpu/opengl/Uniforms.h"

#include <algorithm>
#include <cmath>

namespace Platform::Gl {
namespace {

Float4 With(const Float3& vector, float w) { return {vector[0], vector[1], vector[2], w}; }

SpaceValues::ShiningLight Shining(const Light& light) {
    // Spare fourth components carry scalars: position has 0 for a directional light and 1
    // otherwise. The cone angles are full angles in radians, hence the halves: an inner angle of
    // 60 degrees is stored as cos 30°, about 0.87.
    return {.diffuse = light.diffuse,
            .specular = light.specular,
            .ambient = light.ambient,
            .position = With(light.position, light.kind != LightKind::Directional),
            .direction = With(light.direction, light.falloff),
            .attenuation = With(light.attenuation, light.range),
            .cone = {std::cos(light.innerAngle / 2), std::cos(light.outerAngle / 2),
                     float(light.kind == LightKind::Spot)}};
}

// OpenGL fills two floats up to (u, v, 0, 1), so for them the third row takes the place of the fourth.
DeviceMatrix TextureTransformOf(const State& state, size_t stage) {
    if (!state.textureTransforms[stage]) return IdentityMatrix;
    DeviceMatrix matrix = *state.textureTransforms[stage];
    const bool staged = !state.shaders[size_t(ShaderStage::Pixel)];
    const int set = staged ? state.stages[stage].coordinates % StageCount : int(stage);
    // The shift of a 2D transform sits in the third row, which the filled-up 0 would cancel. With
    // matrix[8] = 0.5 copied to matrix[12], an otherwise unchanged u of 0.25 becomes 0.75.
    if (state.layout.TypeOf(TexCoord(set)) == InputType::Float2) std::copy_n(&matrix[8], 4, &matrix[12]);
    return matrix;
}

} // namespace

DeviceValues DeviceValuesOf(const State& state) {
    const float pixelWidth = 2.0f / float(state.targets[0].Width());
    const float pixelHeight = 2.0f / float(state.targets[0].Height());
    const PixelRect& area = state.viewport.area;
    const float halfWidth = float(area.Width()) / 2, halfHeight = float(area.Height()) / 2;
    // Scale, then offset, in the target's -1 to 1 range. On a target 800 wide, an area 400 wide at
    // left 400 gives a scale of 0.5 and an offset of 0.5, which is the right half.
    return {.viewport = {halfWidth * pixelWidth, -halfHeight * pixelHeight,
                         (float(area.left) + halfWidth) * pixelWidth - 1,
                         (float(area.top) + halfHeight) * pixelHeight - 1},
            .pixelWidth = pixelWidth,
            .pixelHeight = pixelHeight,
            .depthBias = state.depth.bias,
            .alphaReference = float(state.alphaTest.reference),
            .textureFactor = ColorOfArgb(state.textureFactor),
            .fogColor = ColorOfArgb(state.fog.color)};
}

SpaceValues SpaceValuesOf(const State& state) {
    const auto has = [&](VertexInput input) { return state.layout.TypeOf(input) != InputType::None; };
    const LightingState& lighting = state.lighting;
    // Members not named here start as zero, on which the counting of lights below relies.
    SpaceValues values{.transforms = state.transforms,
                       .diffuse = state.material.diffuse,
                       .ambient = state.material.ambient,
                       .specular = state.material.specular,
                       .emissive = state.material.emissive,
                       .ambientLight = ColorOfArgb(lighting.ambient),
                       .power = state.material.power,
                       .fogStart = state.fog.start,
                       .fogEnd = state.fog.end,
                       .fogDensity = state.fog.density,
                       .fromVertex = {lighting.diffuseFromVertex && has(VertexInput::Diffuse),
                                      lighting.specularFromVertex && has(VertexInput::Specular),
                                      lighting.ambientFromVertex && has(VertexInput::Diffuse)}};
    for (size_t stage = 0; stage < StageCount; ++stage)
        values.textureTransforms[stage] = TextureTransformOf(state, stage);
    // Lights are packed without gaps in the order of their numbers, so when too many shine, the
    // highest numbers are dropped.
    for (const auto& [number, entry] : state.lights)
        if (entry.enabled && entry.light.kind != LightKind::None && values.lightCount < ShiningLights)
            values.lights[size_t(values.lightCount++)] = Shining(entry.light);
    return values;
}

} // namespace Platform::Gl
