/*
 * Notes the owner only once the mutex is held, so it guards that record too.
 */
#include "library/core/TracedLock.h"

#include "platform/system/Threads.h"

namespace ReRuv {

void TracedLock::Enter(std::source_location where) {
    mutex.lock();
    owner = {where.file_name(), int(where.line()), Platform::CurrentThreadId()};
}

void TracedLock::Leave() { mutex.unlock(); }

} // namespace ReRuv
