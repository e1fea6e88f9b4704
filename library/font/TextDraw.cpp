// Draws each character as a small graph that holds it in its colours.
#include "library/core/Log.h"
#include "library/core/Math.h"
#include "library/font/TextCalls.h"
#include "library/font/TextLayout.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Masks.h"
#include "library/image/BaseImage.h"
#include "library/text/CharCodes.h"
#include "library/window/ActiveWait.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {
namespace {

constexpr size_t MostColorings = 4; // of one character: the text, its shadow, two more

struct TextColors {
    uint32_t text = 0, edge = 0; // 0x__RRGGBB
};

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

// Rows of whole groups of pixels are drawn faster; the columns added on the right are clear.
int GraphWidth(const GlyphCoverage& coverage) { return (coverage.width + 7) / 8 * 8; }

int MakeColoredGraph(const GlyphCoverage& coverage, char32_t character, const TextColors& colors) {
    BaseImage image;
    if (coverage.body.empty() || MakeBaseImageARGB8(GraphWidth(coverage), coverage.height, image) == -1)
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
    if (glyph.image != -1) return glyph.image;
    for (const Glyph::Colored& known : glyph.colored)
        if (known.text == colors.text && known.edge == colors.edge) return known.graph;
    if (glyph.colored.size() >= MostColorings) {
        DeleteGraphHandle(glyph.colored.front().graph);
        glyph.colored.erase(glyph.colored.begin());
    }
    const int graph = MakeColoredGraph(glyph.coverage, placed.character, colors);
    if (graph != -1) glyph.colored.push_back({colors.text, colors.edge, graph});
    return graph;
}

// How the text lies on the screen.
struct TextForm {
    double x = 0, y = 0;
    double rateX = 1, rateY = 1;
    PointF center;
    double angle = 0;
    bool vertical = false;
    int lineHeight = 0;

    bool IsPlain() const { return rateX == 1 && rateY == 1 && angle == 0 && !vertical; }

    // From the font's pixels to the screen. Vertical text is turned by a quarter; its lines go left.
    PointF Place(double column, double row) const {
        PointF point{column * rateX, row * rateY};
        if (vertical) point = {(lineHeight - row) * rateX, column * rateY};
        if (angle != 0) {
            const double fromX = point.x - center.x, fromY = point.y - center.y;
            const double sine = std::sin(angle), cosine = std::cos(angle);
            point = {center.x + cosine * fromX - sine * fromY, center.y + sine * fromX + cosine * fromY};
        }
        return {x + point.x, y + point.y};
    }
};

void DrawGlyph(const PlacedGlyph& placed, int graph, const TextForm& form) {
    if (form.IsPlain()) {
        DrawGraphAt(TruncateToInt(form.x + placed.x), TruncateToInt(form.y + placed.y), graph, true);
        return;
    }
    const GlyphCoverage& coverage = placed.glyph->coverage;
    const int width = placed.glyph->image == -1 ? GraphWidth(coverage) : coverage.width;
    const double right = placed.x + width, bottom = placed.y + coverage.height;
    const PointF topLeft = form.Place(placed.x, placed.y), bottomRight = form.Place(right, bottom);
    if (form.angle == 0 && !form.vertical)
        DrawGraphStretchedF(float(topLeft.x), float(topLeft.y), float(bottomRight.x), float(bottomRight.y),
                            graph, true);
    else
        DrawGraphQuad(topLeft, form.Place(right, placed.y), form.Place(placed.x, bottom), bottomRight, graph,
                      true);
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

void DrawGlyphs(const TextLayout& layout, const TextForm& form, const TextColors& colors) {
    const DrawSettings& settings = GetDrawSettings();
    const int blendGraph = settings.blendGraph, border = settings.blendBorder, range = settings.blendRange;
    if (blendGraph != -1) SetBlendGraph(-1, 0, 0);
    BeginMaskedDraw(settings.area.left, settings.area.top, settings.area.right, settings.area.bottom);
    for (const PlacedGlyph& placed : layout.glyphs) {
        if (placed.glyph->image != -1)
            DrawImageGlyph(placed, form, colors.text);
        else
            DrawGlyph(placed, GraphOf(placed, colors), form);
    }
    EndMaskedDraw();
    if (blendGraph != -1) SetBlendGraph(blendGraph, border, range);
}

int DrawText(TextForm form, std::string_view text, uint32_t color, int font, uint32_t edgeColor) {
    if (text.empty()) return 0;
    WaitUntilActive();
    FontRecord* record = Font_GetRecord(font);
    if (!record) return LogErrorAndFail("フォントハンドル値が異常です\n");
    if (!ActiveBackend() || form.x >= GetDrawArea().right) return 0;

    const TextLayout& layout = LayOutText(*record, text);
    if (layout.glyphs.empty()) return 0;
    const int raised = record->metrics.leading / 2; // the room above the letters
    form.lineHeight = record->metrics.height - record->metrics.leading;
    if (form.vertical)
        form.x += raised * form.rateX;
    else
        form.y -= raised * form.rateY;
    DrawGlyphs(layout, form, {color, edgeColor});
    return 0;
}

} // namespace

int DrawTextWithFont(int x, int y, std::string_view text, uint32_t color, int font, uint32_t edgeColor,
                     int vertical) {
    return DrawText({.x = double(x), .y = double(y), .vertical = vertical != 0}, text, color, font,
                    edgeColor);
}

int DrawTextDefaultFont(int x, int y, std::string_view text, uint32_t color, uint32_t edgeColor) {
    return DrawTextWithFont(x, y, text, color, DefaultFont, edgeColor);
}

int DrawTextScaledWithFont(float x, float y, double rateX, double rateY, std::string_view text,
                           uint32_t color, int font, uint32_t edgeColor, int vertical) {
    return DrawText({.x = x, .y = y, .rateX = rateX, .rateY = rateY, .vertical = vertical != 0}, text, color,
                    font, edgeColor);
}

int DrawTextRotatedWithFont(int x, int y, double rateX, double rateY, double centerX, double centerY,
                            double angle, std::string_view text, uint32_t color, int font, uint32_t edgeColor,
                            int vertical) {
    return DrawText({.x = double(x),
                     .y = double(y),
                     .rateX = rateX,
                     .rateY = rateY,
                     .center = {centerX, centerY},
                     .angle = angle,
                     .vertical = vertical != 0},
                    text, color, font, edgeColor);
}

int GetTextWidthWithFont(std::string_view text, int font, int) {
    FontRecord* record = Font_GetRecord(font);
    return record ? LayOutText(*record, text).width : -1;
}

int GetTextWidthDefaultFont(std::string_view text, int vertical) {
    return GetTextWidthWithFont(text, DefaultFont, vertical);
}

} // namespace ReRuv
