/*
 * Moves characters over a grid of half tiles and runs their walking animation. A step, jump or
 * glide puts the character on its final cell at once and stores the way still to be shown in
 * stepLeftX and stepLeftY; UpdateMovement then shrinks that rest to zero. TakeStep first asks
 * FindPath, which follows the ground and then cuts the path where another character stands.
 * UpdateAnimation comes after the movement of a frame, since it needs to know whether the
 * character moved.
 */
#include "runtime/map/CharacterMovement.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/data/BasicData.h"
#include "runtime/map/FollowerChain.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/MapView.h"
#include "runtime/map/TileGrid.h"

namespace Tarnel {

namespace {

// A character is two cells wide and stands on the lower row, so the cells at y + 1 decide. Its own
// cell may lie one row above the map.
bool FeetInside(const MapState& map, MapCell cell) {
    return IsCellInside(map, cell.x, cell.y + 1) && IsCellInside(map, cell.x + 1, cell.y + 1);
}

// The cells that a step passes. The first is the one where it begins, and doesn't count in `length`.
struct StepPath {
    // Room for the start and two more cells, so paths of more than 2 cells must not be asked for.
    std::array<MapCell, 3> cells;
    int length = 0;
};

// Whether somebody beyond the edge of a looping map may be in the way.
bool IsAtSeam(const MapState& map, MapCell cell) {
    const auto isAtEnd = [](int place, int cells) {
        return place < EventPlaces::Reach || place >= cells - EventPlaces::Reach;
    };
    return (map.loopX && isAtEnd(cell.x, 2 * map.width)) || (map.loopY && isAtEnd(cell.y, 2 * map.height));
}

// How many cells of the path `other` leaves free. It isn't in the way while the mover shares its tile
// already.
int LengthBefore(const MapState& map, const StepPath& path, const Game_Character& other) {
    // The second test lets characters that overlap walk apart. A path of 2 cells whose second cell
    // touches the other's tile, while the first doesn't, gets length 1.
    const MapCell cell{other.x, other.y};
    int length = 0;
    while (length < path.length &&
           (!ShareTile(map, path.cells[length + 1], cell) || ShareTile(map, path.cells[length], cell)))
        ++length;
    return length;
}

void ShortenByOthers(const Game_Character& mover, StepPath& path) {
    const Game_Map& map = Game().map;
    const auto heed = [&](const Game_Event& event) {
        // An event that was barred often enough no longer stops the player, so the two can't block
        // each other for good.
        const bool yields = mover.IsPlayer() && event.barredSteps >= TriesBeforeYielding;
        // The search ends at the present length, so each further character can shorten the path
        // but not lengthen it, and their order doesn't matter.
        if (Blocks(event) && event.id != mover.id && !yields) path.length = LengthBefore(map, path, event);
    };
    if (map.eventPlaces.IsEmpty() || IsAtSeam(map, path.cells[0]))
        std::ranges::for_each(map.events, heed);
    else
        map.eventPlaces.VisitNear(path.cells[0], [&](size_t i) {
            // Guards against a place that names an event beyond the end of the list.
            if (i < map.events.size()) heed(map.events[i]);
        });
    const Game_Player& player = Game().player;
    if (!mover.IsPlayer() && !player.passThrough) path.length = LengthBefore(map, path, player);
}

// The player can leave a closed tile that a script has put him on, such as his bed. Others stay: a duck on
// the water doesn't walk ashore.
bool LeavesClosedTile(const Game_Character& mover, MapCell from, MapCell to) {
    const Game_Map& map = Game().map;
    const auto closedFeet = [&](MapCell cell) {
        return (WayBits(map, cell.x, cell.y + 1) == TileClosed) +
               (WayBits(map, cell.x + 1, cell.y + 1) == TileClosed);
    };
    // Counts closed cells under the two feet, 0 to 2, and wants fewer of them after the move. From
    // 2 to 1 is allowed, from 1 to 1 is not, so the player can get off closed ground but not
    // wander about on it.
    return mover.IsPlayer() && FeetInside(map, to) && closedFeet(to) < closedFeet(from);
}

// The path in a direction, up to the first cell that is closed.
StepPath FindGround(const Game_Character& character, int direction, int cells) {
    const Game_Map& map = Game().map;
    StepPath path{{MapCell{character.x, character.y}}};
    for (; path.length < cells; ++path.length) {
        const MapCell cell = path.cells[path.length], next = WrapCell(map, CellToward(cell, direction));
        const bool isFree =
            character.passThrough ? FeetInside(map, next) : HalfStepFree(map, cell.x, cell.y, direction);
        // A direction that leads to the same cell ends the path too; otherwise it would count as a
        // step that was made.
        if (next == cell || (!isFree && !LeavesClosedTile(character, cell, next))) break;
        path.cells[path.length + 1] = next;
    }
    return path;
}

// The same, up to the first cell that is closed or taken.
StepPath FindPath(const Game_Character& character, int direction, int cells) {
    StepPath path = FindGround(character, direction, cells);
    if (path.length > 0 && !character.passThrough) ShortenByOthers(character, path);
    return path;
}

// Leaves a part of the running step, on a straight line.
void LeaveOfStep(Game_Character& character, int64_t part, int64_t whole) {
    // Both axes shrink by the same fraction, which keeps the line straight. The product is 64 bits
    // wide, and `whole` must not be 0.
    character.stepLeftX = int32_t(character.stepLeftX * part / whole);
    character.stepLeftY = int32_t(character.stepLeftY * part / whole);
}

void ShowNextPattern(Game_Character& character) {
    const int last = PatternCount() - 1;
    // The pictures run to and fro: with three of them 0, 1, 2, 1, 0. The direction turns at the
    // ends before the next picture is chosen.
    if (character.pattern == 0) character.patternStep = 1;
    if (character.pattern >= last) character.patternStep = -1;
    character.pattern = uint8_t(std::clamp(character.pattern + character.patternStep, 0, last));
    character.animationTime = 0;
}

void AdvanceAnimation(Game_Character& character) {
    character.animationTime += Game().values.frameFactor;
    if (character.animationTime >= AnimationFrames(character.animationSpeed)) ShowNextPattern(character);
}

void Stand(Game_Character& character) {
    const int standing = StandingPattern(character);
    // The next walk begins with the other foot.
    if (character.pattern != standing) character.patternStep = character.pattern > standing ? -1 : 1;
    character.pattern = uint8_t(standing);
}

} // namespace

bool CanLeaveTile(const Game_Character& character) {
    // Counts 1 to 9 with eight directions, or 2, 4, 6, 8 with four.
    const int next = Game().basicData.Byte(MoveDirectionsByte) == 8 ? 1 : 2;
    for (int direction = next; direction <= 9; direction += next) {
        const int cells = direction == 2 || direction == 8 ? 2 : 1; // half a step up may end on the same tile
        if (FindGround(character, direction, cells).length == cells) return true;
    }
    return false;
}

int StepCells() { return Game().basicData.Byte(HalfTileByte) ? 1 : 2; }
// With tiles of 16 pixels, half a tile is 8 pixels or 32 quarter pixels.
int CellWay() { return 2 * Game().values.chipSize; }
int PatternCount() { return Game().basicData.Byte(PatternCountByte) == 5 ? 5 : 3; }

int StandingPattern(const Game_Character& character) {
    return character.id >= 0 ? character.basePattern : PatternCount() / 2;
}

void Turn(Game_Character& character, int direction) {
    if (!character.fixedDirection && direction >= 1 && direction <= 9 && direction != 5)
        character.direction = int16_t(direction);
}

int DirectionToward(const MapState& map, MapCell from, MapCell to) {
    const auto [dx, dy] = WayBetween(map, from, to);
    if (dx == 0 && dy == 0) return 0;
    const int64_t across = std::abs(dx), down = std::abs(dy);
    const int horizontal = dx < 0 ? 4 : 6, vertical = dy < 0 ? 8 : 2;
    // On an exact diagonal the number beside 2 or 8 is the diagonal one: up and left gives 8 - 1 =
    // 7. Without eight directions, a tie goes to the horizontal way.
    if (across == down && Game().basicData.Byte(MoveDirectionsByte) == 8) return vertical + (dx < 0 ? -1 : 1);
    return across >= down ? horizontal : vertical;
}

int TurnedDirection(int direction, int eighths) {
    static constexpr std::array<int, 8> Clockwise = {8, 9, 6, 3, 2, 1, 4, 7};
    const auto place = std::find(Clockwise.begin(), Clockwise.end(), direction);
    if (place == Clockwise.end()) return direction;
    // The mask also wraps negative turns: from 8, two eighths give 6 and minus one gives 7. A
    // direction that isn't in the list, such as 5, comes back unchanged.
    return Clockwise[(place - Clockwise.begin() + eighths) & 7];
}

bool TakeStep(Game_Character& character, int direction, MapCell* refusedAt) {
    const int cells = StepCells();
    const StepPath path = FindPath(character, direction, cells);
    // A step is taken whole or not at all. If just the first of two cells is free, the character
    // stays, and `refusedAt` names the second.
    if (path.length < cells) {
        if (refusedAt) *refusedAt = WrapCell(Game().map, CellToward(path.cells[path.length], direction));
        return false;
    }
    // Measured from the origin, because the end cell may have been wrapped to the other side of
    // the map. A step of 2 cells to the right, with tiles of 16 pixels, leaves 64 quarter pixels.
    const MapCell way = CellToward({0, 0}, direction), end = path.cells[cells];
    character.x = end.x;
    character.y = end.y;
    character.stepLeftX = way.x * cells * CellWay();
    character.stepLeftY = way.y * cells * CellWay();
    if (character.IsPlayer())
        for (int i = 1; i <= cells; ++i) RememberStep(Game().player.stepHistory, path.cells[i]);
    return true;
}

bool StartJump(Game_Character& character, int dx, int dy) {
    const Game_Map& map = Game().map;
    // Whole rounds are dropped but the sign stays, so the jump still goes the way that was asked
    // for.
    if (map.loopX && map.width > 0) dx %= 2 * map.width;
    if (map.loopY && map.height > 0) dy %= 2 * map.height;
    const MapCell landing{character.x + dx, character.y + dy};
    // Tests the landing place before wrapping it. Walls and other characters aren't looked at,
    // neither there nor on the way.
    if (!FeetInside(map, landing)) return false;
    const MapCell cell = WrapCell(map, landing);
    character.x = cell.x;
    character.y = cell.y;
    character.stepLeftX = dx * CellWay();
    character.stepLeftY = dy * CellWay();
    character.jumpLeft = character.jumpTotal = JumpFrames;
    return true;
}

void GlideTo(Game_Character& character, MapCell cell) {
    const Game_Map& map = Game().map;
    const MapCell from{character.x, character.y};
    // Has to be measured before the character is put on its new cell.
    const auto [dx, dy] = WayBetween(map, from, cell);
    Turn(character, DirectionToward(map, from, cell));
    character.x = cell.x;
    character.y = cell.y;
    character.stepLeftX = int32_t(std::clamp<int64_t>(dx * CellWay(), INT32_MIN, INT32_MAX));
    character.stepLeftY = int32_t(std::clamp<int64_t>(dy * CellWay(), INT32_MIN, INT32_MAX));
}

int MovementWay(const Game_Character& character) {
    const int speed = std::min<int>(character.moveSpeed, TopMoveSpeed);
    const int setting = character.id >= 0 ? EventSpeedSetting(speed) : PlayerSpeedSetting(speed);
    // At least 1, because FramesOfStep divides by it.
    return std::max<int>(1, Game().basicData.Word(setting)) * Game().values.frameFactor;
}

int64_t StepLength(const Game_Character& character) {
    // The longer axis counts, so a diagonal step takes as long as a straight one.
    return std::max(std::abs(int64_t(character.stepLeftX)), std::abs(int64_t(character.stepLeftY)));
}

int FramesOfStep(const Game_Character& character) {
    return int(CeilDivide(StepLength(character), MovementWay(character)));
}

int MoveOn(Game_Character& character, int way) {
    // With 10 quarter pixels to go and a way of 40, the step ends and 30 are returned for the
    // caller to use. With 64 to go, 24 remain and the result is 0.
    const int64_t length = StepLength(character), gone = std::min<int64_t>(length, way);
    if (length > 0) LeaveOfStep(character, length - gone, length);
    return int(way - gone);
}

bool UpdateMovement(Game_Character& character) {
    // Asked before the rest shrinks, so the frame that finishes a step still counts as moved.
    const bool moves = character.UpdateIsMoving();
    if (character.jumpLeft > 0) {
        const int before = character.jumpLeft;
        character.jumpLeft = std::max(0, before - Game().values.frameFactor);
        // A jump is shared out by time and not by speed: from 10 frames left to 9, nine tenths of
        // the way remain, and the last frame leaves exactly 0.
        LeaveOfStep(character, character.jumpLeft, before);
        if (character.jumpLeft == 0) character.jumpTotal = 0;
    } else if (moves) {
        // Shares the rest anew in each frame. With 64 to go and at most 12 a frame, 6 frames are
        // needed, and they go 11, 11, 11, 11, 10, 10 instead of five times 12 and a last 4.
        MoveOn(character, int(CeilDivide(StepLength(character), FramesOfStep(character))));
    }
    return moves;
}

void UpdateAnimation(Game_Character& character, bool moved) {
    const bool begins = !character.walks;
    character.walks = moved || character.stepping;
    if (character.walks) {
        if (!character.walkAnimation) return;
        if (!begins) return AdvanceAnimation(character);
        // Stand comes first because it sets which foot begins; ShowNextPattern then leaves the
        // standing picture on that side.
        Stand(character);
        ShowNextPattern(character); // at once: many a walk is only a few frames long
    } else if (character.layout == 2 && character.standAnimation) {
        AdvanceAnimation(character);
    } else if (character.walkAnimation || character.standAnimation) {
        Stand(character);
    }
}

void Game_Character::MoveByPixels(int dx, int dy) {
    const Game_Map& map = Game().map;
    const int cellPixels = std::max(1, Game().values.chipSize / 2);
    // Moves along one axis, from one cell centre or edge to the next. The offset counts pixels
    // from the centre of the present cell; when it reaches a whole cell, x or y changes and the
    // offset starts again at 0. With cells of 8 pixels, an offset of -3 and a way of 10, it goes 3
    // to the centre and then 7 beyond.
    const auto shift = [&](int32_t& offset, int64_t way, int forward, int back, int cellsAcross) {
        const int direction = way < 0 ? back : forward, sign = way < 0 ? -1 : 1;
        int64_t left = std::abs(way);
        for (int passed = 0; left > 0;) {
            // The ground is checked when the character is about to leave the centre. Coming back
            // to it needs no check, and other characters aren't heeded.
            if (offset == 0) {
                const MapCell next = CellToward({x, y}, direction);
                if (passThrough ? !FeetInside(map, next) : !HalfStepFree(map, x, y, direction)) return;
            }
            const int64_t toEdge =
                offset * sign < 0 ? std::abs(int64_t(offset)) : cellPixels - std::abs(int64_t(offset));
            // At least one pixel, so that the loop comes to an end whatever the offset was.
            const int pixels = int(std::min(left, std::max<int64_t>(1, toEdge)));
            offset += pixels * sign;
            left -= pixels;
            if (std::abs(int64_t(offset)) < cellPixels) continue;
            const MapCell cell = WrapCell(map, CellToward({x, y}, direction));
            x = cell.x;
            y = cell.y;
            offset = 0;
            // Once round a looping map is enough to know that nothing is in the way.
            if (++passed == cellsAcross) left %= int64_t(cellsAcross) * cellPixels;
        }
    };
    shift(offsetX, dx, 6, 4, 2 * map.width);
    shift(offsetY, dy, 2, 8, 2 * map.height);
}

} // namespace Tarnel
