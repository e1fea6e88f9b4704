// Reports of mistakes in scripts and data. The game always goes on after them.
#pragma once

#include <string>
#include <string_view>

namespace Tarnel {

struct ScriptFrame;

// Shows up to three lines over the game until a key is pressed, and adds them to "Game_ErrorLog.txt" and to
// the debug text. Changed save slots are written first. This runs the window and may reload data, return to
// the title or quit: callers look at nothing that they remember from before. Says nothing while no game runs.
void ShowRuntimeError(std::string_view line1, std::string_view line2 = {}, std::string_view line3 = {});

void DeleteErrorLog(); // at each start

// Where the scripts are. The interpreter keeps it up to date: `Game().executionPoint`.
struct ExecutionPoint {
    const ScriptFrame* interpreter = nullptr;           // the one being run
    int mapEventId = -1, commonEventId = -1, line = -1; // as last set; -1 none
};

std::string ExecutionPointText(); // a line for most reports: event, line and the chain of callers
std::string ExecutionTrail();     // event and line alone, for the debug text; ends its line

// The chain of an interpreter: from it to its outermost caller, or from there down to the innermost one.
std::string CallStackText(const ScriptFrame* interpreter, bool upward);

} // namespace Tarnel
