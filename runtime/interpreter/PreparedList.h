// The fast form of a common event: for each command of its list what the dispatcher can do without calling
// it. Simple conditions, jumps, arithmetic and database access work on cells that were found beforehand. A
// command that is not prepared runs as in any other list.
#pragma once

#include "runtime/data/EventCommand.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Tarnel {

enum class FastCode : uint8_t {
    None, // the command itself runs
    Jump,
    BranchEnd,
    Case,       // enters the case when the branch state is `number`, else jumps
    Condition,  // to line `number` when the comparison holds, else jumps
    Conditions, // jumps as the first of several that holds says
    LoopStart,
    LoopBreak,
    LoopContinue,
    LoopEnd,
    CountedLoopEnd,
    JumpToLabel,
    DatabaseAccess,
    // A cell is set to, grows by, shrinks by, is multiplied with the sum, difference or product of two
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

// Additions, subtractions and multiplications wrap around here; they don't saturate.
constexpr FastCode ArithmeticCode(int assignment, int calculation) {
    return FastCode(int(FastCode::SetSum) + assignment * 3 + calculation);
}

// An integer in one of the tables that a list uses.
struct CellPlace {
    int32_t table = 0, index = 0;
};

struct FastCommand {
    FastCode code = FastCode::None;
    uint8_t indent = 0;
    uint8_t operation = 0; // of a comparison
    int32_t target = 0;    // next line to run after a jump
    int32_t number = 0; // of a case; passes of a loop; line; into `conditions`, `labels`, `databaseAccesses`
    CellPlace cell, left, right;
};

struct PreparedConditions {
    struct Comparison {
        CellPlace left, right;
        int32_t operation = 0, target = 0;
    };
    std::vector<Comparison> comparisons;
    int32_t otherwise = 0;
};

// What a jump does to the loops: it leaves some and is then inside others.
struct LabelJump {
    struct Loop {
        int32_t indent = 0, count = 0;
    };
    int32_t line = 0;
    int32_t loopsLeft = 0;
    std::vector<Loop> loopsEntered;
};

struct PreparedDatabaseAccess {
    int32_t selector = 0, type = 0, slot = 0; // slot: integer number of an entry
    int32_t operation = 0;
    bool writes = false;
    int32_t defaultValue = 0; // of entries that do not exist
};

struct PreparedList {
    SharedCommands source;
    std::vector<FastCommand> commands; // by line
    std::vector<PreparedConditions> conditions;
    std::vector<LabelJump> labels;
    std::vector<PreparedDatabaseAccess> databaseAccesses;

    // Table 0 holds the constants, the others are tables of the variable store.
    struct Table {
        int32_t number = 0; // 0 to 9 a block of variables, from 10 the self variables of a common event
        size_t size = 0;    // cells in use
    };
    std::vector<Table> tables = std::vector<Table>(1);
    std::vector<int32_t> constants;
    std::vector<int32_t*> cells; // first one of each table

    int32_t& operator[](CellPlace place) const { return cells[place.table][place.index]; }

    // Finds the tables where they are now. False while one is missing or too small: the list then runs as it
    // is.
    bool FindTables();
};

// Null when the list is no common event's, or when preparing is off.
std::shared_ptr<PreparedList> FindPreparedList(int32_t commonEvent, const SharedCommands& commands);

} // namespace Tarnel
