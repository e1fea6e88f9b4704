// The interface of the renderers. The front end checks handles, clips rectangles and keeps the settings; a
// back end owns the screen and the pixels of images, and draws. It only reads the settings and the mask
// plane.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/graphics/GraphRecords.h"
#include "library/graphics/Screen.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace ReRuv {

struct BaseImage;
struct DeviceObject;
struct GraphQuad;
struct MovieHandleRecord;
struct Vertex2D;

enum SettingGroup : unsigned {
    BlendSettings = 1,
    SamplingSettings = 2,
    AreaSettings = 4,
    DepthSettings = 8,
    ShaderSettings = 16,
    FogSettings = 32,
    LightSettings = 64,
    TransformSettings = 128,
    ShadowSettings = 256,
    MaterialSettings = 512,
    AllSettings = 1023
};

struct BackendCaps {
    int shaderModel = 0; // times 100; 0 without shaders
    int maxTextureSize = 0, renderTargets = 1;
    std::string driver;
};

struct Surface {                         // pixels that can be read and drawn into
    GraphOriginalImage* image = nullptr; // null: the screen
    int face = 0;                        // of a cube map
    int level = 0;                       // mip level; each has half the size of the one before
    bool operator==(const Surface&) const = default;
};

inline IntSize LevelSize(IntSize size, int level) {
    return {std::max(size.width >> level, 1), std::max(size.height >> level, 1)};
}

struct GraphDraw {
    GraphOriginalImage* image = nullptr;
    IntRect source; // inside the image, not empty
    bool transparent = false;
};

struct Turn { // point `pivot` of the source lands at `at`, scaled and turned clockwise about it
    PointF at, pivot;
    double rateX = 1, rateY = 1, angle = 0;
    bool turnX = false, turnY = false;
    bool aboutMiddle = false; // the caller gave no pivot, and one rate for both axes
    bool fast = false;        // speed matters more than exact alignment with the screen's pixels
};

struct Oval {
    int x = 0, y = 0, radiusX = 0, radiusY = 0;
    int thickness = 1;
    bool filled = false;
    bool circle = false; // both radii are equal, and the outline follows `CircleWalk`
};

class GraphicsBackend {
public:
    virtual ~GraphicsBackend() = default;

    virtual int Api() const = 0;                           // becomes GraphicsState::activeApi
    virtual bool Start(const ScreenMode& mode) = 0;        // false: nothing is left open
    virtual void End() = 0;                                // after every image has been deleted
    virtual bool ChangeScreen(const ScreenMode& mode) = 0; // images stay; false: the old screen stays
    // Shows the screen in the window. The screen keeps its pixels.
    virtual void Present(const IntRect& area, bool smooth, bool wait) = 0;
    virtual void Upkeep(bool /*all*/) {} // frees idle transfer objects, or all of them
    virtual void Flush() {}              // draws whatever is still batched
    virtual BackendCaps Caps() const { return {}; }

    // Images. Rectangles always lie inside them. With a graphics card, a loading thread may also create,
    // upload, fill and flush, provided that the back end is neither restored nor ended during the load.
    // A new image has pixels of 0; null when it can't be made.
    virtual std::unique_ptr<BackendImage> CreateImage(const GraphOriginalImage& image) = 0;
    virtual bool TakesCompressed(const GraphOriginalImage&, int /*kind*/) const { return false; }
    virtual IntSize TextureSize(const GraphOriginalImage& image) const { return image.size; }
    virtual bool Upload(GraphOriginalImage& to, IntPoint at, const BaseImage& image,
                        const BaseImage* alphaImage, const IntRect& from) = 0;
    virtual bool Read(const Surface& from, const IntRect& rect, BaseImage& out) = 0;
    virtual bool Copy(const Surface& from, const IntRect& rect, GraphOriginalImage& to, IntPoint at) = 0;
    virtual void Clear(const Surface& target, const IntRect& rect) = 0; // no blend, area or mask

    virtual void SetTarget(const Surface& target) = 0; // also called when masking is switched on or off
    virtual void SettingsChanged(unsigned groups) = 0;

    // Draws.
    virtual void DrawAt(const GraphDraw& draw, PointF topLeft) = 0;
    virtual void DrawStretched(const GraphDraw& draw, PointF first, PointF second) = 0; // reversed: mirrored
    virtual void DrawTurned(const GraphDraw& draw, const Turn& turn) = 0;
    virtual void DrawQuad(const GraphDraw& draw,
                          const std::array<PointF, 4>& corners) = 0; // top, then bottom, left first
    // Fills the draw area with copies, one of which has its corner at `turn.at`. False when the caller must
    // draw them one by one.
    virtual bool DrawTurnedTiles(const GraphDraw&, const Turn& /*turn*/) { return false; }
    virtual void DrawBox(const IntRect& box, uint32_t color, bool filled) = 0; // not empty
    virtual void DrawLine(IntPoint from, IntPoint to, uint32_t color) = 0;     // the end is not drawn
    virtual void DrawTriangle(const std::array<IntPoint, 3>& points, uint32_t color, bool filled) = 0;
    // `points` are in order around the quadrangle.
    virtual void FillQuadrangle(const std::array<PointF, 4>& points, uint32_t color) = 0;
    virtual void DrawOval(const Oval& oval, uint32_t color) = 0;

    // Draws between these two calls leave the old pixels where the mask plane is not 0.
    virtual void BeginMask(const IntRect& rect) = 0;
    virtual void EndMask(const IntRect& rect) = 0;

    // A card that can't subtract inverts the target, adds, and inverts it back. Every draw does so by itself;
    // between these two calls it happens once for all draws, which must share one blend mode and draw area.
    virtual void BeginSubtractBlendEmulation() {}
    virtual void EndSubtractBlendEmulation() {}

    // For back ends that keep a copy of the mask plane. The plane itself is already up to date.
    virtual bool ResizeMask(IntSize /*oldSize*/) { return true; } // false: the old copy stays
    virtual void ReleaseMask() {}
    virtual void FillMask() {}
    virtual void UploadMask(const IntRect&) {}

    // Only for graphics cards; the software renderer returns false.
    virtual bool Fill(GraphOriginalImage&, const IntRect&, uint32_t /*argb*/) { return false; }
    virtual bool IsMultiSampled(const GraphOriginalImage&) const { return false; }
    virtual bool HasOwnDepthBuffer(const GraphOriginalImage&) const { return false; }
    virtual bool SetExtraTarget(int /*slot*/, const Surface&) { return false; } // without an image: clears it
    virtual bool DrawQuadList(const GraphDraw&, std::span<const GraphQuad>) { return false; }
    // Without a graph, the vertices are drawn in their own colours.
    virtual bool DrawVertices(const GraphDraw*, std::span<const Vertex2D>, int /*primitive*/) {
        return false;
    }
    // Copies the current frame of a movie that keeps its frames on the card. False when it doesn't.
    virtual bool CopyMovieFrame(const MovieHandleRecord&, GraphOriginalImage&) { return false; }
    virtual bool CreateObject(DeviceObject&) { return false; }
    virtual bool UploadObject(DeviceObject&, int /*first*/, int /*count*/) { return false; }

    virtual bool IsLost() { return false; }
    virtual bool Restore() { return true; } // opens a lost device again; every image is empty afterwards
};

// The back end in use; null before the start and after the end.
GraphicsBackend* ActiveBackend();

// Starts the graphics with the given back end. Graphics_Initialize chooses one; tests bring their own.
int Graphics_InitializeWith(std::unique_ptr<GraphicsBackend> backend);

} // namespace ReRuv
