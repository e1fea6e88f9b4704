// Loading in the background, as loaders see it. Nothing switches it on, so every load is complete when its
// call returns, and work for the main thread runs at once on the thread that asks.
#pragma once

#include <functional>

namespace ReRuv {

int IsAsyncLoadMode(); // 0

void SetMainThread(); // the calling thread owns the window
bool IsMainThread();  // also true before one is set

int CallOnMainThread(const std::function<int()>& work); // what the work returns

} // namespace ReRuv
