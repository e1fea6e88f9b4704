// What running commands leave in the debug text for the author.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Tarnel {

// A line for each watched picture from `first` to `last`.
void TracePictures(int32_t first, int32_t last, std::string_view operation);

} // namespace Tarnel
