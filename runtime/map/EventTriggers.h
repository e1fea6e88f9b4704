// Starts events by walking and by the confirm key. Nothing starts while an event runs or a window is open,
// and one test starts one event at most: the nearest, and of equally near ones the first in the map's order.
#pragma once

#include "runtime/map/GameCharacter.h"

namespace Tarnel {

struct Game_Event;

bool IsMainEventRunning(); // true also while a message or choices are open

// Each returns whether it started an event.
bool TestConfirm();                     // who stands before the player, or under him
bool TestArrival();                     // what the player has come onto since the last test
bool TestPlayerBump(MapCell refusedAt); // what stands where the player couldn't go
bool TestLockedIn();                    // what lies under a player whose tile is closed all round

// What the player's last step by input will start when it ends and no other event runs; null for nothing.
Game_Event* EventOfArrival();

// For an event that couldn't go where the player stands, and for one that has ended a step.
void TestEventBump(Game_Character& character, MapCell refusedAt);
void TestEventArrival(Game_Event& event);

} // namespace Tarnel
