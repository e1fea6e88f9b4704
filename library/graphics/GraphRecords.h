// The records behind graph handles. Draw calls and filters look them up; back ends keep the pixels.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/core/HandleTable.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace ReRuv {

struct GraphSetupParams { // what an image is made for
    bool alphaChannel = false;
    bool keyed = false;            // `transparentColor` is transparent; never with an alpha channel
    uint32_t transparentColor = 0; // 0x00RRGGBB
    bool renderTarget = false;
    bool blendImage = false; // one grey byte per pixel, for blended draws

    // For graphics cards.
    int colorBits = 32;                    // 16 or 32
    int channelCount = 0, channelBits = 0; // for numbers in place of colours: 1, 2 or 4 of 8, 16 or 32 bits
    bool floatFormat = false;
    int blockKind = 0;      // a compressed `PixelKind`, kept compressed when the card can read it
    int formatOverride = 0; // 1 to 22 ask for one particular texture format
    int mipLevels = 1;
    bool cubeMap = false;
    bool managed = false;   // written in place, without a transfer object
    bool shadowMap = false; // a render target of distances
    bool ownDepthBuffer = false;
    int depthBits = 16; // 16, 24 or 32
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
    std::shared_ptr<GraphMovie> movie; // the movie that plays in the image, if any
    // Fills the image again after a lost device, unless the game's restore callback does that.
    std::function<void(GraphOriginalImage&)> origin;
};

struct GraphRecord : HandleRecord {
    std::shared_ptr<GraphOriginalImage> image;
    IntRect source; // the shown part; its size is the graph's size; may reach past the image
    bool survivesDeleteAll = false;
    int* lostFlag = nullptr; // becomes 1 when the graph is deleted; a lost device deletes all graphs with one
};

GraphRecord* FindGraph(int graph); // null for a handle that is gone

// Makes a graph whose pixels are 0. -1 for a size or a kind of image that the back end can't make.
int MakeGraph(const GraphSetupParams& setup, IntSize size, std::string name = "memory");

} // namespace ReRuv
