// How characters get from cell to cell, and their walking animation. For the map's own use; scripts use what
// `Game_Character` offers.
#pragma once

#include "runtime/map/GameMap.h"

namespace Tarnel {

int StepCells();    // half tiles in one step: 1, or 2 in games with steps of whole tiles
int CellWay();      // quarter pixels of half a tile
int PatternCount(); // pictures of the walking animation: 3 or 5
// The picture of a character that stands: its page's own, for the party the middle one.
int StandingPattern(const Game_Character& character);

// Whether a step or a jump is still running.
inline bool IsBetweenCells(const Game_Character& character) {
    return character.UpdateIsMoving() || character.jumpLeft > 0;
}

void Turn(Game_Character& character, int direction); // unless its direction is fixed

// The direction from one cell to another, by the shorter way round on looping maps; 0 when they are the same.
int DirectionToward(const MapState& map, MapCell from, MapCell to);
int TurnedDirection(int direction, int eighths); // clockwise

// False when the way is closed or taken; `refusedAt` is then the cell that couldn't be entered.
bool TakeStep(Game_Character& character, int direction, MapCell* refusedAt = nullptr);
bool CanLeaveTile(const Game_Character& character); // as far as the ground goes, whoever stands in the way
bool StartJump(Game_Character& character, int dx, int dy); // cells; false at the edge of the map
void GlideTo(Game_Character& character, MapCell cell);     // straight, whatever is in the way

// Whether other characters have to walk round the event.
inline bool Blocks(const Game_Event& event) { return !event.passThrough && event.eraseLeft < 0; }

// Moves the character by one frame. A step is shared evenly among the frames that it takes. True when the
// character moved; a jump on the spot doesn't count.
bool UpdateMovement(Game_Character& character);
int MovementWay(const Game_Character& character);    // quarter pixels in one frame at most
int64_t StepLength(const Game_Character& character); // quarter pixels still to go
int FramesOfStep(const Game_Character& character);   // that a walk of this length takes
// Goes `way` quarter pixels along the current step. Returns what is left of them when the step ends earlier.
int MoveOn(Game_Character& character, int way);

// `moved`: the character moved in this frame.
void UpdateAnimation(Game_Character& character, bool moved);

} // namespace Tarnel
