// Text for the software renderer: its glyphs are put together in a temporary image, which is then drawn as a
// whole, so that nothing is blended twice. Plain text whose glyphs don't touch looks the same without that
// step.
#include "library/core/Math.h"
#include "library/font/GlyphDrawing.h"
#include "library/graphics/DrawGeometry.h"
#include "library/graphics/DrawSteps.h"
#include "library/graphics/software/ColorDepth.h"
#include "library/graphics/software/SoftwareBackend.h"
#include "library/graphics/software/SoftwareDraw.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace ReRuv {
namespace {

constexpr int LargestSide = 4096; // pixels, for the temporary image

// The point is in layout coordinates and must lie inside the glyph's rectangle, as nothing checks
// it here. For a glyph 10 wide at (5, 2), the point (7, 4) is cell 2 * 10 + 2 = 22.
uint8_t CellAt(const PlacedGlyph& placed, int x, int y) {
    const GlyphCoverage& coverage = placed.glyph->coverage;
    return coverage.cells[size_t((y - placed.y) * coverage.width + x - placed.x)];
}

bool SharePixels(const PlacedGlyph& a, const PlacedGlyph& b) {
    const IntRect both = ClipRect(a.Rect(), b.Rect());
    // Graphs set by the game have no cells to compare, and they aren't drawn by the code here.
    if (both.IsEmpty() || a.IsImage() || b.IsImage()) return false;
    for (int y = both.top; y < both.bottom; ++y)
        for (int x = both.left; x < both.right; ++x)
            if (CellAt(a, x, y) && CellAt(b, x, y)) return true;
    return false;
}

// Whether no two glyphs share a pixel. Neighbours are compared pixel by pixel, others by their rectangles.
bool StandApart(std::span<const PlacedGlyph> glyphs) {
    // Surrounds the glyphs before the previous one. The previous one is added after its
    // comparison, since it is judged by pixels. One growing rectangle keeps the work linear, at
    // the price of sometimes answering false for glyphs that don't touch.
    IntRect earlier;
    for (size_t i = 1; i < glyphs.size(); ++i) {
        if (!ClipRect(glyphs[i].Rect(), earlier).IsEmpty() || SharePixels(glyphs[i - 1], glyphs[i]))
            return false;
        earlier = RectAround(earlier, glyphs[i - 1].Rect());
    }
    return true;
}

// Rounded up to 8 pixels, because such rows are drawn faster; the added columns are transparent.
int PaddedWidth(const GlyphCoverage& coverage) { return (coverage.width + 7) / 8 * 8; }

// How the glyphs of one text are painted.
struct Ink {
    int fontType = PlainFont, format = Rgb32;
    TextColors colors;

    bool HasAlpha() const { return fontType & SmoothFont; }

    // The value of a transparent pixel: 0 with alpha, else a value that neither colour has.
    uint32_t ClearPixel() const {
        // Compares raw values, because two different colours can become equal in a 16-bit format.
        // Counting up passes at most two values: if the text is raw 0 and the edge raw 1, the key
        // is 2.
        uint32_t key = 0;
        while (!HasAlpha() && (key == Raw(colors.text) || key == Raw(colors.edge))) ++key;
        return key;
    }

    uint32_t Raw(uint32_t color) const { return RawColor(format, color & ColorBits); }

    uint32_t RawPixel(uint8_t cell) const {
        const uint32_t pixel = PixelOfCell(cell, fontType, colors.text, colors.edge);
        // Alpha comes from the top byte of the pixel and goes right above the colour in the 16-bit
        // format: 0x80 becomes 0x800000 there and 0x80000000 otherwise.
        return Raw(pixel) | (HasAlpha() ? pixel >> 24 << (format == Rgb16 ? 16 : 24) : 0);
    }

