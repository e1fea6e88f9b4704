// The caption of the window: the game's title, or figures about its speed.
#pragma once

namespace Tarnel {

enum LoadingStage { BeforeTheWindow = -1, WindowOpened, StartDone, EventsLoaded, GameReset, ScriptsReady };

void SetLoadingWindowTitle(LoadingStage stage);

// Once for every drawn frame; also draws the clock of a replay and the author's overlay.
void UpdateWindowTitle();

} // namespace Tarnel
