#include "runtime/shell/FrameCounters.h"

namespace Tarnel {

void UpdateFrameCounters(bool) {}
void SetFrameSkipMode(int) {}

} // namespace Tarnel
