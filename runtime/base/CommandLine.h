// The words that the program understands when it is started.
#pragma once

#include <span>
#include <string>

namespace Tarnel {

struct StartOptions {
    bool testPlay = false;    // Test_Of_Main
    bool debugWindow = false; // Use_Debug_Window
    std::string dataFolder;   // the word after -f; empty: the default folder
};

std::string JoinArguments(std::span<const std::string> arguments);
StartOptions ReadCommandLine(const std::string& commandLine); // words are separated by white space

} // namespace Tarnel
