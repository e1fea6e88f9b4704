/*
 * Finds a font for a request, sets it to a line height and draws its glyphs with FreeType as bits
 * or greys. `FontFace::Open` gets a source from the catalog, `OpenFile` maps it, and `SetHeight`
 * must succeed before the face is handed out, because drawing and measures need a chosen size.
 * `Render` takes the glyph from the face itself or from a lender, exchanges it for its vertical
 * form in turned text, and `RenderGlyph` loads, reshapes, draws and copies it. Opening and closing
 * of faces shares one lock across the process.
 */
#include "platform/font/FontFace.h"

#include "platform/font/VerticalForms.h"
#include "platform/system/Files.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <unordered_set>
#include <utility>

namespace Platform {
namespace {

constexpr int BoldFrom = 550;                      // weights above ask for a bold face
constexpr char32_t FirstUprightCharacter = 0x1100; // in vertical text; characters before it lie on their side
constexpr size_t MostLenders = 8;
constexpr int HighestLine = 8192;
constexpr int WidestGlyph = 4;     // in heights of a line, whatever a font claims
// As a 16.16 tangent: 0x366A / 0x10000 is about 0.2126, so a point 100 units above the base line
// moves about 21 to the right.
constexpr FT_Fixed Slant = 0x366A; // 12 degrees

// FreeType lets several threads use their own faces, but not open or close any at the same time.
std::mutex libraryLock;

// Made on first use, with `libraryLock` held by the callers. If FreeType does not start, this
// stays null for good, which is why callers test it.
FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// The deleter owns a share of the mapped bytes because FT_New_Memory_Face does not copy them. A
// unique_ptr calls its deleter before destroying it, so the bytes are still there during
// FT_Done_Face.
struct FaceCloser {
    std::shared_ptr<const uint8_t> file; // the face reads its glyphs from there

