/*
 * Defines two functions with empty bodies; calling either one changes nothing.
 */
#include "runtime/shell/GraphicsReload.h"

namespace Tarnel {

void RestoreAfterScreenModeChange() {}
void RestoreGraphicsCallback() {}

} // namespace Tarnel
