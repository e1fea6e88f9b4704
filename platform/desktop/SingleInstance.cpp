#include "platform/desktop/SingleInstance.h"

#include "platform/desktop/SdlDesktop.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <functional>
#include <string>
#include <sys/file.h>
#include <unistd.h>

namespace Platform {
namespace {

int lockFile = -1;

std::string Variable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// One lock file for each game, desktop and user.
std::string LockPath(std::string_view name) {
    std::string folder = Variable("XDG_RUNTIME_DIR");
    if (folder.empty()) folder = "/tmp";
    const std::string desktop = Variable("WAYLAND_DISPLAY") + Variable("DISPLAY");
    const size_t key = std::hash<std::string>()(std::string(name) + "\n" + desktop);
    return folder + "/game-" + std::to_string(getuid()) + "-" + std::to_string(key) + ".lock";
}

} // namespace

bool ClaimInstance(std::string_view name) {
    if (lockFile >= 0 || !ConnectToDesktop() || IsDesktopHeadless()) return true;
    const int file = open(LockPath(name).c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
    if (file < 0) return true; // better to run twice than not at all
    if (flock(file, LOCK_EX | LOCK_NB) == 0) {
        lockFile = file;
        return true;
    }
    const bool held = errno == EWOULDBLOCK; // any other error: this folder has no locks
    close(file);
    return !held;
}

void ReleaseInstance() {
    if (lockFile >= 0) close(lockFile);
    lockFile = -1;
}

} // namespace Platform
