/*
 * Makes small grey graphs on demand and keeps the handle of each in a static record, so that later
 * calls return the same graph. `GraphOf` does this for all of them, and registers the addresses of
 * the record's fields for the graph. The records must therefore stay where they are for as long as
 * the graphs exist.
 */
#include "library/model/DefaultTextures.h"

#include "library/graphics/DeviceLoss.h"
#include "library/graphics/LoadGraphParams.h"
#include "library/image/BaseImage.h"
#include "library/model/Materials.h"

#include <cstring>

namespace ReRuv {
namespace {

constexpr int Height = 8, PlainWidth = 8, RampWidth = 256;

// Makes an opaque graph in which each column has one grey level.
int MakeGreyGraph(int width, int (*level)(int x)) {
    BaseImage image;
    if (MakeBaseImageARGB8(width, Height, image) < 0) return -1;
    for (int x = 0; x < width; ++x) {
        // The factor repeats the level in red, green and blue: 0x55 becomes 0x555555, and
        // 0xFF555555 with the opaque alpha.
        const uint32_t pixel = 0xFF000000 | uint32_t(level(x)) * 0x010101;
        for (int y = 0; y < Height; ++y) std::memcpy(image.At(x, y), &pixel, sizeof pixel);
    }
    return CreateGraphFromBaseImage({.useTransparentColor = false}, image);
}

struct DefaultTexture {
    int (*make)();
    int graph = -1, wasLost = 0;
};

DefaultTexture white{[] { return MakeGreyGraph(PlainWidth, [](int) { return 255; }); }};
DefaultTexture black{[] { return MakeGreyGraph(PlainWidth, [](int) { return 0; }); }};
// Four steps of 64 columns each: column 63 gives 0, column 64 gives 0x55, column 128 gives 0xAA
// and column 255 gives 0xFF.
DefaultTexture bands{[] { return MakeGreyGraph(RampWidth, [](int x) { return x / 64 * 0x55; }); }};
DefaultTexture greyRamp{Model_MakeGreyRampGraph};

// Has the graph deleted when the device is lost, because the game's restore callback can't fill it again.
int GraphOf(DefaultTexture& texture) {
    if (texture.graph >= 0) return texture.graph;
    texture.graph = texture.make();
    if (GraphRecord* record = FindGraph(texture.graph)) record->survivesDeleteAll = true;
    // Deleting the graph resets the record's handle, so the next call makes a new graph instead of
    // returning a dead handle.
    SetHandleResetVariable(texture.graph, &texture.graph);
    SetGraphLostFlag(texture.graph, &texture.wasLost);
    return texture.graph;
}

} // namespace

int Model_SetupNoTextureHandles() { return GraphOf(white) < 0 || GraphOf(black) < 0 ? -1 : 0; }
int Model_GetWhiteGraph() { return GraphOf(white); }
int Model_GetBlackGraph() { return GraphOf(black); }

int Model_MakeGreyRampGraph() {
    return MakeGreyGraph(RampWidth, [](int x) { return x; });
}

int Model_GetBuiltInToonGraph(int code) {
    return code == BandedToonRamp ? GraphOf(bands) : code == SmoothToonRamp ? GraphOf(greyRamp) : -1;
}

} // namespace ReRuv
