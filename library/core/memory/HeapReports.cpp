/*
 * Turns a heap block into one log line and ends the program on a heap error. The error line is
 * logged first, then the block if its tag is known, and the abort comes last so that both reach
 * the log.
 */
#include "library/core/memory/HeapReports.h"

#include "library/core/Log.h"

#include <algorithm>
#include <cstdlib>

namespace ReRuv {

void LogHeapBlock(const BlockStamp& stamp, size_t blockSize, std::span<const uint8_t> userBytes) {
    constexpr size_t ShownOfFile = 17, ShownBytes = 16;
    std::string_view file = stamp.file;
    // Keeps the end of the path, where the file name is: of 40 characters the first 23 go, of 17
    // or fewer none.
    file.remove_prefix(file.size() - std::min(file.size(), ShownOfFile));
    std::string data;
    // The smaller of the two sizes, because `first` must not ask for more bytes than the span has.
    for (const uint8_t byte : userBytes.first(std::min(userBytes.size(), ShownBytes)))
        data += FormatText(data.empty() ? "%02x" : " %02x", byte);
    LogFormat("\tsize:%10d(%10.3fkb)  user size:%10d(%10.3fkb)  time:%05d  file:%-26s  line:%-6d  ID:%-5d  "
              "addr:%08x  data:[%s]",
              blockSize, float(blockSize) / 1024, userBytes.size(), float(userBytes.size()) / 1024,
              stamp.time, file, stamp.line, uint32_t{stamp.number},
              static_cast<const void*>(userBytes.data()), data);
}

void LogHeapBlock(MemTag& tag) { LogHeapBlock(tag.stamp, tag.size, {tag.userAddress, tag.userSize}); }

void StopForHeapError(std::string_view operation, std::string_view text, MemTag* tag) {
    StopForHeapError(FormatText("%s Error : %s", operation, text), tag);
}

void StopForHeapError(std::string_view line, MemTag* tag) {
    LogFormat("%s", line);
    if (tag) LogHeapBlock(*tag);
    std::abort();
}

} // namespace ReRuv
