#include "runtime/interpreter/DatabaseOperations.h"

#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/Database.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/PreparedList.h"

#include <algorithm>

namespace Tarnel {
namespace {

// Wraps around; a division by zero changes nothing, a remainder by zero is 1.
void Operate(int operation, int32_t& cell, int32_t value) {
    switch (operation) {
    case 0: cell = value; break;
    case 1: cell += value; break;
    case 2: cell -= value; break;
    case 3: cell *= value; break;
    case 4: cell = value == 0 ? cell : int32_t(int64_t(cell) / value); break;
    case 5: cell = value == 0 ? 1 : int32_t(int64_t(cell) % value); break;
    case 6: cell = std::max(cell, value); break;
    case 7: cell = std::min(cell, value); break;
    }
}

} // namespace

int32_t DatabaseCellAddress(int selector, int64_t type, int64_t data, int64_t item) {
    constexpr int32_t Bases[] = {1'100'000'000, 1'300'000'000, 1'000'000'000};
    const auto fits = [](int64_t number, int64_t count) { return number >= 0 && number < count; };
    if (!fits(selector, 3) || !fits(type, 100) || !fits(data, LargestDataNumber + 1) || !fits(item, 100))
        return NoDatabaseCell;
    return Bases[selector] + int32_t(type * 1'000'000 + data * 100 + item);
}

bool ReadDatabasePlace(const Game_Interpreter& self, const EventCommand& command,
                       const DatabaseOptions& options, DatabasePlace& place) {
    place.type = ReadIntOperand(self, command.arg(1));
    place.data = ReadIntOperand(self, command.arg(2));
    place.item = ReadIntOperand(self, command.arg(3));
    if (command.texts.size() < 4 || options.selector >= DatabaseSelectorCount) return true;

    const DatabaseNames::Index& names = Game().databaseNames.databaseNameIndex[options.selector];
    const auto find = [](const DatabaseNames::NumberByName* numbers, const std::string& name,
                         int32_t& number) {
        const auto found = numbers ? numbers->find(name) : DatabaseNames::NumberByName::const_iterator();
        if (!numbers || found == numbers->end() || found->second < 0) return false;
        number = found->second;
        return true;
    };
    const auto ofType = [&](const std::vector<DatabaseNames::NumberByName>& byType) {
        return size_t(place.type) < byType.size() ? &byType[place.type] : nullptr;
    };
    if (options.typeByName && !find(&names.types, command.text(1), place.type)) {
        ShowRuntimeError(GetMessageText("【DB操作】 以下のタイプ名は存在しません"), command.text(1),
                         ExecutionPointText());
        return false;
    }
    if (options.dataByName && !find(ofType(names.data), command.text(2), place.data)) {
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("【DB操作】 タイプ%d  には以下のデータ名は存在しません"),
                              place.type),
            command.text(2), ExecutionPointText());
        return false;
    }
    if (options.itemByName && !find(ofType(names.items), command.text(3), place.item)) {
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("【DB操作】 タイプ%d データ%d には以下の項目名は存在しません"),
                              place.type, place.data),
            command.text(3), ExecutionPointText());
        return false;
    }
    return true;
}

void RunDatabaseAccess(const PreparedDatabaseAccess& access, int32_t data, int32_t& cell) {
    if (data < 0) {
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("DB操作：データ番号がマイナスです！ => データ %d"), data),
            ExecutionPointText());
        return;
    }
    Database& database = *SelectDatabase(access.selector);
    if (size_t(access.type) >= database.types.size()) return;
    DatabaseType& type = database.types[access.type];
    if (access.writes && data >= type.dataCount && data <= LargestDataNumber)
        database.SetDatabaseDataCount(access.type, data + 1);

    const size_t place = size_t(data) * type.intCount + access.slot;
    const bool exists = data < type.dataCount && access.slot < type.intCount && place < type.ints.size();
    if (!access.writes)
        Operate(access.operation, cell, exists ? type.ints[place] : access.defaultValue);
    else if (exists)
        Operate(access.operation, type.ints[place], cell);
}

} // namespace Tarnel
