// Starts events by walking and by the confirm key. Nothing starts while an event runs or a window is open,
// and one test starts one event at most: the first that fits in the map's order.
#pragma once

#include "runtime/map/GameCharacter.h"

namespace Tarnel {

struct Game_Event;

bool IsMainEventRunning(); // true also while a message or choices are open

// Each looks for an event to start in one place, and returns whether it started one.
bool TestConfirm();                     // what stands under or before the player
bool TestArrival();                     // what the player has walked onto
bool TestPlayerBump(MapCell refusedAt); // what stands where the player couldn't go

// For an event that couldn't go where the player stands, and for one that has walked onto the player.
void TestEventBump(Game_Character& character, MapCell refusedAt);
void TestEventArrival(Game_Event& event);

} // namespace Tarnel
