// The whole player: from the command line to the end of the program.
#pragma once

namespace Tarnel {

// Plays the game that lies beside the program or in the folder it was started in. Platform::RememberStart
// comes first.
int RunPlayer(); // gives the exit status: 1 when the game could not start or go on, else 0

} // namespace Tarnel
