/*
 * Reads from bytes in memory, which the stream owns or borrows.
 */
#include "library/files/MemoryStream.h"

#include <algorithm>
#include <utility>

namespace ReRuv {

size_t MemoryStream::Read(std::span<uint8_t> out) {
    // `Seek` keeps `position` within the size, so the subtraction can't wrap.
    const size_t count = std::min(out.size(), bytes.size() - position);
    std::ranges::copy(bytes.subspan(position, count), out.begin());
    position += count;
    return count;
}

void MemoryStream::Seek(int64_t target) { position = size_t(std::clamp<int64_t>(target, 0, Size())); }

std::vector<uint8_t> MemoryStream::TakeRest() && {
    // The buffer can be given away only if it is owned and wanted from its first byte; otherwise
    // the rest is copied.
    if (position > 0 || owned.empty()) return ReadRest();
    bytes = {};
    return std::exchange(owned, {});
}

std::unique_ptr<FileStream> CreateMemoryStream(std::span<const uint8_t> bytes) {
    return std::make_unique<MemoryStream>(bytes);
}

std::unique_ptr<FileStream> CreateMemoryStream(std::vector<uint8_t>&& bytes) {
    return std::make_unique<MemoryStream>(std::move(bytes));
}

} // namespace ReRuv
