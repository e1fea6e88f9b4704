// The newer hardware back end. It draws by the rules of the older one, and differs in its masks and filters.
// It requires shaders and textures of any size, which the older one can do without.
#pragma once

#include "library/graphics/d3d11/StateCache.h"
#include "library/graphics/d3d9/Backend.h"

namespace ReRuv::D3D11 {

// Floats for shaders. `Commit` sends them to the card when they have changed.
struct ConstantBuffer {
    std::vector<float> values;
    bool isDirty = true;
    Platform::SharedBuffer buffer;

    bool Create(const D3D9::Device& device);
    void Commit(const D3D9::Device& device);
};

class Backend : public D3D9::Backend {
public:
    static constexpr int FilterConstantSlot = 3; // shaders find them as `PixelConstants3`
    static constexpr size_t FilterConstantCount = 320;

    explicit Backend(const D3D9::FrontEndRecords& records);

    int Api() const override { return Direct3D11Api; }
    // This back end gets a movie's frames as planes.
    bool CopyMovieFrame(const MovieHandleRecord&, GraphOriginalImage&) override { return false; }

    ConstantBuffer filterConstants{std::vector<float>(FilterConstantCount)};
    StateCache stateCache;

protected:
    bool OpenDevice(const ScreenMode& mode) override;
    void CloseDevice() override;
};

Backend* ActiveBackend(); // null while another back end is in use

} // namespace ReRuv::D3D11
