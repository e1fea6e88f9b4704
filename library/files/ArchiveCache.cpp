/*
 * Finds the archive that stands for a folder in a path and keeps opened archives for reuse. Map
 * first tries the archive of the previous hit, then searches the path's folders from the outside
 * in. Acquire looks for a folder's archive among the open ones before it turns to the disk.
 * Findings only shorten this search and can be dropped at any time, while the archive map and its
 * preload counts decide what stays open. Callers must serialise their calls.
 */
#include "library/files/ArchiveCache.h"

#include "library/files/archive/Archive.h"
#include "library/text/CharCodes.h"
#include "platform/system/Clock.h"
#include "platform/system/CodePages.h"
#include "platform/system/Places.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr size_t MaximumArchives = 4096, LongestExtension = 63;
constexpr int64_t Moment = 1'000'000'000;

// The slash check keeps "/g/database/a" out of "/g/data". The size test comes first so that the
// index is valid.
bool IsInside(std::string_view path, std::string_view folder) {
    return path.size() > folder.size() && path[folder.size()] == '/' &&
           std::ranges::equal(folder, path.substr(0, folder.size()), {}, AsciiUpper, AsciiUpper);
}

std::string CacheKey(std::string path) {
    std::ranges::transform(path, path.begin(), AsciiUpper);
    return path;
}

} // namespace

void ArchiveCache::SetExtension(std::string_view wanted) {
    // The limit counts UTF-16 units, not the bytes of the UTF-8 text.
    const size_t length = Platform::Utf8ToUtf16(wanted).size();
    extension = length < 1 || length > LongestExtension ? "DIZ" : wanted;
    Clear();
}

void ArchiveCache::SetKeyString(std::string_view wanted) {
    keyString = wanted;
    Clear();
}

void ArchiveCache::Clear() {
    // The findings share ownership of the last archive, so emptying the map alone would keep it
    // open.
    findings = {};
    archives.clear();
}

int ArchiveCache::Preload(const std::string& path, bool asynchronous) {
    const std::string key = CacheKey(path);
    // An archive that was read from the disk so far is opened again in memory; open files keep the old one
    // alive.
    if (const auto known = archives.find(key);
        known == archives.end() || !known->second.archive->IsInMemory()) {
        std::shared_ptr<const Archive> archive = Archive::OpenIntoMemory(path, keyString, asynchronous);
        if (!archive) return -1;
        // They may still point to the archive read from disk, or list a folder as uncovered that
        // this archive now covers.
        findings = {};
        archives[key] = {std::move(archive)};
    }
    // Either the entry just made, whose count starts at 0, or one already in memory, which now
    // needs one more release.
    ++archives[key].preloads;
    return 0;
}

void ArchiveCache::ReleasePreloaded(const std::string& path) {
    const auto known = archives.find(CacheKey(path));
    if (known == archives.end()) return;
    // Stays at 0 for an archive that was never preloaded, so a surplus release can't cancel a
    // later preload.
    known->second.preloads = std::max(known->second.preloads - 1, 0);
    ReleaseUnused();
}

void ArchiveCache::ReleaseUnused() {
    // Has to come first: the reference in the findings would raise the use count to 2 and keep the
    // last archive from being erased.
    findings = {};
    std::erase_if(archives, [](const auto& item) {
        return item.second.preloads == 0 && item.second.archive.use_count() == 1;
    });
}

ArchivePlace ArchiveCache::Map(const std::string& path) {
    ForgetOldFindings();
    const auto isInLastArchive = [&] { return findings.lastArchive && IsInside(path, findings.lastFolder); };
    if (!isInLastArchive()) Search(path);
    // Tested again because a search without success leaves the previous archive in place.
    if (!isInLastArchive()) return {};
    // With the folder "/g/data", "/g/data/img/a.png" becomes "img/a.png"; the 1 skips the slash.
    return {findings.lastArchive, path.substr(findings.lastFolder.size() + 1)};
}

void ArchiveCache::ForgetOldFindings() {
    const int64_t now = Platform::Nanoseconds();
    const uint64_t changes = Platform::FileChangeCount();
    // A clock that has gone backwards also counts as expired.
    if (changes != findings.fileChanges || now < findings.since || now - findings.since > Moment)
        findings = {now, changes};
}

// Looks for the archive of each folder in the path, from the outermost one inwards.
void ArchiveCache::Search(const std::string& path) {
    // The answer is the same for all files of a folder, so one failed search spares the others
    // theirs.
    const std::string fileFolder = path.substr(0, path.rfind('/'));
    if (findings.uncoveredFolders.contains(fileFolder)) return;
    std::string realParent = "/"; // as it is spelled on the disk; empty from the first missing folder on
    // For "/g/data/a.png" this tries "/g" and "/g/data"; the file name has no slash after it and
    // is left out.
    for (size_t start = 1, end; (end = path.find('/', start)) != std::string::npos; start = end + 1) {
        const std::string folder = path.substr(0, end);
        if (auto archive = Acquire(folder, realParent)) {
            findings.lastFolder = folder;
            findings.lastArchive = std::move(archive);
            return;
        }
        // The loop goes on below a missing folder, because an archive that is already open can
        // still match by its key.
        if (!realParent.empty()) realParent = Platform::FindInFolder(realParent, folder.substr(start));
    }
    findings.uncoveredFolders.insert(fileFolder);
}

// The archive that is named after a folder, or null. Never for the current folder and those above it: what
// lies beside a game is none of its business.
std::shared_ptr<const Archive> ArchiveCache::Acquire(const std::string& folder,
                                                     const std::string& realParent) {
    // The added slashes make whole names count: "/game" isn't taken for a parent of "/games".
    if ((Platform::CurrentFolder() + "/").starts_with(folder + "/")) return nullptr;
    const std::string path = folder + "." + extension, key = CacheKey(path);
    if (const auto known = archives.find(key); known != archives.end()) return known->second.archive;
    if (realParent.empty()) return nullptr;
    const std::string file = Platform::FindInFolder(realParent, path.substr(folder.rfind('/') + 1));
    if (file.empty()) return nullptr;
    // At the limit, unused archives make room first. If all 4096 are in use, no further one is
    // opened and the result is null.
    if (archives.size() >= MaximumArchives) ReleaseUnused();
    auto archive = archives.size() < MaximumArchives ? Archive::OpenFromFile(file, keyString) : nullptr;
    if (archive) archives[key] = {archive};
    return archive;
}

} // namespace ReRuv
