#include "library/files/Archives.h"

#include "library/files/FullPath.h"
#include "library/files/archive/Archive.h"
#include "library/text/CharCodes.h"
#include "platform/system/Clock.h"
#include "platform/system/CodePages.h"
#include "platform/system/Files.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <unordered_set>

namespace ReRuv {
namespace {

constexpr size_t MaximumArchives = 4096;

struct CachedArchive {
    std::shared_ptr<const Archive> archive; // null: a file that is no archive
    int preloads = 0;
};

std::atomic<bool> enabled = true;
std::atomic<bool> plainFileFirst = false;

std::mutex archiveLock; // guards all that follows
bool initialised = false;
std::string extension = "DIZ";
std::string keyString;
std::map<std::string, CachedArchive> archives; // by full path with A to Z for a to z

// Where the last file was found; most files come from the same archive.
struct {
    std::string folder; // whose contents it holds
    std::shared_ptr<const Archive> archive;
} last;

// Folders that no archive covers. Looked at anew after a moment, or when the program itself changed any file.
struct {
    std::unordered_set<std::string> folders;
    int64_t since = 0;
    uint64_t changes = 0;
} uncovered;

bool IsSameLetter(char a, char b) { return AsciiUpper(a) == AsciiUpper(b); }

bool IsInside(std::string_view path, std::string_view folder) {
    return path.size() > folder.size() && path[folder.size()] == '/' &&
           std::equal(folder.begin(), folder.end(), path.begin(), IsSameLetter);
}

void ForgetUnused() {
    last = {};
    std::erase_if(archives, [](const auto& item) {
        return item.second.preloads == 0 && item.second.archive.use_count() <= 1;
    });
}

void ForgetAll() {
    last = {};
    uncovered.folders.clear();
    archives.clear();
}

bool IsKnownUncovered(const std::string& folder) {
    constexpr int64_t Moment = 1'000'000'000;
    const int64_t now = Platform::Nanoseconds();
    const uint64_t changes = Platform::FileChangeCount();
    if (uncovered.changes != changes || now - uncovered.since > Moment || now < uncovered.since)
        uncovered = {{}, now, changes};
    return uncovered.folders.contains(folder);
}

std::string CacheKey(std::string path) {
    std::ranges::transform(path, path.begin(), AsciiUpper);
    return path;
}

std::shared_ptr<const Archive> OpenAndRemember(const std::string& path, std::string key) {
    if (archives.size() >= MaximumArchives) ForgetUnused();
    if (archives.size() >= MaximumArchives) return nullptr;
    return archives[std::move(key)].archive = Archive::Open(path, keyString);
}

} // namespace

void EnableArchives(bool on) { enabled = on; }
void SetPlainFileFirst(bool on) { plainFileFirst = on; }
bool IsPlainFileFirst() { return plainFileFirst; }

void SetArchiveExtension(std::string_view wanted) {
    constexpr int MaximumLength = 63;
    std::lock_guard guard(archiveLock);
    const size_t length = Platform::Utf8ToUtf16(wanted).size();
    extension = length < 1 || length > MaximumLength ? "DIZ" : std::string(wanted);
    ForgetAll();
}

void SetArchiveKeyString(std::string_view key) {
    std::lock_guard guard(archiveLock);
    keyString = key;
    ForgetAll();
}

int PreloadArchiveFile(std::string_view path) {
    const std::string full = BuildFullPath(path);
    std::lock_guard guard(archiveLock);
    const auto known = archives.find(CacheKey(full));
    // One that was read from the disk so far starts anew in memory; open files keep the old one.
    if (known == archives.end() || !known->second.archive || !known->second.archive->IsInMemory()) {
        std::shared_ptr<const Archive> archive = Archive::OpenIntoMemory(full, keyString);
        if (!archive) return -1;
        last = {};
        uncovered.folders.clear();
        archives[CacheKey(full)] = {std::move(archive)};
    }
    ++archives[CacheKey(full)].preloads;
    return 0;
}

int ReleasePreloadedArchive(std::string_view path) {
    std::lock_guard guard(archiveLock);
    const auto known = archives.find(CacheKey(BuildFullPath(path)));
    if (known == archives.end()) return 0;
    known->second.preloads = std::max(known->second.preloads - 1, 0);
    ForgetUnused();
    return 0;
}

int InitArchiveLayer() {
    std::lock_guard guard(archiveLock);
    if (initialised) return -1;
    initialised = true;
    return 0;
}

int EndArchiveLayer() {
    std::lock_guard guard(archiveLock);
    if (!initialised) return -1;
    ForgetAll();
    initialised = false;
    return 0;
}

ArchivePlace MapPathToArchive(std::string_view path) {
    if (!enabled) return {};
    const std::string full = BuildFullPath(path);
    std::lock_guard guard(archiveLock);
    if (last.archive && IsInside(full, last.folder))
        return {last.archive, full.substr(last.folder.size() + 1)};

    const std::string fileFolder = full.substr(0, full.rfind('/'));
    if (IsKnownUncovered(fileFolder)) return {};

    std::string folder = "/"; // in its real spelling, empty from the first part on that does not exist
    for (size_t start = 1, end; (end = full.find('/', start)) != std::string::npos; start = end + 1) {
        const std::string name = full.substr(start, end - start);
        std::string key = CacheKey(full.substr(0, end) + "." + extension);
        std::shared_ptr<const Archive> archive;
        if (const auto known = archives.find(key); known != archives.end()) {
            archive = known->second.archive;
        } else if (!folder.empty()) {
            const std::string candidate = Platform::FindInFolder(folder, name + "." + extension);
            if (!candidate.empty()) archive = OpenAndRemember(candidate, std::move(key));
        }
        if (archive) {
            last = {full.substr(0, end), archive};
            return {std::move(archive), full.substr(end + 1)};
        }
        if (!folder.empty()) folder = Platform::FindInFolder(folder, name);
    }
    uncovered.folders.insert(fileFolder);
    return {};
}

} // namespace ReRuv
