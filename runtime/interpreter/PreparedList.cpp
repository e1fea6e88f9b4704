#include "runtime/interpreter/PreparedList.h"

#include "library/core/Time.h"
#include "library/start/Library.h"
#include "library/window/MainWindow.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/Database.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/CommandCodes.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/ListStructure.h"
#include "runtime/interpreter/Operands.h"

#include <algorithm>
#include <optional>
#include <span>

namespace Tarnel {
namespace {

constexpr int VariableBlocks = 10;

// By common event. A list is prepared when it runs for the first time.
std::vector<std::shared_ptr<PreparedList>> preparedLists;
bool preparingIsOff = false;

std::vector<int32_t>* FindTable(int32_t number) {
    VariableStore& variables = Game().variables;
    auto& tables = number < VariableBlocks ? variables.variableBlocks : variables.commonSelfInts;
    const size_t place = number < VariableBlocks ? number : number - VariableBlocks;
    return place < tables.size() ? &tables[place] : nullptr;
}

bool IsMessageBox(const EventCommand& command) { return command.text(0).starts_with("MessageBox:"); }

class Preparation {
public:
    Preparation(PreparedList& result, int32_t commonEvent)
        : result(result), list(*result.source), commonEvent(commonEvent) {}

    void Run() {
        result.commands.resize(list.size());
        for (int32_t line = 0; line < Count(); ++line) result.commands[line].indent = list[line].indent;
        PrepareLoops();
        for (int32_t line = 0; line < Count(); ++line) Prepare(line);
        PrepareIdleRuns();
    }

private:
    int32_t Count() const { return int32_t(list.size()); }

    void Prepare(int32_t line) {
        switch (list[line].code()) {
        case CommandConditionNumber: return PrepareCondition(line);
        case CommandCase:
        case CommandSpecialCase:
        case CommandElseCase:
        case CommandCancelCase: return PrepareCase(line);
        case CommandBranchEnd: result.commands[line].code = FastCode::BranchEnd; return;
        case CommandVariableOperation: return PrepareArithmetic(line);
        case CommandDatabaseAccess: return PrepareDatabaseAccess(line);
        case CommandJumpToLabel: return PrepareLabelJump(line);
        }
    }

    // Cells.

    CellPlace Constant(int32_t value) {
        result.constants.push_back(value);
        return {0, int32_t(result.constants.size()) - 1};
    }

    std::optional<CellPlace> Cell(int32_t address) {
        const VariableAddress place = DecodeVariableAddress(RebaseSelf(address));
        int32_t number;
        if (place.kind == AddressKind::Variable)
            number = place.owner;
        else if (place.kind == AddressKind::CommonSelf && !IsStringSlot(place.slot))
            number = VariableBlocks + place.owner;
        else
            return std::nullopt;
        const std::vector<int32_t>* cells = FindTable(number);
        if (!cells || size_t(place.slot) >= cells->size()) return std::nullopt;

        auto table = std::find_if(result.tables.begin() + 1, result.tables.end(),
                                  [&](const PreparedList::Table& known) { return known.number == number; });
        if (table == result.tables.end()) table = result.tables.insert(table, {number, 0});
        table->size = std::max(table->size, size_t(place.slot) + 1);
        return CellPlace{int32_t(table - result.tables.begin()), place.slot};
    }

    std::optional<CellPlace> Value(int32_t operand) {
        return operand < FirstAddress ? Constant(operand) : Cell(operand);
    }

    int32_t RebaseSelf(int32_t address) const {
        return address >= 1'600'000 && address < 1'700'000 ? 15'000'000 + commonEvent * 100 + address % 100
                                                           : address;
    }

    // Blocks.

    void PrepareCondition(int32_t line) {
        const EventCommand& command = list[line];
        const int32_t count = command.arg(1) & 15;
        PreparedConditions conditions;
        for (int32_t k = 1; k <= count; ++k) {
            const int32_t flags = command.arg(3 * k + 1);
            const auto left = Value(command.arg(3 * k - 1));
            const auto right = flags & 16 ? Constant(command.arg(3 * k)) : Value(command.arg(3 * k));
            const auto target = CaseBody(line, k);
            if (!left || !right || !target) return;
            conditions.comparisons.push_back({*left, *right, flags & 15, *target});
        }
        const auto otherwise = CaseBody(line, 0);
        if (!otherwise) return;
        conditions.otherwise = *otherwise;

        FastCommand& fast = result.commands[line];
        if (count == 1) {
            const auto& only = conditions.comparisons[0];
            fast.code = FastCode::Condition;
            fast.operation = uint8_t(only.operation);
            fast.left = only.left;
            fast.right = only.right;
            fast.number = only.target;
            fast.target = conditions.otherwise;
        } else {
            fast.code = FastCode::Conditions;
            fast.number = int32_t(result.conditions.size());
            result.conditions.push_back(std::move(conditions));
        }
        const int32_t end = BlockEnd(line);
        for (int32_t i = NextOfIndent(list, line, command.indent); i < end;
             i = NextOfIndent(list, i, command.indent)) {
            result.commands[i].code = FastCode::Jump;
            result.commands[i].target = end + 1;
        }
    }

