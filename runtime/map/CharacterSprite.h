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

// Of the pictures that stand beside each other for one direction, the one that a character shows. A sheet has
// its layout by its name.
int SheetColumn(int layout, int patterns, int pattern, bool inMotion);

// The sheet's cell for a direction, row by row. Sheets with diagonal directions have them in their right
// half.
int SheetCell(int layout, int patterns, bool diagonals, int direction, int column);

// `brightness` (red, green, blue) is what the screen's tone leaves of the light; 255 changes nothing.
void DrawCharacterSprite(const Game_Character& character, const std::array<int, 3>& brightness);

} // namespace Tarnel
