#include "platform/system/Files.h"

#include "platform/system/CodePages.h"
#include "platform/system/Paths.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <clocale>
#include <cstring>
#include <ctime>
#include <cwctype>
#include <dirent.h>
#include <fcntl.h>
#include <map>
#include <mutex>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>
#include <unordered_map>

namespace Platform {
namespace {

constexpr mode_t ReadAndWriteBits = 0666;
constexpr std::string_view PendingSuffix = ".tarnel-new"; // of a file that is about to replace another

std::mutex stateLock;
std::string currentFolder;
std::atomic<uint64_t> changeCount = 0;

std::u16string FoldCase(std::string_view name) {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::u16string folded = Utf8ToUtf16(name);
    for (char16_t& unit : folded)
        unit =
            unicode ? char16_t(towupper_l(unit, unicode)) : char16_t(unit < 128 ? std::toupper(unit) : unit);
    return folded;
}

// Without "." and "..".
std::vector<std::string> NamesIn(const std::string& folder) {
    std::vector<std::string> names;
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.c_str()), closedir);
    while (const dirent* entry = entries ? readdir(entries.get()) : nullptr)
        if (const std::string_view name = entry->d_name; name != "." && name != "..")
            names.emplace_back(name);
    return names;
}

// What a folder holds, by folded name. Valid while its time of change stays the same. A folder that changed
// just now may change again within the same tick of the file system, so it is read anew each time.
struct Listing {
    timespec changed{};
    std::map<std::u16string, std::string> names;
};
std::unordered_map<std::string, Listing> listings;

bool IsAbove(std::string_view folder, std::string_view lower) {
    return folder == "/" ||
           (lower.size() > folder.size() && lower[folder.size()] == '/' && lower.starts_with(folder));
}

std::string FindIgnoringCase(const std::string& folder, std::string_view name) {
    struct stat status;
    if (stat(folder.c_str(), &status) != 0) return {};
    std::lock_guard guard(stateLock);
    if (IsAbove(folder, currentFolder)) return {};
    Listing& listing = listings[folder];
    const bool settled = time(nullptr) - status.st_mtim.tv_sec > 2;
    if (!settled || std::memcmp(&listing.changed, &status.st_mtim, sizeof(timespec)) != 0) {
        listing = {settled ? status.st_mtim : timespec{}, {}};
        for (const std::string& entry : NamesIn(folder)) listing.names.emplace(FoldCase(entry), entry);
    }
    const auto found = listing.names.find(FoldCase(name));
    return found == listing.names.end() ? std::string() : found->second;
}

bool Exists(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0;
}

bool IsFolder(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

// Windows ignores blanks and dots at the end of a name.
std::string_view TrimName(std::string_view name) {
    const size_t last = name.find_last_not_of(" .");
    return last == std::string_view::npos ? name : name.substr(0, last + 1);
}

FileInfo Describe(std::string name, const std::string& path, const struct stat& status) {
    FileInfo info{std::move(name), S_ISDIR(status.st_mode),
                  S_ISDIR(status.st_mode) ? 0 : int64_t(status.st_size), status.st_mtim.tv_sec,
                  status.st_mtim.tv_sec};
    struct statx extended;
    if (statx(AT_FDCWD, path.c_str(), 0, STATX_BTIME, &extended) == 0 && (extended.stx_mask & STATX_BTIME))
        info.createdTime = extended.stx_btime.tv_sec;
    return info;
}

std::string FolderOf(const std::string& path) { return path.substr(0, path.rfind('/') + 1); }

bool SyncFolderOf(const std::string& path) {
    const int folder = open(FolderOf(path).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) return false;
    const bool synced = fsync(folder) == 0;
    close(folder);
    return synced;
}

bool WriteFully(int file, std::span<const uint8_t> bytes) {
    while (!bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes = bytes.subspan(size_t(written));
    }
    return true;
}

bool FillAndSync(int file, std::span<const uint8_t> bytes, std::optional<mode_t> mode) {
    return WriteFully(file, bytes) && (!mode || fchmod(file, *mode) == 0) && fsync(file) == 0;
}

// The file gets its name only when it is whole, so a process that is killed leaves no part of it behind. Not
// every file system can do that.
bool WriteThenName(const std::string& path, std::span<const uint8_t> bytes, std::optional<mode_t> mode) {
    const int file = open(FolderOf(path).c_str(), O_TMPFILE | O_WRONLY | O_CLOEXEC, ReadAndWriteBits);
    if (file < 0) return false;
    const std::string nameless = "/proc/self/fd/" + std::to_string(file);
    const bool named = FillAndSync(file, bytes, mode) &&
                       linkat(AT_FDCWD, nameless.c_str(), AT_FDCWD, path.c_str(), AT_SYMLINK_FOLLOW) == 0;
    return close(file) == 0 && named;
}

bool NameThenWrite(const std::string& path, std::span<const uint8_t> bytes, std::optional<mode_t> mode) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, ReadAndWriteBits);
    if (file < 0) return false;
    const bool written = FillAndSync(file, bytes, mode);
    return close(file) == 0 && written;
}

} // namespace

