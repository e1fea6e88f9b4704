// Loading in the background. Loaders of handles need only LoadIntoHandle.h; this is the machinery below it: a
// queue of requests, the threads that run them, and the way back to the main thread. No thread exists before
// the first request.
#pragma once

#include <functional>

namespace ReRuv {

// While it is on, loaders return their handle at once and fill it later. Off at first.
void SetAsyncLoadMode(bool on);
bool IsAsyncLoadMode();

// How many requests run at once, 1 to 32. Unless it is set, and for 0: one less than there are processors.
void SetAsyncLoadThreadLimit(int limit);
int GetAsyncLoadThreadLimit();

// Requests run oldest first; `process` owns copies of all that it needs. Gives the request's index, or -1
// when 32768 requests are queued or running.
int QueueAsyncLoadRequest(std::function<void()> process);
int GetAsyncLoadRequestCount();

// Drops a request that has not started. -1 when there is none.
constexpr int RequestHasStarted = -2;
int RemoveAsyncLoadRequest(int index);

// Returns when the request has run, out of turn if need be, and serves main-thread requests meanwhile. -1 off
// the main thread and when there is no such request.
int CompleteAsyncLoadRequest(int index);

// From inside a request: waits until the main thread has run `function`, and gives its result. -1 on threads
// that don't belong to the loader.
int CallOnMainThread(const std::function<int()>& function);
int RunOnMainThread(const std::function<int()>& function); // the same, and at once on the main thread itself

bool IsLoadingThread();

// Runs functions that wait in `CallOnMainThread` for about 2 ms; part of the message step. -1 off the main
// thread and before the start.
int RunMainThreadRequests();

// The library's start and end call these in this order. While no threads may run, requests wait until they
// are completed or removed.
int InitAsyncLoad(); // the caller becomes the main thread; -1 when it is started
int StartAsyncLoadThreads(int processorCount);
int StopAsyncLoadThreads(); // waits for the requests that have started
int EndAsyncLoad();         // -1 when it is not started

} // namespace ReRuv
