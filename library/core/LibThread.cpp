#include "library/core/LibThread.h"

#include "platform/Threads.h"

#include <array>
#include <system_error>

namespace ReRuv {

LibThread::~LibThread() { Close(); }

bool LibThread::Create(std::function<void(LibThread&)> body) {
    Close();
    suspended = true;
    closing = false;
    try {
        thread = std::thread([this, body = std::move(body)] { Run(body); });
    } catch (const std::system_error&) {
        return false;
    }
    return true;
}

void LibThread::Run(const std::function<void(LibThread&)>& body) {
    {
        std::unique_lock guard(mutex);
        resumed.wait(guard, [this] { return !suspended; });
        if (closing) return; // never resumed: its body never runs
        constexpr std::array priorities = {-2, -1, 0, 2};
        Platform::SetCurrentThreadPriority(priorities[size_t(priority)]);
    }
    body(*this);
}

bool LibThread::Resume() {
    std::lock_guard guard(mutex);
    const bool was = suspended;
    suspended = false;
    resumed.notify_all();
    return was;
}

void LibThread::Suspend() {
    std::unique_lock guard(mutex);
    if (closing) return;
    suspended = true;
    resumed.wait(guard, [this] { return !suspended; });
}

void LibThread::SetPriority(int level) {
    std::lock_guard guard(mutex);
    if (level >= 0 && level <= 3) priority = level;
}

void LibThread::Close() {
    {
        std::lock_guard guard(mutex);
        closing = true;
        suspended = false;
        resumed.notify_all();
    }
    if (thread.joinable()) thread.join();
}

} // namespace ReRuv
