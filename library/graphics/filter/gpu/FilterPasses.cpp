/*
 * Runs the planned passes of one filter from a source graph to a target, which may be the screen.
 * RunFilterPasses builds a Run, which works out the rectangles, checks that every shader and extra
 * texture exists, and then draws each pass into a work texture or, if possible, the last one
 * straight into the target. After a pass into a work texture, `source` and `taken` describe its
 * result, and the next pass or the final copy reads from there. Rectangles count from a graph's
 * corner and are moved into its image just before use.
 */
#include "library/graphics/filter/gpu/FilterPasses.h"

#include "library/graphics/DeviceObjects.h"
#include "library/graphics/FrontEnd.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/d3d11/Blit.h"
#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/filter/gpu/FilterBodies.h"
#include "library/graphics/filter/gpu/FilterDraw.h"
#include "library/image/BaseImage.h"

#include <algorithm>

namespace ReRuv {
namespace {

using Platform::Float4;

// A graph, a shadow map or the screen, as a part of its image.
struct Picture {
    int handle = BackScreen;
    GraphOriginalImage* image = nullptr;
    // In pixels of the image: for a derived graph at 64, 32, InImage turns the graph's point 0, 0
    // into 64, 32.
    IntRect part;

    IntRect InImage(const IntRect& rect) const { return Moved(rect, part.left, part.top); }
    GraphSetupParams Setup() const { return image ? image->setup : GraphSetupParams{.renderTarget = true}; }
};

IntRect RectOf(IntSize size) { return {0, 0, size.width, size.height}; }
IntSize SizeOf(const IntRect& rect) { return {rect.Width(), rect.Height()}; }

Picture PictureOf(int handle) {
    if (const GraphRecord* graph = FindGraph(handle)) return {handle, graph->image.get(), graph->source};
    GraphOriginalImage* image = FindGraphOrShadowMap(handle);
    return {handle, image, RectOf(image ? image->size : GetScreenSize())};
}

// The texture may be larger than asked for; `part` marks the upper left area that is used.
std::optional<Picture> WorkPicture(const Picture& like, IntSize size, int slot) {
    const int graph = GetWorkTexture(like.Setup(), size, slot);
    if (graph < 0) return {};
    return Picture{graph, FindGraph(graph)->image.get(), RectOf(size)};
}

// Left, top, right and bottom from 0 to 1 over a texture.
Float4 Coordinates(const IntRect& rect, const Platform::SharedTexture& texture) {
    // Without a texture the size counts as 1 x 1, which avoids a division by zero. In a texture
    // 256 wide, a right edge of 64 gives 0.25.
    const auto [width, height] = texture ? D3D9::SizeOf(*texture) : IntSize{1, 1};
    return {float(rect.left) / float(width), float(rect.top) / float(height),
            float(rect.right) / float(width), float(rect.bottom) / float(height)};
}

std::array<D3D9::BatchVertex2DBlend, 4> CornersOf(const IntRect& place, const Float4& source,
                                                  const Float4& extra) {
    // The indices pick from left, top, right, bottom, so `across` is 0 or 2 and `down` is 1 or 3.
    // Direct3D 9 has pixel centres at whole coordinates, hence the shift by half a pixel.
    const auto corner = [&](size_t across, size_t down) {
        return D3D9::BatchVertex2DBlend{.x = float(across == 0 ? place.left : place.right) - D3D9::HalfPixel,
                                        .y = float(down == 1 ? place.top : place.bottom) - D3D9::HalfPixel,
                                        .u0 = source[across],
                                        .v0 = source[down],
                                        .u1 = extra[across],
                                        .v1 = extra[down]};
    };
    return {corner(0, 1), corner(2, 1), corner(0, 3), corner(2, 3)};
}

class Run {
public:
    // `planned` must not be empty, and `run` must outlive this object, which keeps a reference.
    // Source pixels that don't fill a whole block are left out: with a width of 101 and a divisor
    // of 4, `place` is 25 wide and `taken` shrinks to 100.
    Run(const GraphFilterWork& run, int divisor, std::vector<FilterPass> planned)
        : run(run), passes(std::move(planned)), source(PictureOf(run.source)), target(PictureOf(run.target)),
          taken(run.rect),
          place(Moved({0, 0, taken.Width() / divisor, taken.Height() / divisor}, run.x, run.y)),
          clearsSource(divisor > 1 && run.source == run.target) {
        taken.right = taken.left + place.Width() * divisor;
        taken.bottom = taken.top + place.Height() * divisor;
        if (const auto size = passes.back().scaledSize) {
            taken = RectOf(SizeOf(source.part));
            place = RectOf(*size);
        }
        // A derived graph may reach past its image.
        const IntRect exists = target.image ? ClipRect(target.part, RectOf(target.image->size)) : target.part;
        // A graph 100 wide that starts at 200 in an image 256 wide has only 56 columns, so `shown`
        // ends there while `place` keeps its full size for the scaling.
        shown = ClipRect(place, Moved(exists, -target.part.left, -target.part.top));
    }

