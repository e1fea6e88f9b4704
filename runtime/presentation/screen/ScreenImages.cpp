/*
 * Holds the screen as images: two captures for pictures and the target that filtered drawing goes
 * to. Each capture lives twice, as a soft image with the pixels and as a graph made from it for
 * drawing. After a device loss the graphs are made again from the soft images, while the filter
 * screen is just dropped. BeginFrame has to run once a frame, or a capture once taken can't be
 * renewed.
 */
#include "runtime/presentation/screen/ScreenImages.h"

#include "library/graphics/DrawSettings.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "runtime/base/GameGlobals.h"

namespace Tarnel {

bool ScreenImages::CaptureScreen(ScreenCapture kind) {
    Capture& capture = captures[size_t(kind)];
    // The first capture needs no request. A request made after this frame's capture stays pending
    // until a later frame.
    if (capture.graph != -1 && (!capture.requested || capture.takenThisFrame)) return false;

    const int width = Game().values.screenWidth, height = Game().values.screenHeight;
    // The soft image is reused for later captures; only the graph is replaced each time.
    if (capture.softImage == -1) capture.softImage = ReRuv::MakeSoftImage(width, height);
    ReRuv::CaptureDrawTargetToSoftImage(0, 0, width, height, capture.softImage);
    if (capture.graph != -1) ReRuv::DeleteGraphHandle(capture.graph);
    capture.graph = ReRuv::CreateGraphFromSoftImage(capture.softImage);
    capture.requested = false;
    capture.takenThisFrame = true;
    return true;
}

void ScreenImages::Request(ScreenCapture kind) { captures[size_t(kind)].requested = true; }
int ScreenImages::Graph(ScreenCapture kind) const { return captures[size_t(kind)].graph; }

void ScreenImages::BeginFrame() {
    for (Capture& capture : captures) capture.takenThisFrame = false;
}

void ScreenImages::ReleaseFilterScreen() {
    ReRuv::DeleteGraphHandle(filterScreen);
    filterScreen = -1;
}

void ScreenImages::RebuildGraphs() {
    ReleaseFilterScreen();
    for (Capture& capture : captures) {
        // Never taken, so there are no pixels to build from.
        if (capture.softImage == -1) continue;
        ReRuv::DeleteGraphHandle(capture.graph);
        capture.graph = ReRuv::CreateGraphFromSoftImage(capture.softImage);
    }
}

void ScreenImages::ReleaseCaptures() {
    ReleaseFilterScreen();
    for (Capture& capture : captures) {
        if (capture.softImage != -1) ReRuv::DeleteSoftImage(capture.softImage);
        if (capture.graph != -1) ReRuv::DeleteGraphHandle(capture.graph);
        // Back to -1 and no request, so that the next CaptureScreen takes a new one at once.
        capture = {};
    }
}

std::vector<uint8_t> ScreenAsPng() {
    constexpr int Compression = 6;
    const int width = Game().values.screenWidth, height = Game().values.screenHeight;
    const int graph = ReRuv::MakeRenderTargetGraph(width, height, false);
    ReRuv::CaptureScreenToGraph(0, 0, width, height, graph);
    const std::vector<uint8_t> file = ReRuv::EncodeGraphAsPng(graph, {0, 0, width, height}, Compression);
    // The graph is only a stopover for the encoder and is freed on every call.
    ReRuv::DeleteGraphHandle(graph);
    return file;
}

} // namespace Tarnel
