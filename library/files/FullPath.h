// Paths as texts: nothing here looks at the disk. Both separators count; results have "/".
#pragma once

#include <string>
#include <string_view>

namespace ReRuv {

// The absolute path that a name stands for, seen from a folder (empty: the current one). "." and ".." are
// resolved, never beyond the root, which is "/" or a drive such as "C:". Letter case stays.
std::string BuildFullPath(std::string_view path, std::string_view folder = {});

struct SplitPath {
    std::string_view folder, name; // without the separator between them
};
SplitPath SplitFileNameAndDir(std::string_view path);

struct SplitName {
    std::string_view base, extension; // without the last dot; no dot: no extension
};
SplitName SplitFileNameAndExt(std::string_view path);

} // namespace ReRuv