    // Makes the shaders in advance, so one that can't be made leaves the target untouched instead
    // of stopping the filter halfway.
    bool HasWork() const {
        return !shown.IsEmpty() && std::ranges::all_of(passes, [](const FilterPass& pass) {
            return GetFilterShader(pass.shader) >= 0 &&
                   (!pass.extraGraph || FilterTextureOf(*pass.extraGraph, pass.extraIsDepth));
        });
    }

    bool Execute() {
        FinishMaskedDraw();
        // The source may be the current target, whose multisampled picture must be resolved before
        // a shader can read it.
        Resolve(renderer.targets.Current().image);
        if (GetGraphicsState().activeApi == Direct3D9Api) savedState = SaveDrawState(renderer);
        const bool isDrawn = DrawPasses();
        // The draw state is restored even after a failed pass, and before the final copy.
        GraphFilter_EndPasses();
        if (isDrawn) GraphFilter_FinishPasses();
        return isDrawn;
    }

private:
    bool DrawPasses() {
        for (size_t index = 0; index < passes.size(); ++index) {
            const std::optional<Picture> into = GraphFilter_PreparePass(index);
            if (!into) return false;
            endsInTarget = into->handle == target.handle;
            endsInTarget ? DrawIntoTarget(passes[index]) : DrawIntoWork(passes[index], *into);
        }
        return true;
    }

    // Returns the picture that the pass draws into. Passes alternate between the two slots of work textures;
    // the last pass uses slot 1.
    std::optional<Picture> GraphFilter_PreparePass(size_t index) {
        // Three passes use the slots 1, 0, 1. A composed source goes into the slot that the first
        // pass doesn't draw into, here 0, because a draw may not read its own target.
        const int slot = int((passes.size() - index) % 2);
        if (index == 0 && !ComposeSource(1 - slot)) return {};
        if (index + 1 == passes.size() && CanDrawIntoTarget(passes[index])) return target;
        return WorkPicture(target, SizeOf(shown), slot);
    }

    void GraphFilter_EndPasses() {
        if (savedState) RestoreDrawState(renderer, *savedState);
    }

    void GraphFilter_FinishPasses() {
        if (endsInTarget) return;
        // Source and target are the same graph here. It is cleared only now, when no pass reads it
        // any more, and before the smaller result is copied in.
        if (clearsSource) ClearSource();
        const IntRect to = target.InImage(shown);
        ActiveBackend()->Copy({source.image}, taken, *target.image, {to.left, to.top});
    }

    void Resolve(const GraphOriginalImage* image) {
        if (image) ResolveMultiSample(renderer, D3D9::EntriesOf(*image).front());
    }

    void CopyTiles(const Picture& from, const IntRect& rect, const Picture& to) {
        D3D9::ForEachDrawTile(*from.image, from.InImage(rect), [&](const D3D9::GraphDrawTile& tile) {
            const IntRect texels{int(tile.x.firstTexel), int(tile.y.firstTexel), int(tile.x.lastTexel),
                                 int(tile.y.lastTexel)};
            D3D11::BlitTextureRect(renderer, {.source = {tile.entry->texture, texels},
                                              .target = renderer.targets.SurfaceOf({to.image}),
                                              .targetRect = IntRect{int(tile.x.from), int(tile.y.from),
                                                                    int(tile.x.to), int(tile.y.to)}});
        });
    }

    // A shader can read only one texture as its source, so a source in several textures is copied into one.
    bool ComposeSource(int slot) {
        if (D3D9::EntriesOf(*source.image).size() == 1) return true;
        const auto whole = WorkPicture(source, SizeOf(source.part), slot);
        if (!whole) return false;
        CopyTiles(source, whole->part, *whole);
        // `taken` stays valid, because it counts from the graph's corner, which is at 0, 0 in the
        // copy.
        source = *whole;
        return true;
    }

    // Whether the last pass can draw into the target directly. No draw may read its own target.
    bool CanDrawIntoTarget(const FilterPass& pass) const {
        const bool isExtra = pass.extraGraph && FindGraphOrShadowMap(*pass.extraGraph) == target.image;
        if (!target.image) return true;
        // A quad that reaches past a derived graph would draw over its neighbours in the image. If
        // the graph is the whole image, the card cuts the quad off at the edge.
        const bool staysInside = place == shown || target.part == RectOf(target.image->size);
        return target.image->setup.renderTarget && target.image != source.image && !isExtra && staysInside &&
               !clearsSource;
    }