bool SetCurrentFolder(std::string_view path) {
    char real[PATH_MAX];
    const bool isRealName = realpath(std::string(path).c_str(), real) && path == real; // may hold a backslash
    const std::string resolved = isRealName ? real : ResolvePath(path);
    if (!IsFolder(resolved)) return false;
    std::lock_guard guard(stateLock);
    currentFolder = resolved;
    return true;
}

std::string CurrentFolder() {
    std::lock_guard guard(stateLock);
    if (currentFolder.empty()) {
        char buffer[PATH_MAX];
        currentFolder = getcwd(buffer, sizeof buffer) ? buffer : "/";
    }
    return currentFolder;
}

std::string ResolvePath(std::string_view path) {
    const std::string whole = JoinPath(CurrentFolder(), path);
    if (Exists(whole)) return whole;

    std::string resolved = "/";
    bool exists = true;
    for (size_t start = 1, end; start < whole.size(); start = end + 1) {
        end = std::min(whole.find('/', start), whole.size());
        const std::string_view part = std::string_view(whole).substr(start, end - start),
                               trimmed = TrimName(part);
        std::string found = exists ? FindInFolder(resolved, part) : "";
        if (exists && found.empty() && trimmed != part) found = FindInFolder(resolved, trimmed);
        exists = !found.empty();
        resolved = exists ? std::move(found) : (start == 1 ? "" : resolved) + "/" + std::string(trimmed);
    }
    return resolved;
}

std::string FindInFolder(const std::string& folder, std::string_view name) {
    const std::string start = (folder == "/" ? "" : folder) + "/";
    std::string path = start + std::string(name);
    if (Exists(path)) return path;
    const std::string found = FindIgnoringCase(folder, name);
    return found.empty() ? found : start + found;
}

bool HasNamesake(std::string_view path) {
    const std::string resolved = ResolvePath(path);
    const size_t nameStart = resolved.rfind('/') + 1;
    const std::string name = resolved.substr(nameStart);
    const std::u16string folded = FoldCase(name), trimmed = FoldCase(TrimName(name));
    return std::ranges::any_of(NamesIn(resolved.substr(0, nameStart)), [&](const std::string& other) {
        const std::u16string answersTo = FoldCase(other);
        return other != name && (answersTo == folded || answersTo == trimmed);
    });
}

uint64_t FileChangeCount() { return changeCount; }

std::optional<FileInfo> GetFileInfo(std::string_view path) {
    const std::string resolved = ResolvePath(path);
    struct stat status;
    if (stat(resolved.c_str(), &status) != 0) return std::nullopt;
    return Describe(resolved.substr(resolved.rfind('/') + 1), resolved, status);
}

bool FileExists(std::string_view path) {
    struct stat status;
    return stat(ResolvePath(path).c_str(), &status) == 0 && !S_ISDIR(status.st_mode);
}

bool FolderExists(std::string_view path) { return IsFolder(ResolvePath(path)); }

