// The constant buffers for the models' vertex shaders, which only the newer back end has. Setters only store
// a value; `Apply` creates and fills the buffers.
#pragma once

#include "library/graphics/d3d9/Renderer.h"

namespace ReRuv::D3D11 {

class StateCache {
public:
    static constexpr size_t BoneCount = 54;

    void SetWorldMatrix(const CompactMat4F& matrix) { common.world = matrix; }
    void SetBoneMatrices(std::span<const CompactMat4F> matrices); // starting with bone 0
    void SetTextureAddressTransform(const std::optional<Mat4F>& matrix);
    void SetToonOutlineSize(float size) { common.outlineSize.fill(size); }
    void SetUseVertexDiffuse(bool use) { common.vertexDiffuse = use; }
    void SetUseVertexSpecular(bool use) { common.vertexSpecular = use; }
    void SetSpecular(bool use) { common.specular = use; }

    // Sends changed values, and the camera from the state cache of both back ends. False when the buffers
    // can't be created.
    bool Apply(const D3D9::Renderer& renderer);
    void ForgetDeviceObjects() { *this = {}; }

private:
    struct VertexCommon { // matrices are transposed
        Mat4F projection;
        CompactMat4F view;
        Mat4F textureTransform;
        CompactMat4F world;
        Platform::Float4 outlineSize{};
        float vertexDiffuse = 0, vertexSpecular = 0, specular = 0, unused = 0;
    };
    static_assert(sizeof(VertexCommon) == 256 && offsetof(VertexCommon, world) == 176);

    struct Slot {
        int number; // shaders find it as `VertexConstants` with this number
        Platform::SharedBuffer buffer;
        std::vector<std::byte> sent;

        bool Send(const D3D9::Device& device, std::span<const std::byte> bytes);
    };

    VertexCommon common;
    std::array<CompactMat4F, BoneCount> bones;
    Slot commonSlot{1}, boneSlot{3};
};

} // namespace ReRuv::D3D11
