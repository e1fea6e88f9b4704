// Reports of mistakes in scripts and data. The game always goes on after them.
#pragma once

#include <string>
#include <string_view>

namespace Tarnel {

struct ScriptFrame;

// Shows up to three lines over the game until a key is pressed, and adds them to "Game_ErrorLog.txt" and to
// the debug text. Changed save slots are written first. The window goes on running meanwhile, and the player
// may reload data, return to the title or quit: callers must look up anew whatever they need afterwards. Does
// nothing while no game runs, nor once the window is closed.
void ShowRuntimeError(std::string_view line1, std::string_view line2 = {}, std::string_view line3 = {});

void DeleteErrorLog(); // at each start

// The command that the scripts are at. The interpreter keeps it up to date: `Game().executionPoint`.
struct ExecutionPoint {
    const ScriptFrame* interpreter = nullptr;           // the one being run
    int mapEventId = -1, commonEventId = -1, line = -1; // -1 none
};

std::string ExecutionPointText(); // a line for most reports: event, line and the chain of callers
std::string ExecutionTrail();     // event and line alone, for the debug text; ends with a line break

// The chain of an interpreter: from it to its outermost caller, or from there down to the innermost one.
std::string CallStackText(const ScriptFrame* interpreter, bool upward);

} // namespace Tarnel
