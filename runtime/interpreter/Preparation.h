// Turns a command list into instructions. An instruction stays a call of its command's function unless one of
// the steps here knows better.
#pragma once

#include "runtime/interpreter/PreparedList.h"

#include <optional>

namespace Tarnel {

class Preparation {
public:
    // `commonLists` are the places of the lists that calls lead to.
    Preparation(PreparedList& result, bool fastForm, const std::vector<SharedList>& commonLists)
        : result(result), list(*result.source), fastForm(fastForm), commonLists(commonLists) {}

    void Run();

private:
    // Preparation.cpp: the flow.
    void Prepare(int32_t line);
    void PrepareCondition(int32_t line);
    void PrepareCase(int32_t line);
    void PrepareLoopStart(int32_t line);
    void PrepareLoopJump(int32_t line);
    void PrepareLabelJump(int32_t line);
    void PrepareIdleRuns();
    void SetJump(int32_t line, Op op, int32_t target);
    bool IsIdle(int32_t line) const;

    // PreparationOfValues.cpp.
    void PrepareArithmetic(int32_t line);
    void PrepareDatabaseAccess(int32_t line);
    void PrepareCall(int32_t line);
    std::optional<int32_t> FixedCallee(const EventCommand& command) const;

    // Null for whatever has an effect or may be missing: random numbers, system variables, characters,
    // database cells. The command's function then reads it by its address.
    int32_t* Cell(int32_t address) const;
    int32_t* CellToStore(int32_t address, bool traced) const; // also null when the author would see the store
    const int32_t* Value(const EventCommand& command, size_t argument, bool isNumber = false) const;
    int32_t Rebase(int32_t address) const;

    PreparedList& result;
    const CommandList& list;
    const ListStructure structure{list};
    const bool fastForm;
    const std::vector<SharedList>& commonLists;
};

} // namespace Tarnel
