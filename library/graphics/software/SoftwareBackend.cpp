/*
 * Implements the graphics backend by drawing into images in memory with the MemImg functions. The
 * screen is such an image, and `Present` shows it as a 32-bit picture. `SetTarget` picks the
 * screen or a graph, `SettingsChanged` translates the shared settings into `state`, and draws take
 * both through `Target`. A new bright colour, for example, reaches the draws only after
 * `SettingsChanged`. Graphs are reached through `PixelsOf`, which first brings them to the
 * screen's depth, so a change of depth needs no walk over the graphs.
 */
#include "library/graphics/software/SoftwareBackend.h"

#include "library/graphics/DrawGeometry.h"
#include "library/graphics/RingRows.h"
#include "library/graphics/software/ColorDepth.h"
#include "library/graphics/software/CoveredPixels.h"
#include "library/graphics/software/SoftwareDraw.h"
#include "library/image/BaseImage.h"
#include "platform/desktop/ScreenPresenter.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <typeinfo>

namespace ReRuv {
namespace {

struct SoftwareGraph : BackendImage {
    SoftwareImage pixels;
};

// Sets the top byte, as `MakeImageLike` and `RawColor` take colours of the form 0xFFRRGGBB.
uint32_t KeyOf(const GraphSetupParams& setup) { return setup.transparentColor | ~ColorBits; }

// The pixels of a graph in the screen's colour depth. After a change of the depth, a graph is converted at
// its next use.
SoftwareImage& PixelsOf(const GraphOriginalImage& image) {
    SoftwareImage& pixels = static_cast<SoftwareGraph&>(*image.device).pixels;
    // Blend graphs stay 8-bit grey at either depth.
    if (image.setup.blendImage || pixels.shared->format == MemImgDefaultFormat()) return pixels;
    SoftwareImage converted =
        MakeImageLike(*pixels.shared, image.size, MemImgDefaultFormat(), KeyOf(image.setup));
    CopyToOtherDepth(converted, {}, pixels);
    // Without memory the graph keeps its old depth. `RowPainter` then refuses it, as the formats
    // differ, and the next use tries again.
    if (MemImgIsValid(converted)) pixels = converted;
    return pixels;
}

SoftwareImage PartOf(const SoftwareImage& whole, const IntRect& rect) {
    SoftwareImage part;
    MemImgMakeSubImage(part, whole, rect.left, rect.top, rect.Width(), rect.Height());
    return part;
}

SoftwareImage SourceOf(const GraphDraw& draw) { return PartOf(PixelsOf(*draw.image), draw.source); }

// A copy with 32 bits, or the image itself if it already has them. Invalid when there is no memory.
SoftwareImage In32Bits(const SoftwareImage& image) {
    if (image.shared->format == Rgb32) return image;
    SoftwareImage wide = MakeImageLike(*image.shared, {image.width, image.height}, Rgb32, 0);
    MemImgCopyRect(wide, image, nullptr, 0, 0);
    return wide;
}

// Refers to the settings and the mask plane, which must outlive the backend.
class SoftwareBackend final : public GraphicsBackend {
public:
    SoftwareBackend(const DrawSettings& settings, const MaskPlaneState& mask)
        : settings(settings), mask(mask) {}

    int Api() const override { return 0; }

    bool Start(const ScreenMode& mode) override { return ChangeScreen(mode); }

    void End() override {
        // Lets go of the screen's pixels, and returns to 32 bits for graphs that are used later.
        screen = {};
        MemImgSetDefaultFormat(Rgb32);
    }

    bool ChangeScreen(const ScreenMode& mode) override {
        const int format = mode.bits == 16 ? Rgb16 : Rgb32;
        SoftwareImage fresh;
        // Nothing has changed yet at this point, so a failure leaves the old screen and depth in
        // use.
        if (MemImgSetupPlain(fresh, mode.size.width, mode.size.height, format) == -1) return false;
        // The screen has no transparent colour: a pixel that happens to equal it must count as
        // visible.
        fresh.shared->transparent = false;
        // The result is ignored, as at the first start there is no old picture to copy.
        MemImgCopyRect(fresh, screen, nullptr, 0, 0);
        screen = fresh;
        // From now on `PixelsOf` finds graphs of the other depth and converts them.
        MemImgSetDefaultFormat(format);
        return true;
    }

