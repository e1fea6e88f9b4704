// Draws text as parts of the font's texture cache, and characters that the game has replaced as its graphs.
#include "library/core/Math.h"
#include "library/font/GlyphDrawing.h"
#include "library/graphics/DrawGeometry.h"
#include "library/graphics/DrawSteps.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Transforms.h"
#include "library/graphics/VertexDraws.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {
namespace {

void SetBright(uint32_t color) { SetBrightColor(color >> 16 & 255, color >> 8 & 255, color & 255); }

// Where a rectangle of the layout lands: top left, top right, bottom left, bottom right.
std::array<PointF, 4> CornersOf(const IntRect& rect, const TextForm& form) {
    // Text is turned upright first and then scaled, rotated and moved. For vertical text the
    // corners therefore keep the names they have in the layout, not on the screen.
    const auto corner = [&](int x, int y) { return form.OnScreen(form.Upright(x, y)); };
    return {corner(rect.left, rect.top), corner(rect.right, rect.top), corner(rect.left, rect.bottom),
            corner(rect.right, rect.bottom)};
}

// Leaves the brightness changed; DrawGlyphs sets it back after the last glyph.
void DrawWholeGraph(const PlacedGlyph& placed, int graph, const TextForm& form, uint32_t bright) {
    const auto [topLeft, topRight, bottomLeft, bottomRight] = CornersOf(placed.Rect(), form);
    SetBright(bright);
    if (form.IsPlain())
        DrawGraphAtF(float(topLeft.x), float(topLeft.y), graph, true);
    else
        DrawGraphQuad(topLeft, topRight, bottomLeft, bottomRight, graph, true);
}

IntRect WithBorder(const IntRect& rect) {
    constexpr int Border = TextureCache::Border;
    return {rect.left - Border, rect.top - Border, rect.right + Border, rect.bottom + Border};
}

// Draws the body or the edge of a glyph, whichever `graph` holds.
void DrawLayer(const TextureCache& cache, int graph, const PlacedGlyph& placed, const TextForm& form) {
    const IntRect ink = cache.PlaceOf(placed.glyph->ticket, placed.glyph->coverage);
    // On whole pixels, texels and screen pixels match one to one, so the glyph is copied without
    // its border.
    if (form.IsPlain() && form.x == std::floor(form.x) && form.y == std::floor(form.y)) {
        DrawGraphRegion(TruncateToInt(form.x + placed.x), TruncateToInt(form.y + placed.y), ink.left, ink.top,
                        ink.Width(), ink.Height(), graph, true, false, false);
        return;
    }
    // In the other cases the border comes along, so that the rim of the glyph can be smoothed.
    const IntRect source = WithBorder(ink);
    // Moves the rectangle from its place in the texture to its place in the layout. With the ink
    // at 100 and the glyph at 30, it shifts by -70, and the border lies outside the glyph's own
    // rectangle.
    const auto corners = CornersOf(Moved(source, placed.x - ink.left, placed.y - ink.top), form);
    // Without rotation, two opposite corners describe the whole area.
    if (form.angle == 0 && !form.vertical) {
        DrawGraphRegionStretchedF(float(corners[0].x), float(corners[0].y), float(corners[3].x),
                                  float(corners[3].y), source.left, source.top, source.Width(),
                                  source.Height(), graph, true);
        return;
    }
    GraphQuad quad;
    for (size_t i = 0; i < corners.size(); ++i) {
        // Follows the order of CornersOf: odd numbers are right, and 2 and 3 are at the bottom, so
        // corner 2 is the bottom left.
        const IntPoint texel{i % 2 ? source.right : source.left, i / 2 ? source.bottom : source.top};
        const auto [u, v] = cache.TextureCoordinates(graph, texel);
        quad.corners[i] = {float(corners[i].x), float(corners[i].y), float(u), float(v)};
    }
    DrawGraphQuadList({&quad, 1}, graph, true);
}

void DrawFromTexture(FontRecord& font, std::span<const PlacedGlyph> glyphs, const TextForm& form,
                     const TextColors& brights) {
    const TextureCache& cache = *font.texture;
    const int blendParam = GetDrawSettings().blendParam;
    // The glyphs in the texture are white. Inverted they would be black in any colour, so the colour is
    // inverted in their place.
    const bool inverse = GetDrawSettings().blendMode == BlendInverseAlpha;
    // Red, 0xFF0000, is drawn as 0x00FFFF with normal blending. Graphs set by the game keep the
    // inverse mode and the uninverted colour.
    const TextColors inks = inverse ? brights.Inverted() : brights;
    while (!glyphs.empty()) {
        // When the texture can't hold the whole text, it is drawn in batches. A batch must be
        // drawn before the next call, which may reuse its cells.
        const size_t ready = Font_PrepareGlyphs(font, glyphs);
        for (const PlacedGlyph& placed : glyphs.first(ready)) {
            if (inverse) SetBlendModeAndParam(placed.IsImage() ? BlendInverseAlpha : BlendAlpha, blendParam);
            if (placed.IsImage()) {
                DrawWholeGraph(placed, placed.glyph->image, form, brights.text);
                continue;
            }
            // The edge goes first, so that the body covers it.
            if (cache.EdgeGraph() != -1) {
                SetBright(inks.edge);
                DrawLayer(cache, cache.EdgeGraph(), placed, form);
            }
            SetBright(inks.text);
            DrawLayer(cache, cache.BodyGraph(), placed, form);
        }
        glyphs = glyphs.subspan(ready);
    }
    // The loop has changed the blend mode from glyph to glyph, so the game's mode is set again
    // here.
    if (inverse) SetBlendModeAndParam(BlendInverseAlpha, blendParam);
}

// When the card had no room for a texture cache, each glyph gets one graph for each pair of colours.
int ColoredGraphOf(Glyph& glyph, int fontType, const TextColors& colors) {
    // A failure below adds no entry, so the next drawing tries again.
    if (const Glyph::Colored* known = glyph.Find(colors)) return known->graph;
    const GlyphCoverage& coverage = glyph.coverage;
    BaseImage image;
    if (MakeBaseImageARGB8(coverage.width, coverage.height, image) == -1) return -1;
    // Writes the cells as one run, which relies on the image's rows having no padding.
    std::ranges::transform(coverage.cells, reinterpret_cast<uint32_t*>(image.pixels), [&](uint8_t cell) {
        return cell ? PixelOfCell(cell, fontType, colors.text, colors.edge) : 0;
    });
    const int graph = MakeGraph({.alphaChannel = true}, {image.width, image.height}, "glyph");
    if (graph == -1) return -1;
    // The glyph keeps this handle until it drops the colouring or is destroyed, so the graph must
    // outlast a call that deletes all graphs.
    FindGraph(graph)->survivesDeleteAll = true;
    UploadBaseImageToGraph(image, nullptr, {0, 0, image.width, image.height}, 0, 0, graph);
    return glyph.Add(colors).graph = graph;
}

void DrawGlyphs(FontRecord& font, const TextLayout& layout, const TextForm& form, const TextColors& colors) {
    const uint32_t bright = GetDrawSettings().bright;
    // Glyphs in the texture are white and take the text's colour through the brightness, so the
    // game's own brightness is multiplied in. Coloured graphs already contain the colour and are
    // drawn with the game's brightness alone.
    const TextColors brights = colors.DimmedBy(bright);
    if (font.texture)
        DrawFromTexture(font, layout.glyphs, form, brights);
    else
        for (const PlacedGlyph& placed : layout.glyphs) {
            if (placed.IsImage())
                DrawWholeGraph(placed, placed.glyph->image, form, brights.text);
            else if (IsHardwareRendering())
                DrawWholeGraph(placed, ColoredGraphOf(*placed.glyph, font.settings.type, colors), form,
                               bright);
        }
    SetBright(bright);
}

} // namespace

void DrawGlyphGraphs(FontRecord& font, const TextLayout& layout, const TextForm& form,
                     const TextColors& colors) {
    const DrawSettings& settings = GetDrawSettings();
    // Copied before SetBlendGraph, because `settings` is a reference to the current settings and
    // would show the cleared values afterwards.
    const int blendGraph = settings.blendGraph, border = settings.blendBorder, range = settings.blendRange;
    if (blendGraph != -1) SetBlendGraph(-1, 0, 0);
    if (IsHardwareRendering()) Graphics_Transform_Use2DMatrix();
    IntRect box;
    for (const PlacedGlyph& placed : layout.glyphs) box = RectAround(box, form.Upright(placed.Rect()));
    // The box includes the border, because DrawLayer can draw that much beyond a glyph's
    // rectangle.
    DrawInside(form.ScreenBox(WithBorder(box)), [&](GraphicsBackend& backend) {
        backend.BeginSubtractBlendEmulation();
        DrawGlyphs(font, layout, form, colors);
        backend.EndSubtractBlendEmulation();
    });
    if (blendGraph != -1) SetBlendGraph(blendGraph, border, range);
}

} // namespace ReRuv
