// The beginning of a game, at the start and after every return to the title.
#pragma once

namespace Tarnel {

class Game_Scene;

// Reads the game's data again and makes every record of the running game new, behind the loading screen.
// False when the scripts can't be read: the program ends.
bool ResetGame(Game_Scene& scene, bool isFirst);

// All images of the game that ends, by a return to the title or because a saved one takes its place.
void ReleaseGameImages();

} // namespace Tarnel
