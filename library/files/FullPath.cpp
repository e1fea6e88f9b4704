#include "library/files/FullPath.h"

#include "platform/system/Files.h"

#include <algorithm>
#include <cctype>

namespace ReRuv {
namespace {

constexpr std::string_view Separators = "/\\";

bool IsSeparator(char letter) { return letter == '/' || letter == '\\'; }

// "C:" and its like, empty where a path begins with no drive.
std::string_view DriveOf(std::string_view path) {
    const auto end =
        std::find_if_not(path.begin(), path.end(), [](char letter) { return std::isalnum(uint8_t(letter)); });
    const size_t length = size_t(end - path.begin());
    return length > 0 && end != path.end() && *end == ':' ? path.substr(0, length + 1) : std::string_view();
}

void AppendParts(std::string& out, size_t rootLength, std::string_view path) {
    for (size_t start = 0; start < path.size();) {
        const size_t end = std::min(path.find_first_of(Separators, start), path.size());
        const std::string_view part = path.substr(start, end - start);
        if (part == "..")
            out.resize(std::max(out.rfind('/') == std::string::npos ? 0 : out.rfind('/'), rootLength));
        else if (!part.empty() && part != ".")
            (out += '/') += part;
        start = end + 1;
    }
}

} // namespace

std::string BuildFullPath(std::string_view path, std::string_view folder) {
    const std::string current = folder.empty() ? Platform::CurrentFolder() : std::string(folder);
    const std::string_view drive = DriveOf(path);
    std::string out(drive.empty() ? DriveOf(current) : drive);
    const size_t rootLength = out.size();
    const bool isRelative = drive.empty() && (path.empty() || !IsSeparator(path[0]));
    if (isRelative) AppendParts(out, rootLength, std::string_view(current).substr(rootLength));
    AppendParts(out, rootLength, path.substr(drive.size()));
    return out.empty() ? "/" : out;
}

SplitPath SplitFileNameAndDir(std::string_view path) {
    const size_t separator = path.find_last_of("/\\:");
    if (separator == std::string_view::npos) return {{}, path};
    return {path.substr(0, separator), path.substr(separator + 1)};
}

SplitName SplitFileNameAndExt(std::string_view path) {
    const std::string_view name = SplitFileNameAndDir(path).name;
    const size_t dot = name.rfind('.');
    if (dot == std::string_view::npos) return {name, {}};
    return {name.substr(0, dot), name.substr(dot + 1)};
}

} // namespace ReRuv
