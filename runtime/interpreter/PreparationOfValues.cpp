/*
 * Binds commands to the cells they work on, so that arithmetic, database accesses and calls can
 * run from their instruction alone. Addresses are rebased with the ids of the list's owner and
 * turned into pointers, which stay in the instructions; `PreparedLists` drops the lists when the
 * variable store's stamp changes. A null pointer means that the value has no fixed cell. Each step
 * checks for this before it sets the operation, so that the command's function does the work
 * instead.
 */
#include "runtime/interpreter/Preparation.h"

#include "runtime/base/DebugText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/Database.h"
#include "runtime/data/VariableStore.h"
#include "runtime/interpreter/Arithmetic.h"
#include "runtime/interpreter/CommandCodes.h"
#include "runtime/interpreter/DatabaseOperations.h"
#include "runtime/interpreter/EventCalls.h"

namespace Tarnel {

// Cells.

int32_t Preparation::Rebase(int32_t address) const {
    // Uses the owner's ids, not those of a running interpreter, so the result is right only for a
    // list that runs for this owner.
    const ListOwner& owner = result.owner;
    if (IsRunningMapSelf(address) && owner.mapEventId >= 0)
        return MapSelfAddress(owner.mapEventId, address % MapSelfCount);
    return RebaseCommonSelf(owner.commonEventId, address);
}

int32_t* Preparation::Cell(int32_t address) const {
    // Which map event is meant is known only at run time.
    if (IsRunningMapSelf(address) && result.owner.mapEventId < 0) return nullptr;
    const VariableAddress place = DecodeVariableAddress(Rebase(address));
    VariableStore& variables = Game().variables;
    return place.kind == AddressKind::MapSelf ? variables.MapSelfCell(result.owner.mapId, place)
                                              : variables.Cell(place);
}

// For a watched address the command's function must do the storing, because it also writes the
// trace.
int32_t* Preparation::CellToStore(int32_t address, bool traced) const {
    return traced && Game().debugText.valWatchList.contains(Rebase(address)) ? nullptr : Cell(address);
}

const int32_t* Preparation::Value(const EventCommand& command, size_t argument, bool isNumber) const {
    // Static, because instructions keep the pointer. A missing argument reads as 0.
    static constexpr int32_t Missing = 0;
    if (argument >= command.args.size()) return &Missing;
    // A reference into the command list itself, so a constant needs no storage of its own.
    // `PreparedList::source` keeps the list alive.
    const int32_t& operand = command.args[argument];
    return isNumber || operand < FirstAddress ? &operand : Cell(operand);
}

// Commands.

void Preparation::PrepareArithmetic(int32_t line) {
    const EventCommand& command = list[line];
    const VariableOptions options(command.arg(4));
    // Ranges, indirect operands and the assignments beyond `AssignCosine` stay with the function.
    if (options.range || options.IsIndirect() || options.assignment > AssignCosine) return;
    Instruction& instruction = result.instructions[line];
    instruction.left = Value(command, 2, options.plainLeft);
    instruction.right = Value(command, 3, options.plainRight);
    if (!instruction.left || !instruction.right) return;

    // A database cell as target selects the fast form too, although the command's function stores into it.
    const int32_t target = command.arg(1);
    instruction.fast = fastForm && (command.arg(4) & 0xFF) == 0 && target != CellByNumbers &&
                       Game().variables.ResolveVariableAddress(target, result.owner.commonEventId);
    // The fast form traces nothing, so there a watched target gets its cell too.
    instruction.cell = CellToStore(target, !instruction.fast);
    if (!instruction.cell) return;
    const bool isSimple = !options.limited && !options.real && options.assignment <= AssignMultiply &&
                          options.calculation <= CalculateProduct;
    // The operations stand in threes, in the order of assignment and then calculation: assignment
    // 1 with calculation 2 is `SetSum` + 5, which is `AddProduct`. A change in the order of `Op`
    // or of these option values breaks this.
    instruction.op =
        isSimple ? Op(int(Op::SetSum) + options.assignment * 3 + options.calculation) : Op::Calculate;
    instruction.number = command.arg(4);
}

void Preparation::PrepareDatabaseAccess(int32_t line) {
    const EventCommand& command = list[line];
    const DatabaseOptions options(command.arg(4));
    Database* database = SelectDatabase(options.selector);
    if (!database || options.direction > ReadsDatabase || options.valueKind != 0 || command.argCount() < 6)
        return;
    // One watched address of any kind is enough to leave the accesses of the standard form to
    // their function.
    if (!fastForm && !Game().debugText.valWatchList.empty()) return;

    DatabasePlace place{command.arg(1), command.arg(2), command.arg(3)};
    const bool dataByName = options.dataByName && GivesDatabaseNames(command);
    // A name is looked up once, here. That doesn't do for the changeable database, nor for an
    // entry given by a variable.
    if (dataByName && (database->kind == DatabaseKind::Changeable || place.data >= FirstAddress)) return;
    if (place.type < 0 || place.data < 0 || place.item < 0) return; // negative numbers are special requests
    if (place.type >= FirstAddress || place.item >= FirstAddress) return;
    if (FindDatabaseNames(command, options, place) != MissingName::None ||
        database->GetDatabaseItemKind(place.type, place.item) != IntegerItem)
        return;
    if (!fastForm && DatabaseCellAddress(options.selector, place.type, 0, place.item) == NoDatabaseCell)
        return;

    // A copy, so that a return further down leaves the line's instruction as it was.
    Instruction access = result.instructions[line];
    const bool writes = options.direction == WritesDatabase;
    // The number found for a name isn't in the command, so it is kept in `namedEntries`, a list
    // whose elements stay in place as it grows. An entry given by a variable is read at each
    // access.
    access.left = dataByName ? &result.namedEntries.emplace_back(place.data) : Value(command, 2);
    access.right = writes ? Value(command, 5) : nullptr;
    // Needs no check for watched addresses: the fast form doesn't trace, and the standard form
    // gets here only with an empty watch list.
    access.cell = writes ? nullptr : Cell(command.arg(5));
    if (!access.left || (!access.right && !access.cell)) return;
    access.op = writes ? Op::WriteDatabase : Op::ReadDatabase;
    access.fast = fastForm;
    access.operation = uint8_t(options.operation);
    access.database = database;
    access.type = place.type;
    access.slot = database->types[place.type].itemCodes[place.item] % 1000;
    access.number = database->ItemDefault(place.type, place.item);
    result.instructions[line] = access;
}

// The common event that a call runs each time, or nothing if that may change or isn't a common
// event: a number from a variable, a name with values in it, an event file.
std::optional<int32_t> Preparation::FixedCallee(const EventCommand& command) const {
    if (command.code() == CommandCallEvent) {
        if (command.arg(1) < FirstCommonEvent || command.arg(1) >= FirstAddress) return std::nullopt;
        return CommonEventNumber(result.owner.commonEventId, command.arg(1));
    }
    const std::string& name = command.text(0);
    const auto& numbers = Game().commonEvents.commonEventNameIndex;
    const auto found = numbers.find(name);
    if (found == numbers.end() || NamesEventFile(name) || !IsFixedName(name)) return std::nullopt;
    return found->second;
}

void Preparation::PrepareCall(int32_t line) {
    const EventCommand& command = list[line];
    const CallArguments arguments(command);
    const std::optional<int32_t> number = FixedCallee(command);
    const CommonEvent* event = number ? Game().commonEvents.Find(*number) : nullptr;
    // The instruction copies integers only, so calls with text arguments stay with the function.
    if (!event || arguments.textCount > 0) return;

    // Points to the callee's slot, not to its list, which may not be prepared yet. The slot is
    // filled when that event first runs, and the call then finds it without a search.
    PreparedCall call{.commonEvent = *number, .callee = &commonLists[*number]};
    for (int i = 0; i < arguments.intCount; ++i) {
        // Argument i goes from the command's argument 3 + i into the callee's self variable i.
        const PreparedCall::Copy argument{Cell(CommonSelfAddress(*number, i)), Value(command, 3 + i)};
        if (!argument.to || !argument.from) return;
        call.arguments.push_back(argument);
    }
    // An event without a return variable leaves the answer's pointers null, as does a call that
    // wants no answer.
    if (arguments.WantsAnswer() && event->returnSelfIndex >= 0) {
        call.returnTarget = Rebase(arguments.answerTarget);
        call.returnSource = CommonSelfAddress(*number, event->returnSelfIndex);
        // A watched target gives null here, and the whole call goes to the function.
        call.answer = {CellToStore(arguments.answerTarget, true), Cell(call.returnSource)};
        if (!call.answer.to || !call.answer.from) return;
    }
    // Changed only now that every cell is found. The number is taken before the call is added, so
    // it is that call's index.
    result.instructions[line].op = Op::Call;
    result.instructions[line].number = int32_t(result.calls.size());
    result.calls.push_back(std::move(call));
}

} // namespace Tarnel
