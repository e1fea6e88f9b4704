// What running effects do to the looks of a character.
#pragma once

#include "runtime/map/GameCharacter.h"

#include <array>

namespace Tarnel {

void UpdateEffects(Game_Character& character); // one frame

int ShownOpacity(const Game_Character& character);               // 0 to 255
std::array<int, 3> EffectTone(const Game_Character& character);  // added to red, green and blue: -510 to 510
std::array<int, 2> SwingOffset(const Game_Character& character); // pixels

} // namespace Tarnel
