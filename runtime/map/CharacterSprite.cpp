/*
 * Draws a character on the map: its shadow, its picture and the overlays on it. The sheet layout,
 * direction and walking picture choose a cell of the image, and AreaOf finds the place it covers
 * from the character's feet. On looping maps the same area may be seen several times, so
 * MapProjection lists the copies and everything is drawn once for each. SheetColumn and SheetCell
 * work on plain numbers, without reading the game's state.
 */
#include "runtime/map/CharacterSprite.h"

#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/ScreenColor.h"
#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/map/CharacterEffects.h"
#include "runtime/map/CharacterMovement.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/MapImages.h"
#include "runtime/presentation/images/TonedDraw.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

constexpr int SheetRows = 4; // down, left, right, up

bool HasDiagonalSheets() { return Game().basicData.Byte(ImageDirectionsByte) == 8; }

const CutGraphic* ImageOf(const Game_Character& character) {
    // A character that shows a map tile takes its picture from the first tile image; graphicFile
    // is then not the source.
    return MapImage(character.shownTile >= 0 ? Game().map.tileFileNames[0] : character.graphicFile);
}

// How many pictures a sheet has side by side for one direction.
int SheetColumns(int layout, int patterns) {
    // Layout 2 has a full set for standing and one for walking, layout 1 a single standing picture
    // before the walking ones, layout 0 just one set.
    return layout == 2 ? 2 * patterns : layout == 1 ? patterns + 1 : layout == 0 ? patterns : 1;
}

CharacterSheet CutSheet(const Game_Character& character, const CutGraphic& image) {
    if (character.shownTile >= 0) return {1, 1, 1, Game().values.chipSize, Game().values.chipSize};
    if (character.layout == -1) return {1, 1, 1, image.width, image.height};
    // Diagonal directions double the columns and not the rows. Layout 0 with 3 patterns then has 6
    // columns and 24 cells, and an image 192 pixels wide gives cells of 32.
    const int columns = SheetColumns(character.layout, PatternCount()) * (HasDiagonalSheets() ? 2 : 1);
    return {columns, SheetRows, columns * SheetRows, image.width / columns, image.height / SheetRows};
}

int ShownCell(const Game_Character& character, const CharacterSheet& sheet) {
    // A fixed cell wins over direction and animation. Cell 0 and numbers past the end of the sheet
    // leave the choice to the animation.
    if (character.fixedCell >= 1 && character.fixedCell < sheet.cells) return character.fixedCell;
    if (sheet.cells <= 1) return 0;
    const int patterns = PatternCount();
    const int column = SheetColumn(character.layout, patterns, character.pattern, character.walks);
    return SheetCell(character.layout, patterns, HasDiagonalSheets(), character.direction, column);
}

ImagePart ShownPart(const Game_Character& character, const CutGraphic& image, const CharacterSheet& sheet) {
    const int width = sheet.cellWidth, height = sheet.cellHeight;
    if (character.shownTile >= 0)
        return {image.graph, character.shownTile % BaseTileColumns * width,
                character.shownTile / BaseTileColumns * height, width, height};
    const int cell = ShownCell(character, sheet);
    return {image.graph, cell % sheet.columns * width, cell / sheet.columns * height, width, height};
}

int ErasedOpacity(const Game_Character& character) { // shown opacity, less what a running erase takes
    const int opacity = ShownOpacity(character);
    // The party has negative ids and no erase data. This test must come before the cast, which is
    // valid only for events.
    if (character.id < 0) return opacity;
    const auto& event = static_cast<const Game_Event&>(character);
    if (event.eraseLeft < 0) return opacity;
    // With opacity 200 and 5 of 20 erase frames left, 50 is shown. An erase without duration hides
    // the event at once.
    return event.eraseTotal > 0 ? int(int64_t(opacity) * event.eraseLeft / event.eraseTotal) : 0;
}

