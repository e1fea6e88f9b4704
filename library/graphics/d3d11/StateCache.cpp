/*
 * Holds the constants of the vertex shaders in memory and sends them in two buffers, one for the
 * common matrices and one for the bones. The setters only store; `Apply` adds view and projection
 * from the shared cache, so it must run after them and before the draw.
 */
#include "library/graphics/d3d11/StateCache.h"

#include <algorithm>

namespace ReRuv::D3D11 {

void StateCache::SetBoneMatrices(std::span<const CompactMat4F> matrices) {
    // Surplus matrices are dropped; with fewer, the remaining bones keep their old values.
    std::copy_n(matrices.begin(), std::min(matrices.size(), bones.size()), bones.begin());
}

void StateCache::SetTextureAddressTransform(const std::optional<Mat4F>& matrix) {
    common.textureTransform = matrix.value_or(Mat4F::Identity()).Transpose();
}

bool StateCache::Apply(const D3D9::Renderer& renderer) {
    const D3D9::CachedState& shared = renderer.cache.State();
    const auto view = shared.view.Transpose().m;
    common.projection = shared.projection.Transpose();
    // Once transposed, a view matrix has the fixed last row 0, 0, 0, 1, so three rows are enough.
    common.view.m = {view[0], view[1], view[2]};
    return commonSlot.Send(renderer.device, std::as_bytes(std::span(&common, 1))) &&
           boneSlot.Send(renderer.device, std::as_bytes(std::span(bones)));
}

bool StateCache::Slot::Send(const D3D9::Device& device, std::span<const std::byte> bytes) {
    if (!buffer) {
        buffer = device->CreateBuffer(Platform::BufferUse::Constants, bytes.size());
        device->SetConstantBuffer(Platform::ShaderStage::Vertex, number, buffer);
    }
    if (std::ranges::equal(bytes, sent)) return true;
    // A failed write leaves `sent` as it was, so the next `Apply` tries again.
    if (!buffer || !device->WriteBuffer(*buffer, 0, bytes)) return false;
    sent.assign(bytes.begin(), bytes.end());
    return true;
}

} // namespace ReRuv::D3D11
