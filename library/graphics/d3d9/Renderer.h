// All parts of a hardware back end. They reach each other through this record; filters and models use it too.
#pragma once

#include "library/graphics/Masks.h"
#include "library/graphics/d3d9/DrawPreparation.h"
#include "library/graphics/d3d9/DrawTargets.h"
#include "library/graphics/d3d9/StateCache.h"
#include "library/graphics/d3d9/TransferPool.h"
#include "library/graphics/d3d9/VertexBatch.h"

#include <utility>

namespace ReRuv::D3D9 {

// A run of draws during which no other code uses the card. The first draw of a scene applies all states
// again. The card itself isn't told about scenes.
class Scene {
public:
    bool BeginIfNeeded() { return !std::exchange(isOpen, true); } // true when a new scene begins
    void EndIfBegun() { isOpen = false; }

private:
    bool isOpen = false;
};

struct FrontEndRecords {
    const DrawSettings& settings;
    const PipelineSettings& pipeline;
    const MaskPlaneState& mask;
    int& drawCallCount;
};

struct Renderer : FrontEndRecords {
    explicit Renderer(const FrontEndRecords& records) : FrontEndRecords(records) {}
    Renderer(const Renderer&) = delete;

    Device device;
    Scene scene;
    Shaders shaders;
    ConstantStore constants{device};
    VertexBatch batch{*this};
    StateCache cache{*this};
    DrawPreparation preparation{*this};
    DrawTargets targets{*this};
    TransferPool surfacePool{TransferPool::Surfaces}, texturePool{TransferPool::Textures};

    uint32_t diffuseColor = 0xFFFFFFFF; // for vertices: the bright colour, with the blend parameter as alpha
    // From the middle of the first pixel in a row of a circle or oval to the row's left edge.
    float spanStartOffset = -HalfPixel;

    // Draws a model that was deferred to be drawn together with the next ones. Called once, before any other
    // draw or change of state.
    void (*pendingModelDraw)() = nullptr;

    bool ShadersAvailable() const { return device.shaderModel != 0; }

    void FlushPendingModelDraw() {
        if (pendingModelDraw) std::exchange(pendingModelDraw, nullptr)();
    }
    void Flush() {
        batch.Flush();
        FlushPendingModelDraw();
    }
    void FlushAndClose() {
        Flush();
        scene.EndIfBegun();
    }
};

// The renderer of the back end in use; null with the software renderer and without a back end.
Renderer* ActiveRenderer();

} // namespace ReRuv::D3D9
