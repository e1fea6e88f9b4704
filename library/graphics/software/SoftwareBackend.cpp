#include "library/graphics/software/SoftwareBackend.h"

#include "library/graphics/DrawGeometry.h"
#include "library/graphics/software/DrawState.h"
#include "library/graphics/software/SoftwareDraw.h"
#include "library/image/BaseImage.h"
#include "platform/desktop/ScreenPresenter.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace ReRuv {
namespace {

struct SoftwareGraph : BackendImage {
    SoftwareImage pixels;
};

SoftwareImage& PixelsOf(const GraphOriginalImage& image) {
    return static_cast<SoftwareGraph&>(*image.device).pixels;
}

SoftwareImage PartOf(const SoftwareImage& whole, const IntRect& rect) {
    SoftwareImage part;
    MemImgMakeSubImage(part, whole, rect.left, rect.top, rect.Width(), rect.Height());
    return part;
}

uint32_t* PixelRow(const SoftwareImage& image, int y) {
    return reinterpret_cast<uint32_t*>(image.pixels + ptrdiff_t(y) * image.shared->pitch);
}

class SoftwareBackend : public GraphicsBackend {
public:
    SoftwareBackend(const DrawSettings& settings, const MaskPlaneState& mask)
        : settings(settings), mask(mask) {}

    int Api() const override { return 0; }

    bool Start(const ScreenMode& mode) override { return ChangeScreen(mode); }

    void End() override { screen = {}; }

    // Whatever number of bits is asked for, the pixels take 32: there is no display with fewer.
    bool ChangeScreen(const ScreenMode& mode) override {
        SoftwareImage fresh;
        if (MemImgSetupPlain(fresh, mode.size.width, mode.size.height, Rgb32) == -1) return false;
        fresh.shared->transparent = false;
        MemImgCopyRect(fresh, screen, nullptr, 0, 0);
        screen = fresh;
        return true;
    }

    void Present(const IntRect& area, bool smooth, bool wait) override {
        Platform::PresentPicture({reinterpret_cast<const uint32_t*>(screen.pixels), screen.shared->pitch,
                                  screen.width, screen.height},
                                 {area.left, area.top, area.right, area.bottom}, smooth, wait);
    }

    std::unique_ptr<BackendImage> CreateImage(const GraphOriginalImage& image) override {
        const GraphSetupParams& setup = image.setup;
        if (setup.renderTarget && setup.alphaChannel) return nullptr; // nothing draws into alpha
        auto graph = std::make_unique<SoftwareGraph>();
        const SoftwareImageSetup wanted{.format = setup.blendImage ? Grey8 : Rgb32,
                                        .alpha = setup.alphaChannel,
                                        .transparentColor = ~ColorBits};
        if (MemImgSetup(graph->pixels, image.size.width, image.size.height, wanted) == -1) return nullptr;
        graph->pixels.shared->transparent = setup.alphaChannel || setup.keyed;
        return graph;
    }

    bool Upload(GraphOriginalImage& to, IntPoint at, const BaseImage& image, const BaseImage* alphaImage,
                const IntRect& from) override {
        return MemImgLoadBaseImage(PixelsOf(to), image, alphaImage, from, at.x, at.y, to.setup.keyed) >= 0;
    }

    bool Read(const Surface& from, const IntRect& rect, BaseImage& out) override {
        const SoftwareImage& source = PixelsOrScreen(from);
        if (source.shared->bytesPerPixel != 4) return false;
        const uint32_t missingAlpha = source.shared->alpha ? 0 : ~ColorBits;
        for (int y = 0; y < rect.Height(); ++y) {
            const uint32_t* pixels = PixelRow(source, rect.top + y) + rect.left;
            std::transform(pixels, pixels + rect.Width(), reinterpret_cast<uint32_t*>(out.Row(y)),
                           [&](uint32_t pixel) { return pixel | missingAlpha; });
        }
        return true;
    }

    bool Copy(const Surface& from, const IntRect& rect, GraphOriginalImage& to, IntPoint at) override {
        return MemImgCopyRect(PixelsOf(to), PixelsOrScreen(from), &rect, at.x, at.y) >= 0;
    }

    void Clear(const Surface& surface, const IntRect& rect) override {
        MemImgFillRect(PixelsOrScreen(surface), &rect, 0);
    }

    void SetTarget(const Surface& surface) override { target = surface; }

    void SettingsChanged(unsigned groups) override {
        if (groups & AreaSettings) MemImgSetDrawArea(settings.area);
        if (!(groups & BlendSettings)) return;
        MemImgSetBlendMode(settings.blendMode, settings.blendParam);
        MemImgSetBright(settings.bright);
        if (settings.blendGraph != -1) MemImgSetBlendGraphParams(settings.blendBorder, settings.blendRange);
    }

    void DrawAt(const GraphDraw& draw, PointF topLeft) override {
        MemImgBlit(Target(), PartOf(PixelsOf(*draw.image), draw.source), PixelEdge(topLeft.x),
                   PixelEdge(topLeft.y), IsTransparent(draw), BlendGraph());
    }

