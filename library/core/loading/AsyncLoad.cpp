/*
 * Runs queued functions on worker threads, started as needed up to a limit. A request stays in the
 * map until its function has returned, so its absence tells waiting threads that it is done.
 * Functions that must run on the main thread are queued by `CallOnMainThread`, and the main thread
 * serves them in `RunMainThreadRequests` or while it waits for a request itself. One mutex guards
 * the loader's state. `InitAsyncLoad` must precede `StartAsyncLoadThreads`; until then requests
 * only collect, unless the main thread completes one.
 */
#include "library/core/loading/AsyncLoad.h"

#include "library/core/LibThread.h"
#include "library/core/Log.h"
#include "library/core/MainThread.h"
#include "library/core/Time.h"

#include <algorithm>
#include <atomic>
#include <deque>
#include <list>
#include <map>
#include <optional>
#include <utility>

namespace ReRuv {
namespace {

constexpr size_t MaximumRequests = 32768;
constexpr int MaximumWorkers = 32;
// Once this time has passed, `RunMainThreadRequests` begins no further call; a running one isn't
// cut short.
constexpr uint64_t ServingMicroseconds = 2000;
constexpr int NoThreadError = 0x01010004;

struct AsyncLoadRequest {
    std::function<void()> process;
    bool started = false;
};

// Lives on the stack of the waiting thread, and the queue holds only its address. That works
// because `CallOnMainThread` doesn't return before `result` is set.
struct MainThreadRequest {
    const std::function<int()>& function;
    std::optional<int> result;
};

enum class ThreadKind { Foreign, Worker, Extra };
// Set by each loading thread as it starts; all others, the main thread included, stay `Foreign`.
thread_local ThreadKind threadKind = ThreadKind::Foreign;

using Lock = std::unique_lock<std::mutex>;

// Requests and main-thread functions run outside its lock.
struct Loader {
    std::mutex mutex;
    std::condition_variable workOffered; // wakes idle threads
    std::condition_variable progressed;  // a request ended, or a call to the main thread came or was served

    bool started = false;
    bool threadsMayRun = false;
    int wantedLimit = 0, defaultLimit = 1;

    std::map<int, AsyncLoadRequest> requests; // by index, so the oldest come first
    int nextIndex = 0;
    // Must match the entries of `requests` that aren't started, as `StopAsyncLoadThreads` compares
    // the two numbers.
    int unstarted = 0;
    std::deque<MainThreadRequest*> mainThreadQueue;

    std::list<LibThread> threads; // the workers and the extra thread
    int workers = 0, idleWorkers = 0;
    int runningWorkers = 0; // busy, and not waiting for the main thread
    bool hasExtraThread = false;
    std::optional<int> extraJob; // index of the request that the main thread waits for

