// A command list as the dispatcher runs it: one instruction for each line. Jumps, and commands that work on
// plain cells, need nothing but their instruction; every other one calls its command's function.
//
// Simple commands of common events take the fast form, which has results of its own: sums wrap around, the
// angle is rounded the other way, a database's remainder by zero is 1, and nothing is traced.
#pragma once

#include "runtime/data/EventCommand.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/ListStructure.h"

#include <list>
#include <unordered_map>

namespace Tarnel {

class Database;
struct PreparedList;
using SharedList = std::shared_ptr<const PreparedList>;

// "Jumps" means: goes on at `target`.
enum class Op : uint8_t {
    Command, // calls its function
    Jump,
    Condition, // goes on at `number` when the comparison holds, else jumps
    Case,      // jumps unless the branch state is `number`
    LastCase,  // the same, and also ends the block
    BranchEnd,
    LoopStart, // with `left` passes; jumps when there are none
    LoopEnd,   // jumps for another pass
    LoopBreak,
    LoopContinue, // jumps for another pass, else goes on at `number`
    JumpToLabel,
    Call, // `number`: index into `calls`
    End,
    ReadDatabase,  // entry `left` into `cell`; `number`: the value of a missing entry
    WriteDatabase, // `right` into entry `left`
    Calculate,     // any other calculation of `cell`; `number`: the command's options
    // `cell` is set to, grows by, shrinks by, is multiplied with the sum, difference or product of two
    // values.
    SetSum,
    SetDifference,
    SetProduct,
    AddSum,
    AddDifference,
    AddProduct,
    SubtractSum,
    SubtractDifference,
    SubtractProduct,
    MultiplySum,
    MultiplyDifference,
    MultiplyProduct
};

struct Instruction {
    Op op = Op::Command;
    uint8_t indent = 0;
    uint8_t operation = 0; // of a comparison or a database access
    bool fast = false;     // the fast form
    int32_t line = 0;
    int32_t target = 0, number = 0;

    // Variables, or constants in the command itself.
    int32_t* cell = nullptr;
    const int32_t *left = nullptr, *right = nullptr;

    // For a database access. Entries come and go, so they are looked up each time.
    Database* database = nullptr;
    int32_t type = 0, slot = 0; // slot: integer number of an entry

    const KnownCommand* command = nullptr; // also runs what the instruction can't do itself
};

struct PreparedCall {
    struct Copy {
        int32_t* to = nullptr;
        const int32_t* from = nullptr;
    };
    int32_t commonEvent = 0;
    const SharedList* callee = nullptr; // points to null until that event has run once
    std::vector<Copy> arguments;
    Copy answer;                                // null when the call wants no answer
    int32_t returnTarget = 0, returnSource = 0; // addresses of the answer
};

// The event whose self variables a list refers to.
struct ListOwner {
    int32_t commonEventId = -1;
    int32_t mapEventId = -1, mapId = -1; // only for the lists of map events, which no other event runs

    bool operator==(const ListOwner&) const = default;
};

struct PreparedList {
    SharedCommands source;
    ListOwner owner;
    uint64_t generation = 0;

    std::vector<Instruction> instructions; // by line; then an end and the extra tests of conditions
    LoopNesting loops;
    std::vector<PreparedCall> calls;
    std::list<int32_t> namedEntries; // numbers of entries that commands name; instructions point here
    int32_t caseIndents = 0;         // the number of indents whose branch state it reads
};

// The lists of a game. Each is prepared when it runs for the first time.
class PreparedLists {
public:
    const SharedList& Find(const SharedCommands& commands, ListOwner owner);

    // False when its cells may have moved: call `Find` again before the list runs on.
    bool IsCurrent(const PreparedList& list) const;
    void Forget(); // all of them

    bool fastFormAllowed = true;

private:
    uint64_t generation = 1, storeStamp = 0;
    std::vector<SharedList> ofCommonEvents;
    std::unordered_map<const CommandList*, SharedList> others;
    size_t countAfterSweep = 0;
};

} // namespace Tarnel
