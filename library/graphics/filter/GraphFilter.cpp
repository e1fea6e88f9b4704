/*
 * Checks a filter call, clips it and hands it to shaders or to the software filters. Handles,
 * rectangle and type are tested first, and failures there return -1. The area is then cut to what
 * both source and target contain; if nothing is left, the call succeeds without work. Whatever
 * runs the filter therefore gets a rectangle and a place that have already been clipped.
 */
#include "library/graphics/filter/GraphFilter.h"

#include "library/graphics/DeviceObjects.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/GraphMovies.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/graphics/filter/FilterArguments.h"
#include "library/graphics/filter/SoftwareFilters.h"
#include "library/graphics/filter/gpu/FilterPasses.h"

#include <algorithm>
#include <cstdint>

namespace ReRuv {
namespace {

using Type = GraphFilterType;

struct Area { // source rectangle and place in the target, in 64 bits so that no sum overflows
    int64_t left, top, right, bottom, x, y;
    IntRect Rect() const { return {int(left), int(top), int(right), int(bottom)}; }
};

// Shadow maps are tried first, since they can be filtered like graphs but keep their size in their
// own record.
bool FindSize(int graphOrShadowMap, IntSize& size) {
    if (const ShadowMapRecord* map = GetShadowMapRecord(graphOrShadowMap))
        return size = map->image->size, true;
    return QueryGraphSize(graphOrShadowMap, &size.width, &size.height) >= 0;
}

bool FindSource(int graph, IntSize& size) {
    if (!FindSize(graph, size)) return false;
    // Brings a movie graph up to date before its pixels are used as a source.
    UpdateGraphMovie(graph);
    return true;
}

// Clips the area to the source and the target. Each target pixel stands for `factor` source pixels per axis.
bool ClipArea(Area& area, IntSize source, IntSize target, int factor) {
    const auto clip = [factor](int64_t& begin, int64_t& end, int64_t& at, int64_t sourceSize,
                               int64_t targetSize) {
        // Cuts whichever sticks out further at the start. At factor 1, begin = -3 and at = 2
        // become 0 and 5.
        const int64_t outside = std::max({int64_t(0), -begin, -at});
        begin += outside;
        at += outside;
        // The end is limited by the room left in the target, counted in source pixels. With factor
        // 4, begin = 0, at = 10 and a target of 20, at most 40 source pixels are used.
        end = std::min({end, sourceSize, begin + (targetSize - at) * factor});
        return begin < end && at < targetSize;
    };
    return clip(area.left, area.right, area.x, source.width, target.width) &&
           clip(area.top, area.bottom, area.y, source.height, target.height);
}

// How many pixels of a movie frame share one pair of U and V; 0 when the sizes don't fit.
int PixelsPerSample(int pixels, int samples) {
    for (int count : {1, 2, 4})
        if (samples > 0 && samples == pixels / count) return count;
    return 0;
}

bool TakesPlanes(const GraphFilterWork& work) {
    // Blend types are numbered separately, so the type means planes only when `blend` is off.
    return !work.blend && (work.type == int(Type::YuvPlanes) || work.type == int(Type::YuvPlanesWithAlpha));
}

// The same for both axes; 0 when the graph with U and V is gone or its size doesn't fit.
IntSize PixelsPerSample(const GraphFilterWork& work, IntSize sourceSize) {
    IntSize uvSize;
    // The first argument of these filters is the handle of the graph with U and V.
    if (!FindSize(FilterArguments(work.arguments).Int(0), uvSize)) return {};
    return {PixelsPerSample(sourceSize.width, uvSize.width),
            PixelsPerSample(sourceSize.height, uvSize.height)};
}

GraphFilterWork Clipped(GraphFilterWork work, const Area& area) {
    if (work.blendAt) {
        // The blend position moves by as much as the left and top edges were cut, so the same
        // pixels still meet. If left goes from -3 to 0, a blendAt->x of 5 becomes 8.
        work.blendAt->x += int(area.left - work.rect.left);
        work.blendAt->y += int(area.top - work.rect.top);
    }
    work.rect = area.Rect();
    work.x = int(area.x);
    work.y = int(area.y);
    return work;
}

} // namespace

int GraphFilterDispatch(const GraphFilterWork& work) {
    IntSize sourceSize, targetSize = GetScreenSize(), blendSize;
    if (!FindSource(work.source, sourceSize)) return -1;
    if (work.target != BackScreen && !FindSize(work.target, targetSize)) return -1;
    if (work.rect.IsEmpty()) return -1;
    // FindGraph is needed as well because FindSource alone would also accept a shadow map.
    if (work.blend && !(FindGraph(work.blendGraph) && FindSource(work.blendGraph, blendSize))) return -1;
    // The upper limit depends on `blend`, which decides the enumeration that the number belongs
    // to.
    if (work.type < 0 || work.type > int(work.blend ? int(GraphBlendFilterType::LastPremultiplied)
                                                    : int(Type::LastPremultiplied)))
        return -1;

    const FilterArguments arguments(work.arguments);
    const bool downScale = !work.blend && work.type == int(Type::DownScale);
    const int factor = downScale ? DownScaleFactor(arguments.Int(0)) : 1;
    Area area{work.rect.left, work.rect.top, work.rect.right, work.rect.bottom, work.x, work.y};
    if (!ClipArea(area, sourceSize, targetSize, factor)) return 0;
    const IntSize block = TakesPlanes(work) ? PixelsPerSample(work, sourceSize) : IntSize{1, 1};
    // This comes after clipping, so an area wholly outside returns 0 even if the U and V graph
    // doesn't fit.
    if (block.width == 0 || block.height == 0) return -1;

    const GraphFilterWork clipped = Clipped(work, area);
    // Only the shader path has a result of its own to pass on; the software functions return
    // nothing.
    if (GetShaderModelVersion() > 0) return RunFilterPasses(clipped, factor);
    if (TakesPlanes(work))
        RunFilmFilterInSoftware(clipped, block);
    else
        RunFilterInSoftware(clipped, factor);
    return 0;
}

int ApplyGraphFilterList(int source, int target, GraphFilterType type, std::span<const double> arguments) {
    IntSize size;
    if (!FindSize(source, size)) return -1;
    return GraphFilterDispatch({.source = source,
                                .target = target,
                                .rect = {0, 0, size.width, size.height},
                                .type = int(type),
                                .arguments = arguments});
}

} // namespace ReRuv
