// Loop points that authors write into the comments of a music file: LOOPSTART=, LOOPLENGTH=, in samples.
#pragma once

#include <cstdint>
#include <span>

namespace Tarnel {

struct LoopTags {
    int64_t start = 0, end = 0; // 0 none
};
LoopTags ReadLoopTags(std::span<const uint8_t> file); // searches the first 1000 bytes, whatever the format

} // namespace Tarnel
