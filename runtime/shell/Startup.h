// From the command line to the moment at which the game can begin.
#pragma once

namespace Tarnel {

bool StartPlayer(); // false after a message: the program ends

// Takes back everything that the start took from the library and the system.
void ClosePlayer();

} // namespace Tarnel
