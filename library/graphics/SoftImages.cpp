// Soft images: pictures in plain memory, named by handles.
#include "library/core/HandleTable.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/GraphRecords.h"
#include "library/image/ConvertBlit.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int MaximumSoftImages = 262144;

struct SoftImageRecord : HandleRecord {
    BaseImage pixels;
};

// Built at the first call, so the table doesn't depend on the order in which the static objects of
// other files are set up.
HandleTable<SoftImageRecord>& SoftImages() {
    static HandleTable<SoftImageRecord> table;
    return table;
}

} // namespace

int InitializeSoftImages() {
    return SoftImages().Register({HandleType::SoftImage, MaximumSoftImages, "SoftImage"});
}
int TerminateSoftImages() { return SoftImages().Unregister(); }

// The pixels are made before the handle, so a failure there leaves no empty record in the table.
int MakeSoftImage(int width, int height) {
    BaseImage pixels;
    if (MakeBaseImageXRGB8(width, height, pixels) == -1) return -1;
    const int handle = SoftImages().Create();
    if (SoftImageRecord* record = SoftImages().Find(handle)) record->pixels = pixels;
    return handle;
}

int DeleteSoftImage(int softImage) { return SoftImages().Delete(softImage); }
int DeleteAllSoftImages() { return SoftImages().DeleteAll(); }

// The corner (x1, y1) belongs to pixel (0, 0) of the soft image, even when it lies outside the
// target. An area wholly outside the target gives -1, but a visible part that only misses the soft
// image gives 0.
int CaptureDrawTargetToSoftImage(int x1, int y1, int x2, int y2, int softImage) {
    SoftImageRecord* record = SoftImages().Find(softImage);
    if (!record || x2 <= x1 || y2 <= y1) return -1;
    const IntSize target = GetDrawSettings().targetSize;
    const IntRect seen = ClipRect({x1, y1, x2, y2}, {0, 0, target.width, target.height});
    if (seen.IsEmpty()) return -1;
    // How much was clipped at the left and top. With x1 = -10 and x2 = 100, `seen` starts at 0 and
    // x is 10, so columns 0 to 9 of the soft image keep their pixels.
    const int x = seen.left - x1, y = seen.top - y1;
    // With those numbers and a soft image 64 wide, min(100, 64 - 10) copies 54 columns.
    const int width = std::min(seen.Width(), record->pixels.width - x);
    const int height = std::min(seen.Height(), record->pixels.height - y);
    if (width <= 0 || height <= 0) return 0;
    BaseImage captured;
    if (ReadGraphPixels(BackScreen, {seen.left, seen.top, seen.left + width, seen.top + height}, captured) ==
        -1)
        return -1;
    return CopyBaseImageAt(x, y, captured, record->pixels) < 0 ? -1 : 0;
}

int CreateGraphFromSoftImage(int softImage) {
    const SoftImageRecord* record = SoftImages().Find(softImage);
    if (!record) return -1;
    const BaseImage& pixels = record->pixels;
    // The graph gets exactly the size of the soft image, so the upload at (0, 0) fills it.
    const int graph = MakeGraph({}, {pixels.width, pixels.height});
    if (graph == -1) return -1;
    UploadBaseImageToGraph(pixels, nullptr, {0, 0, pixels.width, pixels.height}, 0, 0, graph);
    return graph;
}

} // namespace ReRuv
