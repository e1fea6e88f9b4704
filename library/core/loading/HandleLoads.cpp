// What a handle table does while one of its records is being loaded.
#include "library/core/HandleTable.h"
#include "library/core/LibThread.h"
#include "library/core/MainThread.h"
#include "library/core/loading/AsyncLoad.h"
#include "platform/system/Threads.h"

#include <new>
#include <utility>

namespace ReRuv {
namespace {

// Running out of memory counts as a failed decode; other exceptions pass through to the caller.
bool Decode(const HandleLoad& load) {
    try {
        return load.decode();
    } catch (const std::bad_alloc&) {
        return false;
    }
}

} // namespace

int HandleTableBase::Load(int handle, HandleLoad load, bool asynchronous) {
    if (!FindLoadedRecord(handle)) return -1; // ends an earlier load of this handle first
    // The raised count marks the record as loading until `Install` lowers it. Request -1 together
    // with this thread's id lets `WaitAsyncLoad` notice that the load runs on the waiting thread
    // itself.
    IncAsyncCount(handle, -1);
    if (!asynchronous) return Install(handle, load, Decode(load));

    TracedLockGuard guard(lock); // the load can't end before the record knows its request
    // The request keeps the handle's number and not the record, which may be deleted before the
    // request runs; `Install` looks it up again.
    const int request = QueueAsyncLoadRequest([this, handle, load] {
        const bool decoded = Decode(load);
        RunOnMainThread([&] { return Install(handle, load, decoded); });
    });
    // With the queue full, `Install` ends the load as a failed one: it lowers the count and
    // applies `failureDeletes`. It takes `lock` a second time on this thread, so the lock has to
    // be recursive.
    if (request < 0) return Install(handle, load, false);
    FindRecord(handle)->loading.request = request;
    return 0;
}

int HandleTableBase::Install(int handle, const HandleLoad& load, bool decoded) {
    TracedLockGuard guard(lock);
    HandleRecord* record = FindRecord(handle);
    if (!record) return -1;
    record->loading.request = -1;
    --record->loading.count; // `install` may use the handle; other threads see it only after the lock
    const int result = decoded && !record->loading.deleteWhenLoaded ? load.install(*record) : -1;
    // `install` may have deleted the handle, so the old pointer can't be used any more.
    if (!(record = FindRecord(handle))) return -1;
    record->loading.result = result;
    if (result < 0 && load.failureDeletes) record->loading.deleteWhenLoaded = true;
    FinishIfLoaded(*record);
    return result;
}

// Runs under the caller's lock. A wanted deletion takes precedence over the callback, and either
// mark is cleared before it is acted on, so a nested call can't act on it twice. The record may be
// gone afterwards; callers must not touch it again.
void HandleTableBase::FinishIfLoaded(HandleRecord& record) {
    if (record.IsLoading()) return;
    if (std::exchange(record.loading.deleteWhenLoaded, false))
        Delete(record.handle);
    else if (const auto whenLoaded = std::exchange(record.loading.whenLoaded, nullptr))
        whenLoaded(record.handle);
}

int HandleTableBase::IncAsyncCount(int handle, int request) {
    TracedLockGuard guard(lock);
    HandleRecord* record = FindRecord(handle);
    if (!record) return -1;
    ++record->loading.count;
    record->loading.request = request;
    record->loading.thread = Platform::CurrentThreadId();
    return 0;
}

int HandleTableBase::DecAsyncCount(int handle) {
    TracedLockGuard guard(lock);
    HandleRecord* record = FindRecord(handle);
    if (!record || !record->IsLoading()) return -1;
    if (--record->loading.count == 0) record->loading.request = -1;
    FinishIfLoaded(*record);
    return 0;
}

int HandleTableBase::IsAsyncLoading(int handle) const {
    TracedLockGuard guard(lock);
    const HandleRecord* record = FindRecord(handle);
    return record ? record->IsLoading() : -1;
}

int HandleTableBase::WaitAsyncLoad(int handle) const {
    while (true) {
        int request = -1;
        {
            TracedLockGuard guard(lock);
            const HandleRecord* record = FindRecord(handle);
            if (!record) return -1;
            if (!record->IsLoading()) return record->loading.result < 0 ? -1 : 0;
            request = record->loading.request;
            // The load runs on this very thread, which would wait for itself.
            if (request < 0 && record->loading.thread == Platform::CurrentThreadId()) return -1;
        }
        // The lock is free by now, because `Install` needs it to end the load. Off the main
        // thread, or for a count without a request, nothing can be completed here, so the loop
        // looks again after a millisecond.
        if (CompleteAsyncLoadRequest(request) == 0) continue;
        RunMainThreadRequests();
        SleepMilliseconds(1);
    }
}

// Threads other than the main one don't wait and get null during a load. The record is looked up
// after the wait, since a failed load may have deleted it.
HandleRecord* HandleTableBase::CompleteLoad(int handle) const {
    if (IsMainThread()) WaitAsyncLoad(handle);
    HandleRecord* record = FindRecord(handle);
    return record && !record->IsLoading() ? record : nullptr;
}

void HandleTableBase::DropOrAwaitLoads(int handle) {
    {
        TracedLockGuard guard(lock);
        HandleRecord* record = FindRecord(handle);
        if (!record || !record->IsLoading()) return;
        record->loading.deleteWhenLoaded = true; // the load then skips `install`
        // A removed request never reaches `Install`, so its count is lowered here, which also
        // carries out the deletion.
        if (RemoveAsyncLoadRequest(record->loading.request) == 0) DecAsyncCount(handle);
    }
    WaitAsyncLoad(handle);
}

// Replaces an earlier callback. If nothing is being loaded, the new one is called before this
// returns.
int HandleTableBase::SetLoadedCallback(int handle, std::function<void(int)> whenLoaded) {
    TracedLockGuard guard(lock);
    HandleRecord* record = FindRecord(handle);
    if (!record) return -1;
    record->loading.whenLoaded = std::move(whenLoaded);
    FinishIfLoaded(*record);
    return 0;
}

int HandleTableBase::DeleteWhenLoaded(int handle) {
    TracedLockGuard guard(lock);
    HandleRecord* record = FindRecord(handle);
    if (!record) return -1;
    record->loading.deleteWhenLoaded = true;
    FinishIfLoaded(*record);
    return 0;
}

} // namespace ReRuv
