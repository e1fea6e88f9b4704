/*
 * Builds the maps from names to numbers for the live databases and corrects them after edits.
 * IndexDatabaseNames reads all names and replaces the index of each selector.
 * ShiftDatabaseDataIndices only adjusts the entry numbers already there, so it must be told of
 * each insertion or removal in the order they happened.
 */
#include "runtime/data/DatabaseNames.h"

#include "runtime/base/GameGlobals.h"

#include <algorithm>

namespace Tarnel {

int32_t DatabaseNames::ChangeableDataCount(int32_t type) const {
    return type >= 0 && type < std::ssize(changeableDataCounts) ? changeableDataCounts[type] : 0;
}

void IndexDatabaseNames() {
    for (int selector = 0; selector < DatabaseSelectorCount; ++selector) {
        const Database& database = *SelectDatabase(selector);
        const int32_t typeCount = database.GetDatabaseTypeCount();
        DatabaseNames::Index index;
        index.data.resize(typeCount);
        index.items.resize(typeCount);
        // `try_emplace` keeps the first of several things with one name.
        for (int32_t type = 0; type < typeCount; ++type) {
            index.types.try_emplace(database.GetDatabaseTypeName(type), type);
            // Entries without a name all read as the same text, so one of them is enough.
            const int64_t named = type < std::ssize(database.definitions)
                                      ? std::ssize(database.definitions[type].dataNames)
                                      : 0;
            // Covers the named entries and the first one after them: with 3 names and 500 entries,
            // only 0 to 3 are read.
            const int64_t dataCount = std::min<int64_t>(database.types[type].dataCount, named + 1);
            for (int32_t data = 0; data < dataCount; ++data)
                index.data[type].try_emplace(database.GetDatabaseDataName(type, data), data);
            for (int32_t item = 0; item < database.GetDatabaseItemCount(type); ++item)
                index.items[type].try_emplace(database.GetDatabaseItemName(type, item), item);
        }
        Game().databaseNames.databaseNameIndex[selector] = std::move(index);
    }
}

void ShiftDatabaseDataIndices(int selector, int32_t type, int32_t firstData, int32_t delta) {
    if (selector < 0 || selector >= DatabaseSelectorCount) return;
    auto& names = Game().databaseNames.databaseNameIndex[selector].data;
    if (type < 0 || type >= std::ssize(names)) return;
    for (auto& [name, data] : names[type]) {
        // Entries already marked -1 stay so, because they lie below any valid `firstData`.
        if (data < firstData) continue;
        // With 2 entries removed from 5 on, 5 and 6 become -1 and 7 becomes 5.
        const bool isRemoved = delta < 0 && data < int64_t(firstData) - delta;
        data = isRemoved ? -1 : data + delta;
    }
}

} // namespace Tarnel
