// How a running game ends the program. Scripts stop at once, the running frame is the last one, and
// everything is closed in order after it.
#pragma once

namespace Tarnel {

void QuitProgram();
void QuitAfterFailure(); // the player has been told why; the exit status will be 1
void RestartProgram();   // quits and starts the program again with the same arguments

} // namespace Tarnel
