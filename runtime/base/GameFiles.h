// File operations in the game's folder, for games and for the player itself. Every path passes the gate of
// ScriptPath.h.
#pragma once

#include "runtime/base/ScriptPath.h"

#include <cstdint>
#include <span>

namespace Tarnel {

// Reads a file from a folder or an archive. Nothing when it doesn't exist.
std::optional<std::vector<uint8_t>> ReadGameFile(const ReadablePath& path);

// The same for a name that the gate hasn't judged yet. A refused file counts as missing and isn't reported.
std::optional<std::vector<uint8_t>> ReadFileIfInside(std::string_view path);

// Create the missing folders of the path and write the file. The old content stays until the new one is safe.
bool WriteGameFile(const WritablePath& path, std::span<const uint8_t> bytes);
bool WriteGameFile(const WritablePath& path, std::string_view text);

bool CopyGameFile(const ReadablePath& from, const WritablePath& to);
bool DeleteGameFile(const WritablePath& path);
bool CreateGameFolder(const WritablePath& path);     // the folders above it must exist
bool CreateFoldersForPath(const WritablePath& path); // creates all missing folders above the path

// Writes one of the player's own text files, with "\n" turned into CR LF. On failure it shows a message and
// returns false.
bool WriteTextFile(std::string_view path, std::string_view text);

// Moves the contents of a folder into another one and replaces files of the same names. The folder itself
// stays, and so do links and names that begin with "." or contain a backslash. Stops and returns false at the
// first failure or refusal.
bool MoveFolderTree(std::string_view from, std::string_view to);

} // namespace Tarnel
