/*
 * Keeps an interpreter for a parallel common event while its trigger allows it to run. `Refresh`
 * makes or retires that interpreter, and `RunFrame` advances it, doing nothing while there is
 * none. The event is looked up by index on each use, so one that no longer exists counts as
 * trigger 0 and stops at the next `Refresh`.
 */
#include "runtime/interpreter/CommonEventRunner.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/data/CommonEvents.h"

namespace Tarnel {
namespace {

enum Trigger { WhileConditionHolds = 2, Always = 3 };

const CommonEvent* Find(int index) { return Game().commonEvents.Find(index); }

} // namespace

CommonEventRunner::CommonEventRunner(int index) : commonEventIndex(index) { Refresh(); }

CommonEventRunner::~CommonEventRunner() { RetireInterpreter(std::move(interpreter)); }

int CommonEventRunner::TriggerKind() const {
    const CommonEvent* event = Find(commonEventIndex);
    return event ? event->TriggerKind() : 0;
}

bool CommonEventRunner::TestCondition() const {
    const CommonEvent* event = Find(commonEventIndex);
    return event && event->TestCommonEventCondition();
}

void CommonEventRunner::Refresh() {
    const int kind = TriggerKind();
    const bool runs = kind == Always || (kind == WhileConditionHolds && TestCondition());
    if (!runs) {
        RetireInterpreter(std::move(interpreter));
    } else if (!interpreter) {
        // Made only when there is none, so a repeated `Refresh` doesn't throw a running script
        // back to its start.
        interpreter = MakeParallelInterpreter();
    }
}

void CommonEventRunner::RunFrame() {
    const CommonEvent* event = Find(commonEventIndex);
    if (!interpreter || !event) return;
    if (!interpreter->IsRunning()) StartInterpreter(*interpreter, event->commands, -1, commonEventIndex);
    RunInterpreter(*interpreter);
}

void CommonEventRunner::ApplyKeyInputColors() const {
    if (interpreter) Tarnel::ApplyKeyInputColors(*interpreter);
}

} // namespace Tarnel
