// Reads whole files by path, from folders and from archives alike. Writing, and files that never lie in an
// archive, go through platform/Files.h.
#pragma once

#include "library/core/Time.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ReRuv {

// Nothing, and -1, when there is no such file.
std::optional<std::vector<uint8_t>> ReadLibraryFile(std::string_view path);
int64_t GetFileSizeByPath(std::string_view path);

struct DirEntryInfo {
    std::string name;
    bool isFolder = false;
    int64_t size = 0;
    DateTimeRecord createdTime, changedTime;
};
// What a path with "*" and "?" in its last part stands for, sorted by name; else that one file or folder.
std::vector<DirEntryInfo> FindDirEntries(std::string_view pattern);

// Files that stay open, by handle. `DeleteHandle` closes them, and so does the end of the library.
int InitFileAccess(); // -1 when it runs; the first open calls it too
int EndFileAccess();
int OpenFileHandle(std::string_view path); // 0 when there is no such file
// Bytes read from the current place on, -1 for no file.
int64_t ReadFileHandle(std::span<uint8_t> out, int handle);

} // namespace ReRuv
