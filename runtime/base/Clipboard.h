// What games and their players copy.
#pragma once

#include <string_view>

namespace Tarnel {

bool SetClipboardText(std::string_view text); // an empty text leaves the clipboard as it is: false

} // namespace Tarnel
