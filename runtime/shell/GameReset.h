// The beginning of a game, at the start and after every return to the title.
#pragma once

namespace Tarnel {

class Game_Scene;

// Reads the game's data again and makes every record of the running game new, behind the loading screen.
// False when the scripts can't be read: the program ends.
bool ResetGame(Game_Scene& scene, bool isFirst);

} // namespace Tarnel
