// What stands behind a graph handle. Draw calls and filters look a record up, back ends keep the pixels.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/core/HandleTable.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace ReRuv {

struct GraphSetupParams { // what an image must be able to do
    bool alphaChannel = false;
    bool keyed = false;            // pixels of the transparent colour are holes; never with an alpha channel
    uint32_t transparentColor = 0; // 0x00RRGGBB
    bool renderTarget = false;
    bool blendImage = false; // one grey byte a pixel, drives blended draws

    // For graphics cards.
    int colorBits = 32;                    // or 16
    int channelCount = 0, channelBits = 0; // numbers in place of colours: 1, 2 or 4 of 8, 16 or 32 bits
    bool floatFormat = false;
    int blockKind = 0;      // a PixelKind: its blocks stay packed where the card can read them so
    int formatOverride = 0; // 1 to 22 ask for one certain texture format
    int mipLevels = 1;
    bool cubeMap = false;
    bool managed = false;   // written in place, without a transfer object
    bool shadowMap = false; // a render target of distances
    bool ownDepthBuffer = false;
    int depthBits = 16; // or 24, 32
    int multisampleCount = 0, multisampleQuality = 0;
};

struct BackendImage { // a back end's own pixels
    virtual ~BackendImage() = default;
};

struct GraphMovie;

struct GraphOriginalImage { // shared by a graph and everything derived from it
    std::string name;       // path, or "memory", "target"; for the log and for tests
    IntSize size;
    GraphSetupParams setup;
    std::unique_ptr<BackendImage> device;
    std::shared_ptr<GraphMovie> movie; // that it shows, if any
    std::function<void(GraphOriginalImage&)>
        origin; // fills it again after a lost device, where nobody else will
};

struct GraphRecord : HandleRecord {
    std::shared_ptr<GraphOriginalImage> image;
    IntRect source; // the shown part; its size is the graph's size; may reach past the image
    bool survivesDeleteAll = false;
    int* lostFlag = nullptr; // becomes 1 when the graph is deleted, as it is when the device is lost
};

GraphRecord* FindGraph(int graph); // null for a handle that is gone

// Every graph is made here; its pixels are 0. -1 for a size or a kind of image that the back end can't have.
int MakeGraph(const GraphSetupParams& setup, IntSize size, std::string name = "memory");

} // namespace ReRuv
