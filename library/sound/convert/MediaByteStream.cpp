/*
 * Lets a media reader pull bytes from a `FileStream`, either at once through `Read` or in the
 * background through `BeginRead` and `EndRead`. One `pending` slot, guarded by `lock`, carries a
 * background read through its stages: `BeginRead` fills it, the stream's thread reads into its
 * buffer and sets `count`, a timer runs the callback, and `EndRead` hands over the count and
 * empties the slot. Until then no other read can begin, and seeks leave the stream alone.
 */
#include "library/sound/convert/MediaByteStream.h"

#include "platform/system/Timers.h"

namespace ReRuv {

HRESULT D_SoundConvertMFByteStream::QueryInterface(InterfaceId id, void*& out) {
    out = nullptr;
    return Offer<D_IMFByteStream>(*this, id, out) || Offer<D_IMFAttributes>(*attributes, id, out)
               ? S_OK
               : E_NOINTERFACE;
}

uint64_t D_SoundConvertMFByteStream::GetCurrentPosition() {
    const std::lock_guard guard(lock);
    // The thread moves the stream without holding the lock, so during a read only the saved start
    // is a steady answer.
    return uint64_t(IsReading() ? pending->start : stream.Tell());
}

HRESULT D_SoundConvertMFByteStream::Seek(SeekOrigin origin, int64_t offset, uint64_t* position) {
    if (origin != msoBegin && origin != msoCurrent) return E_INVALIDARG;
    const std::lock_guard guard(lock);
    if (pending) return S_OK;
    stream.Seek(origin == msoBegin ? offset : stream.Tell() + offset);
    if (position) *position = uint64_t(stream.Tell());
    return S_OK;
}

HRESULT D_SoundConvertMFByteStream::Read(std::span<uint8_t> buffer, size_t& count) {
    const std::lock_guard guard(lock);
    if (pending) return E_FAIL;
    count = stream.Read(buffer);
    return S_OK;
}

HRESULT D_SoundConvertMFByteStream::BeginRead(std::span<uint8_t> buffer, AsyncCallback callback,
                                              Ref<D_IUnknown> state) {
    const std::lock_guard guard(lock);
    if (pending) return E_FAIL;
    pending = {buffer, std::move(callback), MakeSelfCounted<SelfCounted<D_IMFAsyncResult>>(), stream.Tell()};
    pending->result->state = std::move(state);
    const HRESULT result = WakeReadThread();
    if (Failed(result)) pending.reset();
    return result;
}

HRESULT D_SoundConvertMFByteStream::EndRead(D_IMFAsyncResult& result, size_t& count) {
    const std::lock_guard guard(lock);
    if (!pending || IsReading() || pending->result.Get() != &result) return E_FAIL;
    count = *pending->count;
    pending.reset();
    return S_OK;
}

HRESULT D_SoundConvertMFByteStream::StartReadThread() {
    const std::lock_guard guard(lock);
    readsAside = true;
    return WakeReadThread();
}

// The caller holds `lock`.
HRESULT D_SoundConvertMFByteStream::WakeReadThread() try {
    if (readsAside && IsReading() && !thread.joinable())
        thread = std::jthread([this](std::stop_token stop) { ReadThreadProc(stop); });
    begun.notify_one();
    return S_OK;
} catch (const std::system_error&) {
    return E_FAIL;
}

void D_SoundConvertMFByteStream::ReadThreadProc(const std::stop_token& stop) {
    std::unique_lock guard(lock);
    // A stop request ends the wait, but a read that is already pending still gets done, since the
    // wait then returns whether the condition holds.
    while (begun.wait(guard, stop, [&] { return IsReading(); })) {
        guard.unlock();
        // The lock is free while reading, so position queries don't wait for a slow read.
        // `pending` stays put meanwhile: no method resets or replaces it until `count` is set.
        const size_t count = stream.Read(pending->buffer);
        guard.lock();
        pending->count = count;
        // Called on another thread: the callback may drop the last reference, which waits for this one.
        Platform::StartOneShotTimer(INT64_MIN, [callback = std::move(pending->callback),
                                                result = pending->result] { callback(*result); });
    }
}

HRESULT D_SoundConvertMFByteStream::Close() {
    std::jthread ending; // waits for the thread after the lock is released
    // Locals are destroyed in reverse order, so the guard releases the lock before `ending` joins.
    // Joining under the lock would block a thread that needs it to finish.
    const std::lock_guard guard(lock);
    readsAside = false;
    ending = std::move(thread);
    return S_OK;
}

Ref<D_SoundConvertMFByteStream> CreateSoundConvertMFByteStream(FileStream& stream, uint64_t length) {
    return MakeSelfCounted<D_SoundConvertMFByteStream>(stream, length);
}

} // namespace ReRuv
