// What games and the player do with the files in the game's folder. Every path has passed the gate.
#pragma once

#include "runtime/base/ScriptPath.h"

#include <cstdint>
#include <span>

namespace Tarnel {

// From a folder or an archive. Nothing when there is no such file.
std::optional<std::vector<uint8_t>> ReadGameFile(const ReadablePath& path);

// The same for a name that has not been to the gate: a refused file is missing, and nothing is reported.
std::optional<std::vector<uint8_t>> ReadFileIfInside(std::string_view path);

// Make the folders that the file needs. The old content stays until the new one is safe.
bool WriteGameFile(const WritablePath& path, std::span<const uint8_t> bytes);
bool WriteGameFile(const WritablePath& path, std::string_view text);

bool CopyGameFile(const ReadablePath& from, const WritablePath& to);
bool DeleteGameFile(const WritablePath& path);
bool CreateGameFolder(const WritablePath& path);     // one level
bool CreateFoldersForPath(const WritablePath& path); // all that lie above it

// Writes a text of the player's own with CR LF line ends ("\n" becomes both). False, after a message to the
// player, when it failed.
bool WriteTextFile(std::string_view path, std::string_view text);

// Moves all that a folder holds into another one, over files of the same names. Links and names that begin
// with "." or hold a backslash stay, and so does the folder itself. Stops with false at the first failure or
// refusal.
bool MoveFolderTree(std::string_view from, std::string_view to);

} // namespace Tarnel
