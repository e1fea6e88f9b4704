/*
 * Runs filters on the processor, using copies of the pixels. A run reads the source, and the blend
 * graph if there is one, into memory images, filters into a separate target image and writes that
 * back at the end. Because the sources are copied first, a graph can be filtered into itself. If a
 * read fails or a filter has nothing to write, the run stops before the target is changed.
 */
#include "library/graphics/filter/SoftwareFilters.h"

#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphMovies.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/filter/FilterArguments.h"
#include "library/image/ConvertBlit.h"
#include "library/image/filter/Kernels.h"

#include <algorithm>
#include <optional>

namespace ReRuv {
namespace {

using Type = GraphFilterType;

IntRect WholeOf(int graph) { // empty when it is gone
    IntRect whole;
    QueryGraphSize(graph, &whole.right, &whole.bottom);
    return whole;
}

bool ReadWholeGraph(int graph, BaseImage& image) {
    // The movie has to advance first, or the copy would hold an older frame.
    UpdateGraphMovie(graph);
    return ReadGraphPixels(graph, WholeOf(graph), image) == 0;
}

void Upload(const BaseImage& image, int x, int y, int graph) {
    UploadBaseImageToGraph(image, nullptr, {0, 0, image.width, image.height}, x, y, graph);
}

struct WorkImages { // ARGB8
    BaseImage source, blend, target;
};

// Reads `rect` of the sources. The target image has the given size, and is new or a copy of the target's
// pixels.
std::optional<WorkImages> GraphFilterWork_Begin(const GraphFilterWork& work, bool makeTarget, IntSize size,
                                                const IntRect& rect) {
    WorkImages images;
    if (ReadGraphPixels(work.source, rect, images.source) < 0) return std::nullopt;
    // The blend graph is read with the source's rectangle, so both images line up pixel by pixel.
    if (work.blend && ReadGraphPixels(work.blendGraph, rect, images.blend) < 0) return std::nullopt;
    // The place in the target has the size of the result, which is smaller than `rect` when
    // scaling down.
    const IntRect place{work.x, work.y, work.x + size.width, work.y + size.height};
    const int result = makeTarget ? MakeBaseImageARGB8(size.width, size.height, images.target)
                                  : ReadGraphPixels(work.target, place, images.target);
    if (result < 0) return std::nullopt;
    return images;
}

// A graph takes the pixels directly. The screen gets them as a drawing through a temporary graph.
void GraphFilterWork_End(const GraphFilterWork& work, const WorkImages& images) {
    if (work.target != BackScreen) return Upload(images.target, work.x, work.y, work.target);
    int mode, parameter;
    GetBlendModeAndParam(&mode, &parameter);
    // The picture has to replace what is on the screen, not mix with it by the caller's blend
    // mode. That mode is put back afterwards.
    SetBlendModeAndParam(BlendCopy, 255);
    DrawBaseImageThroughTemporaryGraph(work.x, work.y, images.target);
    SetBlendModeAndParam(mode, parameter);
}

// False when there is nothing to write.
bool RunColorFilter(Type type, const FilterArguments& arguments, const BaseImage& source, BaseImage& target) {
    const bool premultiplied = type >= Type::FirstPremultiplied;
    // One case serves both forms of a filter, and `premultiplied` carries the difference to the
    // kernel.
    switch (PlainFormOf(type)) {
    case Type::Mono: FilterMono(source, target, arguments.Percent(0), arguments.Percent(1)); return true;
    // The second argument is in hundredths: 1400 becomes 14.
    case Type::Gauss: FilterGauss(source, target, arguments.Int(0), arguments.Float(1) / 100); return true;
    case Type::DownScale: FilterDownScale(source, target, DownScaleFactor(arguments.Int(0))); return true;
    case Type::BrightClip: {
        const int compare = arguments.Int(0);
        // An unknown comparison ends the run here, before the value is cast to the enumeration.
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
        // The first argument is the handle of a graph whose whole picture serves as the gradient.
        if (!ReadWholeGraph(arguments.Int(0), gradient)) return false;
        FilterGradientMap(source, target, gradient, arguments.Int(1) != 0, premultiplied);
        return true;
    }
    case Type::Replacement:
        // Arguments 0 to 3 are one set of levels, 4 to 7 the other.
        FilterReplacement(source, target, arguments.Levels(0), arguments.Levels(4), premultiplied);
        return true;
    case Type::PremultipliedAlpha: FilterPremultipliedAlpha(source, target); return true;
    case Type::InterpolatedAlpha: FilterInterpolatedAlpha(source, target); return true;
    default: return false; // only a GPU has these
    }
}

void RunBlendFilter(const GraphFilterWork& work, const BaseImage& source, const BaseImage& blend,
                    BaseImage& target) {
    const FilterArguments arguments(work.arguments);
    constexpr int Mix = int(GraphBlendFilterType::ChannelMix);
    // The premultiplied form of a blend type is the plain number plus FirstPremultiplied.
    // PlainFormOf doesn't fit here, as it counts from BrightClip.
    if (work.type == Mix || work.type == Mix + int(GraphBlendFilterType::FirstPremultiplied))
        FilterChannelMix(source, blend, target,
                         {arguments.Int(0), arguments.Int(1), arguments.Int(2), arguments.Int(3)});
    else
        FilterBlend(source, blend, target, work.type, float(std::clamp(work.blendRatio, 0, 255)) / 255);
}

} // namespace

void RunFilterInSoftware(const GraphFilterWork& work, int divisor) {
    const IntRect& rect = work.rect;
    // Rounds down: 103 by 50 pixels with divisor 4 give 25 by 12. An area smaller than the divisor
    // on either axis gives 0 and is skipped.
    const IntSize size{rect.Width() / divisor, rect.Height() / divisor};
    if (size.width == 0 || size.height == 0) return;
    // Bright clip works over a copy of the target's present pixels, so any pixel it leaves alone
    // keeps its value when the image is written back. `blend` is tested first because blend types
    // share the same numbers.
    const bool keepsPixels = !work.blend && PlainFormOf(Type(work.type)) == Type::BrightClip;
    std::optional<WorkImages> images = GraphFilterWork_Begin(work, !keepsPixels, size, rect);
    if (!images) return;

    if (work.blend)
        RunBlendFilter(work, images->source, images->blend, images->target);
    else if (!RunColorFilter(Type(work.type), FilterArguments(work.arguments), images->source,
                             images->target))
        return;

    // The filter is done with the source image by now, so its memory can serve as the blank
    // picture. Uploading it after the result could erase the small picture where the two overlap.
    if (divisor > 1 && work.source == work.target) { // clears the large picture before drawing the small one
        ClearBaseImageRect(images->source, 0, 0, rect.Width(), rect.Height());
        Upload(images->source, rect.left, rect.top, work.target);
    }
    GraphFilterWork_End(work, *images);
}

void RunFilmFilterInSoftware(const GraphFilterWork& work, IntSize block) {
    const bool alphaHalf = work.type == int(Type::YuvPlanesWithAlpha);
    // With alpha, the planes take up both halves of the source, while `work.rect` covers only the
    // left one. The whole source is therefore read.
    const IntRect rect = alphaHalf ? WholeOf(work.source) : work.rect;
    // Only the complete left half is accepted: a source of 640 by 360 needs {0, 0, 320, 360}. If
    // clipping has cut the rectangle, nothing is drawn.
    if (alphaHalf && work.rect != IntRect{0, 0, rect.right / 2, rect.bottom}) return;
    std::optional<WorkImages> images =
        GraphFilterWork_Begin(work, true, {work.rect.Width(), work.rect.Height()}, rect);
    BaseImage uv;
    if (!images || !ReadWholeGraph(FilterArguments(work.arguments).Int(0), uv)) return;
    // `block` says how many pixels share one pair of U and V on each axis; 2 by 2 means one pair
    // for four pixels.
    FilterYuvToRgb(images->source, uv, images->target, block.width, block.height, alphaHalf);
    GraphFilterWork_End(work, *images);
}

} // namespace ReRuv
