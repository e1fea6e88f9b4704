// How a game's data is shipped: as a folder or in archives, and with which key.
#pragma once

#include <array>
#include <string>
#include <string_view>

namespace Tarnel {

enum DataForm : int {
    DataFolder = 0, // no such file, but the path without its extension exists
    DataMissing = -1,
    DataNoArchive = -2, // the file is no archive
    DataUnknownKey = -3,
    DataOldArchive = 9,
    DataKey10 = 10,
    DataKey11 = 11,    // flags 300
    DataKey12 = 12,    // flags 314
    DataKey1000 = 1000 // the key comes from a key file
};

// File extensions that a game's archives may have. A key file chooses one by its index.
inline constexpr std::array<std::string_view, 8> ArchiveExtensions = {
    ".kelv", ".data", ".pak", ".bin", ".assets", ".content", ".res", ".resource"};

// `path` names the archive, such as "Data.kelv".
int DetectDataForm(std::string_view path);
// False for an archive without a key, and for files that are no archives.
bool ArchiveNeedsKey(std::string_view path);

// Looks in the data folder (0) or beside the program (-1) for the file that holds the key of the game's
// archives. Gives the key, or an empty text, and sets the extension of the archives.
std::string FindGameArchiveKey(int place, std::string& archiveExtension);

} // namespace Tarnel
