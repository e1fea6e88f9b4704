#include "library/model/DefaultTextures.h"

#include "library/graphics/DeviceLoss.h"
#include "library/graphics/LoadGraphParams.h"
#include "library/image/BaseImage.h"
#include "library/model/Materials.h"

#include <cstring>

namespace ReRuv {
namespace {

constexpr int Height = 8;

// Opaque, and grey by its column.
struct DefaultTexture {
    int width;
    int (*level)(int x);
    int graph = -1, wasLost = 0;
};

DefaultTexture white{8, [](int) { return 255; }}, black{8, [](int) { return 0; }};
DefaultTexture bands{256, [](int x) { return x / 64 * 0x55; }}, greyRamp{256, [](int x) { return x; }};

int CreateGraph(const DefaultTexture& texture) {
    BaseImage image;
    if (MakeBaseImageARGB8(texture.width, Height, image) < 0) return -1;
    for (int x = 0; x < texture.width; ++x) {
        const uint32_t pixel = 0xFF000000 | uint32_t(texture.level(x)) * 0x010101;
        for (int y = 0; y < Height; ++y) std::memcpy(image.At(x, y), &pixel, sizeof pixel);
    }
    return CreateGraphFromBaseImage({.useTransparentColor = false}, image);
}

// It goes with a lost device, because a game's own way to restore graphs knows nothing of it.
int GraphOf(DefaultTexture& texture) {
    if (texture.graph >= 0) return texture.graph;
    texture.graph = CreateGraph(texture);
    if (GraphRecord* record = FindGraph(texture.graph)) record->survivesDeleteAll = true;
    SetHandleResetVariable(texture.graph, &texture.graph);
    SetGraphLostFlag(texture.graph, &texture.wasLost);
    return texture.graph;
}

} // namespace

int Model_SetupNoTextureHandles() { return GraphOf(white) < 0 || GraphOf(black) < 0 ? -1 : 0; }
int Model_GetWhiteGraph() { return GraphOf(white); }
int Model_GetBlackGraph() { return GraphOf(black); }

int Model_GetBuiltInToonGraph(int code) {
    return code == BandedToonRamp ? GraphOf(bands) : code == SmoothToonRamp ? GraphOf(greyRamp) : -1;
}

} // namespace ReRuv
