/*
 * Carries out the command that writes or reads a database cell, resets entries, or asks for a
 * count or name. CmdDatabaseAccess sends fast instructions to AccessMissingEntry; for the others
 * it works out the options and the place, then calls WriteDatabase or ReadDatabase. Special
 * negative numbers in arguments 2 and 3 ask for something other than a cell. Addresses tell
 * whether they hold a number or a text, and most of the code makes sure that the two aren't mixed.
 */
#include "library/text/FormatText.h"
#include "library/text/ParseNumber.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseEdits.h"
#include "runtime/data/DatabaseNames.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Arithmetic.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/DatabaseOperations.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"

#include <algorithm>
#include <functional>

namespace Tarnel {
namespace {

using ReRuv::FormatText;

// Tells how argument 5 is used: Direct takes it as the operand's address, Indirect reads the
// address from it. With WrittenText a write takes the command's own text instead.
enum ValueKind { Direct, Indirect, WrittenText };

// What commands write in place of a number.
constexpr int32_t AskCount = -1, ResetEntries = -2, AskName = -3;

// Operation 0 replaces the text and 1 appends to it; any other leaves it unchanged.
void StoreText(const Game_Interpreter& self, int operation, int32_t address, const std::string& text) {
    if (operation == 0) WriteStringVariableTraced(self, address, text);
    if (operation == 1) WriteStringVariableTraced(self, address, ReadStringOperand(self, address) + text);
}

void Report(std::string_view message, std::string_view detail = {}) {
    const std::string place = ExecutionPointText();
    if (detail.empty())
        ShowRuntimeError(message, place);
    else
        ShowRuntimeError(message, detail, place);
}

// All three numbers are checked before the answer, so a place with several negative ones gives a
// report for each. Type and item numbers appear in the report only for writes.
bool IsPlace(const DatabasePlace& place, int direction) {
    const bool writes = direction == WritesDatabase;
    const auto report = [&](std::string_view message, int32_t number) {
        Report(message, writes ? std::to_string(number) : std::string());
    };
    if (place.type < 0) report(GetMessageText("DB操作：タイプ番号がマイナスです！"), place.type);
    if (place.data < 0)
        Report(FormatText(GetMessageText("DB操作：データ番号がマイナスです！ => データ %d"), place.data));
    if (place.item < 0) report(GetMessageText("DB操作：内容番号がマイナスです！"), place.item);
    return place.type >= 0 && place.data >= 0 && place.item >= 0;
}

// Writing.

// Entries of the changeable database go back to what they were at the start.
void Reset(const Game_Interpreter& self, const EventCommand& command, const DatabasePlace& place) {
    Database& database = Game().changeableDatabase;
    if (place.type < 0 || size_t(place.type) >= database.types.size()) return;
    if (ReadIntOperand(self, command.arg(2)) == ResetEntries) {
        // The number of entries is restored first, because the loop below runs up to the new
        // count. Entries added during play disappear and removed ones return.
        database.SetDatabaseDataCount(place.type, Game().databaseNames.ChangeableDataCount(place.type));
        for (int32_t data = 0; data < database.types[place.type].dataCount; ++data)
            InitChangeableDatabaseData(place.type, data);
    } else if (ReadIntOperand(self, command.arg(3)) == ResetEntries && place.data >= 0 &&
               place.data < database.types[place.type].dataCount) {
        // Here only one existing entry is reset, and the count stays as it is.
        InitChangeableDatabaseData(place.type, place.data);
    }
}

void WriteCell(const Game_Interpreter& self, const EventCommand& command, const DatabaseOptions& options,
               int32_t cell) {
    // The cell's address decides what it holds. The present number is read only for number cells,
    // since a text has none.
    const bool number = IsIntOperand(cell);
    const int32_t current = number ? ReadIntOperand(self, cell) : 0;
    const int32_t given = command.arg(5);
    // With Indirect, if the variable named by argument 5 holds 42, operand 42 is the source.
    const int32_t source = options.valueKind == Indirect ? ReadIntOperand(self, given) : given;
    if (options.valueKind == WrittenText) {
        if (number)
            return Report(
                GetMessageText("DB書込 ERROR5：変数を格納すべき場所に文字列を代入しようとしました"));
        return StoreText(self, options.operation, cell, CompileText(self, command.text(0)));
    }
    if (options.valueKind > WrittenText) return;
    // The value is stored only if source and cell are of the same kind. What remains below are the
    // mismatches, each with its own report and no write.
    if (number == IsIntOperand(source)) {
        if (number)
            WriteIntVariableTraced(self, cell,
                                   OperateOnCell(options.operation, current, ReadIntOperand(self, source)));
        else
            StoreText(self, options.operation, cell, ReadStringOperand(self, source));
        return;
    }
    const std::string place = ExecutionPointText();
    if (options.valueKind == Direct && number)
        Report(GetMessageText("DB書込 ERROR1：変数を格納すべき場所に文字列を代入しようとしました"));
    else if (options.valueKind == Direct)
        ShowRuntimeError(GetMessageText("DB書込 ERROR2：文字列を格納すべき場所に変数を代入しようとしました"),
                         place, std::to_string(cell));
    else if (number)
        Report(GetMessageText("DB書込 ERROR3.5：変数を格納すべき場所に文字列を代入しようとしました"),
               FormatText(GetMessageText("代入先 %d"), cell));
    else
        Report(GetMessageText("DB書込 ERROR4：文字列を格納すべき場所に変数を代入しようとしました"));
}

void WriteDatabase(const Game_Interpreter& self, const EventCommand& command, const DatabaseOptions& options,
                   const DatabasePlace& place) {
    // A reset must be recognised before IsPlace, which would report its -2 as a negative number.
    if (command.arg(2) == ResetEntries || command.arg(3) == ResetEntries) return Reset(self, command, place);
    if (!IsPlace(place, WritesDatabase)) return;
    WriteCell(self, command, options,
              DatabaseCellAddress(options.selector, place.type, place.data, place.item));
}

// Reading.

struct ReadTarget {
    // Holds references, so it must not outlive the command. `address` is worked out once, at
    // construction, and has to stay below the three references because members are initialised in
    // the order of their declaration.
    const Game_Interpreter& self;
    const EventCommand& command;
    const DatabaseOptions& options;
    const int32_t address =
        options.valueKind == Indirect ? ReadIntOperand(self, command.arg(5)) : command.arg(5);

