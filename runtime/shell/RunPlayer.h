// The whole player: from the command line to the end of the program.
#pragma once

#include "runtime/base/StandIn.h"

namespace Tarnel {

// Plays the game that lies beside the program or in the folder in which it was started. Call
// `Platform::RememberStart` first. Returns the exit status: 1 when the game could not start or go on, else 0.
int RunPlayer(const StandIn& standIn = {});

// Keeps the system from loading libraries out of the game's folder. The program calls it between
// `Platform::RememberStart` and `RunPlayer`.
void KeepGameLibrariesOut();

} // namespace Tarnel
