/*
 * Creates shader and buffer objects on the device and writes the pipeline's shadow map settings
 * into shader registers. Each record holds both the source data and the device object made from
 * it. Creating a buffer also fills it, through the same function that later sends changed ranges
 * of the record's copy. The two shadow functions walk the same slots and write a neutral entry for
 * an empty one, so old values don't stay in the registers.
 */
#include "library/graphics/d3d9/UserObjects.h"

#include "library/core/Log.h"
#include "library/graphics/d3d9/RegisterLayout.h"
#include "library/graphics/d3d9/Renderer.h"

namespace ReRuv::D3D9 {
namespace {

constexpr size_t ShadowedLights = 3;

bool Refuse(std::string_view object, std::string_view work) {
    LogFormat("%sの%sに失敗しました", object, work);
    return false;
}

std::string_view NameOf(const BufferRecord& buffer) {
    return buffer.use == Platform::BufferUse::Vertices ? "頂点バッファ" : "インデックスバッファ";
}

} // namespace

bool CreateShaderFromMemory(Renderer& renderer, ShaderRecord& shader) {
    // This case returns false without a line in the log, unlike the failures below.
    if (!renderer.ShadersAvailable()) return false;
    if (shader.kind != VertexShaderKind && shader.kind != PixelShaderKind) {
        LogText("対応していないタイプのシェーダーを作成しようとしました\n");
        return false;
    }
    const bool isVertex = shader.kind == VertexShaderKind;
    const auto stage = isVertex ? Platform::ShaderStage::Vertex : Platform::ShaderStage::Pixel;
    shader.object = renderer.device->CreateShader({stage, {shader.code}, shader.constants});
    // An object alone isn't enough: the device must also be able to compile it. Both failures end
    // in the same log line.
    return (shader.object && renderer.device->Compiles(*shader.object)) ||
           Refuse(isVertex ? "頂点シェーダー" : "ピクセルシェーダー", "作成");
}

bool CreateBuffer(Renderer& renderer, BufferRecord& buffer) {
    buffer.object = nullptr;
    // Below this version the buffer exists only as its copy in memory. That counts as success, and
    // SetBufferData accepts the null object too.
    if (renderer.device.caps.vertexShaderVersion < 0x200) return true;
    buffer.object = renderer.device->CreateBuffer(buffer.use, buffer.copy.size());
    return buffer.object ? SetBufferData(renderer, buffer, 0, buffer.count) : Refuse(NameOf(buffer), "作成");
}

bool SetBufferData(Renderer& renderer, const BufferRecord& buffer, int first, int count) {
    if (!buffer.object || count == 0) return true;
    // `first` and `count` are in elements and must lie within the copy. With 2-byte elements,
    // first = 3 and count = 4 send bytes 6 to 13, to the same offset in the device's buffer.
    const auto size = size_t(buffer.elementSize), offset = size_t(first) * size;
    const auto bytes = std::span(buffer.copy).subspan(offset, size_t(count) * size);
    return renderer.device->WriteBuffer(*buffer.object, offset, bytes) || Refuse(NameOf(buffer), "ロック");
}

// The matrix for an empty slot puts every point behind the light, so nothing is in shadow.
void SetShadowMapMatrixConstants(Renderer& renderer) {
    for (int first = VertexRegister::ShadowMatrices; const int handle : renderer.pipeline.shadowMaps) {
        const ShadowMapRecord* map = GetShadowMapRecord(handle);
        // Each of these rows gives -1 for a point with w = 1, whatever its x, y and z. A slot
        // takes four registers, so the second one starts at ShadowMatrices + 4.
        const auto rows = map ? map->viewProjection.Transpose().m : FilledArray<Float4, 4>({0, 0, 0, -1});
        renderer.constants.Write(RegisterKind::VertexFloat, BaseLayer, first, std::as_bytes(std::span(rows)));
        first += int(rows.size());
    }
}

// Five floats per slot: depth tolerance, softness, and for each of the first three lights whether it casts
// this shadow.
void SetShadowMapParamConstants(Renderer& renderer) {
    const std::vector<SceneLight>& lights = renderer.pipeline.lights;
    // Slots follow each other without padding: the second starts at values[5], in the middle of a
    // register. The rest stays 0.
    std::array<float, 16> values{};
    auto next = values.begin();
    for (size_t slot = 0; slot < ShadowMapSlots; ++slot) {
        const ShadowMapRecord* map = GetShadowMapRecord(renderer.pipeline.shadowMaps[slot]);
        *next++ = map ? map->depthTolerance : 1;
        *next++ = map ? map->softness : 0;
        // An empty slot becomes 1, 0, 1, 1, 1. Lights past the end of the list also get 1, and
        // testing the size first keeps the index valid.
        for (size_t light = 0; light < ShadowedLights; ++light)
            *next++ = !map || light >= lights.size() || lights[light].castsShadow[slot];
    }
    renderer.constants.Write(RegisterKind::PixelFloat, BaseLayer, PixelRegister::ShadowParameters,
                             std::as_bytes(std::span(values)));
}

} // namespace ReRuv::D3D9
