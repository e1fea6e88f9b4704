// The frame loop: keeps the pace, reads the input, runs and shows one frame after the other.
#pragma once

#include <functional>

namespace Tarnel {

class Game_Scene;

// Until the game returns to the title or quits; `runState` then says which.
void RunMainLoop(Game_Scene& scene);

// Called after every frame. Tests watch the game and steer it from here; an empty function takes it away.
void SetFrameObserver(std::function<void()> observer);

} // namespace Tarnel
