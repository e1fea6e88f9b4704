#include "runtime/map/TileMapRenderer.h"

#include "library/graphics/DrawSettings.h"
#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/map/AutoTile.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/MapImages.h"
#include "runtime/map/TileGrid.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

constexpr int LongestOverhang = 2048; // pixels; limits the search for cells on looping maps

constexpr int AutoTilePictures = 5; // one below the other, one for each digit of a shape

int GroupOf(int32_t flags) {
    return flags & TileAboveBit ? TopTiles : flags & TileRowBit ? RowTiles : LowerTiles;
}

bool UsesOwnImages() { return Game().state.tileDrawMode == 1; }

int64_t MapPixels(int tiles) { return int64_t(tiles) * Game().values.chipSize; }

// Returns a copy, because a report may empty the cache. Its graph is -1 when the image can't be loaded.
CutGraphic TakeImage(const std::string& name, CellGrid grid = {}) {
    const CutGraphic* image = MapImage(name, grid);
    return image ? *image : CutGraphic();
}

struct CellRange {
    int first, last; // `last` isn't drawn any more
};

// The cells of a row or column whose images reach into the part of the map that the screen shows: the pixels
// `from` to `to`. A shaking map would uncover what lies beyond it, so its edge goes on there; but not where
// the view reaches beyond the edge by itself.
CellRange CellsInSight(int64_t from, int64_t to, int shake, int reachBack, int reachOn, int tiles,
                       bool loops) {
    const auto cellAt = [](int64_t pixel) { return int(FloorDivide(pixel, Game().values.chipSize)); };
    const CellRange seen{cellAt(from - reachOn), cellAt(to + reachBack - 1) + 1};
    if (loops) return seen;
    const int first = from + shake >= 0 ? std::min(0, cellAt(from)) : 0;
    const int last = to + shake <= MapPixels(tiles) ? std::max(tiles, cellAt(to - 1) + 1) : tiles;
    return {std::max(seen.first, first), std::min(seen.last, last)};
}

// The place in the layers for a cell that may lie beyond the map.
int PlaceOnMap(int cell, int tiles, bool loops) {
    return loops ? Wrapped(cell, tiles) : std::clamp(cell, 0, tiles - 1);
}

CutGraphic TakeOwnImage(const TileImageSetting& setting) {
    return TakeImage(std::string(setting.imageFile), {1, setting.frameCount});
}

} // namespace

void TileMapRenderer::BuildTileClasses() {
    const Game_Map& map = Game().map;
    tileGroups.resize(map.tileFlags.size());
    groupInUse = {true, false, false};
    for (size_t i = 0; i < tileGroups.size(); ++i) {
        tileGroups[i] = uint8_t(GroupOf(map.tileFlags[i]));
        groupInUse[tileGroups[i]] = true;
    }
    CheckImages();
    for (int slot = 0; slot < AutoTileSlots; ++slot)
        opaqueTiles[slot].Look(map.tileFileNames[slot], Game().values.chipSize);
    MeasureOwnImages();
}

void TileMapRenderer::CheckImages() const {
    const int chipSize = Game().values.chipSize;
    for (int slot = 0; slot < AutoTileSlots; ++slot) {
        const std::string name = Game().map.tileFileNames[slot];
        const CutGraphic* image = MapImage(name);
        if (!image) continue;
        const int width = image->width, height = image->height;
        std::string fault;
        if (slot == 0 && width != BaseTileColumns * chipSize)
            fault = ReRuv::FormatText(
                GetMessageText("基本タイルセットの横サイズが%dピクセルになっていません！ => 横%dピクセル"),
                BaseTileColumns * chipSize, width);
        if (slot > 0 && (width < chipSize || height < AutoTilePictures * chipSize))
            fault = ReRuv::FormatText(
                GetMessageText(
                    "オートタイル「%s」が既定値より小さいサイズです！ => 横%d x 縦%dピクセル(既定 %d x %d)"),
                name, width, height, chipSize, AutoTilePictures * chipSize);
        if (!fault.empty() && IsNewFault("size " + name))
            ShowRuntimeError(
                fault, GetMessageText("このままでは強制終了の可能性があります。"),
                GetMessageText("「タイルセット設定」で適切なタイル用ファイルを選択してください"));
    }
}

