// The card's side of shaders, buffers and shadow maps.
#pragma once

#include "library/graphics/DeviceObjects.h"

namespace ReRuv::D3D9 {

struct Renderer;

// False, with a line in the log, when the card refuses.
bool CreateShaderFromMemory(Renderer& renderer, ShaderRecord& shader);
bool CreateBuffer(Renderer& renderer, BufferRecord& buffer); // with what its copy holds
bool SetBufferData(Renderer& renderer, const BufferRecord& buffer, int first, int count); // from its copy

// Into the registers from which shaders read them, for each slot of the settings.
void SetShadowMapMatrixConstants(Renderer& renderer);
void SetShadowMapParamConstants(Renderer& renderer);

} // namespace ReRuv::D3D9
