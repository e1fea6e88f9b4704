// A message box: a text above a row of buttons. Main thread only.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace Platform {

// Blocks until a button is pressed and returns its index. Nothing when the box was closed in another way or
// could not be shown. The arrow keys and Tab select a button, Enter and Space press it. Events of the main
// window wait in the queue meanwhile, except keys, which go to the box.
std::optional<size_t> ShowMessageBox(const std::string& caption, const std::string& text,
                                     const std::vector<std::string>& buttons);

} // namespace Platform
