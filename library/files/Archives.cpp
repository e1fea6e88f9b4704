/*
 * The public entry points to a single archive cache, which has no lock and so is reached only
 * under archiveLock. Paths are made full before they get there, as the cache expects. The two
 * switches are atomic and work without the lock.
 */
#include "library/files/Archives.h"

#include "library/files/ArchiveCache.h"
#include "library/files/FullPath.h"

#include <atomic>
#include <mutex>
#include <utility>

namespace ReRuv {
namespace {

std::atomic<bool> enabled = true;
std::atomic<bool> plainFileFirst = false;

std::mutex archiveLock; // guards all that follows
// Affects only the results of InitArchiveLayer and EndArchiveLayer and whether the latter clears
// the cache; lookups don't ask for it.
bool initialised = false;
ArchiveCache cache;

} // namespace

void EnableArchives(bool on) { enabled = on; }
void SetPlainFileFirst(bool on) { plainFileFirst = on; }
bool IsPlainFileFirst() { return plainFileFirst; }

void SetArchiveExtension(std::string_view extension) {
    std::lock_guard guard(archiveLock);
    cache.SetExtension(extension);
}

void SetArchiveKeyString(std::string_view key) {
    std::lock_guard guard(archiveLock);
    cache.SetKeyString(key);
}

int PreloadArchiveFile(std::string_view path, bool asynchronous) {
    std::lock_guard guard(archiveLock);
    return cache.Preload(BuildFullPath(path), asynchronous);
}

int ReleasePreloadedArchive(std::string_view path) {
    std::lock_guard guard(archiveLock);
    cache.ReleasePreloaded(BuildFullPath(path));
    return 0;
}

int InitArchiveLayer() {
    std::lock_guard guard(archiveLock);
    return std::exchange(initialised, true) ? -1 : 0;
}

int EndArchiveLayer() {
    std::lock_guard guard(archiveLock);
    // A second end in a row returns -1 and leaves the cache alone.
    if (!std::exchange(initialised, false)) return -1;
    cache.Clear();
    return 0;
}

ArchivePlace MapPathToArchive(std::string_view path) {
    // Switched off, a lookup costs neither the full path nor the lock.
    if (!enabled) return {};
    const std::string full = BuildFullPath(path);
    std::lock_guard guard(archiveLock);
    return cache.Map(full);
}

} // namespace ReRuv