// What the nearest copy of a character covers, in game pixels from the upper left corner of the view.
struct CoveredArea {
    ReRuv::IntRect image, shadow; // the same for a character without a shadow

    // Both parts count for the search of copies, so that a copy is still drawn when nothing but
    // its shadow reaches into the view.
    ReRuv::IntRect Whole() const {
        return {std::min(image.left, shadow.left), std::min(image.top, shadow.top),
                std::max(image.right, shadow.right), std::max(image.bottom, shadow.bottom)};
    }
};

CoveredArea AreaOf(const Game_Character& character, const CharacterSheet& sheet) {
    const Game_Map& map = Game().map;
    const SystemState& state = Game().state;
    const auto [swingX, swingY] = SwingOffset(character);
    const int width = int(int64_t(sheet.cellWidth) * state.characterPercentX / 100);
    const int height = int(int64_t(sheet.cellHeight) * state.characterPercentY / 100);
    const int middle = character.ScreenX(map.loopX);
    // Anchored at the middle of the feet, so a larger picture grows upwards and to both sides. A
    // cell of 32 by 48 at 100 percent, with its feet at 100, 200, begins at 84, 152.
    const int left = middle - width / 2 + swingX, top = character.ScreenY(map.loopY) - height + swingY;
    const ReRuv::IntRect image{left, top, left + width, top + height};
    if (character.Shadow() == 0) return {image, image};
    const int chipSize = Game().values.chipSize, feet = character.SortY();
    // The swing is left out here: the shadow stays on the ground while the picture shakes.
    return {image,
            {middle - ShadowWidth(chipSize) / 2, feet - ShadowHeight(chipSize) / 2,
             middle + ShadowWidth(chipSize) / 2, feet + ShadowHeight(chipSize) / 2}};
}

void DrawShadow(const MapProjection& projection, const ReRuv::IntRect& area, int64_t across, int down) {
    // The edges are projected and the radii taken from them, so the oval follows the scale of the
    // projection.
    const int left = projection.ScreenX(area.left + across), right = projection.ScreenX(area.right + across);
    const int top = projection.ScreenY(area.top + down), bottom = projection.ScreenY(area.bottom + down);
    ReRuv::DrawOvalPrimitive((left + right) / 2, (top + bottom) / 2, (right - left) / 2, (bottom - top) / 2,
                             ReRuv::GetScreenColorValue(0, 0, 0), true);
}

struct ImageStack { // a character's image and its overlays, drawn at one place
    std::array<ImagePart, 6> parts;
    size_t count = 0;

    void Draw(const MapProjection& projection, const ReRuv::IntRect& area, int64_t across, int down) const {
        for (size_t i = 0; i < count; ++i)
            DrawOnMap(projection, parts[i], area.left + across, area.top + down, area.right - area.left,
                      area.bottom - area.top);
    }
};

void AddOverlays(const Game_Character& character, const CutGraphic& base, ImageStack& images) {
    for (const std::string& name : character.overlayFiles) {
        // The base takes one of the six places, so five overlays fit; further ones are left out.
        if (images.count == images.parts.size()) return;
        const CutGraphic* overlay = MapImage(name);
        if (!overlay) continue;
        const int width = overlay->width, height = overlay->height;
        if ((width != base.width || height != base.height) && IsNewFault("overlay " + name)) {
            ShowRuntimeError(ReRuv::FormatText(
                GetMessageText("重ねキャラチップのサイズがベースと異なります！ > 横%d 縦%d (ベース %d x %d)"),
                width, height, base.width, base.height));
            return; // the report may have let all images be loaded anew
        }
        // Copies the cut of the base and changes just the image, so an overlay shows the same
        // cell. The base must therefore be in place 0 before this is called.
        ImagePart part = images.parts[0];
        part.graph = overlay->graph;
        images.parts[images.count++] = part;
    }
}

} // namespace

