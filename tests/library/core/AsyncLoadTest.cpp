/*
 * Checks loads that decode on loading threads and install their result on the main thread. The
 * fixture registers a handle table and starts the threads. Its load helper counts both steps and
 * can hold the decoding at a gate, so a test decides how far a load gets. Asking the table for a
 * handle finishes its load, which is how a test gets results without waiting by hand.
 */
#include "library/core/loading/LoadIntoHandle.h"

#include "library/core/LibThread.h"
#include "library/core/MainThread.h"

#include <gtest/gtest.h>

#include <optional>

namespace ReRuv {
namespace {

struct Number : HandleRecord {
    int value = 0;
};

// Holds the loads that reach it until it is opened.
struct Gate {
    std::atomic<int> reached = 0;
    std::atomic<bool> open = false;

    void Pass() {
        ++reached;
        while (!open) SleepMilliseconds(1);
    }
    void AwaitArrival() const {
        while (!reached) SleepMilliseconds(1);
    }
    std::jthread OpenSoon() {
        // The comma makes the thread sleep first and open the gate after. The returned thread
        // joins when its owner goes out of scope.
        return std::jthread([this] { SleepMilliseconds(20), open = true; });
    }
};

struct AsyncLoad : testing::Test {
    HandleTable<Number> numbers;
    Gate gate;
    std::atomic<int> decoded = 0;
    int installed = 0;

