#include "platform/system/Threads.h"

#include <sys/resource.h>
#include <unistd.h>

namespace Platform {

uint32_t CurrentThreadId() {
    static thread_local const uint32_t id = uint32_t(gettid()); // cached, because every lock asks for it
    return id;
}

void SetThreadPriority(uint32_t threadId, int priority) {
    setpriority(PRIO_PROCESS, threadId, -4 * priority);
}

} // namespace Platform
