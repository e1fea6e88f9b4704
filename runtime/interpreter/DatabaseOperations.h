// What the database commands, the variable command and the prepared lists share.
#pragma once

#include "runtime/data/EventCommand.h"
#include "runtime/interpreter/Arithmetic.h"

#include <cstdint>

namespace Tarnel {

class Game_Interpreter;

// The variable address of a cell. Numbers too large for an address give `NoDatabaseCell`, never the address
// of another cell.
constexpr int32_t NoDatabaseCell = 1'200'000'000;
int32_t DatabaseCellAddress(int selector, int64_t type, int64_t data, int64_t item);

constexpr int32_t LargestDataNumber = 9999;

// As the target of the variable command it means: type, entry and item follow as operands.
constexpr int32_t CellByNumbers = 1'100'000'000;

enum DatabaseDirection { WritesDatabase, ReadsDatabase };

// Results in database cells always wrap around as 32-bit numbers.
constexpr int32_t OperateOnCell(int operation, int32_t current, int32_t value, bool fast = false) {
    if (fast && operation == AssignRemainder && value == 0) return 1;
    return operation <= AssignMinimum ? Assign(operation, current, value, true) : current;
}

// The option word that all database commands have as argument 4.
struct DatabaseOptions {
    explicit DatabaseOptions(int32_t word)
        : valueKind(word & 15), operation(word >> 4 & 15), selector(word >> 8 & 15),
          direction(word >> 12 & 15), typeByName(word >> 16 & 1), dataByName(word >> 17 & 1),
          itemByName(word >> 18 & 1) {}

    int valueKind, operation, selector, direction;
    bool typeByName, dataByName, itemByName;
};

struct DatabasePlace {
    int32_t type = 0, data = 0, item = 0;
};

inline bool GivesDatabaseNames(const EventCommand& command) { return command.texts.size() >= 4; }

// Puts the numbers behind a command's names into `place`, up to the first name that the database lacks.
enum class MissingName { None, Type, Data, Item };
MissingName FindDatabaseNames(const EventCommand& command, const DatabaseOptions& options,
                              DatabasePlace& place);

// The numbers that a command gives for a place, or those behind its names. False after a report.
bool ReadDatabasePlace(const Game_Interpreter& interpreter, const EventCommand& command,
                       const DatabaseOptions& options, DatabasePlace& place);

} // namespace Tarnel
