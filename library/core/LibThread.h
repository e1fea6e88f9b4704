// A thread that runs nothing until it is resumed, and that can put itself to sleep until it is resumed again.
// It counts as suspended from its creation on, so the first `Resume` is never lost.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>
#include <thread>

namespace ReRuv {

enum class ThreadPriority { Lowest, BelowNormal, Normal, Highest };

class LibThread {
public:
    ~LibThread() { Close(); }

    int Create(std::function<void(LibThread&)> body); // -1 when the system has no thread left
    bool IsOpen() const { return thread.joinable(); }
    bool Resume();                          // true when the thread was suspended
    void Suspend();                         // only from inside the body; returns at once during `Close`
    void SetPriority(ThreadPriority level); // the system may refuse; values outside the enum are ignored
    // Wakes the body and waits for its end. The body of a thread that was never resumed doesn't run.
    void Close();

private:
    bool WaitForFirstResume();
    void ApplyPriority() const;

    std::thread thread;
    std::mutex mutex; // guards all that follows
    std::condition_variable woken;
    bool suspended = false;
    bool everResumed = false;
    bool closing = false;
    ThreadPriority priority = ThreadPriority::Normal;
    uint32_t runningId = 0; // the system's thread id while the body runs, else 0
};

void SleepMilliseconds(int milliseconds); // 0 only yields to other threads

} // namespace ReRuv
