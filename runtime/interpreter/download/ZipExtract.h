// Unpacks a zip archive from the net.
#pragma once

#include <string>

namespace Tarnel {

// Checks the whole archive before it writes the first file. False when it is damaged, names a place outside
// the folder or does not fit on the disk. `codePage`: of names that are not UTF-8.
bool ExtractZipToFolder(const std::string& zipPath, const std::string& folder, int codePage);

} // namespace Tarnel
