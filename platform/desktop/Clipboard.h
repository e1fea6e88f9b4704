// The desktop's clipboard, texts only. Without a display it keeps texts for this process.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Platform {

std::optional<std::string> GetClipboardText(); // nothing when it holds no text
bool SetClipboardText(std::string_view text);

} // namespace Platform