int SheetColumn(int layout, int patterns, int pattern, bool inMotion) {
    switch (layout) {
    case 0: return pattern;
    // Column 0 is the standing picture, so walking picture 1 lies in column 2.
    case 1: return inMotion ? pattern + 1 : 0;
    case 2: return inMotion ? pattern + patterns : pattern;
    default: return 0;
    }
}

int SheetCell(int layout, int patterns, bool diagonals, int direction, int column) {
    // The row for each direction: in sheets with diagonal directions, and in sheets without.
    static constexpr std::array<int, 10> Rows = {0, 0, 0, 1, 1, 0, 2, 2, 3, 3};
    // Without diagonal pictures, 1 and 3 use the row for down, 7 and 9 the row for up.
    static constexpr std::array<int, 10> StraightRows = {0, 0, 0, 0, 1, 0, 2, 3, 3, 3};
    // Numbers that are no direction show the character facing down.
    const int place = direction >= 0 && direction < 10 ? direction : 2;
    const int columns = SheetColumns(layout, patterns);
    if (!diagonals) return StraightRows[place] * columns + column;
    const bool isDiagonal = place % 2 == 1 && place != 5;
    // Diagonals lie in the right half of their row. With 3 columns, direction 9 and column 1 this
    // gives 3 * 6 + 1 + 3 = 22; direction 8 gives 19.
    return Rows[place] * columns * 2 + column + (isDiagonal ? columns : 0);
}

CharacterSheet ChipOf(const Game_Character& character) {
    const CutGraphic* image = ImageOf(character);
    // Without an image the caller gets a default sheet and has to be ready for that.
    return image ? CutSheet(character, *image) : CharacterSheet{};
}

MapCopies CopiesDown(const MapProjection& projection, const Game_Character& character,
                     const CharacterSheet& sheet) {
    return projection.CopiesDown(AreaOf(character, sheet).Whole());
}

void DrawCharacterSprite(const Game_Character& character, const std::array<int, 3>& brightness, int down) {
    // Also holds for characters that show a tile: without a file name they aren't drawn.
    if (character.graphicFile.empty()) return;
    const int opacity = ErasedOpacity(character);
    if (opacity < 1) return;
    const CutGraphic* image = ImageOf(character);
    if (!image) return;

    const CharacterSheet sheet = CutSheet(character, *image);
    const MapProjection projection = MapProjection::Now();
    const CoveredArea area = AreaOf(character, sheet);
    const MapCopies copies = projection.CopiesAcross(area.Whole());
    // Leaves before the overlays are looked up, so characters out of view don't cause them to be
    // loaded.
    if (copies.first > copies.last) return;
    const auto forEachCopy = [&](const auto& draw) {
        for (int64_t across = copies.first; across <= copies.last; across += copies.step) draw(across);
    };

    ImageStack images;
    images.parts[images.count++] = ShownPart(character, *image, sheet);
    if (!character.overlayFiles.empty()) AddOverlays(character, *image, images);

    ScreenMask& mask = Game().screenMask;
    // The mask covers shadow and picture alike, and is switched off again below so that it doesn't
    // affect what is drawn next.
    if (character.masked) mask.SetScreenMaskActive(true);
    if (character.Shadow() > 0) {
        // The shadow fades with the character: at opacity 128 it has about half its usual
        // strength.
        ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, ShadowAlpha * opacity / 255);
        // Shadows of all copies come first, so that none falls on the picture of a neighbouring
        // copy.
        forEachCopy([&](int64_t across) { DrawShadow(projection, area.shadow, across, down); });
    }

    DrawToned(
        {DrawBlendOf(character.displayMode), opacity, EffectTone(character), brightness, brightness},
        [&] { forEachCopy([&](int64_t across) { images.Draw(projection, area.image, across, down); }); });

    if (character.masked) mask.SetScreenMaskActive(false);
    // Sets the brightness for the drawing that follows, whatever the toned drawing left behind.
    ReRuv::SetBrightColor(brightness[0], brightness[1], brightness[2]);
}

} // namespace Tarnel
