// Replaces the running game by a saved one, or its data by what the author has saved last. Both set
// `sceneResetPending`, which stops scripts and reports until the scene's next frame completes the change.
#pragma once

namespace Tarnel {

// Makes the save that `PrepareLoad` read the running game. Called between frames, when no script is on the
// stack; does nothing without a prepared load.
void CommitLoad();

// Reads again what the author has saved in the editor, except for the changeable database. A script may still
// be running, so the map and the common events are read later, when it has ended.
void ReloadTestPlayData();

void FinishReload(); // completes the change: music, scripts and reports go on

} // namespace Tarnel
