/*
 * Keeps the id of one thread as the main one and compares callers with it, where 0 means that none
 * is set.
 */
#include "library/core/AsyncLoad.h"

#include "platform/Threads.h"

#include <atomic>

namespace ReRuv {
namespace {

std::atomic<uint32_t> mainThread = 0;

} // namespace

int IsAsyncLoadMode() { return 0; }

void SetMainThread() { mainThread = Platform::CurrentThreadId(); }

bool IsMainThread() { return mainThread == 0 || mainThread == Platform::CurrentThreadId(); }

int CallOnMainThread(const std::function<int()>& work) { return work(); }

} // namespace ReRuv
