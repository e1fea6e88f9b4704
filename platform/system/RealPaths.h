// Real paths, after following links. Paths are given as in Files.h.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Platform {

// Returns the absolute path without links; parts that do not exist yet stay as they are. Nothing when a link
// on the way is broken. To open files there safely, see Places.h.
std::optional<std::string> RealPath(std::string_view path);

bool IsLink(std::string_view path); // whether the last part is a link

} // namespace Platform
