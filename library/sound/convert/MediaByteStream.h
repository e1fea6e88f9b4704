// Presents a library stream to the system's media reader. It can read and seek, but not write. Reads run on
// the caller's thread or, one at a time, on a thread of the stream.
#pragma once

#include "library/core/Unknown.h"
#include "library/files/FileStream.h"

#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

namespace ReRuv {

// Names and values that a user may attach to the stream.
struct D_IMFAttributes : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IMFAttributes";
    std::map<std::string, std::string> values;
};

// Identifies one read that `BeginRead` has started.
struct D_IMFAsyncResult : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IMFAsyncResult";
    Ref<D_IUnknown> state; // as given to `BeginRead`
};

struct D_IMFByteStream : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IMFByteStream";
    static constexpr uint32_t IsReadable = 1, IsSeekable = 4;
    enum SeekOrigin : int { msoBegin, msoCurrent };
    // Called when a read is done, on neither the caller's thread nor the stream's.
    using AsyncCallback = std::function<void(D_IMFAsyncResult& result)>;

    virtual uint32_t GetCapabilities() = 0;
    virtual uint64_t GetLength() = 0;
    virtual uint64_t GetCurrentPosition() = 0;
    virtual bool IsEndOfStream() = 0;

    // From `BeginRead` to `EndRead` other reads give `E_FAIL`, and seeks do nothing.
    virtual HRESULT SetCurrentPosition(uint64_t position) = 0;
    virtual HRESULT Seek(SeekOrigin origin, int64_t offset, uint64_t* position) = 0;
    virtual HRESULT Read(std::span<uint8_t> buffer, size_t& count) = 0;
    virtual HRESULT BeginRead(std::span<uint8_t> buffer, AsyncCallback callback, Ref<D_IUnknown> state) = 0;
    virtual HRESULT EndRead(D_IMFAsyncResult& result, size_t& count) = 0;

    virtual HRESULT SetLength(uint64_t length) = 0;
    virtual HRESULT Write(std::span<const uint8_t> bytes, size_t& count) = 0;
    virtual HRESULT BeginWrite(std::span<const uint8_t> bytes, AsyncCallback callback,
                               Ref<D_IUnknown> state) = 0;
    virtual HRESULT EndWrite(D_IMFAsyncResult& result, size_t& count) = 0;
    virtual HRESULT Flush() = 0;
    virtual HRESULT Close() = 0;
};

class D_SoundConvertMFByteStream final : public SelfCounted<D_IMFByteStream> {
public:
    D_SoundConvertMFByteStream(FileStream& source, uint64_t sourceLength)
        : stream(source), length(sourceLength) {}
    ~D_SoundConvertMFByteStream() override { Close(); }

    // `BeginRead` needs it: else its reads never finish. The thread itself starts with the first such read.
    HRESULT StartReadThread();

    HRESULT QueryInterface(InterfaceId id, void*& out) override;
    uint32_t GetCapabilities() override { return IsReadable | IsSeekable; }
    uint64_t GetLength() override { return length; }
    uint64_t GetCurrentPosition() override;
    bool IsEndOfStream() override { return GetCurrentPosition() >= length; }
    HRESULT SetCurrentPosition(uint64_t position) override {
        return Seek(msoBegin, int64_t(position), nullptr);
    }
    HRESULT Seek(SeekOrigin origin, int64_t offset, uint64_t* position) override;
    HRESULT Read(std::span<uint8_t> buffer, size_t& count) override;
    HRESULT BeginRead(std::span<uint8_t> buffer, AsyncCallback callback, Ref<D_IUnknown> state) override;
    HRESULT EndRead(D_IMFAsyncResult& result, size_t& count) override;
    HRESULT Close() override; // ends the thread

    HRESULT SetLength(uint64_t) override { return E_NOTIMPL; }
    HRESULT Write(std::span<const uint8_t>, size_t&) override { return E_NOTIMPL; }
    HRESULT BeginWrite(std::span<const uint8_t>, AsyncCallback, Ref<D_IUnknown>) override {
        return E_NOTIMPL;
    }
    HRESULT EndWrite(D_IMFAsyncResult&, size_t&) override { return E_NOTIMPL; }
    HRESULT Flush() override { return E_NOTIMPL; }

private:
    struct PendingRead {
        std::span<uint8_t> buffer;
        AsyncCallback callback;
        Ref<D_IMFAsyncResult> result;
        int64_t start = 0;           // position of the stream before the read
        std::optional<size_t> count; // bytes read, once the read is done
    };

    bool IsReading() const { return pending && !pending->count; }
    HRESULT WakeReadThread();
    void ReadThreadProc(const std::stop_token& stop);

    FileStream& stream;
    const uint64_t length;
    const Ref<D_IMFAttributes> attributes = MakeSelfCounted<SelfCounted<D_IMFAttributes>>();
    std::mutex lock;
    std::condition_variable_any begun;
    std::optional<PendingRead> pending;
    bool readsAside = false; // true from `StartReadThread` to `Close`
    std::jthread thread;
};

// The stream must outlive it.
Ref<D_SoundConvertMFByteStream> CreateSoundConvertMFByteStream(FileStream& stream, uint64_t length);

} // namespace ReRuv
