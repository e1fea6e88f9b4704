/*
 * Joins the arguments into one line and reads the options from its words. An argument that
 * contains spaces therefore counts as several words.
 */
#include "runtime/base/CommandLine.h"

#include <sstream>

namespace Tarnel {
namespace {

constexpr int ExaminedWords = 40;

} // namespace

std::string JoinArguments(std::span<const std::string> arguments) {
    std::string line;
    for (const std::string& argument : arguments) line += (line.empty() ? "" : " ") + argument;
    return line;
}

StartOptions ReadCommandLine(const std::string& commandLine) {
    StartOptions options;
    std::istringstream words(commandLine);
    std::string word;
    for (int position = 1; position <= ExaminedWords && words >> word; ++position) {
        if (word == "Test_Of_Main") options.testPlay = true;
        if (word == "Use_Debug_Window") options.debugWindow = true;
        // The folder is consumed here and counts towards the limit too. After "-f", even
        // "Test_Of_Main" is only a folder name.
        if (word == "-f" && words >> options.dataFolder) ++position;
    }
    while (options.dataFolder.ends_with('/')) options.dataFolder.pop_back(); // shells append it
    return options;
}

} // namespace Tarnel
