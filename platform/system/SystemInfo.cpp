/*
 * Asks the kernel, /proc and the environment anew on each call. Memory figures that can't be read
 * come back as 0.
 */
#include "platform/system/SystemInfo.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <sched.h>
#include <sys/utsname.h>
#include <thread>
#include <unistd.h>

namespace Platform {
namespace {

// A longer name with the same beginning does no harm: the ":" doesn't match then, and the number
// stays as it was. The file counts in units of 1024 bytes.
int64_t ReadMemoryLine(const char* name) {
    std::FILE* file = std::fopen("/proc/meminfo", "re");
    if (!file) return 0;
    char line[256];
    long long kilobytes = 0;
    while (std::fgets(line, sizeof line, file))
        if (std::strncmp(line, name, std::strlen(name)) == 0)
            std::sscanf(line + std::strlen(name), ": %lld", &kilobytes);
    std::fclose(file);
    return int64_t(kilobytes) * 1024;
}

} // namespace

int ProcessorCount() {
    cpu_set_t allowed;
    // The call fails when the kernel handles more processors than the set can hold. The fallback
    // may report 0 for unknown, hence the minimum.
    if (sched_getaffinity(0, sizeof allowed, &allowed) == 0) return CPU_COUNT(&allowed);
    return std::max(int(std::thread::hardware_concurrency()), 1);
}

int64_t TotalMemory() { return ReadMemoryLine("MemTotal"); }
int64_t AvailableMemory() { return ReadMemoryLine("MemAvailable"); }

int64_t UsedMemory() {
    std::FILE* file = std::fopen("/proc/self/statm", "re");
    if (!file) return 0;
    long long whole = 0, resident = 0;
    // The second number counts resident pages, not bytes.
    if (std::fscanf(file, "%lld %lld", &whole, &resident) != 2) resident = 0;
    std::fclose(file);
    return int64_t(resident) * sysconf(_SC_PAGESIZE);
}

std::string SystemDescription() {
    utsname system{};
    return uname(&system) == 0 ? std::string(system.sysname) + " " + system.release : "Linux";
}

std::string SystemLanguage() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        if (!value || !*value) continue;
        // "ja_JP.UTF-8" gives "ja"; "C.UTF-8" gives "C" and so "en".
        const std::string language(value, std::strcspn(value, "_.@"));
        return language == "C" || language == "POSIX" ? "en" : language;
    }
    return "en";
}

} // namespace Platform
