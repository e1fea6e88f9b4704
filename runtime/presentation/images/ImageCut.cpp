/*
 * Splits a cut such as "<CUT/X10-50/Y0-20>" off the front of an image name and returns it as a
 * rectangle; a name without a complete cut stays untouched.
 */
#include "runtime/presentation/images/ImageCut.h"

#include "library/text/ParseNumber.h"

#include <string_view>

namespace Tarnel {
namespace {

struct Range {
    int from = 0, length = 0;
};

// Turns start and end into start and length: "10-50" gives 10 and 40.
Range ReadRange(std::string_view text) {
    const size_t dash = text.find('-');
    const int from = ReRuv::ParseDecimal(text);
    const int to = dash == std::string_view::npos ? 0 : ReRuv::ParseDecimal(text.substr(dash + 1));
    return {from, to - from};
}

} // namespace

std::optional<ImageCut> TakeImageCut(std::string& name) {
    constexpr std::string_view Start = "<CUT/X";
    constexpr size_t ShortestCut = 14;
    const size_t end = name.find('>');
    if (!name.starts_with(Start) || name.size() < ShortestCut || end == std::string::npos) return {};
    const std::string_view ranges = std::string_view(name).substr(Start.size(), end - Start.size());
    // Without "/Y" the whole text is the X range, and top and height stay 0.
    const size_t second = ranges.find("/Y");
    const Range x = ReadRange(ranges.substr(0, second));
    const Range y = second == std::string_view::npos ? Range() : ReadRange(ranges.substr(second + 2));
    // Must come after the reading, because `ranges` looks into the name itself.
    name.erase(0, end + 1);
    return ImageCut{x.from, y.from, x.length, y.length};
}

} // namespace Tarnel
