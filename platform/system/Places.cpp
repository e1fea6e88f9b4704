/*
 * Files are reached through a folder that is kept open and a path below it, walked part by part
 * without following links, so that a link swapped in later can't lead elsewhere. `Place::Find`
 * resolves links once and picks the held folder; the other functions start from its descriptor.
 * New content goes into a pending file beside its target, under a shared lock on the folder, and a
 * rename puts it in place. Clearing away pending files needs the same lock exclusively.
 */
#include "platform/system/Places.h"

#include "platform/system/Descriptor.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "platform/system/RealPaths.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <fcntl.h>
#include <linux/openat2.h>
#include <mutex>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/syscall.h>

namespace Platform {

// The descriptor stays with the same folder even when that is renamed, while `path` remains the
// text with which it was opened.
struct OpenFolder {
    std::string path; // empty for "/", so that "/" and a name can always be appended
    Descriptor descriptor;
};

namespace {

using Root = std::shared_ptr<const OpenFolder>;

// Raised before a change is tried, so it also grows when the attempt fails.
std::atomic<uint64_t> changeCount = 0;

std::mutex heldLock;
std::vector<Root> held;

// A copy lets callers search without the lock, and its shared pointers keep the descriptors open
// if `HoldFolders` replaces the list meanwhile.
std::vector<Root> HeldFolders() {
    std::lock_guard guard(heldLock);
    return held;
}

// If both attempts fail, the root is still returned without a descriptor. Its paths then count as
// held, and opening anything below it fails.
Root OpenRoot(const std::string& path) {
    Descriptor opened(open(path.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    if (!opened) opened = Descriptor(open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)); // an archive
    return std::make_shared<OpenFolder>(OpenFolder{path == "/" ? "" : path, std::move(opened)});
}

// "/games/a" contains itself and "/games/a/x", but not "/games/ab". The empty path of "/" contains
// every absolute path.
bool LiesIn(const OpenFolder& root, std::string_view path) {
    return path.starts_with(root.path) && (path.size() == root.path.size() || path[root.path.size()] == '/');
}

// The held folder that contains the path; null if there is none.
Root HolderOf(std::string_view path) {
    // The first match wins, so the order of the list decides between nested folders.
    for (const Root& root : HeldFolders())
        if (LiesIn(*root, path)) return root;
    return nullptr;
}

std::string PendingName(int number) { return std::to_string(number) + std::string(PendingSuffix); }

// Opens the folder that contains the place, without following links.
Descriptor OpenFolderOf(const Place& place) {
    // A fresh descriptor, because the loop replaces it at each step while the root's must stay
    // open.
    Descriptor folder(openat(place.root->descriptor, ".", O_PATH | O_DIRECTORY | O_CLOEXEC));
    // For "a/b/c" this opens "a" and then "b"; the caller handles "c". After a failed step the
    // later ones fail too, so the result is empty.
    for (size_t start = 0, end; (end = place.below.find('/', start)) != std::string::npos; start = end + 1)
        folder = Descriptor(openat(folder, place.below.substr(start, end - start).c_str(),
                                   O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    return folder;
}

// Describes a link itself, not its target. Nothing is returned for a missing name or any other
// error.
std::optional<struct stat> StatusIn(int folder, const std::string& name) {
    struct stat status;
    if (fstatat(folder, name.c_str(), &status, AT_SYMLINK_NOFOLLOW) != 0) return std::nullopt;
    return status;
}

// Inode numbers are unique only within one file system, so the device must match as well.
bool IsSameFile(const struct stat& one, const struct stat& other) {
    return one.st_dev == other.st_dev && one.st_ino == other.st_ino;
}

// True when the name in the folder is that of the open file.
bool IsNameOf(const File& file, int folder, const std::string& name) {
    struct stat status;
    const auto named = StatusIn(folder, name);
    return named && fstat(file.Number(), &status) == 0 && IsSameFile(*named, status);
}

// Asks the system directly: `faccessat` would try a newer call first, and some sandboxes answer calls that
// they don't know as if the file were protected.
bool MayBeReplaced(int folder, const std::string& name) {
    // A rename needs write access to the folder only, so the write protection of the old file has
    // to be checked here. A free name passes; links and folders don't.
    const auto status = StatusIn(folder, name);
    return !status || (S_ISREG(status->st_mode) && syscall(SYS_faccessat, folder, name.c_str(), W_OK) == 0);
}

// Writers share the lock of their folder. Whoever has it alone knows that unfinished files were abandoned.
std::shared_ptr<const Descriptor> LockFolder(const Descriptor& folder, int kind) {
    // The folder is opened anew because flock doesn't accept an O_PATH descriptor. LOCK_NB gives
    // null at once instead of waiting for other holders.
    Descriptor locked(openat(folder, ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    return flock(locked, kind | LOCK_NB) == 0 ? std::make_shared<Descriptor>(std::move(locked)) : nullptr;
}

// Names that were found before, so that nobody's new file is among them.
void RemoveAbandoned(const Descriptor& folder, const std::vector<std::string>& names) {
    // Without the exclusive lock nothing is removed, since a writer may still be busy. The suffix
    // is checked here, so callers can pass all names of a folder.
    if (const auto alone = LockFolder(folder, LOCK_EX))
        for (const std::string& name : names)
            if (name.ends_with(PendingSuffix)) unlinkat(folder, name.c_str(), 0);
}

// The dots are dropped first, so "run.sh.." counts like "run.sh".
bool IsProgramName(const Place& place) {
    const std::string name = place.NameWithoutLastDots();
    return MatchesPattern(name, "*.sh") || MatchesPattern(name, "*.desktop");
}

// Opens a path below a held folder with a single system call. This works for most paths: those that are
// spelled exactly and contain no link. It fails on kernels before 5.6 and in some sandboxes.
Descriptor OpenExact(const std::string& path, int flags, std::optional<Place>& place) {
    const Root root = HolderOf(path);
    // The held folder itself is left to the slower way, as nothing would remain below it.
    if (!root || path.size() <= root->path.size()) return Descriptor();
    // Filled in before the call and also left so when opening fails: callers must look at the
    // descriptor first. "/games/a/x" in "/games" gives "a/x".
    place = {root, path.substr(root->path.size() + 1)};
    const open_how how{.flags = uint64_t(flags | O_CLOEXEC),
                       .resolve = RESOLVE_NO_SYMLINKS | RESOLVE_BENEATH};
    return Descriptor(
        int(syscall(SYS_openat2, int(root->descriptor), place->below.c_str(), &how, sizeof how)));
}

} // namespace

void HoldFolders(const std::vector<std::string>& folders) {
    std::vector<Root> opened;
    for (const std::string& folder : folders)
        if (const auto path = RealPath(folder)) // callers may name files by either of these paths
            for (const std::string& name : {*path, ResolvePath(folder)}) opened.push_back(OpenRoot(name));
    // Opening is done before the lock is taken, so that readers don't wait for the disk.
    std::lock_guard guard(heldLock);
    held = std::move(opened);
}

std::optional<Place> Place::Find(std::string_view path) {
    std::optional<Place> exact;
    // O_PATH only proves that the exact spelling exists; the descriptor is closed again at once.
    if (OpenExact(JoinPath(CurrentFolder(), path), O_PATH, exact)) return exact;
    static const Root everything = OpenRoot("/");
    const std::optional<std::string> real = RealPath(path);
    if (!real) return std::nullopt;
    Root root = HolderOf(*real);
    // "/" serves only when neither the given path nor its real one is held. A link in a held
    // folder that leads out of all held folders therefore finds nothing.
    if (!root && !HolderOf(ResolvePath(path))) root = everything;
    if (!root) return std::nullopt;
    // When the real path is the root itself, the minimum keeps `substr` within range and the rest
    // is empty.
    return Place{root, real->substr(std::min(root->path.size() + 1, real->size()))};
}

std::optional<Place> Place::FindEntry(std::string_view path) {
    const std::string resolved = ResolvePath(path);
    // A link is treated as an entry of its own, so that deleting or moving it doesn't hit its
    // target. Only the folder before it is resolved.
    if (!IsLink(resolved)) return Find(resolved);
    const size_t end = resolved.rfind('/');
    // The separator is included so that "/x" leaves "/" and not an empty path.
    const std::optional<Place> folder = Find(resolved.substr(0, end + 1));
    return folder ? std::optional(folder->Inside(resolved.substr(end + 1))) : std::nullopt;
}

// Compares pointers, not paths: after another `HoldFolders`, places found before no longer count
// as held, even if the same folders are named.
bool Place::IsHeld() const {
    const std::vector<Root> folders = HeldFolders();
    return std::ranges::find(folders, root) != folders.end();
}

std::string Place::Path() const { return below.empty() ? root->path : root->path + "/" + below; }

// Without a "/", `rfind` returns npos, and adding 1 wraps to 0, which yields the whole text.
std::string Place::Name() const { return below.substr(below.rfind('/') + 1); }

std::string Place::NameWithoutLastDots() const {
    const std::string name = Name();
    return name.substr(0, name.find_last_not_of('.') + 1);
}

Place Place::Inside(std::string_view name) const {
    return {root, below + (below.empty() || below.ends_with('/') ? "" : "/") + std::string(name)};
}

Descriptor OpenPlace(const Place& place, int flags) {
    if (!place.below.empty())
        return Descriptor(openat(OpenFolderOf(place), place.Name().c_str(), flags | O_NOFOLLOW | O_CLOEXEC,
                                 ReadAndWriteBits));
    // The place is the root itself. A folder is reopened with the wanted flags, whereas the
    // duplicate for an archive shares flags and position with the root's descriptor.
    const int root = place.root->descriptor;
    Descriptor opened(openat(root, ".", flags | O_CLOEXEC));
    if (!opened && !(flags & O_DIRECTORY)) opened = Descriptor(fcntl(root, F_DUPFD_CLOEXEC, 0)); // an archive
    return opened;
}

Descriptor OpenPath(std::string_view path, int flags) {
    std::optional<Place> place;
    if (Descriptor opened = OpenExact(JoinPath(CurrentFolder(), path), flags, place)) return opened;
    const std::string resolved = ResolvePath(path);
    // Outside the held folders links are followed as usual. Inside, the path must go through
    // `Find`, which refuses links that lead out.
    if (!HolderOf(resolved)) return Descriptor(open(resolved.c_str(), flags | O_CLOEXEC));
    place = Place::Find(resolved);
    return place ? OpenPlace(*place, flags) : Descriptor();
}

uint64_t FileChangeCount() { return changeCount; }

std::optional<File> OpenFile(const Place& place, File::Mode mode) {
    struct How {
        int flags;
        const char* stream;
    };
    // Indexed by `File::Mode`, so the order must be that of its enumerators.
    constexpr How Hows[] = {{O_RDONLY, "rb"},
                            {O_RDWR | O_CREAT, "r+b"}, // emptied below, after the check for hard links
                            {O_RDWR | O_CREAT | O_EXCL, "r+b"},
                            {O_RDWR | O_CREAT | O_APPEND, "a+b"}};
    const How& how = Hows[int(mode)];
    // `O_NONBLOCK` keeps a pipe from waiting for its other end.
    Descriptor opened = OpenPlace(place, how.flags | O_NONBLOCK);
    if (mode == File::Mode::Read) return File::Adopt(opened.Release(), how.stream);

    ++changeCount;
    struct stat status;
    // Writing to a file with several hard links would change it under its other names too. The
    // check comes before the truncation, so a refused file keeps its content. A failed opening
    // also ends here.
    if (fstat(opened, &status) != 0 || status.st_nlink > 1 ||
        (mode == File::Mode::Create && ftruncate(opened, 0) != 0))
        return std::nullopt;
    auto file = File::Adopt(opened.Release(), how.stream);
    return file && file->CanBeRun() && IsProgramName(place) ? std::nullopt : std::move(file);
}

NewFile::~NewFile() {
    if (content.Number() < 0) return;
    const Descriptor folder = OpenFolderOf(place);
    // The name may belong to another file by now, which must not be deleted.
    if (IsNameOf(content, folder, pending)) unlinkat(folder, pending.c_str(), 0);
}

std::optional<NewFile> NewFile::Begin(const Place& place) {
    ++changeCount;
    const Descriptor folder = OpenFolderOf(place);
    // This must come before the shared lock, which would block the exclusive one even within this
    // process.
    if (StatusIn(folder, PendingName(0))) RemoveAbandoned(folder, {PendingName(0)});
    auto lock = LockFolder(folder, LOCK_SH);
    // A file without a name would leave nothing behind, but not every system lets it have one later. Whoever
    // gets no lock takes another number than the one that is cleared away above.
    std::string pending;
    Descriptor opened;
    // O_EXCL never opens an existing file. If number 0 is in use by another writer, EEXIST leads
    // on to 1; any other error ends the search.
    for (int number = lock ? 0 : 1; !opened; ++number) {
        pending = PendingName(number);
        opened = Descriptor(
            openat(folder, pending.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, ReadAndWriteBits));
        if (!opened && errno != EEXIST) return std::nullopt;
    }
    auto file = File::Adopt(opened.Release(), "r+b");
    if (!file) return std::nullopt;
    // From here on the destructor removes the pending file, also when the next line refuses the
    // name.
    NewFile made(place, std::move(pending), std::move(lock), std::move(*file));
    if (made.content.CanBeRun() && IsProgramName(place)) return std::nullopt;
    return made;
}

bool NewFile::Keep() {
    ++changeCount;
    const Descriptor folder = OpenFolderOf(place);
    const std::string name = place.Name();
    // After a failure here the content is still open, so the destructor clears the pending file
    // away.
    if (!MayBeReplaced(folder, name) || !content.Flush() || !IsNameOf(content, folder, pending)) return false;
    // The new file takes over the permissions of the old one, limited by the mask.
    if (const auto old = StatusIn(folder, name)) fchmod(content.Number(), old->st_mode & ReadAndWriteBits);
    // Closing comes first because it can still report a full disk, and at that moment the old file
    // is untouched.
    if (content.Close() && renameat(folder, pending.c_str(), folder, name.c_str()) == 0) return true;
    // The content is closed by now, so the destructor would no longer remove the file.
    unlinkat(folder, pending.c_str(), 0);
    return false;
}

bool NewFile::KeepSafely() {
    // The data must be on the disk before the rename; otherwise a power cut could leave the name
    // with incomplete content.
    if (!content.Sync() || !Keep()) return false;
    // Makes the rename itself last. Its result doesn't matter, since the new file is already in
    // place.
    fsync(Descriptor(openat(OpenFolderOf(place), ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC)));
    return true;
}

bool WriteWholeFile(const Place& place, std::span<const uint8_t> bytes) {
    std::optional<NewFile> file = NewFile::Begin(place);
    // If writing fails, the pending file vanishes with `file` and the old content stays.
    return file && file->Content().Write(bytes) && file->KeepSafely();
}

bool WriteWholeFile(const Place& place, std::string_view text) {
    return WriteWholeFile(place, std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

bool MoveWithoutReplacing(const Place& from, const Place& to) {
    ++changeCount;
    const Descriptor source = OpenFolderOf(from), target = OpenFolderOf(to);
    const std::string old = from.Name(), name = to.Name();
    if (renameat2(source, old.c_str(), target, name.c_str(), RENAME_NOREPLACE) == 0) return true;
    // These errors mean that the file system or the kernel lacks this kind of rename. The plain
    // one would replace a file, so the name is looked up first.
    if (errno != EINVAL && errno != ENOSYS) return false;
    return !StatusIn(target, name) && renameat(source, old.c_str(), target, name.c_str()) == 0;
}

bool MoveFileOver(const Place& from, const Place& to) {
    ++changeCount;
    const Descriptor source = OpenFolderOf(from), target = OpenFolderOf(to);
    const std::string old = from.Name(), name = to.Name();
    if (!MayBeReplaced(target, name)) return false;
    if (renameat(source, old.c_str(), target, name.c_str()) == 0) return true;
    // A rename can't cross file systems. The copy must be complete before the source is deleted;
    // if only the deletion fails, both files exist and the result is false.
    const std::optional<File> file = OpenFile(from, File::Mode::Read);
    const auto bytes = file ? file->ReadAll() : std::nullopt;
    return bytes && WriteWholeFile(to, *bytes) && DeleteFile(from);
}

bool DeleteFile(const Place& place) {
    ++changeCount;
    return unlinkat(OpenFolderOf(place), place.Name().c_str(), 0) == 0;
}

bool CreateFolder(const Place& place) {
    ++changeCount;
    if (place.below.empty()) return true;
    const Descriptor folder = OpenFolderOf(place);
    if (mkdirat(folder, place.Name().c_str(), 0777) == 0) return true;
    // Also covers a folder that someone else created at the same moment. A link to a folder
    // doesn't count.
    const auto status = StatusIn(folder, place.Name());
    return status && S_ISDIR(status->st_mode);
}

bool CreateFoldersAbove(const Place& place) {
    if (OpenFolderOf(place)) return true;
    // For "a/b/c" this creates "a" and "a/b", but not "c".
    for (size_t end = 0; (end = place.below.find('/', end + 1)) != std::string::npos;)
        if (!CreateFolder({place.root, place.below.substr(0, end)})) return false;
    return true;
}

void RemoveUnfinishedFiles(const Place& place) {
    const Descriptor folder = OpenPlace(place, O_PATH | O_DIRECTORY);
    // The names are listed before the lock is tried. Unlike `NewFile::Begin`, this clears pending
    // files of every number.
    RemoveAbandoned(folder, NamesIn(folder));
}

bool RemoveFolder(const Place& place) {
    ++changeCount;
    return unlinkat(OpenFolderOf(place), place.Name().c_str(), AT_REMOVEDIR) == 0;
}

int64_t FreeSpace(const Place& place) {
    struct statvfs disk;
    const Descriptor folder = OpenFolderOf(place);
    // The folder may not exist yet, so the root stands in for it. A disk that reports no blocks
    // gives -1 for unknown, not 0 for full.
    if (fstatvfs(folder ? folder : place.root->descriptor, &disk) != 0 || disk.f_blocks == 0) return -1;
    return int64_t(disk.f_bavail) * int64_t(disk.f_frsize);
}

bool IsProgram(const Place& place) {
    const auto status = StatusIn(OpenFolderOf(place), place.Name());
    if (!status || !S_ISREG(status->st_mode) || !(status->st_mode & ExecuteBits)) return false;
    const std::optional<File> file = OpenFile(place, File::Mode::Read);
    uint8_t start[4];
    const int64_t size = file ? file->ReadAt(0, start) : -1;
    // A file that can't be read counts as a program. Short files are judged by the bytes they
    // have.
    return size < 0 || IsProgramName(place) || BeginsAsProgram(std::span(start).first(size_t(size)));
}

bool IsUnlistedName(const Place& place) {
    const std::string name = place.Name();
    if (name.find('~') == std::string::npos) return false; // every short name has one
    const Descriptor folder = OpenFolderOf(place);
    // The system knows the name, but the listing below may not show it: "PROGRA~1" can stand for
    // "Program Files". A name that differs only in letter case counts as listed.
    if (!StatusIn(folder, name)) return false;
    const std::vector<std::string> names = NamesIn(folder);
    return std::ranges::find(names, name) == names.end() &&
           std::ranges::none_of(names, [&](const std::string& shown) { return MatchesPattern(shown, name); });
}

bool IsRunningProgram(const Place& place) {
    if (place.Path() == ProgramPath()) return true; // also when an update has replaced the file
    // Comparing the files themselves also recognizes the program under another hard link.
    const auto file = StatusIn(OpenFolderOf(place), place.Name());
    struct stat program;
    return file && stat(ProgramPath().c_str(), &program) == 0 && IsSameFile(*file, program);
}

} // namespace Platform