void TileMapRenderer::MeasureOwnImages() {
    overhang = {};
    if (!UsesOwnImages()) return;
    const int chipSize = Game().values.chipSize;
    const auto widen = [](int& side, int64_t reach) {
        side = int(std::clamp<int64_t>(reach, side, LongestOverhang));
    };
    for (size_t i = 0; i < Game().map.mapSettingTable.size(); ++i) {
        const TileImageSetting setting = Game().map.mapSettingTable[i];
        const CutGraphic image = TakeOwnImage(setting);
        if (image.graph == -1) continue;
        const int64_t x = setting.offsetX, y = setting.offsetY;
        widen(overhang.left, -x);
        widen(overhang.top, -y);
        widen(overhang.right, x + image.CellWidth() - chipSize);
        widen(overhang.bottom, y + image.CellHeight() - chipSize);
    }
}

void TileMapRenderer::BeginFrame() {
    for (int slot = 0; slot < AutoTileSlots; ++slot) images[slot] = TakeImage(Game().map.tileFileNames[slot]);
    ownImages.assign(UsesOwnImages() ? Game().map.mapSettingTable.size() : 0, std::nullopt);

    projection = MapProjection::Now();
    const ReRuv::IntRect area = projection.VisibleArea();
    const Game_Map& map = Game().map;
    const CellRange across =
        CellsInSight(projection.viewX + area.left, projection.viewX + area.right, projection.shakeX,
                     overhang.left, overhang.right, map.width, map.loopX);
    const CellRange down =
        CellsInSight(projection.viewY + area.top, projection.viewY + area.bottom, projection.shakeY,
                     overhang.top, overhang.bottom, map.height, map.loopY);
    cells = {across.first, down.first, across.last, down.last};
    if (map.width < 1 || map.height < 1) cells = {};
    ChooseColumns();
    // The scene begins a little above the view, but never a whole map.
    const int chipSize = Game().values.chipSize;
    const int64_t firstRow = std::min<int64_t>(cells.top, FloorDivide(projection.viewY, chipSize));
    nextRowTop = (firstRow - std::clamp(map.height - 1, 0, 4)) * chipSize - projection.viewY;
}

// Leaves out columns that get no pixel when the map is zoomed far out. With the game's own images all stay,
// because these may be larger than a cell.
void TileMapRenderer::ChooseColumns() {
    const auto edge = [&](int column) { return projection.ScreenX(MapPixels(column) - projection.viewX); };
    columns.clear();
    for (int column = cells.left; column < cells.right; ++column)
        if (UsesOwnImages() || edge(column) != edge(column + 1)) columns.push_back(column);
}

// Where a map row begins, in game pixels from the top of the view. On a looping map the scene asks for the
// same rows again and again: each time the next copy below is meant.
int64_t TileMapRenderer::RowTop(int row) {
    const Game_Map& map = Game().map;
    const int64_t height = MapPixels(map.height), top = MapPixels(row) - projection.viewY;
    if (!map.loopY) return top;
    const int64_t copy = top + CeilDivide(nextRowTop - top, height) * height;
    nextRowTop = copy + Game().values.chipSize;
    return copy;
}

