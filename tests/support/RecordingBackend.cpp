/*
 * Stands in for a real graphics back end and turns the calls it gets into lines of text that tests
 * can compare. `RecordedGraphics` starts the library with it, hands over its ownership and keeps a
 * plain pointer to fetch the lines. Draw calls put together their name, image, place and flags,
 * and then add the draw settings in force at that moment. Taking the lines empties the record, so
 * each test step sees only its own calls.
 */
#include "tests/support/RecordingBackend.h"

#include "library/graphics/GraphPixels.h"
#include "library/image/BaseImage.h"

#include <array>
#include <cstdio>
#include <utility>

namespace TestSupport {
namespace {

using namespace ReRuv;

// Six significant digits without trailing zeros: 100.0 becomes "100" and 0.5 stays "0.5", while
// 1234567 becomes "1.23457e+06".
std::string Number(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%.6g", value);
    return text;
}
// The leading space lets points be strung together without a separator.
std::string Point(double x, double y) { return " " + Number(x) + "," + Number(y); }
std::string Point(PointF point) { return Point(point.x, point.y); }
std::string Point(IntPoint point) { return Point(point.x, point.y); }
// Names the edges, not the size: 32 × 48 pixels at 32,0 give [32,0,64,48].
std::string Rect(const IntRect& rect) {
    return "[" + Number(rect.left) + "," + Number(rect.top) + "," + Number(rect.right) + "," +
           Number(rect.bottom) + "]";
}
// The top byte is dropped, so 0xFFFF8080 and 0x00FF8080 both read "ff8080".
std::string Color(uint32_t color) {
    char text[16];
    std::snprintf(text, sizeof text, "%06x", color & 0xFFFFFF);
    return text;
}

} // namespace

class RecordingBackend : public GraphicsBackend {
public:
    std::vector<std::string> lines;

    int Api() const override { return 0; }
    bool Start(const ScreenMode&) override { return true; }
    void End() override {}
    bool ChangeScreen(const ScreenMode&) override { return true; }
    void Present(const IntRect&, bool, bool) override { lines.push_back("Present"); }

    std::unique_ptr<BackendImage> CreateImage(const GraphOriginalImage&) override {
        return std::make_unique<BackendImage>();
    }
    bool Upload(GraphOriginalImage& to, IntPoint at, const BaseImage&, const BaseImage*,
                const IntRect& from) override {
        return Write("Upload " + to.name + Point(at) + " " + Rect(from));
    }
    // Reports success without touching the image, and leaves no line.
    bool Read(const Surface&, const IntRect&, BaseImage&) override { return true; }
    bool Copy(const Surface& from, const IntRect& rect, GraphOriginalImage& to, IntPoint at) override {
        return Write("Copy " + Name(from) + Rect(rect) + " " + to.name + Point(at));
    }
    void Clear(const Surface& target, const IntRect& rect) override {
        Write("Clear " + Name(target) + Rect(rect));
    }
    void SetTarget(const Surface& surface) override {
        // Choosing the same target again leaves no line. The target is remembered even after the
        // lines are taken, so a later step may draw on an image without a `SetTarget` line of its
        // own.
        if (surface != target) Write("SetTarget " + Name(surface));
        target = surface;
    }
    // Changes leave no line here; each draw reads the settings itself.
    void SettingsChanged(unsigned) override {}

    void DrawAt(const GraphDraw& draw, PointF topLeft) override { WriteDraw("DrawAt", draw, Point(topLeft)); }
    void DrawStretched(const GraphDraw& draw, PointF first, PointF second) override {
        WriteDraw("DrawStretched", draw, Point(first) + Point(second));
    }
    void DrawTurned(const GraphDraw& draw, const Turn& turn) override {
        std::string where = Point(turn.at) + " about" + Point(turn.pivot) + " angle=" + Number(turn.angle);
        // One unusual rate names both: 2 and 1 give "rate=2,1".
        if (turn.rateX != 1 || turn.rateY != 1)
            where += " rate=" + Number(turn.rateX) + "," + Number(turn.rateY);
        if (turn.turnX) where += " turnX";
        if (turn.turnY) where += " turnY";
        WriteDraw("DrawTurned", draw, where);
    }
    void DrawQuad(const GraphDraw& draw, const std::array<PointF, 4>& corners) override {
        std::string where;
        for (const PointF& corner : corners) where += Point(corner);
        WriteDraw("DrawQuad", draw, where);
    }
    void DrawBox(const IntRect& box, uint32_t color, bool filled) override {
        WriteShape("DrawBox", " " + Rect(box), color, filled);
    }
    void DrawLine(IntPoint from, IntPoint to, uint32_t color) override {
        WriteShape("DrawLine", Point(from) + Point(to), color, false);
    }
    void DrawTriangle(const std::array<IntPoint, 3>& points, uint32_t color, bool filled) override {
        WriteShape("DrawTriangle", Point(points[0]) + Point(points[1]) + Point(points[2]), color, filled);
    }
    void FillQuadrangle(const std::array<PointF, 4>& points, uint32_t color) override {
        // The last argument only controls the word "filled", which this call does without because
        // its name says it.
        WriteShape("FillQuadrangle",
                   Point(points[0]) + Point(points[1]) + Point(points[2]) + Point(points[3]), color, false);
    }
    void DrawOval(const Oval& oval, uint32_t color) override {
        WriteShape("DrawOval", Point(oval.x, oval.y) + Point(oval.radiusX, oval.radiusY), color, oval.filled);
    }

