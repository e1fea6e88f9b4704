// The window of a message: its text over a row of buttons. Main thread only.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace Platform {

// Blocks until a button is pressed, and gives its index. The arrow keys and Tab choose one, Enter and Space
// press it. Nothing when the box was closed otherwise, or could not be shown. The events of the main window
// wait meanwhile, but its keys work the box.
std::optional<size_t> ShowMessageBox(const std::string& caption, const std::string& text,
                                     const std::vector<std::string>& buttons);

} // namespace Platform