    void operator()(FT_Face face) const {
        // The mutex is not recursive: an `OpenFace` that holds a face must not be destroyed by
        // code that already has this lock.
        std::lock_guard guard(libraryLock);
        FT_Done_Face(face);
    }
};
using OpenFace = std::unique_ptr<FT_FaceRec, FaceCloser>;

OpenFace OpenFile(const FontSource& source) {
    std::lock_guard guard(libraryLock);
    FT_Face face = nullptr;
    const auto file = File::Open(source.path, File::Mode::Read);
    const auto bytes = file ? file->Map() : nullptr;
    if (!bytes || !Library() ||
        FT_New_Memory_Face(Library(), bytes.get(), FT_Long(file->Size()), source.index, &face) != 0)
        return nullptr;
    // FreeType selects a Unicode map by itself if the font has one. Symbol fonts may have none,
    // and without a map every character would give glyph 0.
    if (!face->charmap) FT_Select_Charmap(face, FT_ENCODING_MS_SYMBOL);
    return OpenFace(face, {bytes});
}

// Rounds to the nearest pixel: 1024 units of a font with 2048 to the em are 12 pixels at 24 pixels
// per em. The lower bound of 1 avoids a division by zero for faces that state no units.
int Scaled(FT_Face face, int units) {
    return int(
        std::lround(double(units) * face->size->metrics.x_ppem / std::max<int>(face->units_per_EM, 1)));
}

struct VerticalUnits { // in font units, as Windows counts them
    int ascent = 0, descent = 0, lineGap = 0;
};

VerticalUnits VerticalUnitsOf(FT_Face face) {
    // FreeType counts the descender upwards, so it is negative below the base line; here descent
    // is a positive distance.
    VerticalUnits units{face->ascender, -face->descender, 0};
    const auto* header = static_cast<const TT_HoriHeader*>(FT_Get_Sfnt_Table(face, FT_SFNT_HHEA));
    const auto* system = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    const int typographic = header ? header->Ascender - header->Descender + header->Line_Gap : 0;
    // FreeType marks a missing OS/2 table with version 0xFFFF. Then, or when both Windows values
    // are 0, the ascender and descender of the face stay in use.
    if (system && system->version != 0xFFFF && system->usWinAscent + system->usWinDescent > 0)
        units.ascent = system->usWinAscent, units.descent = system->usWinDescent;
    // The gap is what the header asks for beyond the Windows height: 1800 + 200 + 100 = 2100
    // against 1850 + 210 = 2060 leaves 40. It is 0 where the Windows values are already larger.
    units.lineGap = std::max(0, typographic - units.ascent - units.descent);
    return units;
}

// Bitmap fonts have only fixed sizes. On a tie the one listed first wins: of 12 and 16, a height
// of 14 takes 12 if that comes first. False when there are none.
bool SelectNearestStrike(FT_Face face, int height) {
    int best = -1;
    for (int i = 0; i < face->num_fixed_sizes; ++i)
        if (best < 0 || std::abs(face->available_sizes[i].height - height) <
                            std::abs(face->available_sizes[best].height - height))
            best = i;
    return best >= 0 && FT_Select_Size(face, best) == 0;
}

// Chooses the size for a line of this height. The letters of a font are smaller than the line, by its own
// room above and below. Those of a stand-in fill it, as in the fonts that it replaces: games rely on a kana
// of size 24 being 24 pixels wide.
bool SelectHeight(FT_Face face, int height, bool standsIn) {
    if (!FT_IS_SCALABLE(face)) return SelectNearestStrike(face, height);
    const VerticalUnits units = VerticalUnitsOf(face);
    const double whole = standsIn ? face->units_per_EM : std::max(units.ascent + units.descent, 1);
    const int letters = int(std::lround(height * double(face->units_per_EM) / whole));
    return FT_Set_Pixel_Sizes(face, 0, FT_UInt(std::clamp(letters, 1, 4096))) == 0;
}

// Control characters, and marks that only tell how others are shown.
bool IsInvisible(char32_t character) {
    // Both ends belong to a range. `Render` asks only after the face and the lenders have failed,
    // so a glyph that a font does have for such a character is still drawn.
    constexpr std::pair<char32_t, char32_t> Ranges[] = {
        {0, 0x1F},        {0x7F, 0x9F},     {0xAD, 0xAD},     {0x200B, 0x200F},  {0x2028, 0x202E},
        {0x2060, 0x206F}, {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xE0000, 0xE0FFF}};
    return std::ranges::any_of(
        Ranges, [&](const auto& range) { return character >= range.first && character <= range.second; });
}

// A font that a game brings may have glyphs of any size. Long and thin ones exist, so the area counts.
bool IsOversized(const FT_Bitmap& bitmap, int lineHeight) {
    constexpr int SmallestLine = 16;
    // A line of 24 gives a side of 96 and so 9216 pixels: a dash of 400 x 20 passes. Lines below
    // 16 count as 16, since small sizes would otherwise leave very little room.
    const uint64_t side = uint64_t(WidestGlyph) * uint64_t(std::max(lineHeight, SmallestLine));
    return uint64_t(bitmap.width) * bitmap.rows > side * side;
}

// Hints move lines onto whole pixels. In some fonts that leaves nothing of a thin one, such as an underscore.
bool IsFlattened(FT_GlyphSlot slot) {
    // Bitmaps have no outline to judge, and an outline without points is simply empty, like a
    // space.
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE || slot->outline.n_points == 0) return false;
    FT_BBox box{};
    FT_Outline_Get_CBox(&slot->outline, &box);
    return box.xMin == box.xMax || box.yMin == box.yMax;
}

void CopyBits(const FT_Bitmap& from, GlyphPicture& to) {
    // Ten pixels need (10 + 7) / 8 = 2 bytes. FreeType's rows may be longer than that, so they are
    // copied one by one. Width and height must be set before.
    to.pitch = (to.width + 7) / 8;
    to.pixels.assign(size_t(to.pitch) * size_t(to.height), 0);
    for (int y = 0; y < to.height; ++y)
        std::copy_n(from.buffer + ptrdiff_t(y) * from.pitch, to.pitch,
                    to.pixels.begin() + ptrdiff_t(y) * to.pitch);
}

void CopyGreys(const FT_Bitmap& from, int top, GlyphPicture& to) {
    to.pitch = to.width;
    to.pixels.resize(size_t(to.pitch) * size_t(to.height));
    for (int y = 0; y < to.height; ++y)
        for (int x = 0; x < to.width; ++x) {
            const uint8_t* row = from.buffer + ptrdiff_t(y) * from.pitch;
            // In a bit row, pixel 10 is bit 5 of byte 1, as the highest bit comes first. Bits
            // become 0 or 255 and so end as 0 or `top`.
            const int grey =
                from.pixel_mode == FT_PIXEL_MODE_MONO ? (row[x / 8] >> (7 - x % 8) & 1) * 255 : row[x];
            // Adding 127 rounds to the nearest step, and 255 gives exactly `top`. For 16 steps, 7
            // becomes 239 / 255 = 0 and 8 becomes 255 / 255 = 1.
            to.pixels[size_t(y * to.pitch + x)] = uint8_t((grey * top + 127) / 255);
        }
}

VerticalForms VerticalFormsOf(FT_Face face) {
    constexpr FT_ULong Substitutions = FT_MAKE_TAG('G', 'S', 'U', 'B'), LargestTable = 16 << 20;
    FT_ULong size = 0;
    // Without a buffer this call only reports the size. A font without the table, or with one
    // above the limit, gets an empty table, for which `VerticalForms` returns every glyph
    // unchanged.
    if (FT_Load_Sfnt_Table(face, Substitutions, 0, nullptr, &size) != 0 || size > LargestTable) size = 0;
    std::vector<uint8_t> table(size);
    if (size > 0 && FT_Load_Sfnt_Table(face, Substitutions, 0, table.data(), &size) != 0) table.clear();
    return VerticalForms(std::move(table));
}

class FreetypeFace : public FontFace {
public:
    // Bold and italic are made here only if the source does not have them already: weight 700
    // thickens a plain face but leaves a bold one alone.
    FreetypeFace(OpenFace opened, const FontRequest& request, const FontSource& source)
        : face(std::move(opened)), weight(request.weight), bolder(request.weight > BoldFrom && !source.bold),
          slanted(request.italic && !source.italic), turned(request.face.starts_with('@')),
          standsIn(source.standsIn) {}

