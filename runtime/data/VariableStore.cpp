#include "runtime/data/VariableStore.h"

#include "runtime/data/CommonEvents.h"
#include "runtime/data/Database.h"
#include "runtime/shell/GameGlobals.h"

#include <algorithm>

namespace Tarnel {

namespace {

// Lists of the system database that name the variables of each block, and so give the blocks their sizes.
constexpr int FirstBlockType = 14, BlockCount = 10;

int32_t* Cell(std::vector<std::vector<int32_t>>& tables, int32_t table, int32_t slot) {
    const bool exists = table < std::ssize(tables) && slot < std::ssize(tables[table]);
    return exists ? &tables[table][slot] : nullptr;
}

} // namespace

void VariableStore::Reset() {
    const Database& system = Game().systemDatabase;
    *this = {};
    variableBlocks.resize(BlockCount);
    if (system.GetDatabaseTypeCount() > FirstBlockType + 1)
        for (int block = 0; block < BlockCount; ++block)
            variableBlocks[block].resize(std::max(system.GetDatabaseDataCount(FirstBlockType + block), 0));
    MakeRoomForCommonEvents();
}

void VariableStore::MakeRoomForCommonEvents() {
    const size_t count = Game().commonEvents.Count();
    if (commonSelfInts.size() < count) commonSelfInts.resize(count, std::vector<int32_t>(CommonSelfIntCount));
    if (commonSelfStrings.size() < count)
        commonSelfStrings.resize(count, std::vector<std::string>(CommonSelfStringCount));
}

int32_t* ResolveVariableAddress(VariableStore& store, int32_t address, int32_t commonEvent) {
    const VariableAddress place = DecodeVariableAddress(address);
    switch (place.kind) {
    case AddressKind::UserCell:
        return Game().userDatabase.GetDatabaseIntCell(place.type, place.owner, place.slot);
    case AddressKind::ChangeableCell:
        return Game().changeableDatabase.GetDatabaseIntCell(place.type, place.owner, place.slot);
    case AddressKind::SystemCell:
        return Game().systemDatabase.GetDatabaseIntCell(place.type, place.owner, place.slot);
    case AddressKind::Variable: return Cell(store.variableBlocks, place.owner, place.slot);
    case AddressKind::RunningCommonSelf:
    case AddressKind::CommonSelf: {
        // The first form names a slot only in its first hundred numbers.
        const bool isRunning = place.kind == AddressKind::RunningCommonSelf;
        if (commonEvent < 0 || IsStringSlot(place.slot) || (isRunning && address >= 1'600'100))
            return nullptr;
        return Cell(store.commonSelfInts, isRunning ? commonEvent : place.owner, place.slot);
    }
    default: return nullptr;
    }
}

} // namespace Tarnel
