// What the string command asks the game and its files for. Each call turns `text` into its answer; false,
// after a report to the author, when the command is to store nothing.
#pragma once

#include "runtime/data/EventCommand.h"

#include <string>

namespace Tarnel {

class Game_Interpreter;

// A question such as "<<GET_FILE_EXIST>>" and what it is about, or the name of a text file.
bool AnswerQuery(const Game_Interpreter& interpreter, const EventCommand& command, std::string& text);

enum TextFileCoding { DetectCoding, Utf8Coding, GameCoding };
bool ReadScriptTextFile(int coding, std::string& text);
bool ReadScriptFileAsBase64(std::string& text);
bool ListScriptFolder(std::string& text);

void WriteScriptFile(bool withSignature, const std::string& name, const std::string& content);

} // namespace Tarnel
