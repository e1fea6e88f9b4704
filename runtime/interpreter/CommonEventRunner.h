// Runs one parallel common event beside the main interpreter, for as long as its condition holds.
#pragma once

#include "runtime/interpreter/Interpreter.h"

namespace Tarnel {

class CommonEventRunner {
public:
    explicit CommonEventRunner(int commonEventIndex);
    ~CommonEventRunner();
    CommonEventRunner(const CommonEventRunner&) = delete;
    CommonEventRunner& operator=(const CommonEventRunner&) = delete;

    int TriggerKind() const; // 1 auto-run, 2 parallel while the condition holds, 3 parallel always
    bool TestCondition() const;

    void Refresh();  // begins or ends the script as the condition says
    void RunFrame(); // runs one frame; a script that has ended starts again
    void ApplyKeyInputColors() const;

    int commonEventIndex;
    std::unique_ptr<Game_Interpreter> interpreter; // null while the event may not run
};

} // namespace Tarnel
