// Draws characters from their image sheets. Nothing is kept between frames: the image cache holds the images.
#pragma once

#include "runtime/map/MapView.h"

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

// The column that a character shows, among those of one direction. `layout` is that of `Game_Character`.
int SheetColumn(int layout, int patterns, int pattern, bool inMotion);

// The cell for a direction and a column of it, counted row by row. Sheets with diagonal directions have them
// in their right half.
int SheetCell(int layout, int patterns, bool diagonals, int direction, int column);

// The copies that are in sight one above the other. Each has its own place among the other characters.
MapCopies CopiesDown(const MapProjection& projection, const Game_Character& character,
                     const CharacterSheet& sheet);

// Draws the copy that lies `down` game pixels below the one nearest to the middle of the screen, and all
// beside it. `brightness` (red, green, blue) is what the screen's tone leaves of the light; 255 changes
// nothing.
void DrawCharacterSprite(const Game_Character& character, const std::array<int, 3>& brightness, int down = 0);

} // namespace Tarnel
