// Shared by the files of the front end only. Others include the headers beside this one.
#pragma once

#include "library/graphics/DrawSettings.h"
#include "library/graphics/GraphRecords.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/Masks.h"
#include "library/graphics/PipelineSettings.h"
#include "library/graphics/Screen.h"

#include <algorithm>
#include <memory>

namespace ReRuv {

struct DeviceListener;

struct ExtraTarget { // a further target for shaders that write to several
    int graph = -1, face = 0, level = 0;
};

struct GraphTable : HandleTable<GraphRecord> {
    void FinishLoads() const { // repeats, because a load that ends can start another one
        const auto isLoading = [&](int graph) { return IsAsyncLoading(graph) == 1; };
        for (auto graphs = Handles(); std::ranges::any_of(graphs, isLoading); graphs = Handles())
            for (const int graph : graphs) WaitAsyncLoad(graph);
    }
};

struct FrontEnd {
    GraphicsState state;
    DrawSettings settings;
    PipelineSettings pipeline;
    MaskPlaneState mask;
    Surface target;                           // the surface behind `settings.target`
    std::unique_ptr<GraphicsBackend> backend; // null unless the graphics run; outlives every graph
    GraphTable graphs;
    std::array<ExtraTarget, Platform::MaxRenderTargets> extraTargets; // by slot; slot 0 is the draw target
    std::vector<const DeviceListener*> deviceListeners;

    int ChangeSettings(unsigned groups) {
        if (backend) backend->SettingsChanged(groups);
        return 0;
    }
};

FrontEnd& Front();

// Makes the back end for a `GraphicsApi` without starting it. `UseBackend` takes a started one into use.
std::unique_ptr<GraphicsBackend> MakeBackend(int api);
void UseBackend(std::unique_ptr<GraphicsBackend> started);

// Shaders, buffers and shadow maps: called when the graphics start, when they end, and for a new device.
void RegisterDeviceObjects();
void UnregisterDeviceObjects();
void RecreateDeviceObjects();

void LeaveTarget(int handle); // call before a graph is deleted or gets another image

// The image behind the draw target; null for the screen.
inline GraphOriginalImage* TargetImage() { return Front().target.image; }

// `MakeImage` returns an image whose pixels are 0, or null. `AddGraph` returns a graph that shows the whole
// image, or -1 for null.
std::shared_ptr<GraphOriginalImage> MakeImage(const GraphSetupParams& setup, IntSize size, std::string name);
int AddGraph(std::shared_ptr<GraphOriginalImage> image);

// Ends a masked draw that is still open. Called before the pixels that it has saved go out of date.
void FinishMaskedDraw();

} // namespace ReRuv