void TileMapRenderer::DrawTileLayers(TileGroup group, int row) {
    const Game_Map& map = Game().map;
    if (cells.IsEmpty()) return;
    const int chipSize = Game().values.chipSize;
    int first = cells.top, last = cells.bottom;
    if (group == RowTiles) {
        if (row < 0) return;
        // The scene always counts rows as if the map looped, also for a view beyond the map's edge.
        if (!map.loopY && !UsesOwnImages())
            row += int(FloorDivide(projection.viewY, MapPixels(map.height))) * map.height;
        if (!map.loopY && (row < 0 || row >= map.height)) return;
        const int cell = int(FloorDivide(RowTop(row) + projection.viewY, chipSize));
        // The first and the last row take along what goes on beyond them.
        if (map.loopY || row > 0) first = std::max(first, cell);
        if (map.loopY || row < map.height - 1) last = std::min(last, cell + 1);
    }
    if (!groupInUse[group] || first >= last) return;

    const bool masked = Game().state.tilesMasked != 0;
    if (masked) Game().screenMask.SetScreenMaskActive(true);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    for (int layer = 0; layer < int(map.layers.size()); ++layer)
        for (int r = first; r < last; ++r) DrawRow(group, layer, r, int64_t(r) * chipSize - projection.viewY);
    if (masked) Game().screenMask.SetScreenMaskActive(false);
}

void TileMapRenderer::DrawRow(int group, int layer, int row, int64_t top) {
    const Game_Map& map = Game().map;
    const int mapRow = PlaceOnMap(row, map.height, map.loopY);
    if (cells.IsEmpty() ||
        (!UsesOwnImages() && projection.ScreenY(top) == projection.ScreenY(top + MapPixels(1))))
        return;
    for (const int column : columns) {
        const int mapColumn = PlaceOnMap(column, map.width, map.loopX);
        const int32_t value = map.Cell(layer, mapColumn, mapRow);
        if (value >= AutoTileUnit && value < 2 * AutoTileUnit) continue; // no tile
        const int index = TileIndexOf(value);
        const bool isKnown = index >= 0 && size_t(index) < tileGroups.size();
        if ((isKnown ? int(tileGroups[index]) : LowerTiles) != group) continue;
        if (group == LowerTiles && isKnown && IsCovered(layer, mapColumn, mapRow)) continue;
        const Place place{
            .layer = layer,
            .column = mapColumn,
            .row = mapRow,
            .left = MapPixels(column) - projection.viewX,
            .top = top,
            .isBeyondEdge = (!map.loopX && mapColumn != column) || (!map.loopY && mapRow != row),
        };
        const bool isDrawn = isKnown && DrawCell(value, index, place);
        if (!isDrawn && IsNewFault("unknown tile")) return ReportUnknownTile(index, place);
    }
}

// False when the image has no such tile.
bool TileMapRenderer::DrawCell(int32_t value, int tileIndex, const Place& place) {
    if (!ownImages.empty() && DrawOwnImage(tileIndex, place)) return true;
    const int chipSize = Game().values.chipSize;
    if (tileIndex < AutoTileSlots) {
        if (images[tileIndex].graph != -1) DrawAutoTile(tileIndex, value % 10000, place);
        return true;
    }
    const CutGraphic& image = images[0];
    if (image.graph == -1) return true; // its absence was reported
    const int x = value % BaseTileColumns * chipSize, y = value / BaseTileColumns * chipSize;
    if (y + chipSize > image.height) return false;
    DrawOnMap(projection, {image.graph, x, y, chipSize, chipSize, HasHoles(value)}, place.left, place.top);
    return true;
}

bool TileMapRenderer::HasHoles(int32_t value) const {
    if (value < AutoTileUnit)
        return !opaqueTiles[0].IsOpaque(value % BaseTileColumns, value / BaseTileColumns);
    const OpaqueTiles& pictures = opaqueTiles[value / AutoTileUnit - 1];
    return !std::ranges::all_of(AutoTileDigits(value % 10000),
                                [&](int digit) { return pictures.IsRowOpaque(digit); });
}

