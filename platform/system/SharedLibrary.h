// A shared library that is loaded while the program runs, and unloaded with its object.
#pragma once

#include <memory>
#include <optional>
#include <string>

namespace Platform {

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