    // Returns a transparent part of `image`, after replacing an image that has another format or is too
    // small. The part is invalid when there is no memory.
    SoftwareImage Clear(SoftwareImage& image, IntSize size) const {
        if (!MemImgIsValid(image) || image.shared->format != format || image.width < size.width ||
            image.height < size.height) {
            // Keeps the larger of both sides, so texts of alternating shapes don't replace the
            // image each time: 200 x 20 followed by 100 x 40 leaves 200 x 40.
            const IntSize room{std::max(image.width, size.width), std::max(image.height, size.height)};
            image = {};
            if (MemImgSetup(image, room.width, room.height, {.format = format, .alpha = HasAlpha()}) == -1)
                return {};
        }
        SoftwareImage part;
        MemImgMakeSubImage(part, image, 0, 0, size.width, size.height);
        image.shared->transparentColor = ClearPixel();
        // Wipes what an earlier text left in this part; the glyphs are copied over it without
        // their transparent pixels.
        MemImgFillRect(part, nullptr, ClearPixel());
        return part;
    }
};

// Paints the glyph once for a pair of colours and keeps the result. An entry painted for another
// pixel format is painted anew in its place. The result can be invalid when memory runs out, so
// callers check it, and it must not be kept beyond the glyph's next colouring.
const SoftwareImage& PictureOf(Glyph& glyph, const Ink& ink) {
    Glyph::Colored* known = glyph.Find(ink.colors);
    if (known && MemImgIsValid(known->image) && known->image.shared->format == ink.format)
        return known->image;
    SoftwareImage& image = (known ? *known : glyph.Add(ink.colors)).image;
    const GlyphCoverage& coverage = glyph.coverage;
    if (!MemImgIsValid(ink.Clear(image, {PaddedWidth(coverage), coverage.height}))) return image;
    for (int y = 0; y < coverage.height; ++y)
        for (int x = 0; x < coverage.width; ++x)
            if (const uint8_t cell = coverage.cells[size_t(y * coverage.width + x)]) {
                const uint32_t pixel = ink.RawPixel(cell);
                // Copies the low bytes of the value, as many as a pixel of this image has.
                std::memcpy(image.At(x, y), &pixel, size_t(image.shared->bytesPerPixel));
            }
    return image;
}

// Copies the glyphs into `image`, which holds the part `box` of the text before scaling and rotation.
void Font_RenderToTempImage(SoftwareImage& image, const IntRect& box, const TextLayout& layout,
                            const TextForm& form, const Ink& ink) {
    const size_t bytes = size_t(image.shared->bytesPerPixel);
    for (const PlacedGlyph& placed : layout.glyphs) {
        // Limiting the part to `box` keeps both the reads in CellAt and the writes into `image`
        // within bounds.
        const IntRect part = ClipRect(form.Upright(placed.Rect()), box);
        if (placed.IsImage() || part.IsEmpty()) continue;
        const SoftwareImage& picture = PictureOf(*placed.glyph, ink);
        if (!MemImgIsValid(picture)) continue;
        for (int y = part.top; y < part.bottom; ++y)
            for (int x = part.left; x < part.right; ++x) {
                // Leads from a pixel of the upright text back to the layout. For vertical text 20
                // high, the upright pixel (3, 7) comes from (7, 16).
                const IntPoint from = form.vertical ? IntPoint{y, form.textHeight - 1 - x} : IntPoint{x, y};
                // Empty cells are skipped, so a glyph's rectangle can't erase its neighbour. Where
                // two glyphs cover a pixel, the later one replaces the earlier, and the pixel is
                // blended once, in Put.
                if (CellAt(placed, from.x, from.y))
                    std::memcpy(image.At(x - box.left, y - box.top),
                                picture.At(from.x - placed.x, from.y - placed.y), bytes);
            }
    }
}

void Put(SoftwareTarget target, const SoftwareImage& image, const IntRect& box, const TextForm& form) {
    // Corners are rounded after they are placed on the screen, so a stretched text gets its size
    // from the rounded corners.
    const auto place = [&](int x, int y) {
        const PointF point = form.OnScreen({double(x), double(y)});
        return IntPoint{PixelEdge(point.x), PixelEdge(point.y)};
    };
    const IntPoint first = place(box.left, box.top), second = place(box.right, box.bottom);
    // A rotated text is placed by its middle, the others by their corners.
    const IntPoint middle = place(box.left + box.Width() / 2, box.top + box.Height() / 2);
    if (form.angle != 0)
        MemImgRotateBlit(target, image, middle.x, middle.y, float(form.angle), float(form.rateX),
                         float(form.rateY), true, false, false, nullptr);
    else if (form.rateX != 1 || form.rateY != 1)
        MemImgStretchBlit(target, image, first.x, first.y, second.x, second.y, true, nullptr);
    else
        MemImgBlit(target, image, first.x, first.y, true, nullptr);
}

void DrawAsWhole(SoftwareTarget target, SoftwareImage& scratch, const TextLayout& layout,
                 const TextForm& form, const Ink& ink) {
    IntRect box;
    for (const PlacedGlyph& placed : layout.glyphs)
        if (!placed.IsImage()) box = RectAround(box, form.Upright(placed.Rect()));
    // Without scaling or rotation the draw area only has to be moved to be compared with the text,
    // so a long text costs no more than its visible part.
    if (form.rateX == 1 && form.rateY == 1 && form.angle == 0)
        box = ClipRect(box, Moved(target.state.area, -PixelEdge(form.x), -PixelEdge(form.y)));
    // Cuts what is left to the size limit, counted from the top left: of a scaled text 5000 pixels
    // wide, the first 4096 are drawn.
    box = ClipRect(box, Moved({0, 0, LargestSide, LargestSide}, box.left, box.top));
    if (box.IsEmpty()) return;
    SoftwareImage image = ink.Clear(scratch, {box.Width(), box.Height()});
    if (!MemImgIsValid(image)) return;
    Font_RenderToTempImage(image, box, layout, form, ink);
    DrawInside(form.ScreenBox(box), [&](GraphicsBackend&) { Put(target, image, box, form); });
}

// Needs a plain form and glyphs that stand apart, as the caller checks: each picture is blended
// straight into the target, and a shared pixel would be blended twice.
void DrawOneByOne(SoftwareTarget target, const TextLayout& layout, const TextForm& form, const Ink& ink) {
    const IntPoint start{PixelEdge(form.x), PixelEdge(form.y)};
    for (const PlacedGlyph& placed : layout.glyphs) {
        if (placed.IsImage()) continue;
        const SoftwareImage& picture = PictureOf(*placed.glyph, ink);
        const IntRect box = Moved(placed.Rect(), start.x, start.y);
        if (MemImgIsValid(picture))
            DrawInside(box, [&](GraphicsBackend&) {
                MemImgBlit(target, picture, box.left, box.top, true, nullptr);
            });
    }
}

} // namespace

void DrawGlyphCells(const FontRecord& font, const TextLayout& layout, const TextForm& form,
                    TextColors colors) {
    const std::optional<SoftwareTextImages> images = GetSoftwareTextImages();
    if (!images) return;
    // Brightness goes into the colours, and the drawing then uses a copy of the state at full
    // brightness, or it would count twice. As pictures are kept by their dimmed colours, a text
    // that fades needs a new picture for each step.
    std::optional<SoftwareDrawState> white; // the text's colours are dimmed instead
    if (images->state.HasBright()) {
        colors = colors.DimmedBy(images->state.bright);
        MemImgSetBright(white.emplace(images->state), ColorBits);
    }
    const SoftwareTarget target{images->target, white ? *white : images->state};
    const Ink ink{font.settings.type, images->target.shared->format, colors};
    // Ink with alpha and ink with a key colour use separate scratch images, so a change between
    // them doesn't force Clear to make a new one.
    if (form.IsPlain() && StandApart(layout.glyphs))
        DrawOneByOne(target, layout, form, ink);
    else
        DrawAsWhole(target, ink.HasAlpha() ? images->withAlpha : images->withKey, layout, form, ink);
}

} // namespace ReRuv
