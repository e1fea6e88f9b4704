// How the running game is read anew: a saved one takes its place, or the author's latest data does. Both set
// `sceneResetPending`, which stops scripts and reports until the scene's next frame completes the change.
#pragma once

namespace Tarnel {

// Makes the save that `PrepareLoad` read the running game. Called between frames, when no script is on the
// stack; does nothing without a prepared load.
void CommitLoad();

// Takes over what the author has saved in the editor, all but the changeable database. A script may still be
// running, so the map and the common events are read later, when it has ended.
void ReloadTestPlayData();

void FinishReload(); // music and scripts begin again, and reports are shown again

} // namespace Tarnel
