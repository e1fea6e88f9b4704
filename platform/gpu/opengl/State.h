// All values that the device's setters were given, and which of them haven't been sent to OpenGL yet.
#pragma once

#include "platform/gpu/RenderDevice.h"

#include <map>

namespace Platform::Gl {

enum Changed : unsigned {
    ChangedTargets = 1, // with the viewport
    ChangedBlend = 2,
    ChangedDepth = 4,
    ChangedRaster = 8,
    ChangedProgram = 16,
    ChangedLayout = 32,
    ChangedDeviceValues = 64,
    ChangedSpaceValues = 128,
    ChangedVertexRegisters = 256,
    ChangedPixelRegisters = 512,
    ChangedConstantBuffers = 1024,
    ChangedAll = 2047,
};

// The registers of one stage as its uniform block holds them: floats, ints, bools, each in 16 bytes.
using RegisterFile = std::array<Float4, 256 + 16 + 16>;

struct State {
    struct NumberedLight {
        Light light;
        bool enabled = false;
    };

    std::array<Surface, MaxRenderTargets> targets;
    SharedTexture depthSurface;
    Viewport viewport;
    BlendState blend;
    AlphaTest alphaTest;
    DepthState depth;
    RasterState raster;

    std::array<SharedTexture, SamplerCount> textures;
    std::array<SamplerState, SamplerCount> samplers;
    std::array<TextureStage, StageCount> stages;
    uint32_t textureFactor = 0xFFFFFFFF;

    std::array<DeviceMatrix, 3> transforms = {IdentityMatrix, IdentityMatrix, IdentityMatrix};
    std::array<std::optional<DeviceMatrix>, StageCount> textureTransforms;
    LightingState lighting;
    std::map<int, NumberedLight> lights;
    Material material;
    FogState fog;

    // Indexed by `ShaderStage`.
    std::array<SharedShader, 2> shaders;
    std::array<RegisterFile, 2> registers{};
    std::array<std::array<SharedBuffer, ConstantBufferSlots>, 2> constantBuffers;
    VertexLayout layout;

    unsigned changed = ChangedAll;
    unsigned changedSamplers = (1 << SamplerCount) - 1; // a bit for each sampler and its texture
};

} // namespace Platform::Gl