    int32_t BlockEnd(int32_t line) const {
        const uint8_t indent = list[line].indent;
        do line = NextOfIndent(list, line, indent);
        while (IsCase(list[line].code()) && list[line].indent == indent);
        return line;
    }

    // First line to run when the branch state is `state`; nothing when the block is not as it should be.
    std::optional<int32_t> CaseBody(int32_t line, int32_t state) const {
        const uint8_t indent = list[line].indent;
        const int32_t end = BlockEnd(line);
        if (list[end].code() != CommandBranchEnd || list[end].indent != indent) return std::nullopt;
        for (int32_t i = NextOfIndent(list, line, indent); i < end; i = NextOfIndent(list, i, indent))
            if (list[i].arg(1) == state) return i + 1;
        return end + 1;
    }

    void PrepareCase(int32_t line) {
        FastCommand& fast = result.commands[line];
        if (fast.code != FastCode::None) return; // of a prepared condition
        fast.code = FastCode::Case;
        fast.number = list[line].arg(1);
        fast.target = NextOfIndent(list, line, list[line].indent);
    }

    // Only loops that are whole; a script may hold pieces of others.
    void PrepareLoops() {
        std::vector<int32_t> open;
        std::vector<int32_t> jumps; // breaks and continues of the open loops
        for (int32_t line = 0; line < Count(); ++line) {
            const int32_t code = list[line].code();
            if (code == CommandLoopStart || code == CommandLoopCount)
                open.push_back(line);
            else if ((code == CommandLoopBreak || code == CommandLoopContinue) && !open.empty())
                jumps.push_back(line);
            else if (code == CommandLoopEnd && !open.empty()) {
                const int32_t start = open.back();
                open.pop_back();
                const auto inner = std::lower_bound(jumps.begin(), jumps.end(), start);
                if (PreviousOfIndent(list, line, list[line].indent) == start &&
                    list[start].indent == list[line].indent)
                    PrepareLoop(start, line, {inner, jumps.end()});
                jumps.erase(inner, jumps.end());
            }
        }
    }

    void PrepareLoop(int32_t start, int32_t end, std::span<const int32_t> jumps) {
        const bool endless = list[start].code() == CommandLoopStart;
        const int32_t count = list[start].arg(1);
        FastCommand& first = result.commands[start];
        if (endless || (count > 0 && count < FirstAddress)) {
            first.code = FastCode::LoopStart;
            first.number = endless ? EndlessLoop : count - 1;
        } else if (count <= 0) {
            first.code = FastCode::Jump;
            first.target = end + 1;
        }
        FastCommand& last = result.commands[end];
        last.code = endless ? FastCode::LoopEnd : FastCode::CountedLoopEnd;
        last.target = start + 1;
        for (int32_t line : jumps) {
            FastCommand& jump = result.commands[line];
            const bool leaves = list[line].code() == CommandLoopBreak;
            jump.code = leaves ? FastCode::LoopBreak : FastCode::LoopContinue;
            jump.target = leaves ? end + 1 : start + 1;
            jump.number = end + 1;
        }
    }

    void PrepareLabelJump(int32_t line) {
        const std::string& name = list[line].text(0);
        if (name.find('\\') != std::string::npos) return;
        auto jump = FindLabel(list, line, [&](const std::string& label) { return label == name; });
        if (!jump) return;
        FastCommand& fast = result.commands[line];
        fast.code = FastCode::JumpToLabel;
        fast.target = jump->line + 1;
        fast.number = int32_t(result.labels.size());
        result.labels.push_back(std::move(*jump));
    }

    // Comments and the like become one jump to the next command that does something.
    void PrepareIdleRuns() {
        const bool testPlay = Game().values.testPlayFlag != 0;
        for (int32_t line = Count() - 2; line >= 0; --line) {
            const int32_t code = list[line].code();
            const bool idle = code == CommandComment || code == CommandLabel ||
                              (!testPlay && (code == CommandClearDebugText ||
                                             (code == CommandDebugText && !IsMessageBox(list[line]))));
            if (!idle) continue;
            const FastCommand& next = result.commands[line + 1];
            result.commands[line].code = FastCode::Jump;
            result.commands[line].target = next.code == FastCode::Jump ? next.target : line + 1;
        }
    }

