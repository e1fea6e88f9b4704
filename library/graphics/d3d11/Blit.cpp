/*
 * Draws one quad as a strip of two triangles, with states set straight on the device.
 * `BlitTextureRect` empties the batch, sets target and states, binds textures and shaders, draws
 * at once and then has the state cache apply its base state again. That order matters, because the
 * direct calls go past the cache.
 */
#include "library/graphics/d3d11/Blit.h"

namespace ReRuv::D3D11 {
namespace {

using namespace Platform;
using D3D9::BatchVertex2DBlend;
using D3D9::HalfPixel;

// The texture coordinates of one corner, from 0 to 1 over the texture.
std::array<float, 2> Coordinates(const Blit::Source& source, bool right, bool bottom) {
    // Also covers an `extra` without a texture, which has no size to divide by.
    if (!source.texture || !source.rect) return {float(right), float(bottom)};
    const auto [width, height] = D3D9::SizeOf(*source.texture);
    // A left edge of 64 in a texture 256 wide gives 0.25.
    return {float(right ? source.rect->right : source.rect->left) / float(width),
            float(bottom ? source.rect->bottom : source.rect->top) / float(height)};
}

std::array<BatchVertex2DBlend, 4> CornersOf(const Blit& blit) {
    const PixelRect rect = blit.targetRect ? D3D9::ToPixelRect(*blit.targetRect) : WholeOf(blit.target);
    const auto corner = [&](bool right, bool bottom) {
        const auto [u0, v0] = Coordinates(blit.source, right, bottom);
        const auto [u1, v1] = Coordinates(blit.extra, right, bottom);
        // Moves the edges by half a pixel, so that texel centres meet pixel centres; otherwise a
        // copy at the same size could blur or slip.
        return BatchVertex2DBlend{.x = float(right ? rect.right : rect.left) - HalfPixel,
                                  .y = float(bottom ? rect.bottom : rect.top) - HalfPixel,
                                  .u0 = u0,
                                  .v0 = v0,
                                  .u1 = u1,
                                  .v1 = v1};
    };
    // In this order the strip forms the triangles 0-1-2 and 1-2-3, which share the diagonal. Going
    // around the quad instead would leave a gap and an overlap.
    return {corner(false, false), corner(true, false), corner(false, true), corner(true, true)};
}

void SetOutput(const D3D9::Device& device, const Blit& blit) {
    // Source times alpha plus target times (1 - alpha), in use only when the blit asks for
    // blending.
    constexpr BlendRule Over{BlendFactor::SourceAlpha, BlendFactor::InverseSourceAlpha};
    device->SetTarget(0, blit.target);
    // Targets left in the other slots could be written by the shader, or be the very texture that
    // is read.
    for (int slot = 1; slot < device.caps.renderTargets; ++slot) device->SetTarget(slot, {});
    device->SetDepthSurface(nullptr);
    device->SetViewport({WholeOf(blit.target)});
    device->SetBlend({blit.alphaBlend, false, Over, Over});
    device->SetAlphaTest({});
    device->SetDepth({});
    device->SetRaster({});
    device->SetLighting({});
    device->SetFog({});
}

void SetInput(const D3D9::Device& device, const Blit& blit) {
    const Filter filter = blit.linear ? Filter::Linear : Filter::Point;
    const SamplerState clamped{filter, filter, Filter::None, Address::Clamp, Address::Clamp, Address::Clamp};
    const std::array textures = {blit.source.texture, blit.extra.texture, blit.secondExtra};
    for (int sampler = 0; const SharedTexture& texture : textures) {
        // Unused textures are null, which also unbinds what earlier draws left there.
        device->SetTexture(sampler, texture);
        device->SetSampler(sampler++, clamped);
    }
    // Has to follow the loop, which has just set sampler 2 to clamp.
    if (blit.secondExtraWraps) device->SetSampler(2, {});
    constexpr StageRule Texel{StageOperation::SelectFirst, StageArgument::Texture};
    // For blits without a pixel shader: stage 0 passes the texel on, and blending settings of
    // earlier draws have no say.
    device->SetStage(0, {Texel, Texel});
    device->SetStage(1, {.coordinates = 1});
    device->SetShader(ShaderStage::Vertex, blit.vertexShader);
    device->SetShader(ShaderStage::Pixel, blit.pixelShader);
}

} // namespace

void BlitTextureRect(D3D9::Renderer& renderer, const Blit& blit) {
    // Batched draws still need the states that are replaced next.
    renderer.Flush();
    SetOutput(renderer.device, blit);
    SetInput(renderer.device, blit);
    // Corners from the caller are used as they are, without the half-pixel shift.
    const auto corners = blit.corners ? *blit.corners : CornersOf(blit);
    renderer.batch.DrawNow<BatchVertex2DBlend>(D3D9::Shader2D, Primitive::TriangleStrip, corners);
    renderer.cache.ApplyBaseState();
}

} // namespace ReRuv::D3D11
