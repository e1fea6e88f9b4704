// The one gate for files that scripts name: to read, write, list, copy or delete. A name that passes lies
// inside the game's folder.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Tarnel {

enum class PathUse {
    Read, // a refusal is reported in test play only
    Write // also to delete; refuses more, and every refusal is reported
};

// The absolute path of a name that a script gives (compiled text; backslashes may be doubled), or nothing
// after a report to the author.
std::optional<std::string> ScriptPath(std::string_view name, PathUse use);

// The rule alone, without a report.
bool IsSafeRelativePath(std::string_view path, PathUse use = PathUse::Write);

} // namespace Tarnel
