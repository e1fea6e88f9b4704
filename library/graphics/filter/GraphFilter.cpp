#include "library/graphics/filter/GraphFilter.h"

#include "library/graphics/DeviceObjects.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphMovies.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/graphics/filter/FilterArguments.h"
#include "library/graphics/filter/gpu/FilterPasses.h"
#include "library/image/filter/Kernels.h"

#include <algorithm>
#include <cstdint>

namespace ReRuv {
namespace {

using Type = GraphFilterType;

struct Area { // source rectangle and place in the target, in 64 bits so that no sum overflows
    int64_t left, top, right, bottom, x, y;
    int64_t Width() const { return right - left; }
    int64_t Height() const { return bottom - top; }
    IntRect Rect() const { return {int(left), int(top), int(right), int(bottom)}; }
};

bool FindSize(int graphOrShadowMap, IntSize& size) {
    if (const ShadowMapRecord* map = GetShadowMapRecord(graphOrShadowMap))
        return size = map->image->size, true;
    return QueryGraphSize(graphOrShadowMap, &size.width, &size.height) >= 0;
}

bool FindSource(int graph, IntSize& size) {
    if (!FindSize(graph, size)) return false;
    UpdateGraphMovie(graph);
    return true;
}

// Cuts off what lies outside of the source or of the target; the target holds `factor` source pixels in one.
bool ClipArea(Area& area, IntSize source, IntSize target, int factor) {
    const auto clip = [factor](int64_t& begin, int64_t& end, int64_t& at, int64_t sourceSize,
                               int64_t targetSize) {
        const int64_t outside = std::max({int64_t(0), -begin, -at});
        begin += outside;
        at += outside;
        end = std::min({end, sourceSize, begin + (targetSize - at) * factor});
        return begin < end && at < targetSize;
    };
    return clip(area.left, area.right, area.x, source.width, target.width) &&
           clip(area.top, area.bottom, area.y, source.height, target.height);
}

bool ReadWholeGraph(int graph, BaseImage& image) {
    IntSize size;
    return FindSource(graph, size) && ReadGraphPixels(graph, {0, 0, size.width, size.height}, image) == 0;
}

// False when there is nothing to write.
bool RunColorFilter(Type type, const FilterArguments& arguments, const BaseImage& source, BaseImage& target) {
    const bool premultiplied = type >= Type::FirstPremultiplied;
    switch (PlainFormOf(type)) {
    case Type::Mono: FilterMono(source, target, arguments.Percent(0), arguments.Percent(1)); return true;
    case Type::Gauss: FilterGauss(source, target, arguments.Int(0), arguments.Float(1) / 100); return true;
    case Type::DownScale: FilterDownScale(source, target, DownScaleFactor(arguments.Int(0))); return true;
    case Type::BrightClip: {
        const int compare = arguments.Int(0);
        if (compare != ClipLess && compare != ClipGreater) return false;
        const ColorLevels fill = arguments.Color(3, 4);
        FilterBrightClip(source, target, BrightnessCompare(compare), arguments.Float(1),
                         arguments.Int(2) ? &fill : nullptr, premultiplied);
        return true;
    }
    case Type::BrightnessScale:
        FilterBrightnessScale(source, target, arguments.Int(0), arguments.Int(1), premultiplied);
        return true;
    case Type::Hsb:
        FilterHsb(source, target, arguments.Int(0) != 0, arguments.Float(1), arguments.Percent(2),
                  arguments.Percent(3), premultiplied);
        return true;
    case Type::Invert: FilterInvert(source, target, premultiplied); return true;
    case Type::Level:
        FilterLevel(source, target,
                    {arguments.Float(0), arguments.Float(1), arguments.Float(2) / 100, arguments.Float(3),
                     arguments.Float(4)},
                    premultiplied);
        return true;
    case Type::TwoColor:
        FilterTwoColor(source, target, arguments.Float(0), arguments.Color(1, 2), arguments.Color(3, 4),
                       premultiplied);
        return true;
    case Type::GradientMap: {
        BaseImage gradient;
        if (!ReadWholeGraph(arguments.Int(0), gradient)) return false;
        FilterGradientMap(source, target, gradient, arguments.Int(1) != 0, premultiplied);
        return true;
    }
    case Type::Replacement:
        FilterReplacement(source, target, arguments.Levels(0), arguments.Levels(4), premultiplied);
        return true;
    case Type::PremultipliedAlpha: FilterPremultipliedAlpha(source, target); return true;
    case Type::InterpolatedAlpha: FilterInterpolatedAlpha(source, target); return true;
    default: return false; // only a GPU has these
    }
}

bool RunBlendFilter(const GraphFilterRun& run, const BaseImage& source, const BaseImage& blend,
                    BaseImage& target) {
    const FilterArguments arguments(run.arguments);
    constexpr int Mix = int(GraphBlendFilterType::ChannelMix);
    if (run.type == Mix || run.type == Mix + int(GraphBlendFilterType::FirstPremultiplied))
        FilterChannelMix(source, blend, target,
                         {arguments.Int(0), arguments.Int(1), arguments.Int(2), arguments.Int(3)});
    else
        FilterBlend(source, blend, target, run.type, float(std::clamp(run.blendRatio, 0, 255)) / 255);
    return true;
}

void WriteToScreen(const BaseImage& image, int x, int y) {
    int mode, parameter;
    GetBlendModeAndParam(&mode, &parameter);
    SetBlendModeAndParam(BlendCopy, 255);
    DrawBaseImageThroughTemporaryGraph(x, y, image);
    SetBlendModeAndParam(mode, parameter);
}

void Write(const BaseImage& image, int target, const Area& area) {
    if (target == BackScreen) return WriteToScreen(image, int(area.x), int(area.y));
    UploadBaseImageToGraph(image, nullptr, {0, 0, image.width, image.height}, int(area.x), int(area.y),
                           target);
}

// How many pixels of a film frame share one pair of U and V; 0 when the sizes don't fit.
int PixelsPerSample(int pixels, int samples) {
    for (int count : {1, 2, 4})
        if (samples > 0 && samples == pixels / count) return count;
    return 0;
}

bool TakesPlanes(const GraphFilterRun& run) {
    return !run.blend && (run.type == int(Type::YuvPlanes) || run.type == int(Type::YuvPlanesWithAlpha));
}

// Across and down; 0 for a graph of U and V that is gone or doesn't fit.
IntSize PixelsPerSample(const GraphFilterRun& run, IntSize sourceSize) {
    IntSize uvSize;
    if (!FindSize(FilterArguments(run.arguments).Int(0), uvSize)) return {};
    return {PixelsPerSample(sourceSize.width, uvSize.width),
            PixelsPerSample(sourceSize.height, uvSize.height)};
}

int RunFilmFilter(const GraphFilterRun& run, const Area& area, IntSize sourceSize) {
    const int uvGraph = FilterArguments(run.arguments).Int(0);
    const bool alphaHalf = run.type == int(Type::YuvPlanesWithAlpha);
    const auto [across, down] = PixelsPerSample(run, sourceSize);

    IntRect rect = area.Rect();
    if (alphaHalf) {
        if (rect != IntRect{0, 0, sourceSize.width / 2, sourceSize.height}) return 0;
        rect.right = sourceSize.width;
    }
    BaseImage source, uv, target;
    if (ReadGraphPixels(run.source, rect, source) < 0 || !ReadWholeGraph(uvGraph, uv) ||
        MakeBaseImageARGB8(int(area.Width()), int(area.Height()), target) < 0)
        return 0;
    FilterYuvToRgb(source, uv, target, across, down, alphaHalf);
    Write(target, run.target, area);
    return 0;
}

// A filter that can't get its images changes nothing, and that is no error.
int RunInSoftware(const GraphFilterRun& run, const Area& area, int factor) {
    BaseImage source, blend, target;
    const int width = int(area.Width() / factor), height = int(area.Height() / factor);
    if (width == 0 || height == 0 || ReadGraphPixels(run.source, area.Rect(), source) < 0) return 0;
    const bool keepsPixels =
        !run.blend && (run.type == int(Type::BrightClip) || run.type == int(Type::FirstPremultiplied));
    const IntRect targetRect{int(area.x), int(area.y), int(area.x) + width, int(area.y) + height};
    if (keepsPixels ? ReadGraphPixels(run.target, targetRect, target) < 0
                    : MakeBaseImageARGB8(width, height, target) < 0)
        return 0;
    if (run.blend && ReadGraphPixels(run.blendGraph, area.Rect(), blend) < 0) return 0;

    const bool done = run.blend
                          ? RunBlendFilter(run, source, blend, target)
                          : RunColorFilter(Type(run.type), FilterArguments(run.arguments), source, target);
    if (!done) return 0;
    if (factor > 1 && run.source == run.target) { // the small picture stands alone where the large one was
        BaseImage nothing;
        MakeBaseImageARGB8(source.width, source.height, nothing);
        UploadBaseImageToGraph(nothing, nullptr, {0, 0, source.width, source.height}, int(area.left),
                               int(area.top), run.target);
    }
    Write(target, run.target, area);
    return 0;
}

GraphFilterRun ClippedRun(GraphFilterRun run, const Area& area) {
    if (run.blendAt) {
        run.blendAt->x += int(area.left - run.rect.left);
        run.blendAt->y += int(area.top - run.rect.top);
    }
    run.rect = area.Rect();
    run.x = int(area.x);
    run.y = int(area.y);
    return run;
}

} // namespace

int GraphFilterDispatch(const GraphFilterRun& run) {
    IntSize sourceSize, targetSize = GetScreenSize(), blendSize;
    if (!FindSource(run.source, sourceSize)) return -1;
    if (run.target != BackScreen && !FindSize(run.target, targetSize)) return -1;
    if (run.rect.IsEmpty()) return -1;
    if (run.blend && !(FindGraph(run.blendGraph) && FindSource(run.blendGraph, blendSize))) return -1;
    if (run.type < 0 || run.type > int(run.blend ? int(GraphBlendFilterType::LastPremultiplied)
                                                 : int(Type::LastPremultiplied)))
        return -1;

    const FilterArguments arguments(run.arguments);
    const bool downScale = !run.blend && run.type == int(Type::DownScale);
    const int factor = downScale ? DownScaleFactor(arguments.Int(0)) : 1;
    Area area{run.rect.left, run.rect.top, run.rect.right, run.rect.bottom, run.x, run.y};
    if (!ClipArea(area, sourceSize, targetSize, factor)) return 0;
    if (TakesPlanes(run)) {
        const auto [across, down] = PixelsPerSample(run, sourceSize);
        if (across == 0 || down == 0) return -1;
    }
    if (GetShaderModelVersion() > 0) return RunFilterPasses(ClippedRun(run, area), factor);
    return TakesPlanes(run) ? RunFilmFilter(run, area, sourceSize) : RunInSoftware(run, area, factor);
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
