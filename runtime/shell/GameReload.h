// How the running game is read anew: a saved one takes its place, or the author's latest data does. Either
// begins below and sets `sceneResetPending`, which stops the scripts and keeps reports silent; the scene's
// next frame finishes it.
#pragma once

namespace Tarnel {

// Makes the save that `PrepareLoad` read the running game. Called between frames, when no script is on the
// stack; does nothing without a prepared load.
void CommitLoad();

// Takes over what the author has saved in the editor, all but the changeable database. A script may be on the
// stack, so the map and the common events are read when it is finished.
void ReloadTestPlayData();

void FinishReload(); // music and scripts begin again, and reports are shown again

} // namespace Tarnel
