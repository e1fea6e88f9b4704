#include "runtime/map/CharacterSprite.h"

namespace Tarnel {

CharacterSheet ChipOf(const Game_Character&) { return {}; }
void DrawCharacterSprite(const Game_Character&, const std::array<int, 3>&) {}

} // namespace Tarnel