    void StoreNumber(int32_t value) const {
        // The operation combines what the target holds with the new value: if it adds, 5 in the
        // target and 3 from the database give 8.
        WriteIntVariableTraced(self, address,
                               OperateOnCell(options.operation, ReadIntOperand(self, address), value));
    }

    // Answers with a number that was looked up by name. Unlike StoreNumber it first checks that
    // the target can hold one.
    void StoreFoundNumber(int32_t number) const {
        if (IsIntOperand(address))
            StoreNumber(number);
        else
            Report(GetMessageText("DB書込 ERROR3.5：変数を格納すべき場所に文字列を代入しようとしました"));
    }

    // `error` must contain one %d, which is filled with the target's address.
    void StoreName(const std::string& name, MessageKey error) const {
        if (IsIntOperand(address))
            Report(FormatText(GetMessageText(error), address));
        else
            StoreText(self, options.operation, address, CompileText(self, name));
    }
};

// Item names of repeated items hold "\d[10]": the item's number is added to the one inside.
std::string NumberedItemName(std::string name, int32_t item) {
    // For item 3, "HP\d[10]" becomes "HP13". The loop goes on until no marker is left, so several
    // in one name are all replaced.
    for (size_t place; (place = name.find("\\d[")) != std::string::npos;) {
        const size_t end = name.find(']', place);
        if (end == std::string::npos) {
            // Without a closing bracket only the three characters of the marker go: "A\d[5"
            // becomes "A5".
            name.erase(place, 3);
            continue;
        }
        // Added in 64 bits, so that a large number in the name can't overflow.
        const int64_t number = int64_t(ReRuv::ParseDecimal(name.substr(place + 3, end - place - 3))) + item;
        name.replace(place, end + 1 - place, std::to_string(number));
    }
    return name;
}

void ReadCount(const EventCommand& command, const DatabaseOptions& options, const Database& database,
               int32_t type, const ReadTarget& target) {
    // -1 stands for no count found. It remains if the database gives -1 for the type, and then
    // leads to the report.
    int32_t count = -1;
    if (command.arg(2) == AskCount) {
        count = database.GetDatabaseDataCount(type);
        const bool soundList = database.kind == DatabaseKind::System && type >= 1 && type <= 3;
        // In system types 1 to 3 the spare entries are left out of the answer. A failed count is
        // not touched, so it can still be recognised.
        if (soundList && count >= 0) count -= SpareSoundEntries;
    }
    // If both arguments ask for a count, the number of items replaces that of the data.
    if (command.arg(3) == AskCount) count = database.GetDatabaseItemCount(type);
    if (count != -1) return target.StoreNumber(count);
    // The selector is the index, so these must stand in the order of its values 0, 1 and 2.
    constexpr MessageKey Types[] = {"可変DB タイプ%d", "ｼｽﾃﾑDB タイプ%d", "ユーザDB タイプ%d"};
    Report(GetMessageText("DB読込 ERROR：読み込もうとしたタイプ番号が存在しません "),
           FormatText(GetMessageText(Types[options.selector]), type));
}

void ReadCell(const Game_Interpreter& self, const DatabaseOptions& options, const DatabasePlace& place,
              const ReadTarget& target) {
    if (!IsPlace(place, ReadsDatabase)) return;
    const int32_t cell = DatabaseCellAddress(options.selector, place.type, place.data, place.item);
    // The flag only records the missing cell. The read is not ended here but goes on with
    // NoDatabaseCell as the operand.
    if (cell == NoDatabaseCell) Game().values.databaseAccessErrorFlag = true;
    if (IsIntOperand(cell)) {
        const int32_t value = ReadIntOperand(self, cell);
        if (IsIntOperand(target.address)) return target.StoreNumber(value);
        Report(GetMessageText("DB読込 ERROR6：文字列を格納すべき場所に変数を代入しようとしました"),
               FormatText(GetMessageText("代入先 %d 代入元 %d"), target.address, cell));
    } else if (IsIntOperand(target.address)) {
        Report(FormatText(
            GetMessageText("DB読込 ERROR7：変数を格納すべき場所に文字列を代入しようとしました (%dを%dに)"),
            cell, target.address));
    } else {
        // The text goes through CompileText on its way to the target, so the variable receives the
        // compiled form.
        StoreText(self, options.operation, target.address, CompileText(self, ReadStringOperand(self, cell)));
    }
}

void ReadDatabase(const Game_Interpreter& self, const EventCommand& command, const DatabaseOptions& options,
                  const DatabasePlace& place) {
    const Database* database = SelectDatabase(options.selector);
    // An unknown selector ends the command without a report.
    if (!database) return;
    const ReadTarget target{self, command, options};
    const bool named = GivesDatabaseNames(command);
    // The argument holding AskName is the part not needed for the answer. With data 4 and AskName
    // as the item, the name of data 4 is given; with AskName as the data, the name of the item;
    // with both, the name of the type.
    const bool asksData = command.arg(2) == AskName, asksItem = command.arg(3) == AskName;
    if (asksData && asksItem) {
        // A part that was itself given by name would only return that name, so its number is
        // stored instead. The data and item cases below do the same.
        if (options.typeByName && named) return target.StoreFoundNumber(place.type);
        target.StoreName(
            database->GetDatabaseTypeName(place.type),
            "DB読込 ERROR7：変数を格納すべき場所に文字列を代入しようとしました (タイプ名を%dに)");
    } else if (asksItem) {
        if (options.dataByName && named) return target.StoreFoundNumber(place.data);
        target.StoreName(
            database->GetDatabaseDataName(place.type, place.data),
            "DB読込 ERROR7：変数を格納すべき場所に文字列を代入しようとしました (データ名を%dに)");
    } else if (asksData) {
        if (options.itemByName && named) return target.StoreFoundNumber(place.item);
        target.StoreName(NumberedItemName(database->GetDatabaseItemName(place.type, place.item), place.item),
                         "DB読込 ERROR7：変数を格納すべき場所に文字列を代入しようとしました (項目名を%dに)");
    } else if (command.arg(2) == AskCount || command.arg(3) == AskCount) {
        ReadCount(command, options, *database, place.type, target);
    } else {
        ReadCell(self, options, place, target);
    }
}

// An access in the fast form to an entry that doesn't exist. Writing creates the entry; reading gives the
// item's default.
void AccessMissingEntry(const Instruction& access) {
    const int32_t data = *access.left;
    Database& database = *access.database;
    // Only the data number is filled in, so it is the one that IsPlace judges here; the type is
    // checked against the list directly.
    if (!IsPlace({.data = data}, ReadsDatabase) || size_t(access.type) >= database.types.size()) return;
    const bool writes = access.op == Op::WriteDatabase;
    // Writing to data 12 of a type with 10 entries raises the count to 13, so entries 10 and 11
    // come into being too. Above LargestDataNumber nothing grows.
    if (writes && data >= database.types[access.type].dataCount && data <= LargestDataNumber)
        database.SetDatabaseDataCount(access.type, data + 1);
    // The slot is looked up after the count has grown, because a new entry has none before. It can
    // still be null, and then a write does nothing.
    int32_t* cell = database.IntSlot(access.type, data, access.slot);
    if (!writes)
        *access.cell = OperateOnCell(access.operation, *access.cell, cell ? *cell : access.number, true);
    else if (cell)
        *cell = OperateOnCell(access.operation, *cell, *access.right, true);
}

} // namespace

bool CmdDatabaseAccess(Game_Interpreter& self, const EventCommand& command) {
    // A fast instruction carries its operands already resolved, so the command's arguments aren't
    // read again.
    if (self.CurrentInstruction().fast) {
        AccessMissingEntry(self.CurrentInstruction());
        return true;
    }
    const DatabaseOptions options(command.arg(4));
    DatabasePlace place;
    // An unknown direction or a place that can't be determined ends the command, yet the result is
    // still true.
    if (options.direction > ReadsDatabase || !ReadDatabasePlace(self, command, options, place)) return true;
    if (options.direction == WritesDatabase)
        WriteDatabase(self, command, options, place);
    else
        ReadDatabase(self, command, options, place);
    return true;
}

} // namespace Tarnel
