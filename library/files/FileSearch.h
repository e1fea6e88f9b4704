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

// What a path with "*" and "?" in its last part stands for, sorted by name after the folders "." and "..";
// else that one file or folder.
std::vector<DirEntryInfo> FindDirEntries(std::string_view pattern);

} // namespace ReRuv
