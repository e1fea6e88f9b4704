#include "runtime/data/VariableStore.h"

#include "runtime/data/CommonEvents.h"
#include "runtime/data/Database.h"
#include "runtime/shell/GameGlobals.h"

#include <algorithm>

namespace Tarnel {

namespace {

// Lists of the system database that name the variables of each block, and so give the blocks their sizes.
constexpr int FirstBlockType = 14, BlockCount = 10;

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

int32_t* VariableStore::Cell(const VariableAddress& place) {
    const bool isSelf = place.kind == AddressKind::CommonSelf;
    if (isSelf ? IsStringSlot(place.slot) : place.kind != AddressKind::Variable) return nullptr;
    auto& tables = isSelf ? commonSelfInts : variableBlocks;
    const bool exists = place.owner < std::ssize(tables) && place.slot < std::ssize(tables[place.owner]);
    return exists ? &tables[place.owner][place.slot] : nullptr;
}

int32_t* ResolveVariableAddress(VariableStore& store, int32_t address, int32_t commonEvent) {
    VariableAddress place = DecodeVariableAddress(address);
    switch (place.kind) {
    case AddressKind::UserCell:
        return Game().userDatabase.GetDatabaseIntCell(place.type, place.owner, place.slot);
    case AddressKind::ChangeableCell:
        return Game().changeableDatabase.GetDatabaseIntCell(place.type, place.owner, place.slot);
    case AddressKind::SystemCell:
        return Game().systemDatabase.GetDatabaseIntCell(place.type, place.owner, place.slot);
    case AddressKind::RunningCommonSelf:
        if (address >= 1'600'100) return nullptr; // only the first hundred numbers name a slot
        place = {AddressKind::CommonSelf, 0, commonEvent, place.slot};
        [[fallthrough]];
    case AddressKind::CommonSelf: return commonEvent < 0 ? nullptr : store.Cell(place);
    default: return store.Cell(place);
    }
}

} // namespace Tarnel
