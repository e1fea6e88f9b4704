// Reads and writes of values by their address.
#include "runtime/data/ValueHost.h"
#include "runtime/data/VariableStore.h"

#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameRandom.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/Database.h"
#include "runtime/dictionary/MessageText.h"

#include <algorithm>
#include <utility>

namespace Tarnel {

namespace {

using enum AddressKind;
using ReRuv::FormatText;

constexpr int32_t FirstDatabaseAddress = 1'000'000'000, BehindChangeableCells = 1'200'000'000;
constexpr const char* NoText = "<<ERROR>>";

void Report(std::string_view line1, std::string_view line3 = {}) {
    ShowRuntimeError(line1, ExecutionPointText(), line3);
}

std::string TargetText(int32_t address) { return FormatText(GetMessageText("格納先 %d"), address); }

// Database cells.

Database& DatabaseOf(const VariableAddress& place, const SavedRecords* saved) {
    // Only the changeable database exists in a save. User and system cells come from the live game
    // even when `saved` is given.
    if (place.kind == ChangeableCell) return saved ? saved->changeableDatabase : Game().changeableDatabase;
    return place.kind == SystemCell ? Game().systemDatabase : Game().userDatabase;
}

// Makes the entry `owner` exist: for owner 7 in a type with 5 entries the count becomes 8. A count
// that is large enough is left alone, so nothing ever shrinks here.
void GrowToEntry(Database& database, const VariableAddress& place) {
    if (place.owner >= database.GetDatabaseDataCount(place.type))
        database.SetDatabaseDataCount(place.type, place.owner + 1);
}

// Reading can change the live changeable database: an entry behind the end is created first. A
// save's records and the other two databases are read at their present size.
const Database& DatabaseToRead(const VariableAddress& place, const SavedRecords* saved) {
    Database& database = DatabaseOf(place, saved);
    if (place.kind == ChangeableCell && !saved) GrowToEntry(database, place);
    return database;
}

// Unlike reading, writing adds missing entries in all three databases and in saves too.
Database& DatabaseToWrite(const VariableAddress& place, const SavedRecords* saved) {
    Database& database = DatabaseOf(place, saved);
    GrowToEntry(database, place);
    return database;
}

void ReportNumberForText(AddressKind cell, int32_t address) {
    std::string_view text =
        GetMessageText("システムDBの「変数」を格納すべき場所に「文字列変数」を代入しようとしました");
    if (cell == ChangeableCell)
        text = GetMessageText("可変DBの「変数」を格納すべき場所に「文字列変数」を代入しようとしました");
    if (cell == UserCell)
        text = GetMessageText("ユーザDBの「変数」を格納すべき場所に「文字列変数」を代入しようとしました");
    Report(text, TargetText(address));
}

void ReportTextForNumber(AddressKind cell, int32_t address) {
    std::string_view text =
        GetMessageText("システムDBの「変数」を格納すべき場所に「文字列」を代入しようとしました");
    if (cell == ChangeableCell)
        text = GetMessageText("可変DBの「変数」を格納すべき場所に「文字列」を代入しようとしました");
    if (cell == UserCell)
        text = GetMessageText("ユーザDBの「変数」を格納すべき場所に「文字列」を代入しようとしました");
    Report(text, TargetText(address));
}

// The store's own tables.

template <class List>
auto* Find(List& list, int32_t index) {
    // Null for a negative index or one behind the end, so lookups can be chained through nested
    // tables without creating anything.
    return index >= 0 && index < std::ssize(list) ? &list[index] : nullptr;
}

// Lengthens the list to hold `index`, which must not be negative. The reference is valid until the
// same list grows again.
template <class List>
auto& Grow(List& list, int32_t index) {
    if (index >= std::ssize(list)) list.resize(index + 1);
    return list[index];
}

// A negative choice means the current map. That may be -1 as well, which Find then answers with
// null.
int32_t MapOf(int32_t chosenMap) { return chosenMap >= 0 ? chosenMap : Game().valueHost.CurrentMap(); }

// Owner 0 stands for the normal variables, other owners for the numbered spare groups. The size
// that the message asks for is one more than the slot: slot 120 needs 121.
void ReportMissingVariable(const VariableAddress& place, int32_t address) {
    const std::string text =
        place.owner == 0 ? FormatText(GetMessageText("エラー：以下の変数の保存領域が確保されていません、通常"
                                                     "変数のサイズを%d個に増やしてください"),
                                      place.slot + 1)
                         : FormatText(GetMessageText("エラー：以下の変数の保存領域が確保されていません、予備"
                                                     "変数%dのサイズを%d個に増やしてください"),
                                      place.owner, place.slot + 1);
    ShowRuntimeError(ExecutionPointText(), text, std::to_string(address));
}

void ReportOldCommonSelf() {
    Report(GetMessageText("読込先IDが1500000～1600000[旧ｺﾓﾝｲﾍﾞﾝﾄｾﾙﾌ変数]です、読み込めません"));
}

} // namespace

// Tells by the address alone whether a number belongs there. Database cells are judged by the
// item's kind in the live databases.
bool VariableStore::IsIntVariable(int32_t address) const {
    const VariableAddress place = DecodeVariableAddress(address);
    switch (place.kind) {
    // Of these addresses, the five from 1600005 to 1600009 hold strings.
    case RunningCommonSelf: return address < 1'600'005 || address > 1'600'009;
    case CommonSelf: return !IsStringSlot(place.slot);
    case StringVariable:
    case SystemString: return false;
    case EventValue:
    case PartyValue:
    case RunningEventValue: return !place.IsGraphic();
    case UserCell:
    case ChangeableCell:
    case SystemCell:
        return DatabaseOf(place, nullptr).GetDatabaseItemKind(place.type, place.slot) == IntegerItem;
    default: return true;
    }
}

int32_t VariableStore::GetIntVariable(int32_t address, const SavedRecords* saved) {
    const VariableAddress place = DecodeVariableAddress(address);
    // The chosen map counts for one access. Any address below the database range takes it and
    // resets it to -1, even a constant that has no use for it; database addresses leave it for the
    // next access.
    const int32_t chosenMap = address < FirstDatabaseAddress ? std::exchange(selfVariableMap, -1) : -1;
    switch (place.kind) {
    case Constant: return address;
    case Variable:
    case CommonSelf: {
        const int32_t* variable = Cell(place);
        return variable ? *variable : 0;
    }
    case MapSelf: {
        // Goes from map to event to slot. A table that was never filled reads as 0 and is not
        // created by reading.
        const auto* events = Find(mapSelfVariables, MapOf(chosenMap));
        const auto* slots = events ? Find(*events, place.owner) : nullptr;
        const int32_t* variable = slots ? Find(*slots, place.slot) : nullptr;
        return variable ? *variable : 0;
    }
    case OldCommonSelf: ReportOldCommonSelf(); return 0;
    case StringVariable:
        Report(FormatText(GetMessageText("「変数」呼び出し時の呼び出しIDが不適切です => ID %d"), address));
        return -1;
    // The slot is the highest result, itself included: slot 6 gives 0 to 6. Adding 1 as unsigned
    // keeps the largest slot from overflowing, and the divisor is at least 1.
    case Random: return static_cast<int32_t>(GameRandom() % (static_cast<uint32_t>(place.slot) + 1));
    case SystemVariable:
    case EventValue:
    case PartyValue: return Game().valueHost.ReadValue(place, saved ? saved->state : Game().state);
    case UserCell:
    case ChangeableCell:
    case SystemCell:
        return DatabaseToRead(place, saved).ReadDatabaseValue(place.type, place.owner, place.slot);
    // Kinds without a case, such as SystemString and RunningEventValue, read as 0 without a
    // message.
    default: return 0;
    }
}

// Two kinds of absence are kept apart: a string that was never set reads as empty text, while an
// address that holds no text gives NoText. The chosen map is not touched here.
std::string VariableStore::GetStringVariable(int32_t address, const SavedRecords* saved) {
    const VariableAddress place = DecodeVariableAddress(address);
    switch (place.kind) {
    case OldCommonSelf: ReportOldCommonSelf(); return NoText;
    case CommonSelf: {
        if (!IsStringSlot(place.slot)) return NoText;
        const auto* table = Find(commonSelfStrings, place.owner);
        // The table holds only the string slots, so its entry 0 belongs to FirstStringSlot.
        const std::string* text = table ? Find(*table, place.slot - FirstStringSlot) : nullptr;
        return text ? *text : std::string();
    }
    case StringVariable: {
        const std::string* text = Find(stringVariables, place.slot);
        return text ? *text : std::string();
    }
    case SystemString:
    case EventValue:
    // The host gets no saved state for texts, so these come from the live game even when `saved`
    // is given.
    case PartyValue: return Game().valueHost.ReadText(place).value_or(NoText);
    case UserCell:
    case ChangeableCell:
    case SystemCell:
        return DatabaseToRead(place, saved).ReadDatabaseString(place.type, place.owner, place.slot);
    default: return NoText;
    }
}

void VariableStore::SetIntVariable(int32_t address, int32_t value, const SavedRecords* saved) {
    const VariableAddress place = DecodeVariableAddress(address);
    const int32_t chosenMap = address < FirstDatabaseAddress ? std::exchange(selfVariableMap, -1) : -1;
    switch (place.kind) {
    case Variable:
    case CommonSelf:
        // Variables are not enlarged by writing: without a cell the value is dropped. A message
        // follows for a variable outside the reserved size and for a common event's string slot;
        // other common self slots stay silent.
        if (int32_t* variable = Cell(place))
            *variable = value;
        else if (place.kind == Variable)
            ReportMissingVariable(place, address);
        else if (IsStringSlot(place.slot))
            Report(GetMessageText("整数をコモンセルフの文字列域に代入しようとしました"),
                   std::to_string(address));
        break;
    case MapSelf:
        if (int32_t* variable = MapSelfCell(MapOf(chosenMap), place)) *variable = value;
        break;
    case SystemVariable:
    case EventValue:
    case PartyValue: Game().valueHost.WriteValue(place, saved ? saved->state : Game().state, value); break;
    case UserCell:
    case ChangeableCell:
    case SystemCell:
        // The entry was already added before the write was tried, so it remains even when the cell
        // refuses the number.
        if (!DatabaseToWrite(place, saved).WriteDatabaseValue(place.type, place.owner, place.slot, value))
            ReportNumberForText(place.kind, address);
        break;
    default:
        // Other targets that cannot be written, constants among them, are ignored in silence below
        // this limit and reported from it on.
        if (address >= BehindChangeableCells)
            Report(FormatText(GetMessageText("格納先 %d 代入値 %d  変数処理:エラー、代入できません"), address,
                              value));
    }
}

void VariableStore::SetStringVariable(int32_t address, std::string_view value, const SavedRecords* saved) {
    const VariableAddress place = DecodeVariableAddress(address);
    // Ends the chosen map for every address, database cells included, which SetIntVariable spares.
    selfVariableMap = -1;
    switch (place.kind) {
    case OldCommonSelf:
        return Report(GetMessageText("格納先IDが1500000～1600000[旧ｺﾓﾝｲﾍﾞﾝﾄｾﾙﾌ変数指定]です､格納できません"));
    case CommonSelf:
        if (!IsStringSlot(place.slot))
            return Report(GetMessageText("文字列をコモンセルフの整数域に代入しようとしました"),
                          TargetText(address));
        // Grows both levels, first the list of common events, then the strings of this one.
        // Strings therefore never lack a place, unlike the numbers in SetIntVariable.
        Grow(Grow(commonSelfStrings, place.owner), place.slot - FirstStringSlot) = value;
        return;
    case StringVariable: Grow(stringVariables, place.slot) = value; return;
    case SystemString:
    case EventValue:
    case PartyValue: return Game().valueHost.WriteText(place, value);
    case UserCell:
    case ChangeableCell:
    case SystemCell:
        if (!DatabaseToWrite(place, saved).WriteDatabaseString(place.type, place.owner, place.slot, value))
            ReportTextForNumber(place.kind, address);
        return;
    default: break;
    }
    // Reached by the kinds that hold no text, such as plain variables and map self variables. Each
    // such write is reported, whatever the address.
    const std::string_view text = GetMessageText(
        "格納先 %d 代入値「%s」  文字列操作：「文字列」を格納すべき場所に「変数」を代入しようとしました");
    Report(FormatText(text, address, value));
}

} // namespace Tarnel
