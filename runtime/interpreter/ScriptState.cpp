/*
 * Keeps the scripts that run beside the main one: an optional interpreter for each map event,
 * stored at the event's index, and a list of runners for parallel common events.
 * RunParallelScripts starts and runs the event scripts in turn. Interpreters that are dropped or
 * renewed go to RetireInterpreter, because a script can cause this while it is still on the stack.
 */
#include "runtime/interpreter/ScriptState.h"

#include "runtime/base/Session.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/interpreter/download/Download.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/MapDefinitions.h"

#include <utility>

namespace Tarnel {

ScriptState::~ScriptState() {
    DropParallelScripts();
    DropRunners();
}

bool ScriptState::IsMainEventRunning() const { return Game().interpreter.IsRunning(); }

void ScriptState::DropRunners() { runners.clear(); }

void ScriptState::CreateRunners() {
    DropRunners();
    const CommonEventList& commonEvents = Game().commonEvents;
    for (int i = 0; i < commonEvents.Count(); ++i)
        if (commonEvents.events[i].IsParallel()) runners.emplace_back(i);
}

void ScriptState::RefreshRunners() {
    for (CommonEventRunner& runner : runners) runner.Refresh();
}

void ScriptState::DropParallelScripts() {
    // The exchange empties the member before the first interpreter is retired, so nothing can meet
    // a half-cleared list.
    for (auto& script : std::exchange(parallelScripts, {})) RetireInterpreter(std::move(script));
}

void ScriptState::RenewParallelScript(size_t eventIndex) {
    // The list only grows here; new slots are null, which means not parallel.
    if (parallelScripts.size() <= eventIndex) parallelScripts.resize(eventIndex + 1);
    RetireInterpreter(std::move(parallelScripts[eventIndex]));
    if (Game().map.events[eventIndex].TriggerKind() == TriggerParallel)
        parallelScripts[eventIndex] = MakeParallelInterpreter();
}

void ScriptState::RunParallelScripts() {
    const std::vector<Game_Event>& events = Game().map.events;
    // Both sizes are read again on each pass, so the loop holds even if a script changes either
    // list.
    for (size_t i = 0; i < events.size() && i < parallelScripts.size(); ++i) {
        Game_Interpreter* script = parallelScripts[i].get();
        if (!script || events[i].eraseLeft >= 0 || !events[i].ActivePage()) continue;
        // A script that has ended starts again in the same pass, so a parallel event repeats while
        // its page is active.
        if (!script->IsRunning()) StartInterpreter(*script, events[i].Commands(), events[i].id, -1);
        RunInterpreter(*script);
        if (Game().session.runState <= RunToTitle) return;
    }
}

const DownloadProgress& ScriptState::ProgressOfDownload() const { return Game().download.Progress(); }

void ScriptState::AbortDownload() { Game().download.Abort(); }

void ScriptState::DrawTextEntries() const {
    ApplyKeyInputColors(Game().interpreter);
    for (const auto& script : parallelScripts)
        if (script) ApplyKeyInputColors(*script);
    for (const CommonEventRunner& runner : runners) runner.ApplyKeyInputColors();
}

} // namespace Tarnel
