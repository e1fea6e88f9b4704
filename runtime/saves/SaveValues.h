// Reads and writes single values inside save files, by their variable address, without loading the game.
// Saves are named as in SaveFiles.h.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Tarnel {

// A missing save gives 0 or an empty text, and so do the self variables of "the running event".
int32_t ReadSaveDataValue(int32_t slot, int32_t address, const std::string& base);
std::string ReadSaveDataString(int32_t slot, int32_t address, const std::string& base);

// A missing save is created as a new game; the next flush writes the file. An address that saves don't
// contain changes the running game or nothing, and a negative slot is ignored. Test play reports both.
void WriteSaveDataValue(int32_t slot, int32_t address, int32_t value, const std::string& base);
void WriteSaveDataString(int32_t slot, int32_t address, std::string_view value, const std::string& base);

} // namespace Tarnel
