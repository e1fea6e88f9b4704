// The thread that owns the window: it alone gets events and reads keys.
#pragma once

namespace ReRuv {

void SetMainThread(); // makes the calling thread the main thread
bool IsMainThread();  // also true before `SetMainThread`

} // namespace ReRuv
