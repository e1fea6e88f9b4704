// What the layers below the interpreter know of running scripts. The interpreter fills it: `Game().scripts`.
#pragma once

#include <cstddef>
#include <cstdint>

namespace Tarnel {

constexpr int32_t CommandStepLimit = 5'000'000; // commands in one frame, of all scripts together

// One event in a chain of calls.
struct ScriptFrame {
    int32_t line = 0;                            // the command being run, -1 after the end
    int32_t mapEventId = -1, commonEventId = -1; // the event whose commands run, -1 none
    ScriptFrame* caller = nullptr;
    ScriptFrame* callee = nullptr;

    // A caller's `line` is already the one after its call.
    int32_t ShownLine() const { return line - (callee != nullptr); }
};

struct DownloadProgress {
    int32_t received = 0, length = -1, speed = 0, elapsed = 0, remaining = 0;
    int32_t result = -1;     // -1 failed or none, 0 running, 1 finished
    int32_t httpStatus = -1; // kept when the download has ended
};

class ScriptHost {
public:
    int32_t commandStepCounter = 0; // commands run in this frame; the map update starts it at 0
    int32_t textEntryState = -1;    // 1 open, 0 confirmed, -1 cancelled or none

    virtual bool IsMainEventRunning() const = 0;

    // A runner for each parallel common event, which the map makes anew whenever it is loaded.
    virtual void DropRunners() = 0;
    virtual void CreateRunners() = 0;
    virtual void RefreshRunners() = 0;

    // A script for each event of the map whose page is parallel, by the event's index.
    virtual void DropParallelScripts() = 0;
    virtual void RenewParallelScript(size_t eventIndex) = 0;
    virtual void RunParallelScripts() = 0;

    virtual const DownloadProgress& ProgressOfDownload() const = 0;
    virtual void AbortDownload() = 0;

protected:
    ~ScriptHost() = default;
};

} // namespace Tarnel
