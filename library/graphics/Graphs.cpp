// Makes and deletes graph handles, and lets them share images.
#include "library/graphics/Graphs.h"

#include "library/graphics/DeviceObjects.h"
#include "library/graphics/FrontEnd.h"
#include "library/graphics/GraphMovies.h"
#include "library/window/ActiveWait.h"

#include <cstdint>

namespace ReRuv {
namespace {

constexpr int MaximumImageSide = 16384;

bool IsPossibleSize(IntSize size) {
    return size.width >= 1 && size.width <= MaximumImageSide && size.height >= 1 &&
           size.height <= MaximumImageSide;
}

// When the table gives no usable handle, the lookup fails, the image reference is dropped and the
// caller gets the table's answer. survivesDeleteAll is fixed here, so a later change of the
// setting doesn't affect this graph.
int AddPart(std::shared_ptr<GraphOriginalImage> image, const IntRect& source) {
    const int handle = Front().graphs.Create();
    if (GraphRecord* graph = FindGraph(handle)) {
        graph->image = std::move(image);
        graph->source = source;
        graph->survivesDeleteAll = !Front().settings.newGraphsDeletable;
    }
    return handle;
}

} // namespace

GraphRecord* FindGraph(int graph) { return Front().graphs.Find(graph); }

// Null stands for three cases: no backend, a side outside 1 to 16384, or a backend that couldn't
// create its image. AddGraph turns each into -1, so callers can pass the result straight on.
std::shared_ptr<GraphOriginalImage> MakeImage(const GraphSetupParams& setup, IntSize size, std::string name) {
    const auto& backend = Front().backend;
    if (!backend || !IsPossibleSize(size)) return nullptr;
    auto image = std::make_shared<GraphOriginalImage>(std::move(name), size, setup);
    image->device = backend->CreateImage(*image);
    return image->device ? image : nullptr;
}

int AddGraph(std::shared_ptr<GraphOriginalImage> image) {
    if (!image) return -1;
    // Read before the move below, which empties the pointer.
    const IntSize size = image->size;
    return AddPart(std::move(image), {0, 0, size.width, size.height});
}

int MakeGraph(const GraphSetupParams& setup, IntSize size, std::string name) {
    return AddGraph(MakeImage(setup, size, std::move(name)));
}

int MakeGraphOfSize(int width, int height, bool alpha) {
    WaitUntilActive();
    return MakeGraph({.alphaChannel = alpha}, {width, height}, "capture");
}

int MakeRenderTargetGraph(int width, int height, bool alpha) {
    WaitUntilActive();
    return MakeGraph({.alphaChannel = alpha, .renderTarget = true}, {width, height}, "target");
}

// The position counts from the corner of the parent's own part: x 10 in a part that starts at 100
// gives 110 in the image. The new part may reach beyond the parent or the image; it is refused
// only when it lies wholly outside the image.
int CreateDerivedGraph(int x, int y, int width, int height, int source) {
    const GraphRecord* parent = FindGraph(source);
    if (!parent || width < 1 || height < 1) return -1;
    // Summed in 64 bits, so that huge arguments can't overflow before the range check that allows
    // the casts to int.
    const int64_t left = int64_t(parent->source.left) + x, top = int64_t(parent->source.top) + y;
    const int64_t right = left + width, bottom = top + height;
    const IntSize size = parent->image->size;
    if (left >= size.width || top >= size.height || right <= 0 || bottom <= 0) return -1;
    if (left < INT32_MIN || top < INT32_MIN || right > INT32_MAX || bottom > INT32_MAX) return -1;
    // The part holds the shared image and not the parent's handle, which is why deleting the
    // parent leaves it intact.
    return AddPart(parent->image, {int(left), int(top), int(right), int(bottom)});
}

int DeleteGraphHandle(int graph) { return Front().graphs.Delete(graph); }

// Upkeep runs after the records and shadow maps are gone, so it finds their images already
// released. The result is that of the graph table alone.
int DeleteAllGraphHandles() {
    FrontEnd& front = Front();
    const int result =
        front.graphs.DeleteAll([](const GraphRecord& graph) { return graph.survivesDeleteAll; });
    DeleteAllShadowMaps();
    if (front.backend) front.backend->Upkeep(true);
    return result;
}

// Measures the graph's part, so a 16 x 16 cell of a large image gives 16 and 16.
// QueryGraphTextureSize asks about the whole shared image instead.
int QueryGraphSize(int graph, int* width, int* height) {
    const GraphRecord* record = FindGraph(graph);
    if (!record) return -1;
    if (width) *width = record->source.Width();
    if (height) *height = record->source.Height();
    return 0;
}

int QueryGraphTextureSize(int graphOrShadowMap, int* width, int* height) {
    const GraphOriginalImage* image = FindGraphOrShadowMap(graphOrShadowMap);
    if (!image) return -1;
    const IntSize size = Front().backend->TextureSize(*image);
    if (width) *width = size.width;
    if (height) *height = size.height;
    return 0;
}

bool IsGraphMultiSampled(int graph) {
    const GraphRecord* record = FindGraph(graph);
    return record && Front().backend->IsMultiSampled(*record->image);
}

int GetGraphHandleCount() { return Front().graphs.Count(); }

} // namespace ReRuv
