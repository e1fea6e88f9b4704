// All that a hardware back end is made of. Its parts know each other through this record, and so do the
// filters and the models, which draw with them.
#pragma once

#include "library/graphics/Masks.h"
#include "library/graphics/d3d9/DrawPreparation.h"
#include "library/graphics/d3d9/DrawTargets.h"
#include "library/graphics/d3d9/StateCache.h"
#include "library/graphics/d3d9/TransferPool.h"
#include "library/graphics/d3d9/VertexBatch.h"

#include <utility>

namespace ReRuv::D3D9 {

// The draws between two times at which others may have used the card. Its first draw prepares every state
// anew; the card itself needs no word of it.
class Scene {
public:
    bool BeginIfNeeded() { return !std::exchange(isOpen, true); } // true when it had to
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

    uint32_t diffuseColor = 0xFFFFFFFF; // of vertices: the bright colour, with the blend parameter as alpha
    float spanStartOffset = -HalfPixel; // from the middle of a round's first pixel in a row to its edge

    // A model that waits to be drawn together with the next ones. Called once, before anything else happens.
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

// That of the back end in use; null while the software renderer draws, or none.
Renderer* ActiveRenderer();

} // namespace ReRuv::D3D9