    bool SetHeight(int height) override {
        wantedHeight = std::clamp(height, 1, HighestLine);
        if (!SelectHeight(face.get(), wantedHeight, standsIn)) return false;
        lenders.clear(); // they have the old size
        asked.clear();
        // The keys are face pointers. A lender opened later could get the address of one just
        // closed and would then be given the wrong forms.
        verticalForms.clear();
        const FT_Size_Metrics& size = face->size->metrics;
        if (!FT_IS_SCALABLE(face.get())) {
            // These sizes are in 64ths of a pixel. An ascender of 768 and a descender of -256 give
            // an ascent of 12 and a height of 16.
            measures.ascent = int(size.ascender >> 6);
            measures.height = int((size.ascender - size.descender) >> 6);
            measures.widestGlyph = int(size.max_advance >> 6);
            return true;
        }
        measures.widestGlyph =
            std::min(Scaled(face.get(), int(face->bbox.xMax - face->bbox.xMin)), WidestGlyph * wantedHeight);
        if (standsIn) {
            measures.height = size.y_ppem;
            measures.ascent = measures.height - measures.height * 9 / 64;
            return true;
        }
        const VerticalUnits units = VerticalUnitsOf(face.get());
        measures.ascent = Scaled(face.get(), units.ascent);
        measures.height = Scaled(face.get(), units.ascent + units.descent);
        measures.internalLeading = std::max(measures.height - int(size.y_ppem), 0);
        measures.externalLeading = Scaled(face.get(), units.lineGap);
        return true;
    }

    const FontMeasures& Measures() const override { return measures; }
    bool HasOutlines() const override { return FT_IS_SCALABLE(face.get()); }

    bool Render(char32_t character, char32_t selector, GlyphDepth depth, GlyphPicture& picture) override {
        FT_Face from = face.get();
        FT_UInt glyph = GlyphIndex(from, character, selector);
        if (glyph == 0) {
            if (const FT_Face lender = FaceWith(character)) {
                from = lender;
                // A glyph number means something only in its own face, so `from` and `glyph`
                // change together. The variation selector is not applied to a lender.
                glyph = FT_Get_Char_Index(from, character);
            } else if (IsInvisible(character)) {
                return false;
            } // else glyph 0, the box for missing characters
        }
        const bool lies = turned && character >= FirstUprightCharacter;
        return RenderGlyph(from, lies ? VerticalForm(from, glyph) : glyph, lies, depth, picture);
    }

