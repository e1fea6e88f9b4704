// How commands read their operands and store results. Scripts may name values relative to the event that
// runs; these calls make them absolute.
#pragma once

#include "runtime/data/EventCommand.h"
#include "runtime/data/VariableAddress.h"
#include "runtime/presentation/message/MessageCompiler.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace Tarnel {

class Game_Interpreter;
struct Game_Character;

int32_t ReadIntOperand(const Game_Interpreter& interpreter, int32_t operand);
std::string ReadStringOperand(const Game_Interpreter& interpreter,
                              int32_t operand); // "<<ERROR>>" for no text
bool IsIntOperand(int32_t operand);

// Also leave a line in the debug text when the author watches the address.
void WriteIntVariableTraced(const Game_Interpreter& interpreter, int32_t address, int32_t value);
void WriteStringVariableTraced(const Game_Interpreter& interpreter, int32_t address, std::string_view value);

// The absolute address to store into. False, after a report, for a variable of the map event when none runs.
bool RebaseStoreAddress(const Game_Interpreter& interpreter, int32_t& address);

// Null when there is no such character now.
Game_Character* ResolveCharacter(const Game_Interpreter& interpreter, int32_t operand);

// A route whose parameters are values, as they are now for the character that is to move.
MoveRoute ResolveMoveRouteOperands(const Game_Interpreter& interpreter, int32_t characterId,
                                   const MoveRoute& route);

// A text of a command with its values put in.
std::string CompileText(const Game_Interpreter& interpreter, const std::string& text,
                        MessageMode mode = MessageMode::Full);

} // namespace Tarnel
