/*
 * Saves and loads whole games, and reads or writes single values inside a save. The handlers turn
 * an operand into a SaveName, which is either a slot with the usual base or a base of its own with
 * slot 0. Each name passes through Checked before a save function gets it, and a refused name ends
 * the command.
 */
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/saves/SaveValues.h"

#include <optional>

namespace Tarnel {
namespace {

enum Operation { Save, Load, LoadReplayOnly };

// A save: a numbered file with the usual name, or a file with its own name.
struct SaveName {
    int32_t slot = 0;
    std::string base = "Save/SaveData";
};

std::optional<SaveName> Checked(SaveName name) {
    // Normalised before the check, so that the name tested is the very name used afterwards.
    name.base = NormaliseScriptPath(name.base);
    if (IsSafeRelativePath(name.base)) return name;
    ReportRefusedPath(name.base);
    return std::nullopt;
}

// The save that an operand names. Nothing, after a report, when the name is not allowed.
std::optional<SaveName> NamedSave(const Game_Interpreter& self, int32_t operand) {
    // An integer operand with the value 3 gives slot 3 of the usual base.
    if (IsIntOperand(operand)) return Checked({.slot = ReadIntOperand(self, operand)});
    return Checked({.base = ReadStringOperand(self, operand)});
}

// The address inside the save that a command names.
int32_t AddressInSave(const Game_Interpreter& self, const EventCommand& command) {
    // Bit 0 of argument 4 makes argument 3 an operand that holds the address. In a shorter command
    // argument 3 is the address itself.
    const bool indirect = command.argCount() >= 5 && (command.arg(4) & 1);
    return indirect ? ReadIntOperand(self, command.arg(3)) : command.arg(3);
}

// The running game is replaced once no script is on the stack any more.
void LoadGame(const Game_Interpreter& self, const SaveName& name) {
    if (self.parallelFlag >= 1) {
        ShowRuntimeError(
            GetMessageText(
                "【エラー】クラッシュの危険があるため、並列実行イベント内でのロードはできません！"),
            ExecutionPointText());
    } else if (PrepareLoad(name.slot, name.base)) {
        Game().values.gameLoadedThisFrame = true;
    }
}

} // namespace

bool CmdSaveLoad(Game_Interpreter& self, const EventCommand& command) {
    // Done first, even for a name that is refused below.
    FlushSaveSlotCache();
    // Tries the operand as a string first; the error text means that it names a slot by number.
    // NamedSave decides by the kind of operand instead.
    const std::string given = ReadStringOperand(self, command.arg(2));
    const auto name = given == "<<ERROR>>" ? Checked({.slot = ReadIntOperand(self, command.arg(2))})
                                           : Checked({.base = given});
    if (!name) return true;
    switch (command.arg(1)) {
    case Save: SaveGame(name->slot, name->base); break;
    case Load: LoadGame(self, *name); break;
    case LoadReplayOnly:
        if (LoadReplay(name->slot, name->base)) Game().values.gameLoadedThisFrame = true;
        break;
    }
    return true;
}

bool CmdReadSaveData(Game_Interpreter& self, const EventCommand& command) {
    const auto name = NamedSave(self, command.arg(2));
    if (!name) return true;
    // Argument 1 is the variable that receives the value, and its kind chooses between reading a
    // number and reading a string.
    const int32_t target = command.arg(1), address = AddressInSave(self, command);
    if (IsIntOperand(target))
        WriteIntVariableTraced(self, target, ReadSaveDataValue(name->slot, address, name->base));
    else
        WriteStringVariableTraced(self, target, ReadSaveDataString(name->slot, address, name->base));
    return true;
}

bool CmdWriteSaveData(Game_Interpreter& self, const EventCommand& command) {
    const auto name = NamedSave(self, command.arg(2));
    if (!name) return true;
    // The direction is reversed here: argument 1 supplies the value and the save receives it.
    const int32_t source = command.arg(1), address = AddressInSave(self, command);
    if (IsIntOperand(source))
        WriteSaveDataValue(name->slot, address, ReadIntOperand(self, source), name->base);
    else
        WriteSaveDataString(name->slot, address, ReadStringOperand(self, source), name->base);
    return true;
}

} // namespace Tarnel
