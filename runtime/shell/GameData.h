// Where the game lies and how its data is packed.
#pragma once

#include <string>
#include <string_view>

namespace Tarnel {

// The folder of the game, with "/" at its end: the program's own when a game lies there, else the one in
// which the program was started. `dataFolderName` as in `GameValues`.
std::string FindGameFolder(std::string_view dataFolderName);

std::string SingleArchivePath(); // the one archive that may replace the data folder

// Tells the library where the game's files are: in the data folder, or in archives with a key. False, after a
// message, when there is no game or it can't be read.
bool OpenGameData();

} // namespace Tarnel