    void Present(const IntRect& area, bool smooth, bool wait) override {
        // At 16 bits each call makes a converted copy; without memory for it, this picture isn't
        // shown.
        const SoftwareImage shown = In32Bits(screen);
        if (!MemImgIsValid(shown)) return;
        Platform::PresentPicture(
            {reinterpret_cast<const uint32_t*>(shown.pixels), shown.shared->pitch, shown.width, shown.height},
            {area.left, area.top, area.right, area.bottom}, smooth, wait);
    }

    std::unique_ptr<BackendImage> CreateImage(const GraphOriginalImage& image) override {
        const GraphSetupParams& setup = image.setup;
        if (setup.renderTarget && setup.alphaChannel) return nullptr; // no draws into images with alpha
        auto graph = std::make_unique<SoftwareGraph>();
        // The key is stored in the form of the pixels, so that draws can compare raw values.
        const SoftwareImageSetup wanted{.format = setup.blendImage ? Grey8 : DefaultFormat,
                                        .alpha = setup.alphaChannel,
                                        .transparentColor = RawColor(MemImgDefaultFormat(), KeyOf(setup))};
        if (MemImgSetup(graph->pixels, image.size.width, image.size.height, wanted) == -1) return nullptr;
        graph->pixels.shared->transparent = setup.alphaChannel || setup.keyed;
        return graph;
    }

    bool Upload(GraphOriginalImage& to, IntPoint at, const BaseImage& image, const BaseImage* alphaImage,
                const IntRect& from) override {
        SoftwareImage& pixels = PixelsOf(to);
        const bool keyed = to.setup.keyed;
        // The detour over `wide` is needed just for keyed images at 16 bits.
        if (pixels.shared->format != Rgb16 || !keyed)
            return MemImgLoadBaseImage(pixels, image, alphaImage, from, at.x, at.y, keyed) >= 0;

        // Colours must be compared with the transparent colour at 32 bits, before they lose precision.
        SoftwareImage wide =
            MakeImageLike(*pixels.shared, {from.Width(), from.Height()}, Rgb32, KeyOf(to.setup));
        if (MemImgLoadBaseImage(wide, image, alphaImage, from, 0, 0, keyed) < 0) return false;
        CopyToOtherDepth(pixels, at, wide);
        return true;
    }

    bool Read(const Surface& from, const IntRect& rect, BaseImage& out) override {
        const SoftwareImage& whole = PixelsOrScreen(from);
        // A grey image holds values for blend weights, not colours.
        if (whole.shared->format == Grey8) return false;
        const SoftwareImage source = In32Bits(PartOf(whole, rect));
        if (!MemImgIsValid(source)) return false;
        // The top byte is unused in images without alpha, so it is set to 255 to make the result
        // opaque.
        const uint32_t missingAlpha = source.shared->alpha ? 0 : ~ColorBits;
        for (int y = 0; y < rect.Height(); ++y) {
            const auto* pixels = reinterpret_cast<const uint32_t*>(source.At(0, y));
            std::transform(pixels, pixels + rect.Width(), reinterpret_cast<uint32_t*>(out.Row(y)),
                           [&](uint32_t pixel) { return pixel | missingAlpha; });
        }
        return true;
    }

    bool Copy(const Surface& from, const IntRect& rect, GraphOriginalImage& to, IntPoint at) override {
        return MemImgCopyRect(PixelsOf(to), PixelsOrScreen(from), &rect, at.x, at.y) >= 0;
    }

    void Clear(const Surface& surface, const IntRect& rect) override {
        const uint32_t background = GetGraphicsState().backgroundColor;
        MemImgFillRect(PixelsOrScreen(surface), &rect,
                       background ? RawColor(screen.shared->format, background) : 0);
    }

