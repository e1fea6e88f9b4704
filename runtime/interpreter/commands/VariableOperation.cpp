/*
 * Computes a value from two operands and stores it in one variable, a database cell or a run of
 * variables. CmdVariableOperation finds each target and looks at the type stored there: numbers go
 * to OperateOnNumber, text goes to OperateOnText. Both receive the address before indirection and
 * follow it themselves. An error is shown to the player and ends the command without undoing
 * targets already written.
 */
#include "library/text/FormatText.h"
#include "library/text/ParseNumber.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Arithmetic.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/DatabaseOperations.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/map/GameMap.h"

namespace Tarnel {
namespace {

constexpr int32_t LongestRange = 999'999; // no list of variables is longer

constexpr int32_t RangeTargetsInAStep = 16; // so that loops over long ranges can't hold up the game

// Values below FirstAddress stand for themselves. An address is read, and text found there is
// parsed, so a string variable holding "42" counts as 42.
int32_t ReadNumber(const Game_Interpreter& self, int32_t operand) {
    if (operand < FirstAddress) return operand;
    return IsIntOperand(operand) ? ReadIntOperand(self, operand)
                                 : ReRuv::ParseDecimal(ReadStringOperand(self, operand));
}

// Replaces an address by the value stored there. False, after a report, when it is no address.
bool Follow(const Game_Interpreter& self, int32_t& operand, MessageKey error) {
    if (operand >= FirstAddress) {
        operand = ReadNumber(self, operand);
        return true;
    }
    ShowRuntimeError(ReRuv::FormatText(GetMessageText(error), operand), ExecutionPointText());
    return false;
}

// False when the command ends with an error.
bool OperateOnNumber(const Game_Interpreter& self, const EventCommand& command,
                     const VariableOptions& options, int32_t address) {
    const bool fast = self.CurrentInstruction().fast; // the fast form for a database cell
    int32_t current = ReadIntOperand(self, address);
    // A plain operand is taken as written, even when it is large enough to look like an address.
    int32_t left = options.plainLeft ? command.arg(2) : ReadNumber(self, command.arg(2));
    int32_t right = options.plainRight ? command.arg(3) : ReadNumber(self, command.arg(3));
    if (options.indirectLeft &&
        !Follow(self, left, "変数操作エラー：右辺１に999999以下の場所を読み込もうとしました > %d"))
        return false;
    if (options.indirectRight &&
        !Follow(self, right, "変数操作エラー：右辺２に999999以下の場所を読み込もうとしました > %d"))
        return false;
    if (options.indirectTarget) {
        // The first read gave the address of the real target, so `current` has to be read again
        // from there. Otherwise the pointer itself would enter the calculation.
        address = current;
        if (address < FirstAddress) {
            ShowRuntimeError(
                ReRuv::FormatText(
                    GetMessageText("変数操作エラーD：999999以下の場所に格納しようとしました > %d"), address),
                ExecutionPointText());
            return false;
        }
        current = ReadIntOperand(self, address);
    }
    Game().map.refreshRequest = 1;
    // Assignments beyond AssignCosine store nothing here, though the map refresh has already been
    // requested.
    if (options.assignment <= AssignCosine)
        WriteIntVariableTraced(self, address, NewValue(options, current, left, right, fast));
    return true;
}

void OperateOnText(const Game_Interpreter& self, const EventCommand& command, const VariableOptions& options,
                   int32_t address) {
    const int32_t target = options.indirectTarget ? ReadIntOperand(self, command.arg(1)) : address;
    // The old text matters only when adding; with other assignments the new text replaces it.
    const std::string before =
        options.assignment == AssignAdd ? ReadStringOperand(self, target) : std::string();
    // Left and right stay addresses here. Indirection reads one address through another, and the
    // text is fetched later by textOf.
    const int32_t left = options.indirectLeft ? ReadIntOperand(self, command.arg(2)) : command.arg(2);
    const int32_t right = options.indirectRight ? ReadIntOperand(self, command.arg(3)) : command.arg(3);

    const auto textOf = [&](int32_t operand) {
        const std::string text = ReadStringOperand(self, operand);
        // Keeps the error marker from being stored as if it were text.
        return text == "<<ERROR>>" ? std::string() : text;
    };
    std::string piece;
    // A left operand of 0 means empty text, so assigning 0 clears a string. Other numbers are
    // refused before anything is written.
    if (left != 0) {
        if (IsIntOperand(left) || options.plainLeft) {
            ShowRuntimeError(
                GetMessageText("エラー：[変数操作] 格納先の内容が文字列なのに数値を格納しようとしました"),
                GetMessageText("格納したい場合は、「右辺の左」にだけ、数値を格納して下さい"),
                ExecutionPointText());
            return;
        }
        piece = textOf(left);
    }
    if (options.calculation == CalculateSum && right != 0) piece += textOf(right);
    // Only the new piece is compiled, so codes in the old text aren't expanded again. Adding "AB"
    // and "CD" to "X" gives "XABCD".
    WriteStringVariableTraced(self, target, before + CompileText(self, piece));
}

int32_t TargetCell(const Game_Interpreter& self, const EventCommand& command) {
    const int64_t type = ReadIntOperand(self, command.arg(5));
    const int64_t data = ReadIntOperand(self, command.arg(6));
    const int64_t item = ReadIntOperand(self, command.arg(7));
    return DatabaseCellAddress(0, type, data, item);
}

} // namespace

bool CmdVariableOperation(Game_Interpreter& self, const EventCommand& command) {
    const VariableOptions options(command.arg(4));
    // Counts the targets after the first: 4 means five variables. A negative count is raised to 0.
    const int32_t further = options.range ? std::clamp(command.arg(5), 0, LongestRange) : 0;
    // A range of 160 further targets costs 10 extra steps; fewer than 16 cost none.
    Scripts().commandStepCounter += further / RangeTargetsInAStep;
    for (int32_t k = 0; k <= further; ++k) {
        const int32_t address = command.arg(1) == CellByNumbers ? TargetCell(self, command)
                                                                : int32_t(int64_t(command.arg(1)) + k);
        const int32_t target = options.indirectTarget ? ReadIntOperand(self, address) : address;
        if (IsIntOperand(target)) {
            if (!OperateOnNumber(self, command, options, address)) return true;
        } else if (further == 0) {
            // Text is handled only for a single target. In a range, text variables are passed
            // over.
            OperateOnText(self, command, options, address);
        }
    }
    return true;
}

} // namespace Tarnel