bool MatchesPattern(std::string_view name, std::string_view pattern) {
    const std::u16string text = FoldCase(name), wanted = FoldCase(pattern);
    const size_t dot = std::min(text.rfind(u'.'), text.size());
    // `star` remembers where the last "*" stood, so that it can take one character more.
    size_t t = 0, p = 0, star = std::u16string::npos, starText = 0;
    while (true) {
        if (p < wanted.size() && wanted[p] == u'*') {
            star = p++;
            starText = t;
        } else if (t < text.size() && p < wanted.size() && wanted[p] == u'?' && t != dot) {
            ++t, ++p;
        } else if (p < wanted.size() && wanted[p] == u'?' && t == dot) {
            ++p; // nothing is left of the base name
        } else if (t < text.size() && p < wanted.size() && wanted[p] == text[t]) {
            ++t, ++p;
        } else if (t == text.size() && p == wanted.size()) {
            return true;
        } else if (t == text.size() && wanted.compare(p, std::u16string::npos, u".*") == 0) {
            return true; // "*.*" finds names without a dot too
        } else if (star != std::u16string::npos && starText < text.size()) {
            p = star + 1;
            t = ++starText;
        } else {
            return false;
        }
    }
}

std::vector<FileInfo> ListFolder(std::string_view folder, std::string_view pattern) {
    const std::string path = ResolvePath(folder);
    std::vector<std::pair<std::u16string, FileInfo>> found;
    for (const std::string& name : NamesIn(path)) {
        if (name.ends_with(PendingSuffix) || !MatchesPattern(name, pattern)) continue;
        struct stat status;
        const std::string full = path + "/" + name;
        // Also a link that leads nowhere: the names must not tell what lies at the other end.
        if (stat(full.c_str(), &status) == 0 || lstat(full.c_str(), &status) == 0)
            found.emplace_back(FoldCase(name), Describe(name, full, status));
    }
    std::sort(found.begin(), found.end(), [](const auto& a, const auto& b) {
        return a.first != b.first ? a.first < b.first : a.second.name < b.second.name;
    });
    std::vector<FileInfo> sorted;
    for (auto& [key, info] : found) sorted.push_back(std::move(info));
    return sorted;
}

std::optional<File> File::Open(std::string_view path, Mode mode) {
    struct How {
        int flags;
        const char* stream;
    };
    constexpr How Hows[] = {{O_RDONLY, "rb"},
                            {O_RDWR | O_CREAT, "r+b"}, // emptied below, once it is known to be a file
                            {O_RDWR | O_CREAT | O_EXCL, "r+b"},
                            {O_WRONLY | O_CREAT | O_APPEND, "ab"}};
    const How& how = Hows[int(mode)];
    if (mode != Mode::Read) ++changeCount;
    // A pipe or a device never opens, nor does it hold the program up.
    const int handle = open(ResolvePath(path).c_str(), how.flags | O_CLOEXEC | O_NONBLOCK, 0666);
    if (handle < 0) return std::nullopt;
    struct stat status;
    const bool isFile = fstat(handle, &status) == 0 && S_ISREG(status.st_mode);
    if (isFile && mode != Mode::Read && (status.st_mode & ~S_IFMT & ~ReadAndWriteBits))
        fchmod(handle, status.st_mode & ReadAndWriteBits);
    File opened;
    if (isFile && (mode != Mode::Create || ftruncate(handle, 0) == 0))
        opened.file.reset(fdopen(handle, how.stream));
    if (opened.file) return opened;
    close(handle);
    return std::nullopt;
}

int64_t File::Size() const {
    struct stat status;
    std::fflush(file.get());
    return fstat(fileno(file.get()), &status) == 0 ? int64_t(status.st_size) : -1;
}

int64_t File::ReadAt(int64_t offset, std::span<uint8_t> out) const {
    size_t done = 0;
    while (done < out.size()) {
        const ssize_t got =
            pread(fileno(file.get()), out.data() + done, out.size() - done, offset + int64_t(done));
        if (got < 0 && errno == EINTR) continue;
        if (got < 0) return -1;
        if (got == 0) break;
        done += size_t(got);
    }
    return int64_t(done);
}

bool File::Write(std::span<const uint8_t> bytes) {
    return bytes.empty() || std::fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size();
}

