// A shared library that is loaded while the program runs, and unloaded with its object.
#pragma once

#include <memory>
#include <optional>
#include <string>

namespace Platform {

// Call at the start of the program, before it loads anything. The system's search goes by the LD_LIBRARY_PATH
// of the start, also for what other libraries load. Where that is relative or leads into the folder, this
// starts the program again without; not when the program's own libraries come from there.
void LoadNoLibrariesFrom(const std::string& folder);

class SharedLibrary {
public:
    // By the system's search. A game must not get code of its own run, so this fails where that search would
    // look in or below the current folder or the program's.
    static std::optional<SharedLibrary> OpenInstalled(const std::string& name);
    static std::optional<SharedLibrary> Open(const std::string& path); // a path that the caller trusts

    void* Find(const std::string& symbol) const; // null when it has none

private:
    std::shared_ptr<void> handle;
};

} // namespace Platform
