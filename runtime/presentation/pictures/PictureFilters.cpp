/*
 * Applies image filters to a picture without touching the image it shares with others. The first
 * filter swaps in a private copy and sets the shared graph and cells aside; later ones work on
 * that same copy, so their order matters. The records outlive the copy, which lets
 * `ApplyImageFilters` rebuild the result on a newly loaded image.
 */
#include "runtime/presentation/pictures/PictureFilters.h"

#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/graphics/filter/GraphFilter.h"
#include "runtime/presentation/pictures/PictureImages.h"

#include <utility>

namespace Tarnel {

namespace {

// Draws the picture's image into a new graph. -1 when the renderer can't draw into a graph with alpha.
int CopyOfImage(const Picture& picture, bool withHoles) {
    const int copy = ReRuv::MakeRenderTargetGraph(picture.imageWidth, picture.imageHeight, withHoles);
    if (copy == -1) return -1;
    // The current target is remembered because a copy may be made while something else is being
    // drawn into.
    const int target = ReRuv::GetDrawTarget();
    ReRuv::SetDrawTarget(copy);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendCopy, 255); // copies alpha, too: blending would darken soft edges
    ReRuv::SetBrightColor(255, 255, 255);
    ReRuv::DrawGraphAt(0, 0, picture.graph, true);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    ReRuv::SetDrawTarget(target);
    return copy;
}

// Gives the picture its own copy of the image, so that filters don't change the shared one. False when it
// can't be made.
bool PrepareEffectImage(Picture& picture) {
    if (picture.filteredGraph != -1) return true;
    int copy = CopyOfImage(picture, true);
    if (copy == -1) {
        const bool isFile = !picture.sourceName.starts_with("<");
        // Without an alpha target, a file is loaded once more as the private copy. Captures and
        // other names starting with "<" have no file to load, so they are copied without
        // transparency.
        copy = isFile ? LoadPictureGraph(picture.sourceName) : CopyOfImage(picture, false);
    }
    if (copy == -1) return false;

    picture.filteredGraph = copy;
    picture.unfilteredGraph = std::exchange(picture.graph, copy);
    picture.unfilteredCellGraphs = std::exchange(picture.cellGraphs, CutGraph(copy, CellsOf(picture)).cells);
    return true;
}

void RunFilter(int graph, const std::array<int32_t, 5>& record) {
    using enum ReRuv::GraphFilterType;
    const auto level = [](int value) { return std::clamp(value, 0, 255); };
    const auto [kind, a, b, c, d] = record;
    switch (kind) {
    // Brings the turn into the half circle either way: 270 becomes -90.
    case 0: ReRuv::ApplyGraphFilter(graph, Hsb, 0, (a % 360 + 180) % 360 - 180, b, c); break;
    case 1: ReRuv::ApplyGraphFilter(graph, Hsb, 1, a, b, c); break;
    case 2: {
        const int width = a <= 7 ? 8 : a <= 11 ? 16 : 32;
        // Strength grows with the square of the value up to 16: 5 gives 5 * 6 * 10 = 300. Negative
        // values give 0.
        ReRuv::ApplyGraphFilter(graph, Gauss, width, std::clamp(a, 0, 16) * (std::min(a, 9999) + 1) * 10);
        break;
    }
    case 3: ReRuv::ApplyGraphFilter(graph, Invert); break;
    case 5: ReRuv::ApplyGraphFilter(graph, Level, level(a), level(b), 100, level(c), level(d)); break;
    }
}

} // namespace

void ApplyEffectRecord(Picture& picture, const std::array<int32_t, 5>& record) {
    if (picture.removed || picture.isText || picture.shapeKind != NoShape || picture.isMovie) return;
    // The record is stored only once a copy exists, so a failed filter isn't replayed later.
    if (!PrepareEffectImage(picture)) return;
    picture.filterRecords.push_back(record);
    RunFilter(picture.graph, record);
}

void ApplyImageFilters(Picture& picture) {
    if (picture.filterRecords.empty() || !PrepareEffectImage(picture)) return;
    for (const auto& record : picture.filterRecords) RunFilter(picture.graph, record);
}

void ClearEffectImage(Picture& picture) {
    DropFilteredImage(picture);
    picture.filterRecords.clear();
}

// Deletes the copy but keeps the records, so the filters can be applied again.
void DropFilteredImage(Picture& picture) {
    if (picture.filteredGraph == -1) return;
    // The filtered cells must go before `ForgetFilteredImage` overwrites their handles with the
    // shared ones.
    picture.cellGraphs.DeleteGraphs();
    ReRuv::DeleteGraphHandle(picture.filteredGraph);
    ForgetFilteredImage(picture);
}

// Deletes nothing; it only puts the shared graph and cells back in place. A caller that still owns
// a live copy has to delete it first.
void ForgetFilteredImage(Picture& picture) {
    if (picture.filteredGraph == -1) return;
    picture.graph = std::exchange(picture.unfilteredGraph, -1);
    picture.cellGraphs = std::exchange(picture.unfilteredCellGraphs, {});
    picture.filteredGraph = -1;
}

} // namespace Tarnel
