// Paths as texts: nothing here looks at the disk. Both separators count, and results have "/".
#pragma once

#include <string>
#include <string_view>

namespace Platform {

// Returns the absolute path of `path`, which may be relative to `folder`. Resolves "." and "..", but never
// beyond "/". `folder` is kept as it is, even at the beginning of `path`, because real names may contain a
// backslash.
std::string JoinPath(std::string_view folder, std::string_view path);

} // namespace Platform
