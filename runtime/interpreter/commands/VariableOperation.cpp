#include "library/text/FormatText.h"
#include "library/text/ParseNumber.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameRandom.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Arithmetic.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/DatabaseOperations.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/map/GameMap.h"

#include <cstdlib>

namespace Tarnel {
namespace {

constexpr int32_t CellByNumbers =
    1'100'000'000; // the target's type, entry and item are operands of their own

constexpr int32_t LongestRange = 999'999; // no table of variables is longer

constexpr int32_t RangeTargetsInAStep = 16; // so that loops over long ranges can't hold up the game

enum Calculation { Sum, Difference, Product, Quotient, Rest, Bits, RandomBetween };

struct Options {
    explicit Options(int32_t word)
        : limited(word & 1), real(word & 2), plainLeft(word & 4), plainRight(word & 8),
          indirectTarget(word & 16), indirectLeft(word & 32), indirectRight(word & 64), range(word & 0x10000),
          assignment(word >> 8 & 15), calculation(word >> 12 & 15) {}

    bool limited, real, plainLeft, plainRight, indirectTarget, indirectLeft, indirectRight, range;
    int assignment, calculation;
};

int32_t Calculate(int kind, int32_t left, int32_t right) {
    switch (kind) {
    case Sum: return SaturateInt64(int64_t(left) + right);
    case Difference: return SaturateInt64(int64_t(left) - right);
    case Product: return SaturateInt64(int64_t(left) * right);
    case Quotient: return Divide(left, right);
    case Rest: return Remainder(left, right);
    case Bits: return left & right;
    case RandomBetween:
        return int32_t(std::min(left, right) + int64_t(GameRandom() % (std::abs(int64_t(left) - right) + 1)));
    default: return 0;
    }
}

constexpr bool IsBound(int32_t value) { return value == LargestResult || value == -LargestResult; }

double CalculateReal(int kind, int32_t left, int32_t right) {
    switch (kind) {
    case Sum: return double(left) + right;
    case Difference: return double(left) - right;
    case Product: {
        const int32_t whole = SaturateInt64(int64_t(left) * right);
        return IsBound(whole) ? whole : double(left) * right;
    }
    case Quotient: return double(left) / (right == 0 ? 1 : right);
    case Rest: return Remainder(left, right);
    case Bits: return left & right;
    default: return 0;
    }
}

// Tenths of a degree, 0 to 3599.
int32_t Angle(int32_t x, int32_t y) {
    return int32_t(3600 - int(std::atan2(double(y), double(x)) / -ScriptPi * 1800)) % 3600;
}

int32_t Turned(double (*function)(double), double angle) {
    return int32_t(function(angle * ScriptPi / 1800) * 1000);
}

int32_t AssignReal(int kind, int32_t current, double value) {
    const int32_t whole = TruncateToResult(value);
    switch (kind) {
    case AssignSet: return whole;
    case AssignAdd: return TruncateToResult(current + value);
    case AssignSubtract: return TruncateToResult(current - value);
    case AssignMultiply: {
        const int32_t product = SaturateInt64(int64_t(whole) * current);
        return IsBound(product) ? product : TruncateToResult(value * current);
    }
    case AssignDivide: return TruncateToResult(current / (value == 0 ? 1 : value));
    case AssignRemainder: return Remainder(current, whole);
    case AssignMaximum: return value > current ? whole : current;
    case AssignMinimum: return value < current ? whole : current;
    default: return value >= 0 ? whole : -whole;
    }
}

int32_t NewValue(const Options& options, int32_t current, int32_t left, int32_t right) {
    const int32_t value = options.real ? 0 : Calculate(options.calculation, left, right);
    const double real = options.real ? CalculateReal(options.calculation, left, right) : value;
    int32_t result;
    switch (options.assignment) {
    case AssignAngle:
        if (right == 0 && (options.calculation == Quotient || options.calculation == Rest)) right = 1;
        return Angle(left, right);
    case AssignSine: result = Turned(std::sin, real); break;
    case AssignCosine: result = Turned(std::cos, real); break;
    default:
        result = options.real ? AssignReal(options.assignment, current, real)
                              : Assign(options.assignment, current, value);
    }
    return ClampVariableValue(options.limited, result);
}

int32_t ReadNumber(const Game_Interpreter& self, int32_t operand) {
    if (operand < FirstAddress) return operand;
    return IsIntOperand(operand) ? ReadIntOperand(self, operand)
                                 : ReRuv::ParseDecimal(ReadStringOperand(self, operand));
}

// Replaces an address by what stands there. False after a report.
bool Follow(const Game_Interpreter& self, int32_t& operand, MessageKey error) {
    if (operand >= FirstAddress) {
        operand = ReadNumber(self, operand);
        return true;
    }
    ShowRuntimeError(ReRuv::FormatText(GetMessageText(error), operand), ExecutionPointText());
    return false;
}

// False when the command ends with an error.
bool OperateOnNumber(const Game_Interpreter& self, const EventCommand& command, const Options& options,
                     int32_t address) {
    int32_t current = ReadIntOperand(self, address);
    int32_t left = options.plainLeft ? command.arg(2) : ReadNumber(self, command.arg(2));
    int32_t right = options.plainRight ? command.arg(3) : ReadNumber(self, command.arg(3));
    if (options.indirectLeft &&
        !Follow(self, left, "変数操作エラー：右辺１に999999以下の場所を読み込もうとしました > %d"))
        return false;
    if (options.indirectRight &&
        !Follow(self, right, "変数操作エラー：右辺２に999999以下の場所を読み込もうとしました > %d"))
        return false;
    if (options.indirectTarget) {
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
    if (options.assignment <= AssignCosine)
        WriteIntVariableTraced(self, address, NewValue(options, current, left, right));
    return true;
}

void OperateOnText(const Game_Interpreter& self, const EventCommand& command, const Options& options,
                   int32_t address) {
    const int32_t target = options.indirectTarget ? ReadIntOperand(self, command.arg(1)) : address;
    const std::string before =
        options.assignment == AssignAdd ? ReadStringOperand(self, target) : std::string();
    const int32_t left = options.indirectLeft ? ReadIntOperand(self, command.arg(2)) : command.arg(2);
    const int32_t right = options.indirectRight ? ReadIntOperand(self, command.arg(3)) : command.arg(3);

    const auto textOf = [&](int32_t operand) {
        const std::string text = ReadStringOperand(self, operand);
        return text == "<<ERROR>>" ? std::string() : text;
    };
    std::string piece;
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
    if (options.calculation == Sum && right != 0) piece += textOf(right);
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
    const Options options(command.arg(4));
    const int32_t further = options.range ? std::clamp(command.arg(5), 0, LongestRange) : 0;
    Interpreters().commandStepCounter += further / RangeTargetsInAStep;
    for (int32_t k = 0; k <= further; ++k) {
        const int32_t address = command.arg(1) == CellByNumbers ? TargetCell(self, command)
                                                                : int32_t(int64_t(command.arg(1)) + k);
        const int32_t target = options.indirectTarget ? ReadIntOperand(self, address) : address;
        if (IsIntOperand(target)) {
            if (!OperateOnNumber(self, command, options, address)) return true;
        } else if (further == 0) {
            OperateOnText(self, command, options, address);
        }
    }
    return true;
}

} // namespace Tarnel
