#include "runtime/presentation/sound/LoopTags.h"

#include "library/text/ParseNumber.h"

#include <algorithm>
#include <string_view>

namespace Tarnel {
namespace {

// The number behind the last tag of this name.
int64_t TagValue(std::string_view text, std::string_view tag) {
    constexpr int64_t LargestSample = int64_t(1) << 40;
    const size_t place = text.rfind(tag);
    if (place == std::string_view::npos) return 0;
    std::string_view digits = text.substr(place + tag.size());
    digits = digits.substr(0, digits.find_first_not_of("0123456789"));
    return std::min(ReRuv::ParseDecimal64(digits), LargestSample);
}

} // namespace

LoopTags ReadLoopTags(std::span<const uint8_t> file) {
    constexpr size_t SearchedBytes = 1000;
    const std::string_view text(reinterpret_cast<const char*>(file.data()),
                                std::min(file.size(), SearchedBytes));
    const int64_t start = TagValue(text, "LOOPSTART="), length = TagValue(text, "LOOPLENGTH=");
    return {start, length ? start + length : 0};
}

} // namespace Tarnel
