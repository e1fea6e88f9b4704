// The values that the prelude and the fixed function read, as their uniform blocks hold them.
#pragma once

#include "platform/gpu/opengl/State.h"

namespace Platform::Gl {

struct DeviceValues {
    Float4 viewport;
    float pixelWidth, pixelHeight, depthBias, alphaReference;
    Float4 textureFactor, fogColor;
};

struct SpaceValues {
    struct ShiningLight {
        Float4 diffuse, specular, ambient, position, direction, attenuation, cone;
    };

    std::array<DeviceMatrix, 3> transforms; // GLSL reads them column by column, and multiplies from the left
    std::array<DeviceMatrix, StageCount> textureTransforms;
    Float4 diffuse, ambient, specular, emissive, ambientLight;
    float power, fogStart, fogEnd, fogDensity;
    std::array<int32_t, 3> fromVertex;
    int32_t lightCount;
    std::array<ShiningLight, ShiningLights> lights;
};

DeviceValues DeviceValuesOf(const State& state); // needs a first target
SpaceValues SpaceValuesOf(const State& state);

} // namespace Platform::Gl