    bool HasKerning() const override { return FT_HAS_KERNING(face.get()); }

    int Kerning(char32_t first, char32_t second) override {
        const FT_UInt left = GlyphIndex(face.get(), first), right = GlyphIndex(face.get(), second);
        FT_Vector units{};
        // Pairs are looked up in the main face alone; if it lacks either character there is no
        // kerning, even when a lender draws it.
        if (!left || !right || FT_Get_Kerning(face.get(), left, right, FT_KERNING_UNSCALED, &units) != 0)
            return 0;
        return Scaled(face.get(), int(units.x));
    }

private:
    // Tries the variant first, then the symbol range, where 'A' (0x41) is looked up as 0xF041,
    // then the plain character. An unknown variant thus falls back to the usual glyph; 0 means
    // missing.
    static FT_UInt GlyphIndex(FT_Face from, char32_t character, char32_t selector = 0) {
        FT_UInt glyph = selector ? FT_Face_GetCharVariantIndex(from, character, selector) : 0;
        const bool hasSymbols = from->charmap && from->charmap->encoding == FT_ENCODING_MS_SYMBOL;
        if (!glyph && hasSymbols && character < 0x100) // most keep the symbols for letters there
            glyph = FT_Get_Char_Index(from, character + 0xF000);
        return glyph ? glyph : FT_Get_Char_Index(from, character);
    }

    FT_UInt VerticalForm(FT_Face from, FT_UInt glyph) {
        if (!verticalForms.contains(from)) verticalForms.emplace(from, VerticalFormsOf(from));
        return FT_UInt(verticalForms.at(from).Of(int(glyph)));
    }

    // Fonts borrow what they lack, so that a Latin font writes Japanese names too.
    FT_Face FaceWith(char32_t character) {
        for (const OpenFace& lender : lenders)
            if (FT_Get_Char_Index(lender.get(), character)) return lender.get();
        // A character starts at most one search per size, so one that no font has does not cost a
        // search each time it is drawn. Once the lenders are full, only those already open are
        // used.
        if (lenders.size() >= MostLenders || !asked.insert(character).second) return nullptr;
        const auto source = FindFontWith(character, weight);
        OpenFace opened = source ? OpenFile(*source) : nullptr;
        // The catalog's answer is checked against the file itself. The lender gets the letter size
        // of the main face, not its line height, so that borrowed letters match their neighbours.
        if (!opened || !FT_Get_Char_Index(opened.get(), character) ||
            FT_Set_Pixel_Sizes(opened.get(), 0, std::max<FT_UInt>(face->size->metrics.y_ppem, 1)) != 0)
            return nullptr;
        return lenders.emplace_back(std::move(opened)).get();
    }

    void Shape(FT_Face from, bool lies) {
        FT_Outline& outline = from->glyph->outline;
        // Widens strokes only sideways, by one pixel plus one for each full 50 pixels of letter
        // size: 1 at size 24, 2 at 50. The factor 64 turns pixels into outline units.
        if (bolder) FT_Outline_EmboldenXY(&outline, (from->size->metrics.x_ppem / 50 + 1) * 64, 0);
        if (slanted) {
            const FT_Matrix shear{0x10000, Slant, 0, 0x10000};
            FT_Outline_Transform(&outline, &shear);
        }
        if (!lies) return;
        // Turns counterclockwise: (x, y) becomes (-y, x). It must come after the slant, which
        // would otherwise lean along the wrong axis.
        const FT_Matrix quarterTurn{0, -0x10000, 0x10000, 0};
        FT_Outline_Transform(&outline, &quarterTurn);
        const int letters = from->size->metrics.y_ppem;
        const int above = measures.height > 0 ? letters * measures.ascent / measures.height : letters;
        // Brings the turned square back to where the upright one was. With letters of 24 and 21 of
        // them above the base line, it moves 21 to the right and 3 down.
        FT_Outline_Translate(&outline, above * 64, (above - letters) * 64);
    }

