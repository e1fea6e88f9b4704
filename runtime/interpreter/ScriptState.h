// What all interpreters of a game share, and the parallel scripts that run beside the main one.
#pragma once

#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptHost.h"
#include "runtime/interpreter/CommonEventRunner.h"
#include "runtime/interpreter/PreparedList.h"

#include <list>

namespace Tarnel {

class ScriptState final : public ScriptHost {
public:
    ~ScriptState();

    bool IsMainEventRunning() const override;
    void DropRunners() override;
    void CreateRunners() override;
    void RefreshRunners() override;
    void DropParallelScripts() override;
    void RenewParallelScript(size_t eventIndex) override;
    void RunParallelScripts() override;
    const DownloadProgress& ProgressOfDownload() const override;
    void AbortDownload() override;

    void DrawTextEntries() const; // of the main interpreter and of the parallel ones

    int32_t abortMainEventRequest = 0; // 1: the main event ends as soon as it runs next
    int32_t textEntryOpen = 0;         // 1 while any text entry is open
    int64_t nextBrowserTime = 0;       // nanoseconds; the browser opens no address before
    uint32_t commandsHandled = 0;      // since the start of the program
    uint64_t openedFiles = 0;          // as counted after the last command
    int64_t windowServed = 0;          // microseconds; when a script last looked after the window
    int64_t windowClosed = 0;          // when that found it closed; 0 if it hasn't
    bool warnedOfPlaceOutside = false; // the warning is shown only once

    PreparedLists lists;

    // Interpreters that ended while scripts were running. They are destroyed when `runsOnStack` is 0 again.
    int32_t runsOnStack = 0;
    std::vector<std::unique_ptr<Game_Interpreter>> retired;

    std::list<CommonEventRunner> runners;                           // may grow during a loop over it
    std::vector<std::unique_ptr<Game_Interpreter>> parallelScripts; // by event index; null: not parallel
};

inline ScriptState& Scripts() { return static_cast<ScriptState&>(Game().scripts); }

} // namespace Tarnel
