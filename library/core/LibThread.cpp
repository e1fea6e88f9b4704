/*
 * Runs a body on its own thread and passes each resume, suspension and close to it through `mutex`
 * and one condition variable. The new thread first waits in `WaitForFirstResume`. `Close` ends
 * that wait or a `Suspend` and then joins, so a running body must return by itself.
 */
#include "library/core/LibThread.h"

#include "platform/system/Clock.h"
#include "platform/system/Threads.h"

#include <array>
#include <system_error>

namespace ReRuv {
namespace {

constexpr std::array SystemPriorities = {-2, -1, 0, 2}; // indexed by `ThreadPriority`

} // namespace

int LibThread::Create(std::function<void(LibThread&)> body) {
    Close();
    suspended = true;
    everResumed = closing = false;
    try {
        thread = std::thread([this, body = std::move(body)] {
            if (WaitForFirstResume()) body(*this);
            const std::lock_guard guard(mutex);
            runningId = 0;
        });
    } catch (const std::system_error&) {
        suspended = false;
        return -1;
    }
    return 0;
}

bool LibThread::WaitForFirstResume() {
    std::unique_lock guard(mutex);
    woken.wait(guard, [this] { return everResumed || closing; });
    runningId = Platform::CurrentThreadId();
    // `SetPriority` only stores the level while `runningId` is 0, so a level set earlier takes
    // effect here.
    if (priority != ThreadPriority::Normal) ApplyPriority();
    return everResumed;
}

bool LibThread::Resume() {
    const std::lock_guard guard(mutex);
    if (!suspended) return false;
    suspended = false;
    everResumed = true;
    woken.notify_one();
    return true;
}

void LibThread::Suspend() {
    std::unique_lock guard(mutex);
    // `Close` notifies only once, so a body that suspends itself after that must not sleep.
    suspended = !closing;
    woken.wait(guard, [this] { return !suspended; });
}

void LibThread::SetPriority(ThreadPriority level) {
    if (size_t(level) >= SystemPriorities.size()) return;
    const std::lock_guard guard(mutex);
    priority = level;
    if (runningId) ApplyPriority();
}

void LibThread::ApplyPriority() const {
    Platform::SetThreadPriority(runningId, SystemPriorities[size_t(priority)]);
}

void LibThread::Close() {
    if (!thread.joinable()) return;
    {
        const std::lock_guard guard(mutex);
        closing = true;
        suspended = false;
        woken.notify_one();
    }
    // Stays outside the lock, since the ending thread takes `mutex` to clear `runningId`.
    thread.join();
}

void SleepMilliseconds(int milliseconds) {
    if (milliseconds <= 0) return std::this_thread::yield();
    // Needs 64 bits, as 3000 ms are already 3,000,000,000 ns, too many for a 32-bit `int`.
    Platform::SleepNanoseconds(milliseconds * int64_t{1'000'000});
}

} // namespace ReRuv
