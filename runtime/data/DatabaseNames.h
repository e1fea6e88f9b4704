// Scripts may name the types, entries and items of the live databases in place of giving their numbers.
#pragma once

#include "runtime/data/Database.h"

#include <array>
#include <unordered_map>

namespace Tarnel {

// `Game().databaseNames`. Of several things with one name the first counts.
struct DatabaseNames {
    using NumberByName = std::unordered_map<std::string, int32_t>;
    struct Index {
        NumberByName types;
        std::vector<NumberByName> data, items; // by type; a data number of -1: the entry was removed
    };
    std::array<Index, DatabaseSelectorCount> databaseNameIndex; // by selector

    // The changeable database as the game's files define it, by type; without its cells.
    std::vector<DatabaseTypeDef> changeableDefinitions;
    std::vector<std::vector<int32_t>> changeableItemCodes;
    std::vector<int32_t> changeableDataCounts;
    int32_t ChangeableDataCount(int32_t type) const; // 0 for a missing type
};

void IndexDatabaseNames(); // after the databases were loaded

// Keeps the index in step when entries were inserted (delta above 0) or removed (below 0) from `firstData`
// on. Inserted entries have no names.
void ShiftDatabaseDataIndices(int selector, int32_t type, int32_t firstData, int32_t delta);

} // namespace Tarnel
