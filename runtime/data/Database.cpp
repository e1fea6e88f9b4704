#include "runtime/data/Database.h"

#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"

#include <algorithm>
#include <utility>

namespace Tarnel {

namespace {

constexpr int NamedByFirstText = 1, NamedAsTypeBefore = 2, FirstForeignNaming = 10000;

template <class List>
bool IsIndex(const List& list, int32_t index) {
    return index >= 0 && index < std::ssize(list);
}

// Index of a cell in `ints` or `strings`, -1 when there is no such cell.
int64_t CellPlace(const DatabaseType& type, int32_t data, int32_t item, int kind) {
    if (data < 0 || data >= type.dataCount || !IsIndex(type.itemCodes, item)) return -1;
    const int32_t slot = type.itemCodes[item] - kind * 1000;
    const int32_t count = kind == IntegerItem ? type.intCount : type.stringCount;
    return slot >= 0 && slot < count ? int64_t(data) * count + slot : -1;
}

void ReportAccess(std::string_view line1, std::string_view line2, std::string_view line3 = {}) {
    ShowRuntimeError(line1, line2, line3);
    Game().values.databaseAccessErrorFlag = true;
}

std::string_view KindName(DatabaseKind kind) {
    switch (kind) {
    case DatabaseKind::User: return GetMessageText("ユーザDB");
    case DatabaseKind::Changeable: return GetMessageText("可変DB");
    default: return GetMessageText("システムDB");
    }
}

// A save that was created by writing a single value into it has no changeable database. Each access to such a
// database is reported.
bool ReportIfEmptySave(const Database& database) {
    if (database.kind != DatabaseKind::Changeable || !database.types.empty()) return false;
    ReportAccess(
        GetMessageText("【DBアクセスエラー】 対象のセーブデータ内に可変DBが存在しません！"),
        GetMessageText(
            "※Tips:「セーブデータへの書き込み」機能で無から作成したセーブデータには可変DBが保存されません"),
        ExecutionPointText());
    return true;
}

// Whether the cell exists. One that doesn't is reported.
bool CheckCell(const Database& database, int32_t type, int32_t data, int32_t item) {
    using ReRuv::FormatText;
    if (ReportIfEmptySave(database)) return false;
    const std::string_view name = KindName(database.kind);
    if (!IsIndex(database.types, type)) {
        const std::string_view text =
            GetMessageText("【%s】エラー：存在しないタイプ番号 %d を読みに行っています");
        ReportAccess(FormatText(text, name, type), ExecutionPointText());
        return false;
    }
    const DatabaseType& table = database.types[type];
    if (data < 0 || data >= table.dataCount) {
        const std::string_view text =
            GetMessageText("【%s】エラー：タイプ %d に存在しないデータ番号 %d を読みに行っています");
        ReportAccess(FormatText(text, name, type, data), ExecutionPointText());
        return false;
    }
    if (!IsIndex(table.itemCodes, item)) {
        const std::string_view text = GetMessageText("【%s】タイプ %d データ番号%d 項目%d(Max%d種)");
        ReportAccess(GetMessageText("エラー：存在しない内容番号を読みに行っています"),
                     FormatText(text, name, type, data, item, table.ItemCount()), ExecutionPointText());
        return false;
    }
    return true;
}

std::string NoData() { return std::string(GetMessageText("×NoData")); }

} // namespace

const int32_t* DatabaseType::IntCell(int32_t data, int32_t item) const {
    const int64_t place = CellPlace(*this, data, item, IntegerItem);
    return place < 0 ? nullptr : &ints[place];
}

const std::string* DatabaseType::StringCell(int32_t data, int32_t item) const {
    const int64_t place = CellPlace(*this, data, item, TextItem);
    return place < 0 ? nullptr : &strings[place];
}

void DatabaseType::CountItems() {
    const auto count = [this](int kind) {
        return static_cast<int32_t>(
            std::ranges::count_if(itemCodes, [kind](int32_t code) { return code / 1000 == kind; }));
    };
    intCount = count(IntegerItem);
    stringCount = count(TextItem);
}

int32_t* DatabaseType::IntCell(int32_t data, int32_t item) {
    return const_cast<int32_t*>(std::as_const(*this).IntCell(data, item));
}

std::string* DatabaseType::StringCell(int32_t data, int32_t item) {
    return const_cast<std::string*>(std::as_const(*this).StringCell(data, item));
}

int32_t Database::GetDatabaseDataCount(int32_t type) const {
    return IsIndex(types, type) && types[type].dataCount > 0 ? types[type].dataCount : -1;
}

int32_t Database::GetDatabaseItemCount(int32_t type) const {
    return IsIndex(types, type) ? types[type].ItemCount() : -1;
}

int32_t Database::GetDatabaseItemKind(int32_t type, int32_t item) const {
    return IsIndex(types, type) && IsIndex(types[type].itemCodes, item) ? types[type].itemCodes[item] / 1000
                                                                        : NoItem;
}

int32_t* Database::GetDatabaseIntCell(int32_t type, int32_t data, int32_t item) {
    return IsIndex(types, type) ? types[type].IntCell(data, item) : nullptr;
}

void Database::FillWithDefaults(int32_t type, int32_t firstData, int32_t count) {
    DatabaseType& table = types[type];
    std::vector<int32_t> entry(table.intCount);
    for (int32_t item = 0; item < table.ItemCount(); ++item) {
        const int32_t slot = table.itemCodes[item] - IntegerItem * 1000;
        if (IsIndex(entry, slot)) entry[slot] = ItemDefault(type, item);
    }
    for (int32_t data = firstData; data < firstData + count; ++data) {
        std::ranges::copy(entry, table.ints.begin() + int64_t(data) * table.intCount);
        for (int32_t text = 0; text < table.stringCount; ++text)
            table.strings[int64_t(data) * table.stringCount + text].clear();
    }
}

void Database::SetDatabaseDataCount(int32_t type, int32_t count) {
    if (!IsIndex(types, type)) {
        const std::string_view text =
            GetMessageText("このDBにタイプ%dは存在しません、対象DBを間違えていないかご確認下さい");
        ShowRuntimeError(ReRuv::FormatText(text, type), ExecutionPointText());
        return;
    }
    count = std::max(count, 0);
    DatabaseType& table = types[type];
    const int32_t oldCount = table.dataCount;
    table.dataCount = count;
    table.ints.resize(size_t(count) * table.intCount);
    table.strings.resize(size_t(count) * table.stringCount);
    if (IsIndex(definitions, type)) { // the editor may have named more entries than exist
        std::vector<std::string>& names = definitions[type].dataNames;
        names.resize(count > oldCount ? std::max<size_t>(names.size(), count)
                                      : std::min<size_t>(names.size(), count));
    }
    if (count > oldCount) FillWithDefaults(type, oldCount, count - oldCount);
}

void Database::SetDatabaseTypeCount(int32_t count) {
    types.resize(count);
    definitions.resize(count);
}

int32_t Database::ReadDatabaseValue(int32_t type, int32_t data, int32_t item) const {
    if (IsIndex(types, type))
        if (const int32_t* cell = types[type].IntCell(data, item)) return *cell;
    if (CheckCell(*this, type, data, item)) return 0; // the cell exists, but holds a text
    const bool noSuchEntry = IsIndex(types, type) && (data < 0 || data >= types[type].dataCount);
    return noSuchEntry ? ItemDefault(type, item) : 0;
}

std::string Database::ReadDatabaseString(int32_t type, int32_t data, int32_t item) const {
    if (IsIndex(types, type))
        if (const std::string* cell = types[type].StringCell(data, item)) return *cell;
    CheckCell(*this, type, data, item);
    return "<<ERROR>>";
}

bool Database::WriteDatabaseValue(int32_t type, int32_t data, int32_t item, int32_t value) {
    if (ReportIfEmptySave(*this)) return true;
    int32_t* cell = GetDatabaseIntCell(type, data, item);
    if (cell) *cell = value;
    return cell;
}

bool Database::WriteDatabaseString(int32_t type, int32_t data, int32_t item, std::string_view value) {
    if (ReportIfEmptySave(*this)) return true;
    std::string* cell = IsIndex(types, type) ? types[type].StringCell(data, item) : nullptr;
    if (cell) *cell = value;
    return cell;
}

int32_t Database::ItemDefault(int32_t type, int32_t item) const {
    return IsIndex(definitions, type) && IsIndex(definitions[type].itemDefaults, item)
               ? definitions[type].itemDefaults[item]
               : 0;
}

std::string Database::GetDatabaseTypeName(int32_t type) const {
    return IsIndex(definitions, type) ? definitions[type].name : NoData();
}

std::string Database::GetDatabaseItemName(int32_t type, int32_t item) const {
    return IsIndex(definitions, type) && IsIndex(definitions[type].itemNames, item)
               ? definitions[type].itemNames[item]
               : NoData();
}

std::string Database::GetDatabaseDataName(int32_t type, int32_t data, int depth) const {
    if (depth > 50) return std::string(GetMessageText("×LoopError"));
    const auto hasName = [data](const Database& database, int32_t type) {
        return IsIndex(database.definitions, type) && IsIndex(database.definitions[type].dataNames, data);
    };
    if (!hasName(*this, type)) return NoData();
    const auto namingMode = [this](int32_t type) {
        return IsIndex(types, type) ? types[type].namingMode : 0;
    };
    const int32_t mode = namingMode(type);

    if (mode == 0) return definitions[type].dataNames[data];
    if (mode == NamedByFirstText) {
        const DatabaseType& table = types[type];
        return data < table.dataCount && table.stringCount > 0
                   ? table.strings[size_t(data) * table.stringCount]
                   : std::string();
    }
    if (mode == NamedAsTypeBefore) {
        int32_t source = type - 1;
        while (source >= 0 && namingMode(source) == NamedAsTypeBefore) --source;
        return hasName(*this, source) ? GetDatabaseDataName(source, data, depth + 1) : NoData();
    }
    // From 10000 on the mode names a type of the system database, from 20000 on one of the user database,
    // from 30000 on one of the changeable database.
    constexpr int selectors[] = {SystemSelector, UserSelector, ChangeableSelector};
    if (mode < FirstForeignNaming || mode >= 4 * FirstForeignNaming) return {};
    const Database& other = *SelectDatabase(selectors[mode / FirstForeignNaming - 1]);
    const int32_t source = mode % FirstForeignNaming;
    const bool isSameMode = IsIndex(other.types, source) && other.types[source].namingMode == mode;
    return hasName(other, source) && !isSameMode ? other.GetDatabaseDataName(source, data, depth + 1)
                                                 : NoData();
}

Database* SelectDatabase(int selector) {
    switch (selector) {
    case ChangeableSelector: return &Game().changeableDatabase;
    case SystemSelector: return &Game().systemDatabase;
    case UserSelector: return &Game().userDatabase;
    default: return nullptr;
    }
}

} // namespace Tarnel
