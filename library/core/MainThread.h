// The thread that owns the window: it alone gets events and reads keys.
#pragma once

namespace ReRuv {

void SetMainThread(); // the calling one
bool IsMainThread();  // also true before one is set

} // namespace ReRuv