    bool RenderGlyph(FT_Face from, FT_UInt glyph, bool lies, GlyphDepth depth, GlyphPicture& picture) {
        const bool bits = depth == GlyphDepth::Bits;
        const bool reshaped = bolder || slanted || lies;
        FT_Int32 flags = bits ? FT_LOAD_TARGET_MONO : FT_LOAD_TARGET_NORMAL;
        // Embedded bitmaps serve only plain one-bit glyphs, since just an outline can be smoothed
        // or reshaped. Faces without outlines must not get this flag, as they have nothing else to
        // load.
        if (FT_IS_SCALABLE(from) && (!bits || reshaped)) flags |= FT_LOAD_NO_BITMAP;
        if (FT_Load_Glyph(from, glyph, flags) != 0) return false;
        const FT_GlyphSlot slot = from->glyph;
        // The second load replaces the glyph in the same slot, so `slot` stays valid.
        if (IsFlattened(slot) && FT_Load_Glyph(from, glyph, flags | FT_LOAD_NO_HINTING) != 0) return false;
        if (IsOversized(slot->bitmap, wantedHeight)) return false; // checked before the glyph is drawn
        picture = {};
        // Adding 32 rounds 64ths to the nearest pixel: 800, or 12.5 pixels, gives 13. A lying
        // glyph advances by the full letter size.
        picture.advance = lies ? int(from->size->metrics.y_ppem) : int((slot->advance.x + 32) >> 6);
        if (slot->format == FT_GLYPH_FORMAT_OUTLINE) {
            if (reshaped) Shape(from, lies);
            if (FT_Render_Glyph(slot, bits ? FT_RENDER_MODE_MONO : FT_RENDER_MODE_NORMAL) != 0) return false;
        }
        const FT_Bitmap& bitmap = slot->bitmap;
        picture.width = int(bitmap.width);
        picture.height = int(bitmap.rows);
        picture.left = slot->bitmap_left;
        picture.top = slot->bitmap_top;
        // A space succeeds with an advance but no pixels.
        if (picture.width == 0 || picture.height == 0) return true;
        const bool hasBits = bitmap.pixel_mode == FT_PIXEL_MODE_MONO;
        // Bits can be widened to greys, which a bitmap font needs, but greys are not reduced to
        // bits: that case fails.
        if (bits && hasBits)
            CopyBits(bitmap, picture);
        else if (!bits && (hasBits || bitmap.pixel_mode == FT_PIXEL_MODE_GRAY))
            CopyGreys(bitmap, depth == GlyphDepth::Grey16 ? 16 : 64, picture);
        else
            return false;
        return true;
    }

    OpenFace face;
    std::vector<OpenFace> lenders;
    std::unordered_set<char32_t> asked; // characters for which lenders were looked for
    std::map<FT_Face, VerticalForms> verticalForms;
    FontMeasures measures;
    int wantedHeight = 1, weight;
    bool bolder, slanted; // made by changing the outlines of the plain face
    bool turned;          // lies on its side, for text that is turned as a whole
    bool standsIn;
};

} // namespace

bool IsWholeFontFile(std::span<const uint8_t> bytes) {
    std::lock_guard guard(libraryLock);
    for (FT_Long index = 0, count = 1; index < count; ++index) {
        FT_Face face = nullptr;
        if (!Library() ||
            FT_New_Memory_Face(Library(), bytes.data(), FT_Long(bytes.size()), index, &face) != 0)
            return false;
        // The number of faces is known only once the first is open: a collection of three raises
        // the count from 1 to 3.
        count = std::max(count, face->num_faces);
        // Closed directly, because a `FaceCloser` would wait for the lock that is held here.
        FT_Done_Face(face);
    }
    return true;
}

std::unique_ptr<FontFace> FontFace::Open(const FontRequest& request) {
    std::string_view name = request.face;
    // Only the lookup drops the "@"; `request` keeps it, and the constructor reads it there. A
    // lone "@" gives the default font, turned.
    if (name.starts_with('@')) name.remove_prefix(1);
    if (name.empty()) name = "ＭＳ ゴシック";
    const auto source = FindFont(name, request.script, request.weight, request.italic);
    OpenFace face = source ? OpenFile(*source) : nullptr;
    if (!face) return nullptr;
    auto font = std::make_unique<FreetypeFace>(std::move(face), request, *source);
    if (!font->SetHeight(request.height)) return nullptr;
    return font;
}

} // namespace Platform
