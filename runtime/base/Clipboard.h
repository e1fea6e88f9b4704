// Puts text on the clipboard.
#pragma once

#include <string_view>

namespace Tarnel {

bool SetClipboardText(std::string_view text); // false for an empty text, which is not copied

} // namespace Tarnel
