/*
 * Resolves links by giving realpath the longest start of the path that exists and appending the
 * rest as plain text.
 */
#include "platform/system/RealPaths.h"

#include "platform/system/Files.h"

#include <cerrno>
#include <climits>
#include <cstdlib>
#include <sys/stat.h>

namespace Platform {

std::optional<std::string> RealPath(std::string_view path) {
    if (path.find('\0') != std::string_view::npos) return std::nullopt;
    const std::string whole = ResolvePath(path);
    // For "/a/b/c" of which only "/a" exists, this tries "/a/b/c", "/a/b" and "/a". lstat also
    // succeeds on a broken link, so the search stops there and realpath fails.
    for (size_t end = whole.size(); end > 0; end = whole.rfind('/', end - 1)) {
        const std::string start = whole.substr(0, end);
        struct stat status;
        if (lstat(start.c_str(), &status) != 0) {
            if (errno == ENOENT || errno == ENOTDIR) continue;
            return std::nullopt;
        }
        char real[PATH_MAX];
        if (!realpath(start.c_str(), real)) return std::nullopt;
        return real + whole.substr(end);
    }
    return whole;
}

bool IsLink(std::string_view path) {
    struct stat status;
    return lstat(ResolvePath(path).c_str(), &status) == 0 && S_ISLNK(status.st_mode);
}

} // namespace Platform