bool File::Write(std::string_view text) {
    return Write(std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

bool File::Seek(int64_t offset) { return fseeko(file.get(), offset, SEEK_SET) == 0; }

bool File::Close() {
    if (!file) return false;
    const bool clean = std::ferror(file.get()) == 0;
    return std::fclose(file.release()) == 0 && clean;
}

std::optional<std::vector<uint8_t>> MakeFileBuffer(int64_t size) {
    constexpr int64_t LargestWholeFile = int64_t{2} << 30;
    if (size < 0 || size > LargestWholeFile) return std::nullopt;
    try {
        return std::vector<uint8_t>(size_t(size));
    } catch (const std::bad_alloc&) {
        return std::nullopt;
    }
}

std::optional<std::vector<uint8_t>> ReadWholeFile(std::string_view path) {
    const std::optional<File> file = File::Open(path, File::Mode::Read);
    std::optional<std::vector<uint8_t>> bytes = file ? MakeFileBuffer(file->Size()) : std::nullopt;
    if (!bytes || file->ReadAt(0, *bytes) != int64_t(bytes->size())) return std::nullopt;
    return bytes;
}

bool WriteWholeFile(std::string_view path, std::span<const uint8_t> bytes) {
    ++changeCount;
    std::string target = ResolvePath(path);
    char linked[PATH_MAX];
    if (realpath(target.c_str(), linked)) target = linked;
    struct stat status;
    const bool replaces = stat(target.c_str(), &status) == 0;
    if (replaces && (!S_ISREG(status.st_mode) || access(target.c_str(), W_OK) != 0)) return false;

    std::optional<mode_t> mode;
    if (replaces) mode = status.st_mode & ReadAndWriteBits;
    const std::string beside = target + std::string(PendingSuffix);
    unlink(beside.c_str()); // left over from a process that was killed
    const bool safe = (WriteThenName(beside, bytes, mode) || NameThenWrite(beside, bytes, mode)) &&
                      rename(beside.c_str(), target.c_str()) == 0;
    if (safe)
        SyncFolderOf(target);
    else
        unlink(beside.c_str());
    return safe;
}

bool WriteWholeFile(std::string_view path, std::string_view text) {
    return WriteWholeFile(path, std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

bool MoveWithoutReplacing(std::string_view from, std::string_view to) {
    ++changeCount;
    const std::string source = ResolvePath(from), target = ResolvePath(to);
    if (renameat2(AT_FDCWD, source.c_str(), AT_FDCWD, target.c_str(), RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return false;
    return !Exists(target) && rename(source.c_str(), target.c_str()) == 0;
}

bool CopyFileOver(std::string_view from, std::string_view to) {
    const std::string source = ResolvePath(from);
    if (source == ResolvePath(to)) return Exists(source);
    const auto bytes = ReadWholeFile(source);
    return bytes && WriteWholeFile(to, *bytes);
}

bool MoveFileOver(std::string_view from, std::string_view to) {
    ++changeCount;
    const std::string source = ResolvePath(from), target = ResolvePath(to);
    struct stat status;
    const bool isPlain =
        lstat(target.c_str(), &status) != 0 || (S_ISREG(status.st_mode) && access(target.c_str(), W_OK) == 0);
    if (isPlain && rename(source.c_str(), target.c_str()) == 0) return true;
    return CopyFileOver(source, target) && DeleteFile(source);
}

bool DeleteFile(std::string_view path) {
    ++changeCount;
    return unlink(ResolvePath(path).c_str()) == 0;
}

bool CreateFolder(std::string_view path) {
    ++changeCount;
    const std::string resolved = ResolvePath(path);
    return mkdir(resolved.c_str(), 0777) == 0 || FolderExists(resolved);
}

bool RemoveFolder(std::string_view path) {
    ++changeCount;
    return rmdir(ResolvePath(path).c_str()) == 0;
}

int64_t FreeSpace(std::string_view path) {
    struct statvfs disk;
    const std::string resolved = ResolvePath(path);
    if (statvfs((Exists(resolved) ? resolved : FolderOf(resolved)).c_str(), &disk) != 0) return -1;
    return int64_t(disk.f_bavail) * int64_t(disk.f_frsize);
}

std::string CreateTemporaryFile(std::string_view extension) {
    const char* folder = std::getenv("TMPDIR");
    std::string name =
        std::string(folder && *folder ? folder : "/tmp") + "/tarnelXXXXXX" + std::string(extension);
    const int file = mkostemps(name.data(), int(extension.size()), O_CLOEXEC);
    if (file < 0) return {};
    close(file);
    return name;
}

} // namespace Platform
