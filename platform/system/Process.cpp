#include "platform/system/Process.h"

#include <climits>
#include <csignal>
#include <cstdlib>
#include <linux/close_range.h>
#include <malloc.h>
#include <spawn.h>
#include <sys/auxv.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

extern char** environ;

namespace Platform {
namespace {

std::vector<std::string> arguments;
std::string startFolder;
std::function<void()> restartInstead;
std::function<void(std::string_view)> openInstead;

std::string WorkingFolder() {
    char buffer[PATH_MAX];
    return getcwd(buffer, sizeof buffer) ? buffer : "/";
}

// Lets the allocator keep large freed blocks. Buffers as large as the screen come and go in every frame, and
// fresh pages for each would cost more than drawing into them.
void KeepFreedMemory() {
    constexpr int MostKept = 32 << 20;
    mallopt(M_MMAP_THRESHOLD, MostKept);
    mallopt(M_TRIM_THRESHOLD, MostKept);
}

// Writing to a pipe that nobody reads any more fails then and does not end the program. Unlike the choice to
// ignore the signal, a handler is not passed on to the programs that this one starts.
void OutliveReadersOfOutput() {
    std::signal(SIGPIPE, [](int) {});
}

} // namespace

void RememberStart(int argumentCount, char** givenArguments) {
    KeepFreedMemory();
    OutliveReadersOfOutput();
    arguments.assign(givenArguments + (argumentCount > 0), givenArguments + argumentCount);
    startFolder = WorkingFolder();
    ProgramPath();
}

const std::vector<std::string>& Arguments() { return arguments; }

std::string ProgramPath() {
    // Read once: the link says something else when the file has been replaced or deleted.
    static const std::string path = [] {
        char buffer[PATH_MAX];
        const ssize_t length = readlink("/proc/self/exe", buffer, sizeof buffer);
        if (length > 0) return std::string(buffer, size_t(length));
        // Some sandboxes have no /proc.
        const char* started = reinterpret_cast<const char*>(getauxval(AT_EXECFN));
        return std::string(realpath(started, buffer) ? buffer : "");
    }();
    return path;
}

std::string ProgramFolder() {
    const std::string path = ProgramPath();
    return path.substr(0, path.rfind('/'));
}

std::string StartFolder() { return startFolder.empty() ? WorkingFolder() : startFolder; }

void SetRestartHandler(std::function<void()> handler) { restartInstead = std::move(handler); }

void Restart() {
    if (restartInstead) return restartInstead();
    close_range(3, ~0u, CLOSE_RANGE_CLOEXEC);
    RestartWithOpenFiles();
}

void RestartWithOpenFiles() {
    std::string program = ProgramPath();
    std::vector<char*> words{program.data()};
    for (std::string& argument : arguments) words.push_back(argument.data());
    words.push_back(nullptr);
    execv(program.c_str(), words.data());
}

void SetOpenHandler(std::function<void(std::string_view)> handler) { openInstead = std::move(handler); }

bool OpenWithDesktop(std::string_view pathOrAddress) {
    if (openInstead) {
        openInstead(pathOrAddress);
        return true;
    }
    std::string target(pathOrAddress), program = "xdg-open";
    char* words[] = {program.data(), target.data(), nullptr};
    pid_t child = 0;
    // Starts it in "/": in the game's folder, a "." in PATH would find programs of the game.
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    const bool started = posix_spawn_file_actions_addchdir_np(&actions, "/") == 0 &&
                         posix_spawnp(&child, "xdg-open", &actions, nullptr, words, environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    if (!started) return false;
    std::thread([child] { waitpid(child, nullptr, 0); }).detach();
    return true;
}

void ExitAtOnce(int code) { std::_Exit(code); }

} // namespace Platform