    void DrawStretched(const GraphDraw& draw, PointF first, PointF second) override {
        MemImgStretchBlit(Target(), PartOf(PixelsOf(*draw.image), draw.source), PixelEdge(first.x),
                          PixelEdge(first.y), PixelEdge(second.x), PixelEdge(second.y), IsTransparent(draw),
                          BlendGraph());
    }

    // The kernel turns about the middle of what it draws.
    void DrawTurned(const GraphDraw& draw, const Turn& turn) override {
        const PointF middle{double(draw.source.Width() / 2), double(draw.source.Height() / 2)};
        const PointF center = TurnedPoint(turn, middle);
        MemImgRotateBlit(Target(), PartOf(PixelsOf(*draw.image), draw.source), PixelEdge(center.x),
                         PixelEdge(center.y), float(turn.angle), float(turn.rateX), float(turn.rateY),
                         IsTransparent(draw), turn.turnX, turn.turnY, BlendGraph());
    }

    void DrawQuad(const GraphDraw& draw, const Corners& corners) override {
        std::array<IntPoint, 4> points;
        std::ranges::transform(corners, points.begin(), [](PointF corner) {
            return IntPoint{PixelEdge(corner.x), PixelEdge(corner.y)};
        });
        MemImgQuad(Target(), PartOf(PixelsOf(*draw.image), draw.source), points, IsTransparent(draw),
                   BlendGraph());
    }

    void DrawBox(const IntRect& box, uint32_t color, bool filled) override {
        if (filled) return MemImgFillBox(Target(), &box, color);
        const int left = box.left, top = box.top, right = box.right - 1, bottom = box.bottom - 1;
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
        const std::array lines = {SoftwareLine{a.x, a.y, b.x, b.y, color},
                                  SoftwareLine{b.x, b.y, c.x, c.y, color},
                                  SoftwareLine{c.x, c.y, a.x, a.y, color}};
        MemImgLineList(Target(), lines);
    }

    // A pixel belongs to the shape when its upper left corner does.
    void FillQuadrangle(const Corners& points, uint32_t color) override {
        const auto [first, last] = std::ranges::minmax(points, {}, &PointF::y);
        const IntRect& area = settings.area;
        const double end = std::min(std::ceil(last.y), double(area.bottom));
        for (int y = int(std::max(std::ceil(first.y), double(area.top))); y < end; ++y) {
            double left = area.right, right = area.left;
            for (size_t i = 0; i < points.size(); ++i) {
                PointF from = points[i], to = points[(i + 1) % points.size()];
                if (from.y > to.y) std::swap(from, to);
                if (y < from.y || y >= to.y) continue;
                const double x = from.x + (y - from.y) * (to.x - from.x) / (to.y - from.y);
                left = std::min(left, x);
                right = std::max(right, x);
            }
            const IntRect span{int(std::ceil(std::max(left, double(area.left)))), y,
                               int(std::ceil(std::min(right, double(area.right)))), y + 1};
            if (!span.IsEmpty()) MemImgFillBox(Target(), &span, color);
        }
    }

    void DrawOval(const Oval& oval, uint32_t color) override {
        MemImgOval(Target(), oval.x, oval.y, oval.radiusX, oval.radiusY, color, oval.filled);
    }

    void BeginMask(const IntRect& rect) override {
        if (MemImgSetupPlain(covered, rect.Width(), rect.Height(), Rgb32) == 0)
            MemImgCopyRect(covered, Target(), &rect, 0, 0);
    }

    void EndMask(const IntRect& rect) override {
        if (!MemImgIsValid(covered)) return;
        for (int y = rect.top; y < rect.bottom; ++y) {
            const uint32_t* old = PixelRow(covered, y - rect.top) - rect.left;
            const uint8_t* bytes = mask.bytes.data() + ptrdiff_t(y) * mask.pitch;
            uint32_t* row = PixelRow(Target(), y);
            for (int x = rect.left; x < rect.right; ++x) row[x] = bytes[x] ? old[x] : row[x];
        }
        MemImgRelease(covered);
    }

private:
    SoftwareImage& PixelsOrScreen(const Surface& surface) {
        return surface.image ? PixelsOf(*surface.image) : screen;
    }
    SoftwareImage& Target() { return PixelsOrScreen(target); }

    static bool IsTransparent(const GraphDraw& draw) { return draw.transparent; }

    const SoftwareImage* BlendGraph() const {
        const GraphRecord* graph = settings.blendGraph == -1 ? nullptr : FindGraph(settings.blendGraph);
        return graph ? &PixelsOf(*graph->image) : nullptr;
    }

    const DrawSettings& settings;
    const MaskPlaneState& mask;
    SoftwareImage screen;
    Surface target;
    SoftwareImage covered; // what a masked draw may have to put back
};

} // namespace

std::unique_ptr<GraphicsBackend> MakeSoftwareBackend(const DrawSettings& settings,
                                                     const MaskPlaneState& mask) {
    return std::make_unique<SoftwareBackend>(settings, mask);
}

} // namespace ReRuv
