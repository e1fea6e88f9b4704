// The running program: where it lies, how it was started, how it starts again.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Platform {

// Call first in main. `Restart` needs the arguments; the start folder is the shell's when the program began.
void RememberStart(int argumentCount, char** arguments);

const std::vector<std::string>& Arguments(); // without the program's name
std::string ProgramPath();                   // where it lay at the start
std::string ProgramFolder();                 // ends without a separator
std::string StartFolder();

// Replaces this process by a fresh one with the same arguments and start folder. Returns only on failure.
void Restart();
void RestartWithOpenFiles(); // keeps what this process got from its parent

// Shows a file, a folder or an address of the net with the desktop's program for it. Does not block.
bool OpenWithDesktop(std::string_view pathOrAddress);

[[noreturn]] void ExitAtOnce(int code); // runs no destructors

} // namespace Platform
