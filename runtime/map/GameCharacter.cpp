/*
 * Turns a character's cell, step, jump and offsets into places on the screen, and carries out what
 * scripts set: images, shadow, placement and facing. Places are computed in quarter pixels,
 * floored to pixels and then set against the view. The drawn height and the sorting share one line
 * of the feet, so a jump lifts the image without changing its order.
 */
#include "runtime/map/GameCharacter.h"

#include "library/text/FormatText.h"
#include "library/text/ParseNumber.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/map/CharacterMovement.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/MapView.h"

namespace Tarnel {

namespace {

constexpr std::string_view TileName = "<TILE>";

// The letters before the extension decide: "HeroT.png" gives 1, "HeroTX.png" 2 and "Hero$.png" -1.
// The extension must be all lower or all upper case; with "Png" the result is 0.
int8_t LayoutOf(std::string_view name) {
    const auto endsWith = [&](std::string_view lower, std::string_view upper) {
        return name.ends_with(lower) || name.ends_with(upper);
    };
    if (endsWith("TX.png", "TX.PNG")) return 2;
    if (endsWith("T.png", "T.PNG")) return 1;
    if (endsWith("$.png", "$.PNG")) return -1;
    return 0;
}

// A quarter of the integer range leaves room to add or subtract a few such places without
// overflow.
int ToScreen(int64_t place) { return int(std::clamp<int64_t>(place, INT32_MIN / 4, INT32_MAX / 4)); }

int64_t FeetLine(const Game_Character& character, bool wrap) {
    const MapState& map = Game().map;
    // A chip size below the top of the square is its lower edge. Flooring also rounds down left of
    // or above zero, so steps stay even there.
    const int64_t feet =
        FloorDivide(character.QuarterY(), 4) + Game().values.chipSize - FloorDivide(map.viewY, 4);
    return wrap ? NearestCopy(feet, int64_t(map.height) * Game().values.chipSize, GameScreenHeight()) : feet;
}

// A parabola that is 0 at both ends and reaches the full height halfway. With 5 of 20 frames left
// it gives 4 * 5 * 15 / 400, three quarters of the height.
int JumpArc(const Game_Character& character) {
    const int64_t left = character.jumpLeft, total = character.jumpTotal;
    if (left <= 0 || total <= 0) return 0;
    return int(4 * JumpHeight(Game().values.chipSize) * left * (total - left) / (total * total));
}

} // namespace

bool Game_Character::HasDiagonals() const {
    const BasicInfoData& basicData = Game().basicData;
    return basicData.Byte(ImageDirectionsByte) == 8 || basicData.Byte(MoveDirectionsByte) == 8;
}

// Half a tile is twice the chip size in quarter pixels. The cell is already the end of the step,
// so the way still to go is taken off: with chip size 16, cell 5 and 8 to go, the place is 160 - 8
// = 152, or 38 pixels.
int64_t Game_Character::QuarterX() const {
    return int64_t(2) * Game().values.chipSize * x - stepLeftX + int64_t(4) * offsetX;
}

int64_t Game_Character::QuarterY() const {
    return int64_t(2) * Game().values.chipSize * y - stepLeftY + int64_t(4) * offsetY;
}

int Game_Character::ScreenX(bool wrap) const {
    const MapState& map = Game().map;
    const int chipSize = Game().values.chipSize;
    const int64_t middle = FloorDivide(QuarterX(), 4) + chipSize / 2 - FloorDivide(map.viewX, 4);
    return ToScreen(wrap ? NearestCopy(middle, int64_t(map.width) * chipSize, GameScreenWidth()) : middle);
}

int Game_Character::ScreenY(bool wrap) const {
    return ToScreen(FeetLine(*this, wrap) - height - JumpArc(*this));
}

int Game_Character::SortY() const { return ToScreen(FeetLine(*this, Game().map.loopY)); }

int Game_Character::TileTag() const {
    const MapState& map = Game().map;
    // The feet may stand on two tiles at once; the larger tag wins.
    return std::max(map.TileTagAt(x, y + 1), map.TileTagAt(x + 1, y + 1));
}

// The old tile is cleared first, so that a normal image after a tile isn't hidden by it. The
// number in a tile name counts the autotile slots, which are taken off.
void Game_Character::SetGraphicFile(std::string_view name) {
    graphicFile = name;
    layout = LayoutOf(name);
    shownTile = -1;
    if (name.starts_with(TileName))
        shownTile = ReRuv::ParseDecimal(name.substr(TileName.size())) - AutoTileSlots;
}

// Numbers outside 1 to 5 go to the nearest place. Setting place 3 of an empty list adds two empty
// names before it, and empty names at the end are dropped again.
void Game_Character::SetOverlayGraphic(std::string_view name, int number) {
    const size_t place = size_t(std::clamp(number, 1, 5));
    if (overlayFiles.size() < place) overlayFiles.resize(place);
    overlayFiles[place - 1] = name;
    while (!overlayFiles.empty() && overlayFiles.back().empty()) overlayFiles.pop_back();
}

void Game_Character::SetShadow(int number) {
    // Only the first byte changes, so the others that scripts read stay as they are.
    if (extraBytes.empty()) extraBytes.resize(1);
    extraBytes[0] = uint8_t(number);
}

void Game_Character::ResetAnimation() {
    // With both animations off, the column stays as it was set.
    if (walkAnimation || standAnimation) pattern = uint8_t(StandingPattern(*this));
    rememberedDirection = -1;
    animationTime = 0;
    walks = false;
}

void Game_Character::ClampToMap(int toX, int toY, bool half) {
    const MapState& map = Game().map;
    // On a map 20 tiles wide the last cell is 38, or 39 for half tiles where the map loops.
    const int cellsPerUnit = half ? 1 : 2;
    // Half tiles reach further: up until only the feet are on the map, or half over the edge where it loops.
    const auto last = [&](int tiles, bool loops) { return std::max(0, 2 * tiles - (half && loops ? 1 : 2)); };
    const int64_t firstY = half && !map.loopY ? -1 : 0;
    const int64_t lastX = last(map.width, map.loopX), lastY = last(map.height, map.loopY);
    const int64_t cellX = int64_t(toX) * cellsPerUnit, cellY = int64_t(toY) * cellsPerUnit;
    x = int32_t(std::clamp<int64_t>(cellX, 0, lastX));
    y = int32_t(std::clamp<int64_t>(cellY, firstY, lastY));
    // What is left of a step or jump would shift the character away from its new cell, so it is
    // cleared even when the place was valid.
    stepLeftX = stepLeftY = jumpLeft = jumpTotal = offsetX = offsetY = 0;
    if (x == cellX && y == cellY) return;
    using ReRuv::FormatText;
    ShowRuntimeError(
        FormatText(
            GetMessageText("エラー：キャラクター%dをマップ外[X%d Y%d](Map%d)に場所移動させようとしました"),
            id, toX, toY, map.mapId),
        FormatText(GetMessageText("強制的にマップ内におさめます、このマップ最大位置は[%d,%d]です"),
                   lastX / cellsPerUnit, lastY / cellsPerUnit),
        ExecutionPointText());
}

void Game_Character::FaceForEventStart() {
    if (fixedDirection) return;
    const Game_Player& player = Game().player;
    // Must come before the turn, which changes the direction.
    rememberedDirection = direction;
    Turn(*this, DirectionToward(Game().map, {x, y}, {player.x, player.y}));
}

void Game_Character::RestoreFacing() {
    // The remembered direction is dropped even when a fixed direction keeps it from being
    // restored, so it can't come back later.
    if (rememberedDirection != -1 && !fixedDirection) direction = rememberedDirection;
    rememberedDirection = -1;
}

} // namespace Tarnel
