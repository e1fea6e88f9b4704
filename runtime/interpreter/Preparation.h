// Turns a command list into instructions. An instruction calls its command's function unless one of the steps
// below finds a quicker form.
#pragma once

#include "runtime/interpreter/PreparedList.h"

#include <optional>

namespace Tarnel {

class Preparation {
public:
    // `commonLists`: the prepared lists by common event. Calls keep pointers into it.
    Preparation(PreparedList& result, bool fastForm, const std::vector<SharedList>& commonLists)
        : result(result), list(*result.source), fastForm(fastForm), commonLists(commonLists) {}

    void Run();

private:
    // Preparation.cpp: branches, loops and jumps.
    void Prepare(int32_t line);
    void PrepareCondition(int32_t line);
    void PrepareCase(int32_t line);
    void PrepareLoopStart(int32_t line);
    void PrepareLoopJump(int32_t line);
    void PrepareLabelJump(int32_t line);
    void PrepareIdleRuns();
    void SetJump(int32_t line, Op op, int32_t target);
    bool IsIdle(int32_t line) const;

    // PreparationOfValues.cpp: variables, databases and calls.
    void PrepareArithmetic(int32_t line);
    void PrepareDatabaseAccess(int32_t line);
    void PrepareCall(int32_t line);
    std::optional<int32_t> FixedCallee(const EventCommand& command) const;

    // The cell at an address. Null for values that need a function call or may be missing: random numbers,
    // system variables, characters, database cells. The command's function then uses the address.
    int32_t* Cell(int32_t address) const;
    int32_t* CellToStore(int32_t address, bool traced) const; // also null when the author watches the address
    const int32_t* Value(const EventCommand& command, size_t argument, bool isNumber = false) const;
    int32_t Rebase(int32_t address) const;

    PreparedList& result;
    const CommandList& list;
    const ListStructure structure{list};
    const bool fastForm;
    const std::vector<SharedList>& commonLists;
};

} // namespace Tarnel
