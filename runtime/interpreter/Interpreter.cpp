#include "runtime/interpreter/Interpreter.h"

namespace Tarnel {

Game_Interpreter::Game_Interpreter() = default;
Game_Interpreter::~Game_Interpreter() = default;
void Game_Interpreter::Setup(bool isMain) { mainFlag = isMain; }
void Game_Interpreter::ResetRunState() {}
void RunInterpreter(Game_Interpreter&) {}
void StartInterpreter(Game_Interpreter& interpreter, SharedCommands commands, int mapEventId, int commonEventId) {
    interpreter.commands = std::move(commands);
    interpreter.mapEventId = mapEventId;
    interpreter.commonEventId = commonEventId;
}
bool FinishCommandList(Game_Interpreter& interpreter) {
    interpreter.commands = nullptr;
    return true;
}
void ApplyKeyInputColors(const Game_Interpreter&) {}
InterpreterTotals& Interpreters() {
    static InterpreterTotals totals;
    return totals;
}

} // namespace Tarnel
