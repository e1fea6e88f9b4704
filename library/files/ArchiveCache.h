// The archives that are open, and which of them holds the contents of a folder. It has no lock of its own.
#pragma once

#include "library/files/Archives.h"

#include <cstdint>
#include <map>
#include <unordered_set>

namespace ReRuv {

// All paths are full ones.
class ArchiveCache {
public:
    // Each of these closes all archives; an archive with open files lives until they are closed.
    void SetExtension(std::string_view wanted);
    void SetKeyString(std::string_view wanted);
    void Clear();

    int Preload(const std::string& path, bool asynchronous);
    void ReleasePreloaded(const std::string& path);
    ArchivePlace Map(const std::string& path);

private:
    struct Entry {
        std::shared_ptr<const Archive> archive;
        int preloads = 0;
    };

    // What searches have found. All of it is forgotten at once: after a moment, when the program has changed
    // any file, and when archives are preloaded or closed.
    struct Findings {
        int64_t since = 0;
        uint64_t fileChanges = 0;
        std::string lastFolder; // most files come from the same archive
        std::shared_ptr<const Archive> lastArchive;
        std::unordered_set<std::string> uncoveredFolders;
    };

    void ForgetOldFindings();
    void Search(const std::string& path);
    std::shared_ptr<const Archive> Acquire(const std::string& folder, const std::string& realParent);
    void ReleaseUnused();

    std::string extension = "DIZ";
    std::string keyString;
    std::map<std::string, Entry> archives; // by path, with a to z in upper case
    Findings findings;
};

} // namespace ReRuv
