// What the files of the front end share. Everybody else uses the calls of the other headers.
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

struct ExtraTarget { // that shaders write to besides the draw target
    int graph = -1, face = 0, level = 0;
};

struct GraphTable : HandleTable<GraphRecord> {
    void FinishLoads() const { // also those that the end of one of them begins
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
    Surface target;                           // what `settings.target` stands for
    std::unique_ptr<GraphicsBackend> backend; // null unless the graphics run; outlives every graph
    GraphTable graphs;
    std::array<ExtraTarget, Platform::MaxRenderTargets> extraTargets; // by their slots, from 1
    std::vector<const DeviceListener*> deviceListeners;

    int ChangeSettings(unsigned groups) {
        if (backend) backend->SettingsChanged(groups);
        return 0;
    }
};

FrontEnd& Front();

// Of a `GraphicsApi`, not yet started; and the one that draws from now on.
std::unique_ptr<GraphicsBackend> MakeBackend(int api);
void UseBackend(std::unique_ptr<GraphicsBackend> started);

// Shaders, buffers and shadow maps: with the start, with the end, and for a new device.
void RegisterDeviceObjects();
void UnregisterDeviceObjects();
void RecreateDeviceObjects();

void LeaveTarget(int handle); // it is about to be deleted, or to get other pixels

// The image behind the draw target; null for the screen.
inline GraphOriginalImage* TargetImage() { return Front().target.image; }

// An image with pixels of 0, or null; and a graph that shows a whole image, -1 without one.
std::shared_ptr<GraphOriginalImage> MakeImage(const GraphSetupParams& setup, IntSize size, std::string name);
int AddGraph(std::shared_ptr<GraphOriginalImage> image);

// Ends a masked draw that is still open; called before what it saved goes out of date.
void FinishMaskedDraw();

} // namespace ReRuv
