// The values of the running game that the "variable plus" command reads, one function for each group.
#pragma once

#include <cstdint>

namespace Tarnel {

class Game_Interpreter;
struct Game_Character;

// CharacterValues.cpp. 0 for kinds without a meaning. A null character gives -1.
int32_t CharacterValue(Game_Character* character, int kind);

// MapValues.cpp. Coordinates are in tiles, or in half tiles when `half` is true.
int32_t MapPlaceValue(int kind, int32_t x, int32_t y, bool half);

// SystemValues.cpp.
int32_t SystemValue(const Game_Interpreter& interpreter, int kind);

} // namespace Tarnel
