/*
 * Remembers one thread's number to compare callers with; 0 means none is set, so every thread
 * passes.
 */
#include "library/core/MainThread.h"

#include "platform/system/Threads.h"

#include <atomic>

namespace ReRuv {
namespace {

std::atomic<uint32_t> mainThread = 0;

} // namespace

void SetMainThread() { mainThread = Platform::CurrentThreadId(); }

bool IsMainThread() { return mainThread == 0 || mainThread == Platform::CurrentThreadId(); }

} // namespace ReRuv
