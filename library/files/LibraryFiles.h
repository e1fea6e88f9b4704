// Reads whole files by path, from folders and from archives alike. Writing, and files that never lie in an
// archive, go through platform/system/Files.h.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace ReRuv {

// When there is no such file, `ReadLibraryFile` gives nothing and `GetFileSizeByPath` -1. `ReadLibraryFile`
// gives nothing also after a read error and when memory can't hold the file.
std::optional<std::vector<uint8_t>> ReadLibraryFile(std::string_view path);
int64_t GetFileSizeByPath(std::string_view path);

} // namespace ReRuv
