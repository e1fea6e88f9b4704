// Finds files and folders by name, in folders and in archives alike.
#pragma once

#include "library/core/Time.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace ReRuv {

struct DirEntryInfo {
    std::string name;
    bool isFolder = false;
    int64_t size = 0;
    DateTimeRecord createdTime, changedTime;
};

// The entries that match a path with "*" or "?" in its last part, sorted by name after the folders "." and
// "..". For any other path the one file or folder that it names.
std::vector<DirEntryInfo> FindDirEntries(std::string_view pattern);

} // namespace ReRuv
