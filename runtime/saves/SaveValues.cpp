/*
 * Lets scripts read and write single variables inside a save, by the same addresses that the
 * running game uses. Reads and writes get the game from the cache in memory, and the save's own
 * variable store then resolves the address. Writes leave the game marked as changed, and a later
 * flush brings it to the file.
 */
#include "runtime/saves/SaveValues.h"

#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/saves/GameState.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/variables/SystemVariables.h"

namespace Tarnel {

namespace {

// Whether the save has a place for this address. Errors in the value itself are reported by the variable
// store.
bool HoldsValue(const GameState& game, int32_t address) {
    using enum AddressKind;
    const VariableAddress place = DecodeVariableAddress(address);
    if (place.kind == SystemVariable) return IsSavedSystemVariable(place.slot);
    // With three entries in `commonSelfInts`, owners 0 to 2 have a place and owner 3 has none.
    if (place.kind == CommonSelf) return place.owner < std::ssize(game.variables.commonSelfInts);
    return place.kind == MapSelf || place.kind == Variable || place.kind == ChangeableCell;
}

bool HoldsText(int32_t address) {
    using enum AddressKind;
    const AddressKind kind = DecodeVariableAddress(address).kind;
    return kind == StringVariable || kind == CommonSelf || kind == ChangeableCell;
}

// Finished games may rely on this mistake being ignored, so only authors get a report.
void ReportNotSaved(int32_t slot, int32_t address) {
    if (!Game().values.testPlayFlag) return;
    const std::string_view text =
        GetMessageText("[セーブ処理] ﾃｽﾄ専用ｴﾗｰ:セーブ番号 %d の格納先 %d には値を保存できません。");
    ShowRuntimeError(ReRuv::FormatText(text, slot, address), ExecutionPointText());
}

// System variables and database cells lie outside the variable store, so it is handed the records
// of the same save.
SavedRecords RecordsOf(GameState& game) { return {game.state, game.changeableDatabase}; }

} // namespace

int32_t ReadSaveDataValue(int32_t slot, int32_t address, const std::string& base) {
    // These addresses depend on what is running now, so the answer is 0 before any file is read. A
    // negative slot also ends in 0, because `SaveToRead` gives null for it.
    if (IsRunningCommonSelf(address) || IsRunningMapSelf(address)) return 0;
    GameState* game = SaveToRead(slot, base);
    if (!game) return 0;
    const SavedRecords records = RecordsOf(*game);
    return game->variables.GetIntVariable(address, &records);
}

std::string ReadSaveDataString(int32_t slot, int32_t address, const std::string& base) {
    if (slot < 0) return std::string(GetMessageText("ERROR -1番目以下のデータを読みに行っています"));
    if (IsRunningCommonSelf(address)) return {};
    GameState* game = SaveToRead(slot, base);
    if (!game) return {};
    const SavedRecords records = RecordsOf(*game);
    return game->variables.GetStringVariable(address, &records);
}

void WriteSaveDataValue(int32_t slot, int32_t address, int32_t value, const std::string& base) {
    // Refused before `SaveToChange`, which would create a missing file and mark the slot as
    // changed.
    if (slot < 0 || IsRunningCommonSelf(address) || IsRunningMapSelf(address))
        return ReportNotSaved(slot, address);
    GameState* game = SaveToChange(slot, base);
    if (!game) return;
    // Asked before the value is set, so the answer describes the save as it was before this write.
    const bool isHeld = HoldsValue(*game, address);
    const SavedRecords records = RecordsOf(*game);
    game->variables.SetIntVariable(address, value, &records);
    if (!isHeld) ReportNotSaved(slot, address);
}

void WriteSaveDataString(int32_t slot, int32_t address, std::string_view value, const std::string& base) {
    if (slot < 0 || IsRunningCommonSelf(address)) return ReportNotSaved(slot, address);
    GameState* game = SaveToChange(slot, base);
    if (!game) return;
    const SavedRecords records = RecordsOf(*game);
    game->variables.SetStringVariable(address, value, &records);
    // Depends on the address alone, so it can wait until after the write. The store has been given
    // the text in either case; this only adds the report.
    if (!HoldsText(address)) ReportNotSaved(slot, address);
}

} // namespace Tarnel