    void DrawIntoTarget(const FilterPass& pass) {
        Draw(pass, target, target.InImage(place));
        Resolve(target.image);
    }

    // Draws into the upper left corner of a work texture, which becomes the source of the next pass.
    void DrawIntoWork(const FilterPass& pass, Picture work) {
        // The work texture may be copied over the target later, so pixels that the shader skips
        // need their old values in it.
        if (pass.leavesPixels) CopyTiles(target, shown, work);
        // With `place` starting at -10 and `shown` at 0, the quad starts at -10 in the work
        // texture too, and the card cuts off what lies outside.
        Draw(pass, work, Moved(place, -shown.left, -shown.top));
        // Kept before the extra row is added: `part` then includes that row, but the next pass's
        // `taken` doesn't.
        const IntRect drawn = work.part;
        if (pass.repeatsLastRow && drawn.bottom < work.image->size.height) {
            const IntRect lastRow = source.InImage({taken.left, taken.bottom - 1, taken.right, taken.bottom});
            D3D11::BlitTextureRect(renderer,
                                   {.source = {FilterTextureOf(source.handle), lastRow},
                                    .target = renderer.targets.SurfaceOf({work.image}),
                                    .targetRect = IntRect{0, drawn.bottom, drawn.right, ++work.part.bottom}});
        }
        source = work;
        taken = drawn;
        place = shown;
    }

    IntRect ExtraRect(const Picture& extra) const {
        if (!run.blend || !run.blendAt) return extra.part;
        const auto [x, y] = *run.blendAt;
        // Without a given end, the extra graph is read over as many pixels as the source.
        const IntPoint end = run.blendEnd.value_or(IntPoint{x + taken.Width(), y + taken.Height()});
        return extra.InImage({x, y, end.x, end.y});
    }

    void Draw(const FilterPass& pass, const Picture& into, const IntRect& where) {
        const Picture extra = PictureOf(pass.extraGraph.value_or(-1));
        const auto sourceTexture = FilterTextureOf(source.handle);
        const auto extraTexture = FilterTextureOf(extra.handle, pass.extraIsDepth);
        FilterDraw draw{
            .target = renderer.targets.SurfaceOf({into.image}),
            .corners = CornersOf(where, Coordinates(source.InImage(taken), sourceTexture),
                                 Coordinates(ExtraRect(extra), extraTexture)),
            .shader = GetFilterShader(pass.shader),
            .constants = {Coordinates(source.part, sourceTexture), Coordinates(extra.part, extraTexture)},
            .smooth = pass.smooth,
            .source = source.handle,
            .extra = extra.handle,
            .extraIsDepth = pass.extraIsDepth,
            .noise = pass.noiseGraph};
        // The two rectangles come first, so a pass's own values start at index 2.
        draw.constants.insert(draw.constants.end(), pass.values.begin(), pass.values.end());
        DrawFilterQuad(renderer, draw);
    }

    void ClearSource() {
        BaseImage nothing;
        // The full rectangle of the call is cleared, including edge pixels that the divisor left
        // out of `taken`.
        if (MakeBaseImageARGB8(run.rect.Width(), run.rect.Height(), nothing) == 0)
            UploadBaseImageToGraph(nothing, nullptr, RectOf(SizeOf(run.rect)), run.rect.left, run.rect.top,
                                   run.source);
    }

    D3D9::Renderer& renderer = *D3D9::ActiveRenderer();
    const GraphFilterWork& run;
    const std::vector<FilterPass> passes;
    Picture source, target;  // `source` is the source of the next pass
    // Members are initialised in this order, and `place` is computed from `taken`, so it must stay
    // first.
    IntRect taken;           // the part of the source that is read
    IntRect place, shown;    // the result's place in the target, and the part of it that exists
    const bool clearsSource; // a graph scaled down in place loses its old picture
    bool endsInTarget = false;
    std::optional<FilterSavedState> savedState;
};

} // namespace

int RunFilterPasses(const GraphFilterWork& run, int divisor) {
    std::vector<FilterPass> passes = GraphFilter_PlanPasses(run);
    if (passes.empty()) return 0;
    Run running(run, divisor, std::move(passes));
    // Having nothing to draw counts as success; -1 means that a work texture couldn't be made.
    return !running.HasWork() || running.Execute() ? 0 : -1;
}

} // namespace ReRuv
