// What the files of the input calls share.
#pragma once

#include "library/window/ActiveWait.h"

namespace ReRuv {

// Begins every keyboard and pad call. False: the call was the one that started input, and has nothing to say.
bool PrepareInputCall();

bool IsAnyJoypadPressed();

} // namespace ReRuv
