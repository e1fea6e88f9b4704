// The constant registers of the shaders, in four layers. The card holds the value of the highest enabled
// layer that has set a register. So filters and models can override the back end's own values for a while.
#pragma once

#include "library/graphics/d3d9/Device.h"

#include <bitset>
#include <span>

namespace ReRuv::D3D9 {

using Platform::Float4;
using Platform::RegisterKind;

enum ConstantLayer { BaseLayer, FilterLayer, ModelLayer, UserLayer, ConstantLayerCount };

class ConstantStore {
public:
    static constexpr int MaxRegisters = 256;
    using Registers = std::bitset<MaxRegisters>;

    explicit ConstantStore(const Device& device) : device(device) { Init(); }

    void Init(); // clears all registers and disables all layers

    // Writes whole registers and ignores those beyond the last. Values written without `recordUse` only last
    // until the layer mask changes.
    void Write(RegisterKind kind, int layer, int first, std::span<const std::byte> values,
               bool recordUse = true);
    void Write(RegisterKind kind, int layer, int first, std::initializer_list<Float4> values) {
        Write(kind, layer, first, std::as_bytes(std::span(values)));
    }
    void Reset(RegisterKind kind, int layer, int first, int count); // the layers below take effect again

    void SetLayerMask(unsigned mask); // bit n enables layer n
    unsigned LayerMask() const { return layerMask; }

    void SendAll(); // sends all current values to a new card

    const Registers& UsedArea(RegisterKind kind, int layer) const {
        return kinds[size_t(kind)].layers[size_t(layer)].used;
    }
    Float4 Sent(RegisterKind kind, int number) const; // the value that the card holds in a float register

private:
    static constexpr int NoOwner = -1;
    using Values = std::array<std::byte, MaxRegisters * sizeof(Float4)>;

    struct Layer {
        Values values{};
        Registers set, used;
    };
    struct Kind {
        std::array<Layer, ConstantLayerCount> layers;
        std::array<int8_t, MaxRegisters> owners;
        Values sent{};
    };

    bool IsEnabled(int layer) const { return layerMask >> layer & 1; }
    int HighestEnabled(const Kind& kind, Registers Layer::*which, size_t number) const;
    void Send(RegisterKind kind, int first, int end);

    const Device& device;
    std::array<Kind, Platform::RegisterKindCount> kinds;
    unsigned layerMask = 0;
};

} // namespace ReRuv::D3D9
