// How characters get from cell to cell. For the map's own use; scripts use what `Game_Character` offers.
#pragma once

#include "runtime/map/GameMap.h"

namespace Tarnel {

int PatternCount(); // pictures of a walk: 3 or 5

// A step or a jump hasn't ended.
inline bool IsBetweenCells(const Game_Character& character) {
    return character.UpdateIsMoving() || character.jumpLeft > 0;
}

void Turn(Game_Character& character, int direction); // unless its direction is fixed

// From one cell toward another, the shorter way round on looping maps; 0 on the same cell.
int DirectionToward(const MapState& map, MapCell from, MapCell to);
int TurnedDirection(int direction, int eighths); // clockwise

// False when the way is closed or somebody stands there; `refusedAt` is then the cell where it would have
// stood.
bool TakeStep(Game_Character& character, int direction, MapCell* refusedAt = nullptr);
bool StartJump(Game_Character& character, int dx, int dy); // cells; false at the edge of the map
void GlideTo(Game_Character& character, MapCell cell);     // straight, whatever is in the way

// Whether others have to walk round it.
inline bool Blocks(const Game_Event& event) { return !event.passThrough && event.eraseLeft < 0; }

// One frame. True when it moved.
bool UpdateMovement(Game_Character& character);
int MovementWay(const Game_Character& character); // quarter pixels that it goes in one frame
int MoveOn(Game_Character& character, int way); // along its step; gives what is left of the way after its end

// `moved` in this frame: a step that has just ended does not end the walk.
void UpdateAnimation(Game_Character& character, bool moved);

} // namespace Tarnel
