// How a loaded game takes the place of the running one. The scene follows in the next frame, see
// `Game_Scene::ResetAfterLoad`.
#pragma once

namespace Tarnel {

// Makes the save that `PrepareLoad` read the running game. Called between frames, when no script is on the
// stack; does nothing without a prepared load.
void CommitLoad();

// As the game's file has them now: authors may have changed it, and scripts may have added others.
void ReloadCommonEvents();

} // namespace Tarnel
