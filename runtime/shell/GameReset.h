// The beginning of a game, at the start and after every return to the title.
#pragma once

namespace Tarnel {

class Game_Scene;

// Reads the game's data again and makes every record of the running game new, behind the loading screen.
// False when the scripts can't be read: the program ends.
bool ResetGame(Game_Scene& scene, bool isFirst);

// Before a game begins anew or a saved one takes its place. The scripts end first, so that a text entry that
// is open gives its text to the old variables. Then each owner releases its images. They are never deleted
// all at once: handles are reused, so a handle that somebody kept could soon mean an image of the new game.
void EndRunningGame();

} // namespace Tarnel