    void BeginMask(const IntRect& rect) override { Write("BeginMask " + Rect(rect)); }
    void EndMask(const IntRect& rect) override { Write("EndMask " + Rect(rect)); }

private:
    static std::string Name(const Surface& surface) { return surface.image ? surface.image->name : "screen"; }

    bool Write(const std::string& line) {
        lines.push_back(line);
        return true;
    }

    // A plain draw reads "DrawAt a.png[0,0,16,16] 5,6"; the rectangle follows the name without a
    // space.
    void WriteDraw(const std::string& kind, const GraphDraw& draw, const std::string& where) {
        Write(kind + " " + draw.image->name + Rect(draw.source) + where +
              (draw.transparent ? " transparent" : "") + Settings());
    }
    void WriteShape(const std::string& kind, const std::string& where, uint32_t color, bool filled) {
        Write(kind + where + " color=" + Color(color) + (filled ? " filled" : "") + Settings());
    }

    std::string Settings() const {
        const DrawSettings& settings = GetDrawSettings();
        std::string text;
        // Mode and strength belong together, so both are named as soon as one is unusual.
        if (settings.blendMode != BlendNone || settings.blendParam != 255)
            text += " blend=" + Number(settings.blendMode) + "," + Number(settings.blendParam);
        if (settings.bright != 0xFFFFFF) text += " bright=" + Color(settings.bright);
        if (settings.filterMode != 0) text += " filter=" + Number(settings.filterMode);
        // The usual area is the whole of the current target, so the comparison follows the size of
        // that target.
        if (settings.area != IntRect{0, 0, settings.targetSize.width, settings.targetSize.height})
            text += " area=" + Rect(settings.area);
        // Only a handle that leads to a living graph adds this part.
        if (const GraphRecord* graph = FindGraph(settings.blendGraph))
            text += " by " + graph->image->name + " " + Number(settings.blendBorder) + "," +
                    Number(settings.blendRange);
        return text;
    }

    Surface target;
};

RecordedGraphics::RecordedGraphics(IntSize screen) {
    // Ends graphics that may still run, so that the new screen mode and back end apply from a
    // fresh start.
    Graphics_Shutdown();
    SetScreenMode(screen.width, screen.height, 32, 60);
    auto made = std::make_unique<RecordingBackend>();
    // The pointer must be taken before the move, which leaves `made` empty. It serves only until
    // `Graphics_Shutdown`, as the graphics own the back end from then on.
    backend = made.get();
    Graphics_InitializeWith(std::move(made));
    InitializeSoftImages();
    // Drops what the start itself has written, so that a test begins with an empty record.
    backend->lines.clear();
}

RecordedGraphics::~RecordedGraphics() {
    // Takes down in the reverse order of the constructor.
    TerminateSoftImages();
    Graphics_Shutdown();
}

int RecordedGraphics::MakeImage(const std::string& name, int width, int height) {
    return MakeGraph({.keyed = true}, {width, height}, name);
}

// Leaves an empty list behind, so a second call without drawing in between returns nothing.
std::vector<std::string> RecordedGraphics::TakeLines() { return std::exchange(backend->lines, {}); }

// Uses up the lines just as `TakeLines` does, so only one of the two gets them.
std::string RecordedGraphics::TakeText() {
    std::string text;
    for (const std::string& line : TakeLines()) text += line + "\n";
    return text;
}

} // namespace TestSupport
