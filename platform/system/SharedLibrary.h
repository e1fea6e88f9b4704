// A shared library that is loaded while the program runs, and unloaded with its object.
#pragma once

#include <memory>
#include <optional>
#include <string>

namespace Platform {

// Makes sure that no library is loaded from this folder. Call at the start of the program, before it loads
// anything. The system reads LD_LIBRARY_PATH only when a program starts. If the variable has relative entries
// or leads into the folder, this restarts the program without them, unless the program's own libraries come
// from there.
void LoadNoLibrariesFrom(const std::string& folder);

class SharedLibrary {
public:
    // Searches where the system searches. Fails if that includes the current folder, the program's folder or
    // a folder below them: a game must not get its own code loaded.
    static std::optional<SharedLibrary> OpenInstalled(const std::string& name);
    static std::optional<SharedLibrary> Open(const std::string& path); // a path that the caller trusts

    void* Find(const std::string& symbol) const; // null when the library doesn't have it

private:
    std::shared_ptr<void> handle;
};

} // namespace Platform
