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
    return MapImage(character.shownTile >= 0 ? Game().map.tileFileNames[0] : character.graphicFile);
}

// How many pictures a sheet has side by side for one direction.
int SheetColumns(int layout, int patterns) {
    return layout == 2 ? 2 * patterns : layout == 1 ? patterns + 1 : layout == 0 ? patterns : 1;
}

CharacterSheet CutSheet(const Game_Character& character, const CutGraphic& image) {
    if (character.shownTile >= 0) return {1, 1, 1, Game().values.chipSize, Game().values.chipSize};
    if (character.layout == -1) return {1, 1, 1, image.width, image.height};
    const int columns = SheetColumns(character.layout, PatternCount()) * (HasDiagonalSheets() ? 2 : 1);
    return {columns, SheetRows, columns * SheetRows, image.width / columns, image.height / SheetRows};
}

int ShownCell(const Game_Character& character, const CharacterSheet& sheet) {
    if (character.fixedCell >= 1 && character.fixedCell < sheet.cells) return character.fixedCell;
    if (sheet.cells <= 1) return 0;
    const int patterns = PatternCount();
    const int column = SheetColumn(character.layout, patterns, character.pattern, character.IsInMotion());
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
    if (character.id < 0) return opacity;
    const auto& event = static_cast<const Game_Event&>(character);
    if (event.eraseLeft < 0) return opacity;
    return event.eraseTotal > 0 ? int(int64_t(opacity) * event.eraseLeft / event.eraseTotal) : 0;
}

void DrawShadow(const Game_Character& character, const MapProjection& projection, int middle, int opacity) {
    const int chipSize = Game().values.chipSize, feet = character.SortY();
    const int left = projection.ScreenX(middle - ShadowWidth(chipSize) / 2);
    const int right = projection.ScreenX(middle + ShadowWidth(chipSize) / 2);
    const int top = projection.ScreenY(feet - ShadowHeight(chipSize) / 2);
    const int bottom = projection.ScreenY(feet + ShadowHeight(chipSize) / 2);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, ShadowAlpha * opacity / 255);
    ReRuv::DrawOvalPrimitive((left + right) / 2, (top + bottom) / 2, (right - left) / 2, (bottom - top) / 2,
                             ReRuv::GetScreenColorValue(0, 0, 0), true);
}

struct PlacedImages { // a character's image and its overlays, drawn at one place
    std::array<ImagePart, 6> parts;
    size_t count = 0;
    int64_t left = 0, top = 0;
    int width = 0, height = 0;

    void Draw(const MapProjection& projection) const {
        for (size_t i = 0; i < count; ++i) DrawOnMap(projection, parts[i], left, top, width, height);
    }
};

void AddOverlays(const Game_Character& character, const CutGraphic& base, PlacedImages& images) {
    for (const std::string& name : character.overlayFiles) {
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
        ImagePart part = images.parts[0];
        part.graph = overlay->graph;
        images.parts[images.count++] = part;
    }
}

} // namespace

int SheetColumn(int layout, int patterns, int pattern, bool inMotion) {
    switch (layout) {
    case 0: return pattern;
    case 1: return inMotion ? pattern + 1 : 0;
    case 2: return inMotion ? pattern + patterns : pattern;
    default: return 0;
    }
}

int SheetCell(int layout, int patterns, bool diagonals, int direction, int column) {
    // The row for each direction: in sheets with diagonal directions, and in sheets without.
    static constexpr std::array<int, 10> Rows = {0, 0, 0, 1, 1, 0, 2, 2, 3, 3};
    static constexpr std::array<int, 10> StraightRows = {0, 0, 0, 0, 1, 0, 2, 3, 3, 3};
    const int place = direction >= 0 && direction < 10 ? direction : 2;
    const int columns = SheetColumns(layout, patterns);
    if (!diagonals) return StraightRows[place] * columns + column;
    const bool isDiagonal = place % 2 == 1 && place != 5;
    return Rows[place] * columns * 2 + column + (isDiagonal ? columns : 0);
}

CharacterSheet ChipOf(const Game_Character& character) {
    const CutGraphic* image = ImageOf(character);
    return image ? CutSheet(character, *image) : CharacterSheet{};
}

void DrawCharacterSprite(const Game_Character& character, const std::array<int, 3>& brightness) {
    if (character.graphicFile.empty()) return;
    const int opacity = ErasedOpacity(character);
    if (opacity < 1) return;
    const CutGraphic* image = ImageOf(character);
    if (!image) return;

    const Game_Map& map = Game().map;
    const SystemState& state = Game().state;
    const MapProjection projection = MapProjection::Now();
    const CharacterSheet sheet = CutSheet(character, *image);
    const int middle = character.ScreenX(map.loopX);
    const auto [swingX, swingY] = SwingOffset(character);

    PlacedImages images;
    images.parts[images.count++] = ShownPart(character, *image, sheet);
    images.width = int(int64_t(sheet.cellWidth) * state.characterPercentX / 100);
    images.height = int(int64_t(sheet.cellHeight) * state.characterPercentY / 100);
    images.left = int64_t(middle) - images.width / 2 + swingX;
    images.top = int64_t(character.ScreenY(map.loopY)) - images.height + swingY;
    if (!character.overlayFiles.empty()) AddOverlays(character, *image, images);

    ScreenMask& mask = Game().screenMask;
    if (character.masked) mask.SetScreenMaskActive(true);
    if (character.Shadow() > 0) DrawShadow(character, projection, middle, opacity);

    DrawToned({DrawBlendOf(character.displayMode), opacity, EffectTone(character), brightness, brightness},
              [&] { images.Draw(projection); });

    if (character.masked) mask.SetScreenMaskActive(false);
    ReRuv::SetBrightColor(brightness[0], brightness[1], brightness[2]);
}

} // namespace Tarnel
