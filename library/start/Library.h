// The life of the library: settings first, then `InitLibrary`, then `ProcessWindowMessages` at least once a
// frame, `EndLibrary` last.
#pragma once

#include "library/core/LibraryState.h"

namespace ReRuv {

int InitLibrary(); // 0 also when it runs already; -1 after a failure, with nothing left started
int EndLibrary();  // 0

} // namespace ReRuv
