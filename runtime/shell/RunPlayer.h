// The whole player: from the command line to the end of the program.
#pragma once

#include "runtime/base/StandIn.h"

namespace Tarnel {

// Plays the game that lies beside the program or in the folder it was started in. Platform::RememberStart
// comes first. Gives the exit status: 1 when the game could not start or go on, else 0.
int RunPlayer(const StandIn& standIn = {});

// Comes between the two in the program itself: no library of the game's own gets loaded.
void KeepGameLibrariesOut();

} // namespace Tarnel
