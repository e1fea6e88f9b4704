/*
 * Turns the operands of a database command into a type, data and item number, and such numbers
 * into a single cell address. `ReadDatabasePlace` reads the numbers first, then lets
 * `FindDatabaseNames` replace those that the command gives by name. A name that isn't found is
 * reported to the player and makes it return false.
 */
#include "runtime/interpreter/DatabaseOperations.h"

#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseNames.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Operands.h"

namespace Tarnel {

int32_t DatabaseCellAddress(int selector, int64_t type, int64_t data, int64_t item) {
    constexpr int32_t Bases[] = {1'100'000'000, 1'300'000'000, 1'000'000'000};
    const auto fits = [](int64_t number, int64_t count) { return number >= 0 && number < count; };
    // Checked before `selector` indexes `Bases`. The limit of 100 on items also keeps one data
    // entry's items from running into the next.
    if (!fits(selector, 3) || !fits(type, 100) || !fits(data, LargestDataNumber + 1) || !fits(item, 100))
        return NoDatabaseCell;
    // Selector 0, type 3, data 12 and item 5 give 1,100,000,000 + 3,000,000 + 1,200 + 5 =
    // 1,103,001,205.
    return Bases[selector] + int32_t(type * 1'000'000 + data * 100 + item);
}

// Overwrites only the numbers given by name and stops at the first name it can't find. Numbers
// found before that stay in `place`, where the error message picks them up.
MissingName FindDatabaseNames(const EventCommand& command, const DatabaseOptions& options,
                              DatabasePlace& place) {
    if (!GivesDatabaseNames(command) || options.selector >= DatabaseSelectorCount) return MissingName::None;
    const DatabaseNames::Index& names = Game().databaseNames.databaseNameIndex[options.selector];
    const auto find = [](const DatabaseNames::NumberByName* numbers, const std::string& name,
                         int32_t& number) {
        const auto found = numbers ? numbers->find(name) : DatabaseNames::NumberByName::const_iterator();
        // A missing table, an unknown name and a negative stored number all count as not found,
        // and `number` keeps its old value.
        if (!numbers || found == numbers->end() || found->second < 0) return false;
        number = found->second;
        return true;
    };
    const auto ofType = [&](const std::vector<DatabaseNames::NumberByName>& byType) {
        // The cast turns a negative type into a huge number, so it fails the size test too and
        // gives null.
        return size_t(place.type) < byType.size() ? &byType[place.type] : nullptr;
    };
    // The type must come first, because the data and item names are looked up in the tables of the
    // type found here.
    if (options.typeByName && !find(&names.types, command.text(1), place.type)) return MissingName::Type;
    if (options.dataByName && !find(ofType(names.data), command.text(2), place.data))
        return MissingName::Data;
    if (options.itemByName && !find(ofType(names.items), command.text(3), place.item))
        return MissingName::Item;
    return MissingName::None;
}

bool ReadDatabasePlace(const Game_Interpreter& self, const EventCommand& command,
                       const DatabaseOptions& options, DatabasePlace& place) {
    place.type = ReadIntOperand(self, command.arg(1));
    place.data = ReadIntOperand(self, command.arg(2));
    place.item = ReadIntOperand(self, command.arg(3));
    const auto report = [&](MessageKey message, int text) {
        ShowRuntimeError(ReRuv::FormatText(GetMessageText(message), place.type, place.data),
                         command.text(text), ExecutionPointText());
        return false;
    };
    switch (FindDatabaseNames(command, options, place)) {
    case MissingName::Type: return report("【DB操作】 以下のタイプ名は存在しません", 1);
    case MissingName::Data: return report("【DB操作】 タイプ%d  には以下のデータ名は存在しません", 2);
    case MissingName::Item: return report("【DB操作】 タイプ%d データ%d には以下の項目名は存在しません", 3);
    default: return true;
    }
}

} // namespace Tarnel
