/*
 * Moves read requests from a work list to a done list, with one thread that carries them out in
 * between. A request that is being read is in neither list; `reading` stands for it, so that
 * flushing and waiting can take it into account. `listLock` guards the lists and flags, and the
 * single condition `changed` serves the worker, the waiting callers and the flush alike.
 * Synchronous reads bypass the lists and share only the source, whose own lock keeps seek and read
 * together.
 */
#include "library/mediagraph/source/AsyncReadWorker.h"

#include "platform/system/Waitables.h"

namespace ReRuv {

HRESULT AsyncReadRequest::Complete(D_CAsyncStream& source) {
    size_t count = 0;
    source.LockStream();
    // A position outside of the data gives `S_FALSE` without a read. `count` is then still 0, so
    // the buffer ends up empty.
    result = source.SetReadPosition(position);
    if (result == S_OK) result = source.ReadBytes(buffer, aligned, count);
    source.UnlockStream();
    if (result == S_OK && count < buffer.size()) result = S_FALSE;
    buffer = buffer.first(count);
    return result;
}

AsyncReadWorker::~AsyncReadWorker() {
    // Flushing first empties the work list and waits for a running read, so the thread has nothing
    // left to do when it is told to stop.
    BeginFlush();
    CloseThread();
}

bool AsyncReadWorker::IsAligned(const AsyncReadRequest& request) const {
    const auto fits = [alignment = uint64_t(source.ReadAlignment())](uint64_t value) {
        return value % alignment == 0;
    };
    // Position, size and memory address must all be multiples. With an alignment of 512, a read of
    // 1,024 bytes at 512 fits, but one of 1,000 bytes doesn't.
    return fits(uint64_t(request.position)) && fits(request.buffer.size()) &&
           fits(uintptr_t(request.buffer.data()));
}

HRESULT AsyncReadWorker::QueueRead(AsyncReadRequest request) {
    if (request.aligned && !IsAligned(request)) return VFW_E_BADALIGN;
    const std::lock_guard guard(listLock);
    if (flushing) return VFW_E_WRONG_STATE;
    // Called under `listLock`, so two callers can't both start a thread.
    if (const HRESULT result = StartThread(); Failed(result)) return result;
    workList.Append(std::move(request));
    changed.notify_all();
    return S_OK;
}

HRESULT AsyncReadWorker::StartThread() {
    try {
        if (!thread.joinable()) thread = std::thread([this] { ThreadMain(); });
        return S_OK;
    } catch (const std::system_error& error) {
        return SystemError(error.code().value());
    }
}

void AsyncReadWorker::CloseThread() {
    {
        const std::lock_guard guard(listLock);
        // Set under the lock, or the worker could miss it between its test and its sleep. The join
        // comes after the lock is released, since the worker needs the lock to leave.
        stopping = true;
    }
    changed.notify_all();
    if (thread.joinable()) thread.join();
}

void AsyncReadWorker::ThreadMain() {
    std::unique_lock guard(listLock);
    while (true) {
        changed.wait(guard, [&] { return stopping || !workList.IsEmpty(); });
        if (stopping) return;
        AsyncReadRequest request = workList.Remove(workList.Head());
        reading = true;
        guard.unlock();
        request.Complete(source);
        guard.lock();
        reading = false;
        doneList.Append(std::move(request));
        changed.notify_all();
    }
}

HRESULT AsyncReadWorker::WaitForNext(uint32_t milliseconds, AsyncReadRequest& request) {
    request = {};
    std::unique_lock guard(listLock);
    // During a flush, a running read still delivers its request, so waiting goes on until that has
    // ended.
    const auto hasAnswer = [&] { return !doneList.IsEmpty() || (flushing && !reading); };
    // After an endless wait the condition already holds, and the timed wait below returns at once.
    if (milliseconds == Platform::WaitForever) changed.wait(guard, hasAnswer);
    if (!changed.wait_for(guard, std::chrono::milliseconds(milliseconds), hasAnswer)) return VFW_E_TIMEOUT;
    if (doneList.IsEmpty()) return VFW_E_WRONG_STATE;
    request = doneList.Remove(doneList.Head());
    guard.unlock();

    if (request.result != S_FALSE) return request.result;
    // For 1,000 bytes of data, a read at 512 that got 488 bytes reaches the end and succeeds; one
    // that got fewer fails.
    return request.position + int64_t(request.buffer.size()) == source.ByteLength() ? S_OK : E_FAIL;
}

HRESULT AsyncReadWorker::SyncReadAligned(AsyncReadRequest& request) {
    if (IsAligned(request)) return request.Complete(source);
    // The empty buffer tells the caller that nothing was read.
    request.buffer = {};
    return VFW_E_BADALIGN;
}

HRESULT AsyncReadWorker::SyncRead(int64_t position, std::span<uint8_t> buffer) {
    AsyncReadRequest request{position, buffer};
    request.aligned = IsAligned(request);
    return request.Complete(source);
}

HRESULT AsyncReadWorker::BeginFlush() {
    std::unique_lock guard(listLock);
    // The requests moved here keep their initial `result`, which `WaitForNext` then hands out.
    flushing = true;
    while (!workList.IsEmpty()) doneList.Append(workList.Remove(workList.Head()));
    changed.notify_all();
    changed.wait(guard, [&] { return !reading; });
    return S_OK;
}

HRESULT AsyncReadWorker::EndFlush() {
    const std::lock_guard guard(listLock);
    flushing = false;
    return S_OK;
}

} // namespace ReRuv
