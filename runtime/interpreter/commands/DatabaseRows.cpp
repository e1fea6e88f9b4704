/*
 * Runs two script commands on whole entries of one database type: one moves entries to or from a
 * CSV file, the other inserts, removes or copies them. Both build their options from argument 4
 * and take the type and first entry from ReadRows, which stops the command when either number is
 * negative. The count comes from argument 5 and, for all but the copy, is cut to the room or the
 * entries that the type has. After an insert or removal succeeds, the stored indices are shifted
 * by the same count. Both commands return true on every path, errors included.
 */
#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseCsv.h"
#include "runtime/data/DatabaseEdits.h"
#include "runtime/data/DatabaseNames.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/DatabaseOperations.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"

#include <algorithm>

namespace Tarnel {
namespace {

// Both enums name values of the same options.direction field, so 0 means import in the CSV command
// and insert in the other one.
enum FileDirection { Import, Export };
enum RowOperation { Insert, Remove, Copy };

// Entries are numbered from 0, so the count is one more than the largest number.
constexpr int32_t LargestDataCount = LargestDataNumber + 1;

// Reads the type and the first entry. Commands on whole entries name no item.
bool ReadRows(const Game_Interpreter& self, const EventCommand& command, DatabaseOptions options,
              DatabasePlace& rows) {
    options.itemByName = false;
    if (!ReadDatabasePlace(self, command, options, rows)) return false;
    if (rows.type < 0)
        ShowRuntimeError(GetMessageText("DB操作：タイプ番号がマイナスです！"), ExecutionPointText());
    if (rows.data < 0)
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("DB操作：データ番号がマイナスです！ => データ %d"), rows.data),
            ExecutionPointText());
    return rows.type >= 0 && rows.data >= 0;
}

void ImportRows(Database& database, const ReadablePath& path, const DatabasePlace& rows, int32_t count) {
    // A first entry beyond the largest number makes this zero or negative, and the check below
    // then leaves the database alone.
    count = std::min(count, LargestDataCount - rows.data);
    const int32_t existing = database.GetDatabaseDataCount(rows.type);
    if (count < 1) return;
    // When the range reaches the current end, a first pass with false finds how many rows there
    // are, so that the type can grow before the second pass with true. With 10 entries, a start of
    // 8 and 4 rows found, the count becomes 12. It is never lowered here.
    if (rows.data + count >= existing) {
        const int32_t found = ImportDatabaseCsv(database, path, rows.type, rows.data, count, false);
        if (found < 1) return; // the file is missing, which was reported
        if (rows.data + found > existing) database.SetDatabaseDataCount(rows.type, rows.data + found);
    }
    ImportDatabaseCsv(database, path, rows.type, rows.data, count, true);
}

void ExportRows(const Database& database, const WritablePath& path, const DatabasePlace& rows,
                int32_t count) {
    // With 10 entries, a start of 8 and a count of 5, two rows are exported. A start past the end
    // gives a negative count, which is raised to 0, so the export still runs with no rows.
    count = std::min(count, database.GetDatabaseDataCount(rows.type) - rows.data);
    if (!ExportDatabaseCsv(database, path, rows.type, rows.data, std::max(count, 0)))
        ShowRuntimeError(GetMessageText("【テキスト出力】 ファイルを出力できませんでした。"),
                         GetMessageText("フォルダが存在しないか、アクセス制限されている可能性があります"),
                         path.Text());
}

} // namespace

bool CmdDatabaseCsv(Game_Interpreter& self, const EventCommand& command) {
    const DatabaseOptions options(command.arg(4));
    Database* database = SelectDatabase(options.selector);
    if (!database) {
        ShowRuntimeError(GetMessageText("DB操作：CSV読み書き　データベース指定がおかしいです"),
                         ExecutionPointText());
        return true;
    }
    DatabasePlace rows;
    if (!ReadRows(self, command, options, rows)) return true;
    const int32_t count = ReadIntOperand(self, command.arg(5));
    if (count < 1) return true;
    const std::string name =
        DecompileMessageText(CompileText(self, command.text(0), MessageMode::ValuesOnly));
    // The name is checked before the direction is looked at, so a refused path is reported without
    // touching a file.
    if (!IsSafeRelativePath(name)) {
        ReportRefusedPath(name);
    } else if (options.direction == Import) {
        if (const auto path = ScriptPathToRead(name)) ImportRows(*database, *path, rows, count);
    } else if (options.direction == Export) {
        if (const auto path = ScriptPathToWrite(name)) ExportRows(*database, *path, rows, count);
    }
    return true;
}

bool CmdDatabaseInsertRemove(Game_Interpreter& self, const EventCommand& command) {
    const DatabaseOptions options(command.arg(4));
    if (options.selector != 0) {
        ShowRuntimeError(
            GetMessageText("DB操作：データの挿入/抜き取り　CDB以外のデータベース操作はできません"),
            ExecutionPointText());
        return true;
    }
    DatabasePlace rows;
    if (!ReadRows(self, command, options, rows)) return true;
    const int32_t operand = ReadIntOperand(self, command.arg(5));
    const int32_t existing = std::max(Game().changeableDatabase.GetDatabaseDataCount(rows.type), 0);
    switch (options.direction) {
    case Insert: {
        // An insert is cut to the free room below the limit, and a full type gives 0, which skips
        // it.
        const int32_t count = std::min(operand, LargestDataCount - existing);
        if (count >= 1 && InsertChangeableDatabaseData(rows.type, rows.data, count))
            ShiftDatabaseDataIndices(ChangeableSelector, rows.type, rows.data, count);
        break;
    }
    case Remove: {
        // With 10 entries, a start of 7 and an operand of 5, three entries go and the indices
        // shift by -3. The shift depends on the removal succeeding, so indices and entries stay in
        // step.
        const int32_t count = std::min(operand, existing - rows.data);
        if (count >= 1 && RemoveChangeableDatabaseData(rows.type, rows.data, count))
            ShiftDatabaseDataIndices(ChangeableSelector, rows.type, rows.data, -count);
        break;
    }
    case Copy: CopyChangeableDatabaseData(rows.type, rows.data, std::max(operand, 0)); break;
    }
    return true;
}

} // namespace Tarnel
