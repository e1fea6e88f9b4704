// Paths as texts: nothing here looks at the disk. Both separators count, and results have "/".
#pragma once

#include <string>
#include <string_view>

namespace Platform {

// The absolute path that `path` stands for, seen from a folder. "." and ".." are resolved, never beyond "/".
// The folder is taken as it is, also where `path` begins with it: real names may hold any letter.
std::string JoinPath(std::string_view folder, std::string_view path);

} // namespace Platform