    // Values.

    void PrepareArithmetic(int32_t line) {
        const EventCommand& command = list[line];
        const int32_t options = command.arg(4);
        const int assignment = options >> 8 & 15, calculation = options >> 12 & 15;
        if (assignment > 3 || calculation > 2 || (options & 0x100FF)) return;
        const auto cell = Cell(command.arg(1));
        const auto left = Value(command.arg(2)), right = Value(command.arg(3));
        if (!cell || !left || !right) return;
        FastCommand& fast = result.commands[line];
        fast.code = ArithmeticCode(assignment, calculation);
        fast.cell = *cell;
        fast.left = *left;
        fast.right = *right;
    }

    // The number behind the name that a command gives for its type or item.
    static bool FindNumber(const DatabaseNames::NumberByName& numbers, const std::string& name,
                           int32_t& number) {
        const auto found = numbers.find(name);
        if (found != numbers.end()) number = found->second;
        return found != numbers.end();
    }

    void PrepareDatabaseAccess(int32_t line) {
        const EventCommand& command = list[line];
        const int32_t options = command.arg(4), selector = options >> 8 & 15, direction = options >> 12 & 15;
        const bool named = command.texts.size() >= 4;
        Database* database = SelectDatabase(selector);
        if (!database || direction > 1 || command.argCount() < 6 || (options & 15) ||
            (named && (options & 0x20000)))
            return;
        if (command.arg(1) < 0 || command.arg(2) < 0 || command.arg(3) < 0) return;

        int32_t type = command.arg(1), item = command.arg(3);
        const DatabaseNames::Index& names = Game().databaseNames.databaseNameIndex[selector];
        if (named && (options & 0x10000) && !FindNumber(names.types, command.text(1), type)) return;
        if (named && (options & 0x40000) &&
            (size_t(type) >= names.items.size() || !FindNumber(names.items[type], command.text(3), item)))
            return;
        if (size_t(type) >= database->types.size() || database->GetDatabaseItemKind(type, item) != 1) return;

        const auto data = Value(command.arg(2));
        const auto cell = direction == 0 ? Value(command.arg(5)) : Cell(command.arg(5));
        if (!data || !cell) return;
        FastCommand& fast = result.commands[line];
        fast.code = FastCode::DatabaseAccess;
        fast.left = *data;
        fast.cell = *cell;
        fast.number = int32_t(result.databaseAccesses.size());
        result.databaseAccesses.push_back({selector, type, database->types[type].itemCodes[item] - 1000,
                                           options >> 4 & 15, direction == 0,
                                           database->ItemDefault(type, item)});
    }

    PreparedList& result;
    const CommandList& list;
    const int32_t commonEvent;
};

// Authors watch variables by a command of test play; prepared commands would not show their changes.
bool WatchesVariables() {
    const auto& events = Game().commonEvents.events;
    return std::any_of(events.begin(), events.end(), [](const CommonEvent& event) {
        return std::any_of(event.commands->begin(), event.commands->end(), [](const EventCommand& command) {
            return command.code() == CommandDebugText && command.text(0).starts_with("ValWatch:");
        });
    });
}

} // namespace

bool PreparedList::FindTables() {
    cells[0] = constants.data();
    for (size_t i = 1; i < tables.size(); ++i) {
        std::vector<int32_t>* table = FindTable(tables[i].number);
        if (!table || table->size() < tables[i].size) return false;
        cells[i] = table->data();
    }
    return true;
}

std::shared_ptr<PreparedList> FindPreparedList(int32_t commonEvent, const SharedCommands& commands) {
    const auto& events = Game().commonEvents.events;
    if (preparingIsOff || size_t(commonEvent) >= events.size() || events[commonEvent].commands != commands)
        return nullptr;
    if (commands->empty() || commands->back().code() != EndOfCommands) return nullptr;
    if (preparedLists.size() < events.size()) preparedLists.resize(events.size());
    std::shared_ptr<PreparedList>& prepared = preparedLists[commonEvent];
    if (!prepared || prepared->source != commands) {
        prepared = std::make_shared<PreparedList>();
        prepared->source = commands;
        Preparation(*prepared, commonEvent).Run();
        prepared->cells.resize(prepared->tables.size());
    }
    return prepared;
}

void CompileCommonEvents() {
    preparedLists.clear();
    preparingIsOff = Game().values.testPlayFlag != 0 && WatchesVariables();
    if (!preparingIsOff) return;
    ReRuv::SetMainWindowCaption(
        GetMessageText("* ValWatch機能が使われているためコモンイベント高速化「オフ」で起動します。"));
    ReRuv::ProcessWindowMessages();
    ReRuv::WaitMilliseconds(400);
}

} // namespace Tarnel
