/*
 * Wraps a block of memory as a `MediaBytes` whose callback copies from a given offset, cut short
 * at the end of the block.
 */
#include "platform/media/MediaBytes.h"

#include <algorithm>

namespace Platform {

MediaBytes MediaBytesOf(std::span<const uint8_t> memory) {
    const auto readAt = [memory](int64_t offset, std::span<uint8_t> out) -> int64_t {
        if (offset < 0 || offset >= std::ssize(memory)) return 0;
        // With 10 bytes, a read of 8 at offset 6 gives 4.
        const int64_t count = std::min(std::ssize(out), std::ssize(memory) - offset);
        std::copy_n(memory.begin() + offset, count, out.begin());
        return count;
    };
    return {readAt, std::ssize(memory)};
}

} // namespace Platform
