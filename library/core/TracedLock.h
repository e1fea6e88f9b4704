// A recursive lock that remembers who took it last, so that a deadlock can be traced.
//     TracedLockGuard guard(lock);
#pragma once

#include <cstdint>
#include <mutex>
#include <source_location>

namespace ReRuv {

class TracedLock {
public:
    void Enter(std::source_location where = std::source_location::current());
    void Leave();

private:
    std::recursive_mutex mutex;
    struct { // who took the lock last, to be read in a debugger
        const char* file = "";
        int line = 0;
        uint32_t thread = 0;
    } owner;
};

class TracedLockGuard {
public:
    explicit TracedLockGuard(TracedLock& taken, std::source_location where = std::source_location::current())
        : lock(taken) {
        lock.Enter(where);
    }
    ~TracedLockGuard() { lock.Leave(); }
    TracedLockGuard(const TracedLockGuard&) = delete;

private:
    TracedLock& lock;
};

} // namespace ReRuv
