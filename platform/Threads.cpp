/*
 * Works with Linux thread ids: priority 2 asks for nice value -8 for the calling thread alone.
 */
#include "platform/Threads.h"

#include <sys/resource.h>
#include <unistd.h>

namespace Platform {

uint32_t CurrentThreadId() { return uint32_t(gettid()); }

void SetCurrentThreadPriority(int priority) { setpriority(PRIO_PROCESS, id_t(gettid()), -4 * priority); }

} // namespace Platform
