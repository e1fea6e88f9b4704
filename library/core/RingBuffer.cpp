/*
 * Stores bytes in a circle: they start at `readPosition`, number `stored` and wrap at `capacity`.
 * Writing grows the block first if needed, and reading ends in `Skip`.
 */
#include "library/core/RingBuffer.h"

#include "library/core/Log.h"

#include <algorithm>

namespace ReRuv {

int RingBuffer::Reserve(size_t length) {
    if (length <= capacity - stored) return 0;
    constexpr size_t Headroom = 1000;
    // The cap keeps a huge length from overflowing the sum. With 100 bytes stored, asking for 1200
    // gives 150 + 1200 + 1000 = 2350.
    const size_t grown = stored * 3 / 2 + std::min(length, SIZE_MAX / 2) + Headroom;
    TrackedBytes larger(static_cast<uint8_t*>(TrackedAlloc(grown)));
    if (!larger) {
        Free();
        LogFormat("リングバッファの再確保に失敗しました(確保しようとしたサイズ %lld byte)", grown);
        return -1;
    }
    // Peeking copies the bytes out in order, so the new block starts at 0 without a wrap.
    Read({larger.get(), stored}, true);
    buffer = std::move(larger);
    capacity = grown;
    readPosition = 0;
    return 0;
}

int RingBuffer::Write(std::span<const uint8_t> bytes) {
    if (bytes.empty()) return 0;
    if (Reserve(bytes.size()) < 0) return -1;
    const size_t writePosition = (readPosition + stored) % capacity;
    // With capacity 10 and write position 8, five bytes split into two at the end and three at the
    // start.
    const size_t untilEnd = std::min(bytes.size(), capacity - writePosition);
    std::ranges::copy(bytes.first(untilEnd), buffer.get() + writePosition);
    std::ranges::copy(bytes.subspan(untilEnd), buffer.get());
    stored += bytes.size();
    return 0;
}

int RingBuffer::Read(std::span<uint8_t> bytes, bool peek) {
    if (bytes.size() > stored) return -1;
    const size_t untilEnd = std::min(bytes.size(), capacity - readPosition);
    std::copy_n(buffer.get() + readPosition, untilEnd, bytes.data());
    std::copy_n(buffer.get(), bytes.size() - untilEnd, bytes.data() + untilEnd);
    return peek ? 0 : Skip(bytes.size());
}

int RingBuffer::Skip(size_t length) {
    if (length > stored) return -1;
    // The test avoids a remainder by 0 while nothing is allocated.
    if (length > 0) readPosition = (readPosition + length) % capacity;
    stored -= length;
    return 0;
}

void RingBuffer::Free() { *this = {}; }

} // namespace ReRuv
