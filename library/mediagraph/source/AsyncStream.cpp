/*
 * Serves bytes from a file stream, and for memory can delay them to imitate a given transfer rate.
 * A seek and its read are separate calls, so callers hold the stream lock around both; the methods
 * take the same lock again, which therefore has to be recursive.
 */
#include "library/mediagraph/source/AsyncStream.h"

#include "library/mediagraph/base/GraphTime.h"
#include "platform/system/Clock.h"

#include <algorithm>

namespace ReRuv {

HRESULT D_CFileStream::SetReadPosition(int64_t position) {
    if (position < 0 || position > length) return S_FALSE;
    const ScopedCritSec guard(lock);
    file->Seek(position);
    return S_OK;
}

HRESULT D_CFileStream::ReadBytes(std::span<uint8_t> buffer, bool, size_t& count) {
    const ScopedCritSec guard(lock);
    count = file->Read(buffer);
    return S_OK;
}

int64_t D_CFileStream::ByteLength(int64_t* available) {
    if (available) *available = length;
    return length;
}

D_CMemStream::D_CMemStream(std::span<const uint8_t> data, uint32_t bytesPerMillisecond)
    : D_CFileStream(CreateMemoryStream(data)), rate(std::max(bytesPerMillisecond, 1u)),
      creationTime(SystemTime()) {}

int64_t D_CMemStream::Age() const { return (SystemTime() - creationTime) / OneMillisecond; }

HRESULT D_CMemStream::ReadBytes(std::span<uint8_t> buffer, bool aligned, size_t& count) {
    const ScopedCritSec guard(lock);
    const int64_t end = std::min(file->Tell() + int64_t(buffer.size()), length);
    // Waits until the last byte is due. At 100 bytes per millisecond, a read ending at 50,000 is
    // due after 500 ms; at an age of 200 ms it sleeps for 300. The lock is held meanwhile.
    Platform::SleepNanoseconds((end / rate - Age()) * 1'000'000);
    return D_CFileStream::ReadBytes(buffer, aligned, count);
}

int64_t D_CMemStream::ByteLength(int64_t* available) {
    // Comparing ages first keeps the product from exceeding the length.
    if (available) *available = Age() > length / rate ? length : Age() * rate;
    return length;
}

std::unique_ptr<D_CMemStream> CreateMemStream(std::span<const uint8_t> data, uint32_t bytesPerMillisecond) {
    return std::make_unique<D_CMemStream>(data, bytesPerMillisecond);
}

} // namespace ReRuv
