// Where a path leads once its links are followed, and what lies there. Paths as in Files.h.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Platform {

// The absolute path without links; parts that do not exist yet stay as they are. Nothing when a link on the
// way leads nowhere. It is for judging: open the path that was given.
std::optional<std::string> RealPath(std::string_view path);

// Whether a path really is that folder or something in it.
bool LiesInside(std::string_view folder, std::string_view path);

bool IsLink(std::string_view path);           // its last part
bool IsExecutable(std::string_view path);     // a file that somebody may run
bool IsRunningProgram(std::string_view path); // under any of its names

} // namespace Platform