    // A wanted limit of 0 means the default. The clamp turns 0 processors to spare into 1 worker,
    // and 100 into 32.
    int Limit() const { return std::clamp(wantedLimit ? wantedLimit : defaultLimit, 1, MaximumWorkers); }
    // With 5 unstarted, a limit of 3 and 2 running, 1 may start. The result is negative when more
    // run than the limit allows.
    int WorkOnOffer() const { return std::min(unstarted, Limit() - runningWorkers); }
};

// Never destroyed: static handle tables drop their requests when the program ends.
Loader& TheLoader() {
    static Loader& loader = *new Loader;
    return loader;
}

std::atomic<bool> asyncLoadMode = false;

void MarkStarted(Loader& loader, AsyncLoadRequest& request) {
    request.started = true;
    --loader.unstarted;
}

// Expects the lock held and a request marked as started, and returns with the lock held again. The
// entry stays in the map during the run. `index` is a copy because the caller's may refer to the
// entry erased here.
void RunRequest(Loader& loader, Lock& lock, int index) {
    std::function<void()> process = std::move(loader.requests[index].process);
    lock.unlock();
    std::exchange(process, nullptr)(); // what `process` owns is destroyed outside the lock too
    lock.lock();
    loader.requests.erase(index);
    loader.progressed.notify_all();
}

void RunWorker(LibThread&) {
    threadKind = ThreadKind::Worker;
    Loader& loader = TheLoader();
    Lock lock(loader.mutex);
    while (true) {
        loader.workOffered.wait(lock, [&] { return !loader.threadsMayRun || loader.WorkOnOffer() > 0; });
        if (!loader.threadsMayRun) return;
        // The search can't fail: work on offer means that at least one request is unstarted, and
        // the lock has been held since that test.
        auto& [index, oldest] =
            *std::ranges::find_if(loader.requests, [](const auto& item) { return !item.second.started; });
        MarkStarted(loader, oldest);
        --loader.idleWorkers;
        ++loader.runningWorkers;
        RunRequest(loader, lock, index);
        --loader.runningWorkers;
        ++loader.idleWorkers;
    }
}

void RunExtraThread(LibThread&) {
    threadKind = ThreadKind::Extra;
    Loader& loader = TheLoader();
    Lock lock(loader.mutex);
    while (true) {
        loader.workOffered.wait(lock, [&] { return !loader.threadsMayRun || loader.extraJob; });
        // Testing the job rather than `threadsMayRun` lets a job handed over just before a stop
        // still run.
        if (!loader.extraJob) return;
        RunRequest(loader, lock, *loader.extraJob);
        // The lock is held since the request was erased, so the main thread finds this place free
        // again when it wakes.
        loader.extraJob.reset();
    }
}

bool AddThread(Loader& loader, void (*body)(LibThread&), ThreadPriority priority) {
    // A list never moves its elements, so the thread object keeps its address while others are
    // added.
    LibThread& thread = loader.threads.emplace_back();
    if (thread.Create(body) < 0) {
        loader.threads.pop_back();
        LogTextWithCode(NoThreadError, "非同期読み込み処理を行うスレッドの立ち上げに失敗しました\n");
        return false;
    }
    thread.SetPriority(priority);
    return thread.Resume();
}

// Makes sure that there are enough workers for all requests that may start now.
void WakeAsyncLoadThreads(Loader& loader) {
    if (!loader.threadsMayRun || loader.WorkOnOffer() <= 0) return;
    // A new worker counts as idle at once, before it has run, or the loop would add too many. With
    // 3 requests on offer and 1 idle worker it adds 2.
    while (loader.idleWorkers < loader.WorkOnOffer() && loader.workers < MaximumWorkers &&
           AddThread(loader, RunWorker, ThreadPriority::BelowNormal)) {
        ++loader.workers;
        ++loader.idleWorkers;
    }
    // Workers and the extra thread wait on the same condition, so waking just one could reach the
    // wrong kind.
    loader.workOffered.notify_all();
}

// Gives false when threads may not run, the extra thread is busy or it can't be created; the
// caller then runs the request itself.
bool HandToExtraThread(Loader& loader, int index) {
    if (!loader.threadsMayRun || loader.extraJob) return false;
    if (!loader.hasExtraThread && !AddThread(loader, RunExtraThread, ThreadPriority::Normal)) return false;
    loader.hasExtraThread = true;
    loader.extraJob = index;
    loader.workOffered.notify_all();
    return true;
}

// The call leaves the queue before the lock is released, so a function that serves calls in turn
// goes on with the next one. After `result` is set and the lock released, `call` may be gone.
void ServeOldestCall(Loader& loader, Lock& lock) {
    MainThreadRequest& call = *loader.mainThreadQueue.front();
    loader.mainThreadQueue.pop_front();
    lock.unlock();
    const int result = call.function();
    lock.lock();
    call.result = result;
    loader.progressed.notify_all();
}

// A plain wait would deadlock if the awaited request needed the main thread, so its calls are
// served here meanwhile.
template <class Condition>
void ServeCallsUntil(Loader& loader, Lock& lock, Condition isDone) {
    while (!isDone()) {
        if (loader.mainThreadQueue.empty())
            loader.progressed.wait(lock);
        else
            ServeOldestCall(loader, lock);
    }
}

} // namespace

void SetAsyncLoadMode(bool on) { asyncLoadMode = on; }
bool IsAsyncLoadMode() { return asyncLoadMode; }

void SetAsyncLoadThreadLimit(int limit) {
    Loader& loader = TheLoader();
    const Lock lock(loader.mutex);
    loader.wantedLimit = limit;
    // A raised limit may let waiting requests start now; a lowered one stops no running request.
    WakeAsyncLoadThreads(loader);
}

int GetAsyncLoadThreadLimit() {
    Loader& loader = TheLoader();
    const Lock lock(loader.mutex);
    return loader.Limit();
}

int QueueAsyncLoadRequest(std::function<void()> process) {
    Loader& loader = TheLoader();
    const Lock lock(loader.mutex);
    if (loader.requests.size() == MaximumRequests)
        return LogErrorAndFail("非同期読み込みデータの数が許容量を越えました終了します\n");
    const int index = loader.nextIndex;
    // After 2147483647 comes 0, so an index is never negative.
    loader.nextIndex = (index + 1) & INT32_MAX;
    loader.requests[index] = {std::move(process)};
    ++loader.unstarted;
    WakeAsyncLoadThreads(loader);
    return index;
}

int GetAsyncLoadRequestCount() {
    Loader& loader = TheLoader();
    const Lock lock(loader.mutex);
    return int(loader.requests.size());
}

int RemoveAsyncLoadRequest(int index) {
    Loader& loader = TheLoader();
    Lock lock(loader.mutex);
    const auto request = loader.requests.find(index);
    if (request == loader.requests.end()) return -1;
    if (request->second.started) return RequestHasStarted;
    // The extracted entry outlives the unlock, so whatever its function owns is destroyed without
    // the lock.
    const auto removed = loader.requests.extract(request);
    --loader.unstarted;
    lock.unlock();
    return 0;
}

int CompleteAsyncLoadRequest(int index) {
    // The wait below runs main-thread functions on the calling thread, so no other thread may
    // enter.
    if (!IsMainThread()) return -1;
    Loader& loader = TheLoader();
    Lock lock(loader.mutex);
    const auto request = loader.requests.find(index);
    if (request == loader.requests.end()) return -1;
    if (!request->second.started) {
        // Marked before the lock can be released, so that no worker takes it as well.
        MarkStarted(loader, request->second);
        // The extra thread is busy if this call comes from a function that it runs on the main thread.
        if (!HandToExtraThread(loader, index)) RunRequest(loader, lock, index);
    }
    ServeCallsUntil(loader, lock, [&] { return !loader.requests.contains(index); });
    return 0;
}

int CallOnMainThread(const std::function<int()>& function) {
    // The main thread is refused too, as it would wait for itself.
    if (threadKind == ThreadKind::Foreign)
        return LogErrorAndFail("非同期読み込みスレッド以外からメインスレッドへの処理依頼が行われました\n");
    Loader& loader = TheLoader();
    Lock lock(loader.mutex);
    MainThreadRequest call{function};
    loader.mainThreadQueue.push_back(&call);
    loader.progressed.notify_all();

    const int ownPlace = threadKind == ThreadKind::Worker; // another worker may run meanwhile
    // With a limit of 1, giving up the place lets a second worker start during the wait. Taking it
    // back may exceed the limit for a while, and then nothing new starts.
    loader.runningWorkers -= ownPlace;
    WakeAsyncLoadThreads(loader);
    loader.progressed.wait(lock, [&] { return call.result.has_value(); });
    loader.runningWorkers += ownPlace;
    return *call.result;
}

int RunOnMainThread(const std::function<int()>& function) {
    // The thread kind is tested too because `IsMainThread` is true on every thread while none is
    // set.
    return threadKind == ThreadKind::Foreign && IsMainThread() ? function() : CallOnMainThread(function);
}

bool IsLoadingThread() { return threadKind != ThreadKind::Foreign; }

int RunMainThreadRequests() {
    Loader& loader = TheLoader();
    Lock lock(loader.mutex);
    if (!loader.started || !IsMainThread()) return -1;
    const uint64_t start = GetSystemMicroseconds();
    while (!loader.mainThreadQueue.empty()) {
        ServeOldestCall(loader, lock);
        // Tested after the call, so each step serves at least one, however long it takes.
        if (GetSystemMicroseconds() - start > ServingMicroseconds) break;
    }
    return 0;
}

int InitAsyncLoad() {
    Loader& loader = TheLoader();
    const Lock lock(loader.mutex);
    if (loader.started) return -1;
    LogText("非同期読み込み処理の初期化...");
    SetMainThread();
    loader.started = true;
    LogText("成功\n");
    return 0;
}

int StartAsyncLoadThreads(int processorCount) {
    Loader& loader = TheLoader();
    const Lock lock(loader.mutex);
    if (!loader.started) return -1;
    // Leaves one processor to the main thread: 4 give 3 workers.
    loader.defaultLimit = processorCount - 1;
    loader.threadsMayRun = true;
    WakeAsyncLoadThreads(loader);
    return 0;
}

int StopAsyncLoadThreads() {
    Loader& loader = TheLoader();
    Lock lock(loader.mutex);
    loader.threadsMayRun = false;
    loader.workOffered.notify_all();
    // Equal numbers mean that no request is running. Unstarted ones stay in the map and can run
    // after another start.
    ServeCallsUntil(loader, lock, [&] { return int(loader.requests.size()) == loader.unstarted; });
    // Taken out under the lock but destroyed after its release, because a thread needs the mutex
    // to leave its wait and return.
    std::list<LibThread> ending = std::exchange(loader.threads, {});
    loader.workers = loader.idleWorkers = 0;
    loader.hasExtraThread = false;
    lock.unlock();
    ending.clear();
    return 0;
}

int EndAsyncLoad() {
    StopAsyncLoadThreads();
    Loader& loader = TheLoader();
    const Lock lock(loader.mutex);
    return std::exchange(loader.started, false) ? 0 : -1;
}

} // namespace ReRuv
