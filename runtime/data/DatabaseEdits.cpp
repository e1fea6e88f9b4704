/*
 * Resets, inserts, removes and copies entries of the live changeable database. A table keeps its
 * numbers and its texts in two flat lists, entry after entry, so an edit must treat the same
 * entries in both, scaled by the cells an entry has there. Inserting and removing also move the
 * names, which lie in the definitions.
 */
#include "runtime/data/DatabaseEdits.h"

#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/Database.h"
#include "runtime/dictionary/MessageText.h"

#include <algorithm>

namespace Tarnel {

namespace {

constexpr int32_t MaximumEntries = 10'000; // addresses can't name more

bool HasType(const Database& database, int32_t type) {
    return type >= 0 && type < database.GetDatabaseTypeCount();
}

} // namespace

// An entry past the end of the table is left alone without a report. A wrong type and a negative
// entry together give both messages.
void InitChangeableDatabaseData(int32_t type, int32_t data) {
    Database& database = Game().changeableDatabase;
    if (HasType(database, type) && data >= 0 && data < database.types[type].dataCount)
        return database.FillWithDefaults(type, data, 1);
    if (type >= database.GetDatabaseTypeCount()) {
        const std::string_view text = GetMessageText("DB初期化:初期化しようとしたタイプ番号%dがありません");
        ShowRuntimeError(ReRuv::FormatText(text, type), ExecutionPointText());
    }
    if (data < 0) {
        const std::string_view text =
            GetMessageText("DB初期化:初期化しようとしたデータ番号 %d はマイナスです");
        ShowRuntimeError(ReRuv::FormatText(text, data), ExecutionPointText());
    }
}

bool InsertChangeableDatabaseData(int32_t type, int32_t firstData, int32_t count) {
    Database& database = Game().changeableDatabase;
    if (!HasType(database, type) || firstData < 0 || count < 0) return false;
    DatabaseType& table = database.types[type];
    // The result is measured before anything changes, in 64 bits: 30 entries with 5 more inserted
    // at 50 would make 55.
    if (int64_t(std::max(table.dataCount, firstData)) + count > MaximumEntries) return false;
    // Fills the gap first; otherwise the places to insert at would lie beyond the ends of the
    // lists.
    if (table.dataCount < firstData) database.SetDatabaseDataCount(type, firstData);

    std::vector<std::string>& names = database.definitions[type].dataNames;
    // The list of names may be shorter than the table, so it is padded until `firstData` is a
    // valid place in it.
    names.resize(std::max<size_t>(names.size(), table.dataCount));
    names.insert(names.begin() + firstData, count, {});
    // With 3 numbers per entry, 2 entries inserted at 4 take 6 cells from cell 12 on.
    table.ints.insert(table.ints.begin() + int64_t(firstData) * table.intCount,
                      size_t(count) * table.intCount, 0);
    table.strings.insert(table.strings.begin() + int64_t(firstData) * table.stringCount,
                         size_t(count) * table.stringCount, {});
    table.dataCount += count;
    // The zeros and empty texts were only placeholders. This comes last, when the lists and
    // `dataCount` include the new entries.
    database.FillWithDefaults(type, firstData, count);
    return true;
}

bool RemoveChangeableDatabaseData(int32_t type, int32_t firstData, int32_t count) {
    Database& database = Game().changeableDatabase;
    if (!HasType(database, type) || firstData < 0 || count < 0) return false;
    DatabaseType& table = database.types[type];
    if (table.dataCount <= firstData) return false;
    // Removing 5 from entry 8 on in a table of 10 removes just 2.
    count = std::min(count, table.dataCount - firstData);

    // `width` is the number of cells per entry; being 64 bits wide, it keeps the products from
    // overflowing.
    const auto erase = [=](auto& list, int64_t width) {
        list.erase(list.begin() + firstData * width, list.begin() + (firstData + int64_t(count)) * width);
    };
    std::vector<std::string>& names = database.definitions[type].dataNames;
    names.resize(std::max<size_t>(names.size(), table.dataCount));
    erase(names, 1);
    erase(table.ints, table.intCount);
    erase(table.strings, table.stringCount);
    table.dataCount -= count;
    return true;
}

bool CopyChangeableDatabaseData(int32_t type, int32_t destination, int32_t source) {
    Database& database = Game().changeableDatabase;
    if (!HasType(database, type) || destination < 0 || destination >= MaximumEntries) return false;
    DatabaseType& table = database.types[type];
    // Checked before the table grows, so an entry that growth would create can't be the source.
    if (source < 0 || source >= table.dataCount) return false;
    if (table.dataCount <= destination) database.SetDatabaseDataCount(type, destination + 1);

    const auto copy = [=](auto& list, int64_t width) {
        if (source != destination)
            std::copy_n(list.begin() + source * width, width, list.begin() + destination * width);
    };
    copy(table.ints, table.intCount);
    copy(table.strings, table.stringCount);
    return true;
}

} // namespace Tarnel
