// System strings: the texts of the player itself that scripts read and change by number. They are always
// those of the running game, never those of a save.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Tarnel {

// Numbers without a meaning read as empty and ignore writes. The first read of the clipboard asks the player.
std::string ReadSystemString(int32_t number);
void WriteSystemString(int32_t number, std::string_view value);

} // namespace Tarnel