// Whether a lower tile would vanish under another one that is drawn right after it.
bool TileMapRenderer::IsCovered(int layer, int column, int row) const {
    if (!ownImages.empty()) return false;
    for (int above = layer + 1; above < int(Game().map.layers.size()); ++above) {
        const int32_t value = Game().map.Cell(above, column, row);
        const int index = TileIndexOf(value);
        if (index > 0 && size_t(index) < tileGroups.size() && tileGroups[index] == LowerTiles &&
            !HasHoles(value))
            return true;
    }
    return false;
}

// Each quarter of the cell shows the same quarter of the picture that its digit selects. Quarters with the
// same digit are drawn together.
void TileMapRenderer::DrawAutoTile(int slot, int shape, const Place& place) const {
    const CutGraphic& image = images[slot];
    const int chipSize = Game().values.chipSize, half = chipSize / 2;
    const int frames = std::max(1, image.width / chipSize);
    const int left = Game().map.frameCounter / AutoTileFrameWait % frames * chipSize;
    const auto draw = [&](int digit, int x, int y, int width, int height) {
        const bool hasHoles = !opaqueTiles[slot].IsRowOpaque(digit);
        DrawOnMap(projection, {image.graph, left + x, digit * chipSize + y, width, height, hasHoles},
                  place.left + x, place.top + y);
    };
    const auto [upperLeft, upperRight, lowerLeft, lowerRight] = AutoTileDigits(shape);
    if (upperLeft == lowerLeft && upperRight == lowerRight) {
        if (upperLeft == upperRight) return draw(upperLeft, 0, 0, chipSize, chipSize);
        draw(upperLeft, 0, 0, half, chipSize);
        draw(upperRight, half, 0, half, chipSize);
        return;
    }
    const auto drawHalf = [&](int leftDigit, int rightDigit, int y) {
        if (leftDigit == rightDigit) return draw(leftDigit, 0, y, chipSize, half);
        draw(leftDigit, 0, y, half, half);
        draw(rightDigit, half, y, half, half);
    };
    drawHalf(upperLeft, upperRight, 0);
    drawHalf(lowerLeft, lowerRight, half);
}

bool TileMapRenderer::DrawOwnImage(int tileIndex, const Place& place) {
    const size_t entry = size_t(tileIndex) + 1;
    if (entry >= ownImages.size()) return false;
    std::optional<CutGraphic>& image = ownImages[entry];
    if (!image) image = TakeOwnImage(Game().map.mapSettingTable[entry]);
    if (image->graph == -1) return false;

    const TileImageSetting& setting = Game().map.mapSettingTable[entry];
    // A house at the edge doesn't get a second one beside it.
    const int chipSize = Game().values.chipSize;
    if (place.isBeyondEdge && (image->CellWidth() > chipSize || image->CellHeight() > chipSize)) return true;
    const int frame = Game().map.frameCounter / std::max(1, setting.frameWait) % image->rows;
    DrawOnMap(projection, {image->cells.At(frame), 0, 0, image->CellWidth(), image->CellHeight()},
              place.left + setting.offsetX, place.top + setting.offsetY);
    return true;
}

void TileMapRenderer::ReportUnknownTile(int tileIndex, const Place& place) {
    cells = {}; // the report may change everything that this frame has taken
    ShowRuntimeError(
        GetMessageText("【エラー】"),
        GetMessageText(
            "存在しないタイル番号でマップを表示しています、指定箇所を今使用中のチップで上書きしてください"),
        ReRuv::FormatText(GetMessageText("　=>　タイルID %d 　座標(レイヤー%d X:%d Y:%d)"), tileIndex,
                          place.layer + 1, place.column, place.row));
}

int TileMapRenderer::TopRow() const {
    const int chipSize = Game().values.chipSize;
    return std::min(-1, int(FloorDivide(MapProjection::Now().VisibleArea().top, chipSize)));
}

int TileMapRenderer::RowsInSight() const {
    return MapProjection::Now().VisibleArea().bottom / Game().values.chipSize + 1;
}

} // namespace Tarnel
