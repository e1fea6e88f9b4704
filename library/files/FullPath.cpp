/*
 * Builds absolute paths and cuts paths into parts. `BuildFullPath` finds the drive and the
 * starting folder, then leaves the joining to the platform; the split functions return views into
 * the caller's text, which must outlive them.
 */
#include "library/files/FullPath.h"

#include "platform/system/Files.h"
#include "platform/system/Paths.h"

#include <algorithm>
#include <cctype>

namespace ReRuv {
namespace {

// A drive such as "C:" at the beginning of a path; empty when there is none.
std::string_view DriveOf(std::string_view path) {
    const auto end =
        std::find_if_not(path.begin(), path.end(), [](char letter) { return std::isalnum(uint8_t(letter)); });
    const size_t length = size_t(end - path.begin());
    // Letters and digits up to a colon count, so a drive may be longer than one letter. "a/b:c"
    // has none, as the "/" comes first.
    return length > 0 && end != path.end() && *end == ':' ? path.substr(0, length + 1) : std::string_view();
}

} // namespace

std::string BuildFullPath(std::string_view path, std::string_view folder) {
    std::string_view drive = DriveOf(path);
    std::string start = "/";
    path.remove_prefix(drive.size());
    if (drive.empty()) {
        drive = DriveOf(folder);
        start = Platform::CurrentFolder();
        // A folder with a drive starts at that drive's root, one without a drive at the current
        // folder.
        if (!folder.empty())
            start = Platform::JoinPath(drive.empty() ? start : "/", folder.substr(drive.size()));
    }
    const std::string full = Platform::JoinPath(start, path);
    // The root of a drive is written "C:", without a slash.
    return drive.empty() || full != "/" ? std::string(drive) + full : std::string(drive);
}

SplitPath SplitFileNameAndDir(std::string_view path) {
    const size_t separator = path.find_last_of("/\\:");
    if (separator == std::string_view::npos) return {{}, path};
    return {path.substr(0, separator), path.substr(separator + 1)};
}

SplitName SplitFileNameAndExt(std::string_view path) {
    // Cutting off the folder first keeps its dots out: "a.b/c" has the base "c" and no extension.
    const std::string_view name = SplitFileNameAndDir(path).name;
    const size_t dot = name.rfind('.');
    if (dot == std::string_view::npos) return {name, {}};
    return {name.substr(0, dot), name.substr(dot + 1)};
}

} // namespace ReRuv
