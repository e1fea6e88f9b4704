// Where a path leads once its links are followed. Paths as in Files.h.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Platform {

// The absolute path without links; parts that do not exist yet stay as they are. Nothing when a link on the
// way leads nowhere. To use what is found there, see Places.h.
std::optional<std::string> RealPath(std::string_view path);

bool IsLink(std::string_view path); // whether the last part is a link

} // namespace Platform