    AsyncLoad() {
        numbers.Register({HandleType::Model, 100'000, "Number"});
        InitAsyncLoad();
        StartAsyncLoadThreads(2); // one load runs at a time
        SetAsyncLoadMode(true);
    }
    ~AsyncLoad() override {
        // A load held at the gate would keep StopAsyncLoadThreads from returning, so the gate
        // opens first.
        gate.open = true;
        SetAsyncLoadMode(false);
        StopAsyncLoadThreads();
        numbers.Unregister();
        EXPECT_EQ(GetAsyncLoadRequestCount(), 0);
        EndAsyncLoad();
    }

    // Loads a number. Decoding fails for 0, and installing fails for negative numbers.
    int Load(int value, bool throughGate = false) {
        // The decode step may run after Load has returned, so it copies its arguments. It fails
        // with an empty optional, while the install step fails with a negative result: 7 is
        // returned as 7 and succeeds, -1 is returned as -1 and fails.
        return LoadIntoHandle(
            numbers,
            [=, this] {
                if (throughGate) gate.Pass();
                ++decoded;
                return value ? std::optional(value) : std::nullopt;
            },
            [this](Number& number, int loaded) {
                EXPECT_TRUE(IsMainThread());
                ++installed;
                return number.value = loaded;
            });
    }
};

TEST_F(AsyncLoad, GivesTheSameWithTheModeOnAndOff) {
    for (const bool mode : {false, true}) {
        SetAsyncLoadMode(mode);
        const int good = Load(7), undecodable = Load(0), uninstallable = Load(-1);
        // In asynchronous mode the load can't be done yet, because its install step needs the main
        // thread, which is busy here until Find.
        EXPECT_EQ(IsHandleAsyncLoading(good), mode);
        // With the mode off, a failure shows at once as the handle -1. With it on, the caller gets
        // a handle first and learns of the failure by waiting.
        EXPECT_EQ(undecodable == -1 && uninstallable == -1, !mode);
        EXPECT_EQ(numbers.Find(good)->value, 7);
        EXPECT_EQ(WaitHandleAsyncLoad(undecodable), -1);
        EXPECT_FALSE(numbers.Find(uninstallable));
        EXPECT_EQ(numbers.Count(), 1);
        numbers.DeleteAll();
    }
}

TEST_F(AsyncLoad, TheMessageStepFinishesLoadsThatNobodyAsksFor) {
    int sum = 0;
    for (int value = 1; value <= 100; ++value)
        SetHandleLoadedCallback(Load(value), [&](int handle) { sum += numbers.Find(handle)->value; });
    // This load stays out of both results: the sum is 100 * 101 / 2 = 5050, and deleting the
    // handle leaves 100.
    DeleteHandleWhenLoaded(Load(1000));
    while (GetAsyncLoadRequestCount() > 0) RunMainThreadRequests(), SleepMilliseconds(1);
    EXPECT_EQ(sum, 5050);
    EXPECT_EQ(numbers.Count(), 100);
}

TEST_F(AsyncLoad, AHandleThatIsNeededGoesFirst) {
    // The first load occupies the only running place and the gate stays shut throughout the test,
    // so Find can return the third only if it need not wait for that place.
    const int slow = Load(1, true), waiting = Load(2), needed = Load(3);
    gate.AwaitArrival();
    EXPECT_EQ(numbers.Find(needed)->value, 3);
    EXPECT_EQ(IsHandleAsyncLoading(slow) + IsHandleAsyncLoading(waiting), 2);

    int visited = 0;
    numbers.ForEach([&](Number&) { ++visited; });
    EXPECT_EQ(visited, 1);
    // Find must give null here instead of waiting. The temporary thread is joined at the end of
    // this statement, while the gate is still shut, so a wait would hang.
    std::jthread([&] {
        const TracedLockGuard guard(numbers.Lock());
        EXPECT_FALSE(numbers.Find(slow));
    });
}

TEST_F(AsyncLoad, AHigherLimitStartsWhatWaited) {
    Load(1, true), Load(2, true), Load(3, true);
    gate.AwaitArrival();
    SetAsyncLoadThreadLimit(3);
    while (gate.reached < 3) SleepMilliseconds(1);
    SetAsyncLoadThreadLimit(0);
    EXPECT_EQ(GetAsyncLoadThreadLimit(), 1);
}

TEST_F(AsyncLoad, DeletingDropsAQueuedLoadAndAwaitsARunningOne) {
    const int running = Load(1, true), queued = Load(2);
    gate.AwaitArrival();
    EXPECT_EQ(DeleteHandle(queued), 0);
    const std::jthread opener = gate.OpenSoon();
    // This waits for the load at the gate, so the thread that opens the gate has to be started
    // before.
    EXPECT_EQ(DeleteHandle(running), 0);
    EXPECT_EQ(decoded, 1);
    EXPECT_EQ(installed + numbers.Count(), 0);
}

TEST_F(AsyncLoad, EndsWithLoadsPending) {
    for (int value = 1; value <= 50; ++value) Load(value, true);
    const int last = Load(51);
    gate.AwaitArrival();
    const std::jthread opener = gate.OpenSoon();
    StopAsyncLoadThreads();
    // Every decoded value must be installed, although installing needs the main thread, which was
    // inside StopAsyncLoadThreads.
    EXPECT_EQ(decoded, installed);
    EXPECT_EQ(numbers.Find(last)->value, 51) << "a load that still waits when the threads stop must finish";
}

TEST_F(AsyncLoad, OneLoadMayNeedAnother) {
    Load(1, true);
    const int part = Load(20);
    // The gated load keeps the only place, so the part is still pending when this install step
    // asks for it. Capturing by reference holds because Find below finishes the load within this
    // scope.
    const int whole = LoadIntoHandle(
        numbers, [] { return std::optional(1); },
        [&](Number& number, int own) { return number.value = own + numbers.Find(part)->value; });
    EXPECT_EQ(numbers.Find(whole)->value, 21);
}

TEST_F(AsyncLoad, ACreatorMayHoldItsHandleBack) {
    const int handle = numbers.Create({.asynchronous = true});
    EXPECT_FALSE(numbers.Find(handle));
    const std::jthread other([&] { EXPECT_EQ(WaitHandleAsyncLoad(handle), 0); });
    numbers.FindEvenIfLoading(handle)->value = 5;
    // Creating the handle held it back once and this does so again, so the first release leaves
    // one hold and the second ends the loading.
    IncHandleAsyncCount(handle, -1);
    DecHandleAsyncCount(handle);
    EXPECT_EQ(IsHandleAsyncLoading(handle), 1)
        << "the handle must stay loading until it is released as often as it was held back";
    DecHandleAsyncCount(handle);
    EXPECT_EQ(numbers.Find(handle)->value, 5);
    EXPECT_EQ(DeleteHandle(numbers.Create({.asynchronous = true})), 0)
        << "the thread that made the handle must not wait for itself";
}

TEST_F(AsyncLoad, KeepsItsLimits) {
    EXPECT_EQ(CallOnMainThread([] { return 5; }), -1) << "only loading threads may call the main thread";
    EXPECT_EQ(GetAsyncLoadThreadLimit(), 1);
    StartAsyncLoadThreads(8);
    // The limit is one less than the number of threads started: 8 give 7, as 2 gave 1.
    EXPECT_EQ(GetAsyncLoadThreadLimit(), 7);

    const int started = QueueAsyncLoadRequest([&] {
        gate.Pass();
        decoded = CallOnMainThread([] { return IsMainThread() ? 5 : 0; });
    });
    gate.AwaitArrival();
    EXPECT_EQ(RemoveAsyncLoadRequest(started), RequestHasStarted);
    gate.open = true;
    // The request calls the main thread, so waiting for it here must also serve that call, or each
    // side would wait for the other.
    EXPECT_EQ(CompleteAsyncLoadRequest(started), 0);
    EXPECT_EQ(decoded, 5);

    StopAsyncLoadThreads();
    // Only a full table ends this loop. It was registered for 100'000 objects but takes 32768.
    while (Load(1) != -1) {
    }
    EXPECT_EQ(numbers.Count(), 32768);
}

} // namespace
} // namespace ReRuv
