// What the string command asks the game for.
#pragma once

#include "runtime/data/EventCommand.h"

namespace Tarnel {

class Game_Interpreter;

// A question such as "<<GET_FILE_EXIST>>" and what it is about, or the name of a text file. Turns `text`
// into the answer; false, after a report, when the command is to store nothing.
bool AnswerQuery(const Game_Interpreter& interpreter, const EventCommand& command, std::string& text);

} // namespace Tarnel
