/*
 * Empties the slot cache; the functions for saving, loading and slot values touch no file and
 * answer with false, 0 or empty text.
 */
#include "runtime/data/SaveFiles.h"

#include "runtime/data/GameState.h"

namespace Tarnel {

SaveSlotCache::SaveSlotCache() = default;
SaveSlotCache::~SaveSlotCache() = default;
SaveSlotCache::Slot::~Slot() = default;

// A prepared load is dropped together with the slots, so after this call nothing that was read
// earlier can still be taken over.
void SaveSlotCache::Clear() {
    slots.clear();
    preparedLoad.reset();
}

bool SaveGame(int32_t, const std::string&) { return false; }
bool PrepareLoad(int32_t, const std::string&) { return false; }
void CommitLoad() {}
bool LoadReplay(int32_t, const std::string&) { return false; }
int32_t ReadSaveDataValue(int32_t, int32_t, const std::string&) { return 0; }
std::string ReadSaveDataString(int32_t, int32_t, const std::string&) { return {}; }
void WriteSaveDataValue(int32_t, int32_t, int32_t, const std::string&) {}
void WriteSaveDataString(int32_t, int32_t, std::string_view, const std::string&) {}
void FlushSaveSlotCache() {}

} // namespace Tarnel
