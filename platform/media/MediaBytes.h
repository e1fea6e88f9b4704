// The bytes of a media file, read through a callback. They aren't trusted: other files that they name are
// never opened.
#pragma once

#include <cstdint>
#include <functional>
#include <span>

namespace Platform {

struct MediaBytes {
    std::function<int64_t(int64_t offset, std::span<uint8_t> out)> readAt; // bytes read, 0 at the end
    int64_t size = 0;
};

MediaBytes MediaBytesOf(std::span<const uint8_t> memory); // `memory` must outlive the readers

} // namespace Platform
