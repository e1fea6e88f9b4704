// Reads from a byte source, either at once on the caller's thread or through a queue on a thread of its own.
// That thread starts with the first request.
#pragma once

#include "library/mediagraph/base/ObjectList.h"
#include "library/mediagraph/interfaces/Samples.h"
#include "library/mediagraph/source/AsyncStream.h"

#include <condition_variable>
#include <thread>

namespace ReRuv {

struct AsyncReadRequest {
    int64_t position = 0;
    std::span<uint8_t> buffer; // after the read: only the part that was filled
    bool aligned = true;
    Ref<D_IMediaSample> sample;
    uintptr_t cookie = 0;
    HRESULT result = VFW_E_TIMEOUT; // until the read is done; `S_FALSE` for a short read

    HRESULT Complete(D_CAsyncStream& source);
};

class AsyncReadWorker {
public:
    explicit AsyncReadWorker(D_CAsyncStream& byteSource) : source(byteSource) {}
    ~AsyncReadWorker();

    HRESULT QueueRead(AsyncReadRequest request);
    // Waits for the next finished request and returns its result. A short read succeeds only at the end of
    // the data.
    HRESULT WaitForNext(uint32_t milliseconds, AsyncReadRequest& request);

    HRESULT SyncReadAligned(AsyncReadRequest& request);
    HRESULT SyncRead(int64_t position, std::span<uint8_t> buffer);

    // `BeginFlush` ends all requests; those that are still queued fail with `VFW_E_TIMEOUT`. Until
    // `EndFlush`, new requests fail with `VFW_E_WRONG_STATE`, and so does waiting when no finished request is
    // left.
    HRESULT BeginFlush();
    HRESULT EndFlush();

private:
    bool IsAligned(const AsyncReadRequest& request) const;
    HRESULT StartThread();
    void CloseThread();
    void ThreadMain();

    D_CAsyncStream& source;
    std::mutex listLock; // never held during a read
    std::condition_variable changed;
    ObjectList<AsyncReadRequest> workList, doneList;
    bool reading = false, flushing = false, stopping = false;
    std::thread thread;
};

} // namespace ReRuv
