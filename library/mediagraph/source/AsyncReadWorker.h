// Reads from a byte source: at once on the caller's thread, or in the order of a queue on a thread of its
// own, which starts with the first request.
#pragma once

#include "library/mediagraph/base/ObjectList.h"
#include "library/mediagraph/interfaces/Samples.h"
#include "library/mediagraph/source/AsyncStream.h"

#include <condition_variable>
#include <thread>

namespace ReRuv {

struct AsyncReadRequest {
    int64_t position = 0;
    std::span<uint8_t> buffer; // cut to what was read
    bool aligned = true;
    Ref<D_IMediaSample> sample;
    uintptr_t cookie = 0;
    HRESULT result = VFW_E_TIMEOUT; // until it is performed; `S_FALSE`: it came up short

    HRESULT Complete(D_CAsyncStream& source);
};

class AsyncReadWorker {
public:
    explicit AsyncReadWorker(D_CAsyncStream& byteSource) : source(byteSource) {}
    ~AsyncReadWorker();

    HRESULT QueueRead(AsyncReadRequest request);
    // The result of the next request that is done; a short read is a success only at the end of the data.
    HRESULT WaitForNext(uint32_t milliseconds, AsyncReadRequest& request);

    HRESULT SyncReadAligned(AsyncReadRequest& request);
    HRESULT SyncRead(int64_t position, std::span<uint8_t> buffer);

    // Afterwards all requests are done, those that were queued with `VFW_E_TIMEOUT`. Until the flush ends new
    // ones, and waits for more, get `VFW_E_WRONG_STATE`.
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
