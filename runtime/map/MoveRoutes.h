// Characters that walk by themselves: along routes that scripts or pages give them, at random, or after the
// player.
#pragma once

#include "runtime/map/GameCharacter.h"

namespace Tarnel {

struct Game_Event;

// Runs the route for one frame, after the movement; `moved`: the character moved in this frame. An event's
// own movement rests while the main interpreter runs, unless the game allows it; routes given by scripts
// never rest.
void UpdateRoute(Game_Character& character, bool moved);
void UpdateEventRoute(Game_Event& event, bool moved);

} // namespace Tarnel
