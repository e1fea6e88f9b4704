/*
 * Runs callbacks on one background thread, which starts at the first use of `Timers()`. `Start`
 * and `Kill` change a sorted list under `lock`, while `Run` waits for the earliest entry and has
 * `FireFirst` call it with the lock released. `firing` and `fired` tell `Kill` when a callback in
 * progress has ended.
 */
#include "platform/system/Timers.h"

#include "platform/system/Clock.h"

#include <algorithm>
#include <condition_variable>
#include <list>
#include <mutex>
#include <thread>

namespace Platform {
namespace {

constexpr int64_t LongestSleep = 20'000'000; // nanoseconds; short, because a test's clock may jump

class TimerThread {
public:
    ~TimerThread() {
        {
            // Set under the lock, so that `Run` can't miss the notification between its test of
            // `ending` and its wait. Timers still in the list never fire.
            const std::lock_guard guard(lock);
            ending = true;
        }
        changed.notify_all();
        thread.join();
    }

    TimerId Start(int64_t moment, std::function<void()> callback) {
        const std::lock_guard guard(lock);
        // A new timer goes behind those with the same moment, so they fire in the order in which
        // they were started.
        const auto later = std::ranges::upper_bound(timers, moment, {}, &Timer::moment);
        timers.insert(later, {++lastId, moment, std::move(callback)});
        changed.notify_all();
        return lastId;
    }

    void Kill(TimerId id) {
        std::unique_lock guard(lock);
        timers.remove_if([&](const Timer& timer) { return timer.id == id; });
        // On the timer thread this must not wait: a callback that kills its own timer would wait
        // for itself.
        if (std::this_thread::get_id() != thread.get_id()) fired.wait(guard, [&] { return firing != id; });
    }

    void Check() {
        const std::lock_guard guard(lock);
        changed.notify_all();
    }

private:
    struct Timer {
        TimerId id;
        int64_t moment;
        std::function<void()> callback;
    };

    void Run() {
        std::unique_lock guard(lock);
        while (!ending) {
            if (timers.empty())
                changed.wait(guard);
            else if (const int64_t now = Nanoseconds(); now < timers.front().moment)
                changed.wait_for(
                    guard, std::chrono::nanoseconds(std::min(timers.front().moment - now, LongestSleep)));
            else
                FireFirst(guard);
        }
    }

    void FireFirst(std::unique_lock<std::mutex>& guard) {
        // The timer leaves the list before the lock is released, so the callback may start and
        // kill timers itself. `firing` is set under the same lock: `Kill` finds a timer either in
        // the list or firing.
        const Timer timer = std::move(timers.front());
        timers.pop_front();
        firing = timer.id;
        guard.unlock();
        timer.callback();
        guard.lock();
        firing = 0;
        fired.notify_all();
    }

    std::mutex lock;
    std::condition_variable changed, fired;
    std::list<Timer> timers; // the earliest first
    TimerId lastId = 0, firing = 0;
    bool ending = false;
    // Must stay the last member, because the thread uses the others as soon as it starts.
    std::thread thread{[this] { Run(); }};
};

TimerThread& Timers() {
    static TimerThread timers;
    return timers;
}

} // namespace

TimerId StartOneShotTimer(int64_t moment, std::function<void()> callback) {
    return Timers().Start(moment, std::move(callback));
}

void KillTimer(TimerId timer) {
    // 0 in `firing` means that no callback runs, so `Kill(0)` on an idle thread would block until
    // some timer fires.
    if (timer != 0) Timers().Kill(timer);
}

void CheckTimers() { Timers().Check(); }

} // namespace Platform
