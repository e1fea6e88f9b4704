// The variables in a save, and with them the state of the random generator, which only a load into the live
// game takes over.
#pragma once

#include <cstdint>

namespace Tarnel {

class SaveReader;
class SaveWriter;
class VariableStore;

// A text keeps its first 32,000 bytes, cut at a whole character.
void SaveVariableStore(SaveWriter& writer, const VariableStore& store, uint32_t randomSeed);

// Into a store that has the sizes of today's game: variables and common events that the save doesn't know
// are 0 or empty. False when the bytes are damaged.
bool LoadVariableStore(SaveReader& reader, VariableStore& store, uint32_t& randomSeed);

} // namespace Tarnel
