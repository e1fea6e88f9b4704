// Shows characters with their sheets. Nothing is kept between frames: the image cache holds the pictures.
#pragma once

#include <array>

namespace Tarnel {

struct Game_Character;

// How the image of a character is cut; all zero without an image.
struct CharacterSheet {
    int columns = 0, rows = 0;
    int cells = 0;
    int cellWidth = 0, cellHeight = 0; // pixels
};

CharacterSheet ChipOf(const Game_Character& character);

// `brightness` (red, green, blue) is what the screen's tone leaves of the light; 255 changes nothing.
void DrawCharacterSprite(const Game_Character& character, const std::array<int, 3>& brightness);

} // namespace Tarnel
