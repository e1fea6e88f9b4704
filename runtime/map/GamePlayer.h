// The player's character with the five followers that walk behind it.
#pragma once

#include "runtime/map/GameCharacter.h"

#include <array>

namespace Tarnel {

struct Game_Player : Game_Character {
    Game_Player(); // not yet in the party: without a graphic

    std::array<Game_Character, 5> followers; // followers[i] has the ID -3 - i
    std::vector<MapCell> stepHistory;        // newest first, at most 100; the first is the player's own cell
    uint8_t followerStepMode = 0;            // 1: the followers stay where they are

    // None of these is saved.
    static constexpr MapCell NoCell{-1, -1}, AnyCell{-2, -2};
    MapCell steppedTo = NoCell;  // where the last step by input leads; arriving there starts events
    MapCell testedCell = NoCell; // where the last test for such events was
    uint8_t confirmPressed = 0;  // during that step
    MapCell bumpedAt = NoCell;   // where he last bumped into an event; anywhere after a transfer
    int heldDirection = 0;       // of a key that has been down there since that event ran

    void TransferTo(int x, int y); // to a cell of half a tile; the view goes along
    void GatherFollowers();        // all onto the player
    void SetFollowerStepMode(bool on) { followerStepMode = on; }
};

// One frame. `input`: walking and the checks that start events. `move`: movement, followers and the view.
void UpdatePlayer(bool input, bool move);

} // namespace Tarnel
