// The frame loop: keeps the pace, reads the input, runs and shows one frame after the other.
#pragma once

namespace Tarnel {

class Game_Scene;

// Runs until the game returns to the title or quits; `runState` then says which.
void RunLoop(Game_Scene& scene);

} // namespace Tarnel
