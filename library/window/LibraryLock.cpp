/*
 * Hands a re-entrant lock from thread to thread in order of arrival. A thread that must wait
 * queues a condition variable of its own, and the owner's last leave wakes only the front one. The
 * shared state changes only under guard, which is not held between enter and leave.
 */
#include "library/window/LibraryLock.h"

#include "platform/system/Threads.h"

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>

namespace ReRuv {
namespace {

std::mutex guard;
std::deque<std::condition_variable*> waiting;
uint32_t owner = 0; // thread id, 0 while the lock is free
int depth = 0;

} // namespace

void EnterLibraryLock() {
    const uint32_t me = Platform::CurrentThreadId();
    std::unique_lock hold(guard);
    // A newcomer queues even behind a free lock, or it would overtake a thread that was notified
    // but has not run yet.
    if (owner != me && (owner != 0 || !waiting.empty())) {
        std::condition_variable turn;
        waiting.push_back(&turn);
        turn.wait(hold, [&] { return owner == 0 && waiting.front() == &turn; });
        waiting.pop_front();
    }
    owner = me;
    ++depth;
}

void LeaveLibraryLock() {
    std::lock_guard hold(guard);
    if (--depth > 0) return;
    owner = 0;
    if (!waiting.empty()) waiting.front()->notify_one();
}

int CountLibraryLockWaiters() {
    std::lock_guard hold(guard);
    return int(waiting.size());
}

} // namespace ReRuv
