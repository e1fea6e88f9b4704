// What the layers below the shell ask of it when they stop the game for a while, or for good. The shell fills
// it: `Game().shell`.
#pragma once

#include <array>
#include <string>

namespace Tarnel {

using ReportLines = std::array<std::string, 3>;

class ShellHost {
public:
    virtual void ShowReport(const ReportLines& lines) = 0; // over the game, until the player answers
    virtual void ServeOtherWindows() = 0;                  // called repeatedly while a screen waits for a key

    virtual void FlushSaves() = 0;
    virtual void FlushSavesAtExit() = 0;

protected:
    ~ShellHost() = default;
};

} // namespace Tarnel
