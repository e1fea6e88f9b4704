// Who starts events by walking and by the confirm key. Nothing starts while an event runs or a window is
// open, and one test starts one event at most: the first that fits in the map's order.
#pragma once

#include "runtime/map/GameCharacter.h"

namespace Tarnel {

struct Game_Event;

bool IsMainEventRunning(); // or a message or choices are open

bool TestConfirm();                     // what stands under or before the player
bool TestArrival();                     // what the player has walked onto
bool TestPlayerBump(MapCell refusedAt); // what stands where the player couldn't go

// An event could not go where the player stands, or has walked onto the player.
void TestEventBump(Game_Character& character, MapCell refusedAt);
void TestEventArrival(Game_Event& event);

} // namespace Tarnel
