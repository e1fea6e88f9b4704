// Reads whole files by path, from folders and from archives alike. Writing, and files that never lie in an
// archive, go through platform/system/Files.h.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace ReRuv {

// Nothing, and -1, when there is no such file. Nothing also after a read error, and for more than memory
// holds.
std::optional<std::vector<uint8_t>> ReadLibraryFile(std::string_view path);
int64_t GetFileSizeByPath(std::string_view path);

} // namespace ReRuv