    void SetTarget(const Surface& surface) override { target = surface; }

    void SettingsChanged(unsigned groups) override {
        if (groups & AreaSettings) MemImgSetDrawArea(state, settings.area);
        if (!(groups & BlendSettings)) return;
        // `BlendCopy` draws like `BlendNone` here; what sets it apart is `IsTransparent`, which
        // turns transparency off for it.
        MemImgSetBlendMode(state, settings.blendMode == BlendCopy ? BlendNone : settings.blendMode,
                           settings.blendParam);
        MemImgSetBright(state, settings.bright);
        // Without a graph the table isn't read, so building its 256 weights can be skipped.
        if (settings.blendGraph != -1)
            MemImgSetBlendGraphParams(state, settings.blendBorder, settings.blendRange);
    }

    void DrawAt(const GraphDraw& draw, PointF topLeft) override {
        MemImgBlit(Target(), SourceOf(draw), PixelEdge(topLeft.x), PixelEdge(topLeft.y), IsTransparent(draw),
                   BlendGraph());
    }

    void DrawStretched(const GraphDraw& draw, PointF first, PointF second) override {
        MemImgStretchBlit(Target(), SourceOf(draw), PixelEdge(first.x), PixelEdge(first.y),
                          PixelEdge(second.x), PixelEdge(second.y), IsTransparent(draw), BlendGraph());
    }

    // `MemImgRotateBlit` takes the place of the image's middle.
    void DrawTurned(const GraphDraw& draw, const Turn& turn) override {
        // The halves are whole pixels: a source 5 wide has its middle at 2. The turned middle
        // fixes the place, and the angle, rates and flips do the rest.
        const PointF middle{double(draw.source.Width() / 2), double(draw.source.Height() / 2)};
        const PointF center = TurnedPoint(turn, middle);
        MemImgRotateBlit(Target(), SourceOf(draw), PixelEdge(center.x), PixelEdge(center.y),
                         float(turn.angle), float(turn.rateX), float(turn.rateY), IsTransparent(draw),
                         turn.turnX, turn.turnY, BlendGraph());
    }

    void DrawQuad(const GraphDraw& draw, const Corners& corners) override {
        std::array<IntPoint, 4> points;
        std::ranges::transform(corners, points.begin(), [](PointF corner) {
            return IntPoint{PixelEdge(corner.x), PixelEdge(corner.y)};
        });
        MemImgQuad(Target(), SourceOf(draw), points, IsTransparent(draw), BlendGraph());
    }

    // Tiles without rotation are drawn faster one by one, unless they are tiny.
    bool DrawTurnedTiles(const GraphDraw& draw, const Turn& turn) override {
        constexpr int TinyTile = 64; // pixels
        // Counts the pixels of one drawn tile: 16 by 16 at rates of 0.5 makes 64, which is still
        // tiny.
        const bool isTiny = draw.source.Width() * turn.rateX * draw.source.Height() * turn.rateY <= TinyTile;
        // False hands the tiles back to the caller to draw singly. Without rotation, an 8 by 8
        // tile at rate 1 is painted here, but a 16 by 16 tile at rate 0.5 isn't, as its rate isn't
        // whole.
        if (turn.angle == 0 && !(isTiny && turn.rateX == std::floor(turn.rateX))) return false;
        MemImgTileBlit(Target(), SourceOf(draw), turn.at, turn.rateX, turn.angle, IsTransparent(draw),
                       BlendGraph());
        return true;
    }

    void DrawBox(const IntRect& box, uint32_t color, bool filled) override {
        if (filled) return MemImgFillBox(Target(), &box, color);
        const int left = box.left, top = box.top, right = box.right - 1, bottom = box.bottom - 1;
        // Lines leave out their end point, so the four corners of a larger box belong to one line
        // each and aren't blended twice. A box from 0, 0 to 4, 3 has 4 pixels on top, 2 on each
        // side and 2 below, 10 in all.
        const std::array lines = {SoftwareLine{left, top, box.right, top, color},
                                  SoftwareLine{right, top + 1, right, box.bottom, color},
                                  SoftwareLine{left, top + 1, left, box.bottom, color},
                                  SoftwareLine{left + 1, bottom, right, bottom, color}};
        MemImgLineList(Target(), lines);
    }

