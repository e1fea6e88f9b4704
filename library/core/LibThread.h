// A thread that runs nothing until it is resumed, and that can put itself to sleep until it is resumed again.
#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace ReRuv {

class LibThread {
public:
    ~LibThread(); // as `Close`

    bool Create(std::function<void(LibThread&)> body); // false when the system has no thread left
    bool IsOpen() const { return thread.joinable(); }
    bool Resume();  // true when the thread was suspended, counted from its creation on
    void Suspend(); // only from inside the body
    void
    SetPriority(int level); // before the first resume: 0 lowest, 1 low, 2 normal, 3 highest; else nothing
    void Close(); // waits for the end of the body, which no longer sleeps; one never resumed never runs

private:
    void Run(const std::function<void(LibThread&)>& body);

    std::thread thread;
    std::mutex mutex;
    std::condition_variable resumed;
    bool suspended = false;
    bool closing = false;
    int priority = 2;
};

} // namespace ReRuv
