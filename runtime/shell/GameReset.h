// The beginning of a game, at the start and after every return to the title.
#pragma once

namespace Tarnel {

class Game_Scene;

// Reads the game's data again and makes every record of the running game new, behind the loading screen.
// False when the scripts can't be read: the program ends.
bool ResetGame(Game_Scene& scene, bool isFirst);

// Ends the running game, before a new or a saved one replaces it. The scripts end first, so that an open text
// entry stores its text in the old variables. Then each owner releases its own images. They are never deleted
// all at once: handles are reused, so a handle that is still in use somewhere could soon mean an image of the
// new game.
void EndRunningGame();

} // namespace Tarnel
