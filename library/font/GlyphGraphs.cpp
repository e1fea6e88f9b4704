// Draws each character as a small graph that holds it in its colours.
#include "library/core/Math.h"
#include "library/font/GlyphDrawing.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/GraphRecords.h"
#include "library/graphics/Graphs.h"
#include "library/image/BaseImage.h"
#include "library/text/CharCodes.h"

namespace ReRuv {
namespace {

// The body over the edge, as one pixel with alpha.
uint32_t MixedPixel(int body, int edge, const TextColors& colors) {
    const int alpha = body + edge * (255 - body) / 255;
    if (alpha == 0) return 0;
    if (body == 0 || body == 255)
        return uint32_t(alpha) << 24 | ((body ? colors.text : colors.edge) & 0xFFFFFF);
    uint32_t pixel = uint32_t(alpha) << 24;
    for (int shift = 0; shift < 24; shift += 8) {
        const int text = int(colors.text >> shift & 255), around = int(colors.edge >> shift & 255);
        pixel |= uint32_t(around + (text - around) * body / alpha) << shift;
    }
    return pixel;
}

int MakeColoredGraph(const GlyphCoverage& coverage, char32_t character, const TextColors& colors) {
    BaseImage image;
    if (coverage.body.empty() || MakeBaseImageARGB8(PaddedWidth(coverage), coverage.height, image) == -1)
        return -1;
    const bool hasEdge = !coverage.edge.empty();
    size_t i = 0;
    for (int y = 0; y < coverage.height; ++y) {
        auto* row = reinterpret_cast<uint32_t*>(image.Row(y));
        for (int x = 0; x < coverage.width; ++x, ++i)
            row[x] = MixedPixel(coverage.body[i], hasEdge ? coverage.edge[i] : 0, colors);
    }
    const bool deletable = GetNewGraphsDeletableFlag();
    SetNewGraphsDeletableFlag(false);
    const int graph = MakeGraph({.alphaChannel = true}, {image.width, image.height},
                                "glyph " + EncodeCharByCode(character, Utf8));
    SetNewGraphsDeletableFlag(deletable);
    UploadBaseImageToGraph(image, nullptr, {0, 0, image.width, image.height}, 0, 0, graph);
    return graph;
}

int GraphOf(const PlacedGlyph& placed, const TextColors& colors) {
    Glyph& glyph = *placed.glyph;
    if (const Glyph::Colored* known = glyph.Find(colors)) return known->graph;
    const int graph = MakeColoredGraph(glyph.coverage, placed.character, colors);
    if (graph != -1) glyph.Add(colors).graph = graph;
    return graph;
}

void DrawGlyph(const PlacedGlyph& placed, int graph, const TextForm& form) {
    if (form.IsPlain()) {
        DrawGraphAt(TruncateToInt(form.x + placed.x), TruncateToInt(form.y + placed.y), graph, true);
        return;
    }
    const GlyphCoverage& coverage = placed.glyph->coverage;
    const int width = placed.glyph->image == -1 ? PaddedWidth(coverage) : coverage.width;
    const auto corner = [&](int right, int down) {
        return form.OnScreen(form.Upright(placed.x + right, placed.y + down));
    };
    const PointF topLeft = corner(0, 0), bottomRight = corner(width, coverage.height);
    if (form.angle == 0 && !form.vertical)
        DrawGraphStretchedF(float(topLeft.x), float(topLeft.y), float(bottomRight.x), float(bottomRight.y),
                            graph, true);
    else
        DrawGraphQuad(topLeft, corner(width, 0), corner(0, coverage.height), bottomRight, graph, true);
}

// A graph of the game's own takes the text's colour by the bright colour, on top of the one in force.
void DrawImageGlyph(const PlacedGlyph& placed, const TextForm& form, uint32_t color) {
    const uint32_t before = GetDrawSettings().bright;
    const auto channel = [](uint32_t value, int shift) { return int(value >> shift & 255); };
    const auto mixed = [&](int shift) { return channel(color, shift) * channel(before, shift) / 255; };
    SetBrightColor(mixed(16), mixed(8), mixed(0));
    DrawGlyph(placed, placed.glyph->image, form);
    SetBrightColor(channel(before, 16), channel(before, 8), channel(before, 0));
}

} // namespace

void DrawGlyphGraphs(const FontRecord& font, const TextLayout& layout, const TextForm& form,
                     const TextColors& colors) {
    const DrawSettings& settings = GetDrawSettings();
    const int blendGraph = settings.blendGraph, border = settings.blendBorder, range = settings.blendRange;
    if (blendGraph != -1) SetBlendGraph(-1, 0, 0);
    for (const PlacedGlyph& placed : layout.glyphs) {
        if (placed.glyph->image != -1)
            DrawImageGlyph(placed, form, colors.text);
        else if (font.textureCached)
            DrawGlyph(placed, GraphOf(placed, colors), form);
    }
    if (blendGraph != -1) SetBlendGraph(blendGraph, border, range);
}

} // namespace ReRuv
