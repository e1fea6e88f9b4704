// What stands behind a graph handle. Draw calls and filters look a record up, back ends keep the pixels.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/core/HandleTable.h"

#include <cstdint>
#include <memory>
#include <string>

namespace ReRuv {

struct GraphSetupParams { // what an image must be able to do
    bool alphaChannel = false;
    bool keyed = false; // black pixels are not drawn with transparency; never with an alpha channel
    bool renderTarget = false;
    bool blendImage = false; // one grey byte a pixel, drives blended draws
};

struct BackendImage { // a back end's own pixels
    virtual ~BackendImage() = default;
};

struct GraphOriginalImage { // shared by a graph and everything derived from it
    std::string name;       // path, or "memory", "target"; for the log and for tests
    IntSize size;
    GraphSetupParams setup;
    std::unique_ptr<BackendImage> device;
};

struct GraphRecord : HandleRecord {
    std::shared_ptr<GraphOriginalImage> image;
    IntRect source; // the shown part; its size is the graph's size; may reach past the image
    bool survivesDeleteAll = false;
};

GraphRecord* FindGraph(int graph); // null for a handle that is gone

// Every graph is made here; its pixels are 0. -1 for a size or a kind of image that the back end can't have.
int MakeGraph(const GraphSetupParams& setup, IntSize size, std::string name = "memory");

} // namespace ReRuv
