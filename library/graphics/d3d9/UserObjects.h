// Creates the shaders and buffers of DeviceObjects.h on the card, and passes shadow maps to shaders.
#pragma once

#include "library/graphics/DeviceObjects.h"

namespace ReRuv::D3D9 {

struct Renderer;

// False, with a line in the log, when the card refuses.
bool CreateShaderFromMemory(Renderer& renderer, ShaderRecord& shader);
bool CreateBuffer(Renderer& renderer, BufferRecord& buffer); // filled from its `copy`
bool SetBufferData(Renderer& renderer, const BufferRecord& buffer, int first, int count); // from its `copy`

// Write the shadow maps of the settings into the registers from which shaders read them.
void SetShadowMapMatrixConstants(Renderer& renderer);
void SetShadowMapParamConstants(Renderer& renderer);

} // namespace ReRuv::D3D9
