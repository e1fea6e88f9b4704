// Files that the game writes beside its data.
#pragma once

#include <string_view>

namespace Tarnel {

// Writes a text with CR LF line ends ("\n" becomes both). False, after a message to the player, when it
// failed.
bool WriteTextFile(std::string_view path, std::string_view text);

// Makes the folders that a file in the game's folder needs. `path` is absolute or relative to that folder.
bool CreateFoldersForPath(std::string_view path);

// Moves all that a folder holds into another one, over files of the same names. Names that begin with "."
// stay, and so does the folder itself. Stops with false at the first failure.
bool MoveFolderTree(std::string_view from, std::string_view to);

} // namespace Tarnel
