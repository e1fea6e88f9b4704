// What the string command asks the game for.
#pragma once

#include "runtime/data/EventCommand.h"

namespace Tarnel {

class Game_Interpreter;

// `text` holds a question such as "<<GET_FILE_EXIST>>" with its subject, or the name of a text file, and is
// replaced with the answer. False, after a report, when the command must store nothing.
bool AnswerQuery(const Game_Interpreter& interpreter, const EventCommand& command, std::string& text);

} // namespace Tarnel