    void DrawLine(IntPoint from, IntPoint to, uint32_t color) override {
        MemImgLine(Target(), from.x, from.y, to.x, to.y, color);
    }

    void DrawTriangle(const std::array<IntPoint, 3>& points, uint32_t color, bool filled) override {
        const auto& [a, b, c] = points;
        if (filled) {
            const std::array vertices = {SoftwareVertex{a.x, a.y}, SoftwareVertex{b.x, b.y},
                                         SoftwareVertex{c.x, c.y}};
            return MemImgTriangle(Target(), nullptr, vertices, false, nullptr, color);
        }
        // Each line ends where the next begins and leaves out its end, so a corner isn't drawn by
        // both.
        const std::array lines = {SoftwareLine{a.x, a.y, b.x, b.y, color},
                                  SoftwareLine{b.x, b.y, c.x, c.y, color},
                                  SoftwareLine{c.x, c.y, a.x, a.y, color}};
        MemImgLineList(Target(), lines);
    }

    void FillQuadrangle(const Corners& points, uint32_t color) override {
        MemImgFillQuadrangle(Target(), points, color);
    }

    void DrawOval(const Oval& oval, uint32_t color) override {
        // A thick outline is painted as filled boxes, one for each span. The circle and oval calls
        // below take no thickness.
        if (!oval.filled && oval.thickness > 1)
            for (const IntRect& span : BuildRingRows(oval, settings.area))
                MemImgFillBox(Target(), &span, color);
        else if (oval.circle)
            MemImgCircle(Target(), oval.x, oval.y, oval.radiusX, color, oval.filled);
        else
            MemImgOval(Target(), oval.x, oval.y, oval.radiusX, oval.radiusY, color, oval.filled);
    }

    // The kept rows point into the current target, so its pixels must not be replaced before
    // `EndMask`.
    void BeginMask(const IntRect& rect) override { covered.Keep(Target().image, rect, mask); }
    void EndMask(const IntRect&) override { covered.PutBack(); }

    SoftwareTextImages TextImages() { return {PixelsOrScreen(target), state, keyedText, smoothText}; }

private:
    SoftwareImage& PixelsOrScreen(const Surface& surface) {
        return surface.image ? PixelsOf(*surface.image) : screen;
    }
    // Looks up the pixels anew for each draw, since `PixelsOf` may replace them after a change of
    // depth.
    SoftwareTarget Target() { return {PixelsOrScreen(target), state}; }

    bool IsTransparent(const GraphDraw& draw) const {
        return draw.transparent && settings.blendMode != BlendCopy;
    }

    const SoftwareImage* BlendGraph() const {
        // A null result, for no graph or one that isn't found, lets the draw go on without
        // weights.
        const GraphRecord* graph = settings.blendGraph == -1 ? nullptr : FindGraph(settings.blendGraph);
        return graph ? &PixelsOf(*graph->image) : nullptr;
    }

    const DrawSettings& settings;
    const MaskPlaneState& mask;
    SoftwareImage screen, keyedText, smoothText;
    Surface target;
    // The settings in the form of the MemImg calls, brought up to date by `SettingsChanged`.
    SoftwareDrawState state;
    CoveredPixels covered;
};

} // namespace

std::unique_ptr<GraphicsBackend> MakeSoftwareBackend(const DrawSettings& settings,
                                                     const MaskPlaneState& mask) {
    return std::make_unique<SoftwareBackend>(settings, mask);
}

std::optional<SoftwareTextImages> GetSoftwareTextImages() {
    GraphicsBackend* backend = ActiveBackend();
    // The exact type is compared first, since `static_cast` itself checks nothing at run time.
    if (!backend || typeid(*backend) != typeid(SoftwareBackend)) return std::nullopt;
    return static_cast<SoftwareBackend*>(backend)->TextImages();
}

} // namespace ReRuv
