// The running program: where it lies, how it was started, how it starts again.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Platform {

// Call first in main. Remembers the arguments, which `Restart` needs, and the folder that is current. From
// here on the program also outlives whoever reads its output.
void RememberStart(int argumentCount, char** arguments);

const std::vector<std::string>& Arguments(); // without the program's name
std::string ProgramPath();                   // where it lay at the start
std::string ProgramFolder();                 // ends without a separator
std::string StartFolder();

// Replaces this process by a fresh one with the same arguments and start folder. Returns only on failure.
void Restart();
void RestartWithOpenFiles(); // keeps the open files that it inherited from its parent

// Called by `Restart` in its place, for tests and tools that must go on themselves. Empty: the real restart.
void SetRestartHandler(std::function<void()> handler);

// Opens a file, a folder or a URL with the desktop's program for it. Does not block.
bool OpenWithDesktop(std::string_view pathOrAddress);

// Called by `OpenWithDesktop` in its place, for tests and tools that nobody watches. Empty: the real
// programs.
void SetOpenHandler(std::function<void(std::string_view)> handler);

[[noreturn]] void ExitAtOnce(int code); // runs no destructors

} // namespace Platform
