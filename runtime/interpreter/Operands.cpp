/*
 * Turns the operands of commands into numbers, texts and characters, and stores results. An
 * operand below `FirstAddress` is the number itself; from there on it is an address. An address
 * relative to the running event is first rebased with the interpreter's map event and common event
 * ids, and then goes to the variable store. The integer calls also lend the store the script's
 * start map through `selfVariableMap`, set just before the access and put back to -1 after it.
 */
#include "runtime/interpreter/Operands.h"

#include "library/text/FormatText.h"
#include "runtime/base/DebugText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/MapDefinitions.h"

namespace Tarnel {
namespace {

// The last digit of such an address picks the value: with map event 5, one that ends in 3 becomes
// value 3 of event 5. Other addresses go on to the rebasing for common events.
int32_t RebaseRunningEvent(const Game_Interpreter& interpreter, int32_t address) {
    if (IsRunningEventValue(address)) return EventValueAddress(interpreter.mapEventId, address % 10);
    return RebaseCommonSelf(interpreter.commonEventId, address);
}

// Expects an absolute address, because the watch list is searched for exactly this number.
void Trace(int32_t address, std::string_view value) {
    DebugText& debugText = Game().debugText;
    const auto& watched = Game().debugText.valWatchList;
    if (!debugText.open || !watched.contains(address)) return;
    debugText.Append(ReRuv::FormatText("# ValWatch=>  %d = %s\r\n    ", address, value) + ExecutionTrail());
}

} // namespace

// Changes the address in place. After a failure it is still the relative one, so the caller must
// not store.
bool RebaseStoreAddress(const Game_Interpreter& interpreter, int32_t& address) {
    if (!IsRunningMapSelf(address)) {
        address = RebaseRunningEvent(interpreter, address);
        return true;
    }
    if (interpreter.mapEventId == -1) {
        ShowRuntimeError(
            ReRuv::FormatText(
                GetMessageText(
                    "マップEvのセルフ変数に格納しようとしましたが、呼出元マップEvがありませんでした => %d"),
                address),
            ExecutionPointText());
        return false;
    }
    address = MapSelfAddress(interpreter.mapEventId, address % 10);
    return true;
}

int32_t ReadIntOperand(const Game_Interpreter& interpreter, int32_t operand) {
    if (operand < FirstAddress) return operand;
    const int32_t address = IsRunningMapSelf(operand) ? MapSelfAddress(interpreter.mapEventId, operand % 10)
                                                      : RebaseRunningEvent(interpreter, operand);
    VariableStore& variables = Game().variables;
    // The address alone doesn't tell the map, so this must be set before the read.
    variables.selfVariableMap = interpreter.startMapId;
    const int32_t value = variables.GetIntVariable(address);
    variables.selfVariableMap = -1; // reading a database cell doesn't reset it
    return value;
}

std::string ReadStringOperand(const Game_Interpreter& interpreter, int32_t operand) {
    return Game().variables.GetStringVariable(RebaseRunningEvent(interpreter, operand));
}

bool IsIntOperand(int32_t operand) {
    return operand < FirstAddress || Game().variables.IsIntVariable(operand);
}

void WriteIntVariableTraced(const Game_Interpreter& interpreter, int32_t address, int32_t value) {
    if (!RebaseStoreAddress(interpreter, address)) return;
    // Spares the conversion to text while the debug text is closed.
    if (Game().debugText.open) Trace(address, std::to_string(value));
    VariableStore& variables = Game().variables;
    variables.selfVariableMap = interpreter.startMapId;
    variables.SetIntVariable(address, value);
    variables.selfVariableMap = -1;
}

void WriteStringVariableTraced(const Game_Interpreter& interpreter, int32_t address, std::string_view value) {
    // A text of exactly `LargestText` bytes still fits. A longer one is reported and the variable
    // keeps its old text.
    if (value.size() > LargestText)
        return ShowRuntimeError(GetMessageText("【エラー】文字列が長すぎるため、格納されませんでした。"),
                                ExecutionPointText());
    address = RebaseRunningEvent(interpreter, address);
    Trace(address, value);
    Game().variables.SetStringVariable(address, value);
}

Game_Character* ResolveCharacter(const Game_Interpreter& interpreter, int32_t operand) {
    // The test for -1, which means the running map event, sees the value read, so a variable that
    // holds -1 works too.
    const int32_t number = ReadIntOperand(interpreter, operand);
    if (number != -1) return Game().map.FindCharacter(number);
    return interpreter.mapEventId < 0 ? nullptr : Game().map.FindCharacter(interpreter.mapEventId);
}

MoveRoute ResolveMoveRouteOperands(const Game_Interpreter& interpreter, int32_t characterId,
                                   const MoveRoute& route) {
    // Operands that mean "this event" mean the one that moves.
    Game_Interpreter reader;
    // Reading an integer operand needs just these three ids. The map event is replaced by the
    // moving character.
    reader.mapEventId = characterId;
    reader.commonEventId = interpreter.commonEventId;
    reader.startMapId = interpreter.startMapId;

    // Works on a copy: the command keeps its operands, and the next use reads the variables
    // afresh.
    MoveRoute resolved = route;
    for (MoveRouteCommand& command : resolved.commands) {
        // The first argument of these commands is the variable to store into, so it must stay an
        // address. The others are read twice: if the operand names a variable that holds another
        // variable's address, the second read gives that one's value. A plain 5 stays 5 both
        // times.
        const bool storesVariable = command.code == RouteSetVariable || command.code == RouteAddVariable;
        for (size_t i = storesVariable ? 1 : 0; i < command.args.size(); ++i) {
            command.args[i] = ReadIntOperand(reader, command.args[i]);
            if (storesVariable) command.args[i] = ReadIntOperand(reader, command.args[i]);
        }
    }
    return resolved;
}

std::string CompileText(const Game_Interpreter& interpreter, const std::string& text, MessageMode mode) {
    return MessageTextCompiler(
        text, {interpreter.mapEventId, interpreter.commonEventId, interpreter.startMapId}, mode);
}

} // namespace Tarnel
