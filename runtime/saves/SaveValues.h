// Single values inside save files, by their variable address, without loading the game. Saves are named as in
// "SaveFiles.h".
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Tarnel {

// A missing save reads as 0 and empty, and so do the self variables of "the running event".
int32_t ReadSaveDataValue(int32_t slot, int32_t address, const std::string& base);
std::string ReadSaveDataString(int32_t slot, int32_t address, const std::string& base);

// A missing save begins with a new game; the file is written with the next flush. A value that no save holds
// changes the running game, or nothing, and a negative slot takes none: test play reports both.
void WriteSaveDataValue(int32_t slot, int32_t address, int32_t value, const std::string& base);
void WriteSaveDataString(int32_t slot, int32_t address, std::string_view value, const std::string& base);

} // namespace Tarnel
