#include "runtime/data/VariableStore.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/Database.h"

#include <algorithm>

namespace Tarnel {

namespace {

constexpr int BlockCount = 10; // each as long as the list of its names

} // namespace

void VariableStore::Reset() {
    const Database& system = Game().systemDatabase;
    *this = {};
    variableBlocks.resize(BlockCount);
    if (system.GetDatabaseTypeCount() > VariableNamesType + 1)
        for (int block = 0; block < BlockCount; ++block)
            variableBlocks[block].resize(std::max(system.GetDatabaseDataCount(VariableNamesType + block), 0));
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

} // namespace Tarnel
