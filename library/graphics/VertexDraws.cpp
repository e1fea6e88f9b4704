/*
 * Hands the caller's quads and vertices to the active back end. With a graph, the way leads
 * through `DrawWithGraph`, which looks up the record and cuts its source to the image, and on to
 * `DrawAnywhere`, which opens the draw area and turns the back end's answer into 0 or -1.
 */
#include "library/graphics/VertexDraws.h"

#include "library/graphics/DrawGeometry.h"
#include "library/graphics/DrawSteps.h"

namespace ReRuv {
namespace {

// `draw` returns whether the back end could draw.
template <class Draw>
int DrawAnywhere(const Draw& draw) {
    // Stays false when `DrawInside` never calls the function, so that gives -1 too.
    bool drawn = false;
    DrawInside(Front().settings.area, [&](GraphicsBackend& backend) { drawn = draw(backend); });
    return drawn ? 0 : -1;
}

template <class Draw>
int DrawWithGraph(int graph, bool transparent, const Draw& draw) {
    return WithDrawableGraph(graph, [&](const GraphRecord& record) {
        const auto cut = CutToImage({record.source, {}, {}}, record.image->size);
        // A source wholly outside its image leaves nothing to draw, which is no error.
        if (!cut) return 0;
        const GraphDraw shown{record.image.get(), cut->source, transparent};
        return DrawAnywhere([&](GraphicsBackend& backend) { return draw(backend, shown); });
    });
}

} // namespace

int DrawGraphQuadList(std::span<const GraphQuad> quads, int graph, bool transparent) {
    return DrawWithGraph(graph, transparent, [&](GraphicsBackend& backend, const GraphDraw& shown) {
        return backend.DrawQuadList(shown, quads);
    });
}

int DrawPrimitive2D(std::span<const Vertex2D> vertices, int primitive, int graph, bool transparent) {
    if (primitive < PointList || primitive > TriangleFan) return -1;
    if (graph != -1)
        return DrawWithGraph(graph, transparent, [&](GraphicsBackend& backend, const GraphDraw& shown) {
            return backend.DrawVertices(&shown, vertices, primitive);
        });
    // This path doesn't pass through `WithDrawableGraph`, so it waits and checks for a back end
    // itself.
    WaitUntilActive();
    if (!Front().backend) return 0;
    return DrawAnywhere(
        [&](GraphicsBackend& backend) { return backend.DrawVertices(nullptr, vertices, primitive); });
}

} // namespace ReRuv
