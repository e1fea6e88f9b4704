// The byte source of a reader filter: a block of memory or a file.
#pragma once

#include "library/files/FileStream.h"
#include "library/mediagraph/base/ObjectBase.h"

namespace ReRuv {

class D_CAsyncStream {
public:
    virtual ~D_CAsyncStream() = default;

    virtual HRESULT SetReadPosition(int64_t position) = 0; // `S_FALSE` outside of the data; its end is inside
    virtual HRESULT ReadBytes(std::span<uint8_t> buffer, bool aligned, size_t& count) = 0;
    // `available` receives the number of bytes that can be read without waiting.
    virtual int64_t ByteLength(int64_t* available = nullptr) = 0;
    virtual int32_t ReadAlignment() { return 1; }

    // Lock the stream for a seek and the read that belongs to it.
    virtual void LockStream() { lock.lock(); }
    virtual void UnlockStream() { lock.unlock(); }

protected:
    D_CCritSec lock;
};

class D_CFileStream : public D_CAsyncStream {
public:
    explicit D_CFileStream(std::unique_ptr<FileStream> opened)
        : file(std::move(opened)), length(file->Size()) {}

    HRESULT SetReadPosition(int64_t position) override;
    HRESULT ReadBytes(std::span<uint8_t> buffer, bool aligned, size_t& count) override;
    int64_t ByteLength(int64_t* available = nullptr) override;

protected:
    const std::unique_ptr<FileStream> file;
    const int64_t length;
};

// Can simulate a slow connection: it delivers at most `bytesPerMillisecond`, counted from its creation.
class D_CMemStream final : public D_CFileStream {
public:
    static constexpr uint32_t NoRateLimit = UINT32_MAX;

    D_CMemStream(std::span<const uint8_t> data, uint32_t bytesPerMillisecond); // the caller keeps `data`

    HRESULT ReadBytes(std::span<uint8_t> buffer, bool aligned, size_t& count) override;
    int64_t ByteLength(int64_t* available = nullptr) override;

private:
    int64_t Age() const; // milliseconds

    const int64_t rate;
    const REFERENCE_TIME creationTime;
};

std::unique_ptr<D_CMemStream> CreateMemStream(std::span<const uint8_t> data,
                                              uint32_t bytesPerMillisecond = D_CMemStream::NoRateLimit);

} // namespace ReRuv
