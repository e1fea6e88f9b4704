#include "runtime/shell/Shutdown.h"

namespace Tarnel {

void QuitProgram() {}
void RestartProgram() {}

} // namespace Tarnel
