/*
 * Parts are appended one by one behind the folder, so that ".." only has to cut at the last "/".
 */
#include "platform/system/Paths.h"

#include <algorithm>

namespace Platform {

std::string JoinPath(std::string_view folder, std::string_view path) {
    if (folder == "/") folder = {};
    std::string joined(folder);
    // The next character must be a separator: "/a/b" doesn't begin "/a/bc".
    if (path.starts_with(folder) && (path.size() == folder.size() || path[folder.size()] == '/'))
        path.remove_prefix(folder.size());
    else if (path.starts_with('/') || path.starts_with('\\'))
        joined.clear();

    for (size_t start = 0, end; start < path.size(); start = end + 1) {
        end = std::min(path.find_first_of("/\\", start), path.size());
        const std::string_view part = path.substr(start, end - start);
        // "/a/b" shrinks to "/a"; an empty text stays empty.
        if (part == "..")
            joined.resize(std::min(joined.rfind('/'), joined.size()));
        else if (!part.empty() && part != ".")
            (joined += '/') += part;
    }
    return joined.empty() ? "/" : joined;
}

} // namespace Platform
