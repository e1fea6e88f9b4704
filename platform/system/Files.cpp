/*
 * Opens, reads, writes and lists files under paths in the Windows manner, where case and trailing
 * dots may differ from the disk. ResolvePath turns such a path into a real one, part by part,
 * through FindInFolder and the cached listings of FindIgnoringCase. Reading goes through OpenPath,
 * while writing, deleting and creating folders first ask Place where the path leads. Adopt turns a
 * descriptor into a File, which then owns the stream. Threads share the current folder and the
 * listings under stateLock, which is not recursive.
 */
#include "platform/system/Files.h"

#include "platform/system/CodePages.h"
#include "platform/system/Descriptor.h"
#include "platform/system/Paths.h"
#include "platform/system/Places.h"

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
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>
#include <unordered_map>

namespace Platform {
namespace {

constexpr size_t ProgramMark = 4; // number of first bytes that show whether a file is a program

std::atomic<uint64_t> openedFiles = 0;

std::mutex stateLock;
std::string currentFolder;

// The names in a folder, by their case-folded form. Valid while the folder's modification time stays the
// same. A folder that changed just now may change again within the same tick of the file system, so it is
// read anew each time.
struct Listing {
    timespec changed{};
    std::map<std::u16string, std::string> names;
};
std::unordered_map<std::string, Listing> listings;

bool IsAbove(std::string_view folder, std::string_view lower) {
    // "/a" is above "/a/b", but neither above "/ab" nor above itself; "/" counts as above
    // everything, itself included.
    return folder == "/" ||
           (lower.size() > folder.size() && lower[folder.size()] == '/' && lower.starts_with(folder));
}

std::string FindIgnoringCase(const std::string& folder, std::string_view name) {
    struct stat status;
    if (stat(folder.c_str(), &status) != 0) return {};
    std::lock_guard guard(stateLock);
    // Folders above the current one are not listed, so names in them are found only in their exact
    // case.
    if (IsAbove(folder, currentFolder)) return {};
    Listing& listing = listings[folder];
    // A folder changed at second 100 and looked up at 102 isn't settled and is stored with a zero
    // time. A lookup at 103 therefore reads it once more and stores the real time, and later ones
    // reuse the names.
    const bool settled = time(nullptr) - status.st_mtim.tv_sec > 2;
    if (!settled || std::memcmp(&listing.changed, &status.st_mtim, sizeof(timespec)) != 0) {
        listing = {settled ? status.st_mtim : timespec{}, {}};
        for (const std::string& entry : NamesIn(Descriptor(open(folder.c_str(), O_PATH | O_CLOEXEC))))
            listing.names.emplace(FoldCase(entry), entry);
    }
    const auto found = listing.names.find(FoldCase(name));
    return found == listing.names.end() ? std::string() : found->second;
}

// True for a broken link too: what a name means must not depend on the link's target.
bool Exists(const std::string& path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0;
}

bool IsFolder(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

// Windows ignores blanks and dots at the end of a name.
std::string_view TrimName(std::string_view name) {
    // A name of nothing but blanks and dots, such as "..", stays whole instead of becoming empty.
    const size_t last = name.find_last_not_of(" .");
    return last == std::string_view::npos ? name : name.substr(0, last + 1);
}

// Describes an entry of a folder, after links. A link that leads nowhere is described itself, so that the
// list of names doesn't reveal what exists at the other end.
std::optional<FileInfo> Describe(int folder, std::string name) {
    struct statx status;
    constexpr unsigned Wanted = STATX_BASIC_STATS | STATX_BTIME;
    // AT_EMPTY_PATH makes an empty name mean the descriptor itself, which GetFileInfo relies on.
    if (statx(folder, name.c_str(), AT_EMPTY_PATH, Wanted, &status) != 0 &&
        statx(folder, name.c_str(), AT_SYMLINK_NOFOLLOW, Wanted, &status) != 0)
        return std::nullopt;
    const int64_t changed = status.stx_mtime.tv_sec;
    const bool isFolder = S_ISDIR(status.stx_mode);
    return FileInfo{std::move(name), isFolder, isFolder ? 0 : int64_t(status.stx_size),
                    status.stx_mask & STATX_BTIME ? status.stx_btime.tv_sec : changed, changed};
}

} // namespace

std::vector<std::string> NamesIn(const Descriptor& folder) {
    std::vector<std::string> names;
    // Opens the folder anew, because an O_PATH descriptor can't be read and a fresh one starts at
    // the first entry. An invalid folder gives an empty list.
    Descriptor toRead(openat(folder, ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    const std::unique_ptr<DIR, void (*)(DIR*)> entries(fdopendir(toRead), [](DIR* open) { closedir(open); });
    if (entries) toRead.Release();
    while (const dirent* entry = entries ? readdir(entries.get()) : nullptr)
        if (const std::string_view name = entry->d_name; name != "." && name != "..")
            names.emplace_back(name);
    return names;
}

bool BeginsAsProgram(std::span<const uint8_t> start) {
    const std::string_view text(reinterpret_cast<const char*>(start.data()), start.size());
    // The literal is split because the E would otherwise be read as one more digit of the
    // hexadecimal escape.
    return text.starts_with("#!") || text.starts_with("\x7F"
                                                      "ELF");
}

bool SetCurrentFolder(std::string_view path) {
    char real[PATH_MAX];
    // If the path is exact as it stands, a backslash in it belongs to a name.
    const bool isRealName = realpath(std::string(path).c_str(), real) && path == real;
    const std::string resolved = isRealName ? real : ResolvePath(path);
    if (!IsFolder(resolved)) return false;
    // Locked only now, because ResolvePath takes the same lock through CurrentFolder and would
    // hang. The working directory of the process itself is left alone.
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
    // With "/g/data" on disk and "/g" as the current folder, "/g/DATA/New./a.txt" becomes
    // "/g/data/New/a.txt". DATA is found by its folded form, "New." is found neither whole nor
    // trimmed, and from there on parts are just trimmed and appended.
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
    // An exact name wins over one that differs in case, and spares the listing.
    if (Exists(path)) return path;
    const std::string found = FindIgnoringCase(folder, name);
    return found.empty() ? found : start + found;
}

std::optional<FileInfo> GetFileInfo(std::string_view path) {
    const std::string resolved = ResolvePath(path);
    std::optional<FileInfo> info = Describe(OpenPath(resolved, O_PATH), "");
    if (info) info->name = resolved.substr(resolved.rfind('/') + 1);
    return info;
}

bool FileExists(std::string_view path) {
    struct stat status;
    // A failed open gives -1, which fstat refuses. Whatever is no folder counts as a file here,
    // devices and pipes too.
    return fstat(OpenPath(path, O_PATH), &status) == 0 && !S_ISDIR(status.st_mode);
}

bool FolderExists(std::string_view path) { return bool(OpenPath(path, O_PATH | O_DIRECTORY)); }

std::u16string FoldCase(std::string_view name) {
    // Made once and kept for the life of the program. If the system lacks this locale, only ASCII
    // letters are folded.
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::u16string folded = Utf8ToUtf16(name);
    for (char16_t& unit : folded)
        unit =
            unicode ? char16_t(towupper_l(unit, unicode)) : char16_t(unit < 128 ? std::toupper(unit) : unit);
    return folded;
}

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
            ++p; // "?" matches nothing at the end of the base name
        } else if (t < text.size() && p < wanted.size() && wanted[p] == text[t]) {
            ++t, ++p;
        } else if (t == text.size() && p == wanted.size()) {
            return true;
        } else if (t == text.size() && wanted.compare(p, std::u16string::npos, u".*") == 0) {
            return true; // "*.*" finds names without a dot too
        } else if (star != std::u16string::npos && starText < text.size()) {
            // With "aab" and "*ab", the pattern's b meets the second a, so the star takes one
            // character and matching resumes at t = 1, p = 1. starText grows each time, which ends
            // the loop.
            p = star + 1;
            t = ++starText;
        } else {
            return false;
        }
    }
}

std::vector<FileInfo> ListFolder(std::string_view path, std::string_view pattern) {
    const Descriptor folder = OpenPath(path, O_PATH | O_DIRECTORY);
    std::vector<std::pair<std::u16string, FileInfo>> found;
    const auto isShown = [&](const std::string& name) {
        return !name.ends_with(PendingSuffix) && name.find('\\') == std::string::npos;
    };
    for (const std::string& name : NamesIn(folder))
        if (isShown(name) && MatchesPattern(name, pattern))
            if (auto info = Describe(folder, name)) found.emplace_back(FoldCase(name), std::move(*info));
    std::sort(found.begin(), found.end(), [](const auto& a, const auto& b) {
        // Names that fold to the same form are ordered by their real spelling, so the result
        // doesn't depend on the folder's own order.
        return a.first != b.first ? a.first < b.first : a.second.name < b.second.name;
    });
    std::vector<FileInfo> sorted;
    for (auto& [key, info] : found) sorted.push_back(std::move(info));
    return sorted;
}

std::optional<File> File::Open(std::string_view path, Mode mode) {
    // Without O_NONBLOCK, opening a pipe would wait for a writer; Adopt then turns down what is no
    // regular file.
    if (mode == Mode::Read) return Adopt(OpenPath(path, O_RDONLY | O_NONBLOCK).Release(), "rb");
    const std::optional<Place> place = Place::Find(path);
    return place ? OpenFile(*place, mode) : std::nullopt;
}

std::optional<File> File::Adopt(int descriptor, const char* streamMode) {
    // Takes the descriptor over at once, so that the early returns close it; after fdopen the
    // stream owns it instead.
    Descriptor owned(descriptor);
    struct stat status;
    if (fstat(owned, &status) != 0 || !S_ISREG(status.st_mode)) return std::nullopt;
    File adopted;
    adopted.file.reset(fdopen(owned, streamMode));
    if (!adopted.file) return std::nullopt;
    owned.Release();
    ++openedFiles;
    if (std::string_view(streamMode) == "rb" || !(status.st_mode & ExecuteBits)) return adopted;

    fchmod(descriptor, status.st_mode & ReadAndWriteBits); // some file systems ignore or refuse this
    // Looks again, because fchmod may have had no effect. Only if the file can still be executed
    // are its first bytes kept, for Write to check.
    if (fstat(descriptor, &status) == 0 && !(status.st_mode & ExecuteBits)) return adopted;
    std::vector<uint8_t>& start = adopted.start.emplace(ProgramMark);
    start.resize(size_t(std::max<int64_t>(adopted.ReadAt(0, start), 0)));
    return adopted;
}

int64_t File::Size() const {
    struct stat status;
    // Bytes still in the stream's buffer would be missing from the size.
    std::fflush(file.get());
    return fstat(fileno(file.get()), &status) == 0 ? int64_t(status.st_size) : -1;
}

int64_t File::ReadAt(int64_t offset, std::span<uint8_t> out) const {
    size_t done = 0;
    while (done < out.size()) {
        // pread leaves the stream's position alone but doesn't see bytes that are still buffered;
        // ReadAll is served by the flush in Size. A result smaller than asked means the end of the
        // file.
        const ssize_t got =
            pread(fileno(file.get()), out.data() + done, out.size() - done, offset + int64_t(done));
        if (got < 0 && errno == EINTR) continue;
        if (got < 0) return -1;
        if (got == 0) break;
        done += size_t(got);
    }
    return int64_t(done);
}

std::optional<std::vector<uint8_t>> File::ReadAll() const {
    std::optional<std::vector<uint8_t>> bytes = MakeFileBuffer(Size());
    // A file that shrank since Size was asked gives nothing instead of a half-filled buffer.
    if (!bytes || ReadAt(0, *bytes) != int64_t(bytes->size())) return std::nullopt;
    return bytes;
}

bool File::Write(std::span<const uint8_t> bytes) {
    // Collects bytes until four are known. After "#" has been written, "!/bin" makes start "#!/b",
    // and this call fails without writing its own bytes.
    if (start && start->size() < ProgramMark) {
        const auto more = bytes.first(std::min(bytes.size(), ProgramMark - start->size()));
        start->insert(start->end(), more.begin(), more.end());
        if (BeginsAsProgram(*start)) return false;
    }
    return bytes.empty() || std::fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size();
}

bool File::Write(std::string_view text) {
    return Write(std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

bool File::Seek(int64_t offset) {
    if (start) start->clear();
    return fseeko(file.get(), offset, SEEK_SET) == 0;
}

bool File::Flush() { return std::fflush(file.get()) == 0; }

// fsync reaches only what has left the stream's buffer, so the flush comes first.
bool File::Sync() { return Flush() && fsync(fileno(file.get())) == 0; }

int File::Number() const { return file ? fileno(file.get()) : -1; }

std::shared_ptr<const uint8_t> File::Map() const {
    const size_t size = size_t(Size());
    // An empty file gives null, since mmap refuses a length of 0. The mapping outlives the File,
    // and the deleter keeps the size because munmap needs it.
    void* const start = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, Number(), 0);
    if (start == MAP_FAILED) return nullptr;
    return {static_cast<const uint8_t*>(start),
            [size](const uint8_t* mapped) { munmap(const_cast<uint8_t*>(mapped), size); }};
}

bool File::Close() {
    if (!file) return false;
    // Asked before fclose, which frees the stream. An earlier failed write makes Close fail even
    // if the closing itself works.
    const bool clean = std::ferror(file.get()) == 0;
    return std::fclose(file.release()) == 0 && clean;
}

uint64_t OpenedFileCount() { return openedFiles; }

std::optional<std::vector<uint8_t>> MakeFileBuffer(int64_t size) {
    constexpr int64_t LargestWholeFile = int64_t{2} << 30;
    // Also turns the -1 of a failed Size into an empty result; exactly 2 GiB is still accepted.
    if (size < 0 || size > LargestWholeFile) return std::nullopt;
    try {
        return std::vector<uint8_t>(size_t(size));
    } catch (const std::bad_alloc&) {
        return std::nullopt;
    }
}

std::optional<std::vector<uint8_t>> ReadWholeFile(std::string_view path) {
    const std::optional<File> file = File::Open(path, File::Mode::Read);
    return file ? file->ReadAll() : std::nullopt;
}

bool WriteWholeFile(std::string_view path, std::span<const uint8_t> bytes) {
    const std::optional<Place> place = Place::Find(path);
    return place && WriteWholeFile(*place, bytes);
}

bool WriteWholeFile(std::string_view path, std::string_view text) {
    return WriteWholeFile(path, std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

bool DeleteFile(std::string_view path) {
    const std::optional<Place> place = Place::FindEntry(path);
    return place && DeleteFile(*place);
}

bool CreateFolder(std::string_view path) {
    const std::optional<Place> place = Place::Find(path);
    return place && CreateFolder(*place);
}

std::string CreateTemporaryFile(std::string_view extension) {
    const char* folder = std::getenv("TMPDIR");
    std::string name =
        std::string(folder && *folder ? folder : "/tmp") + "/tarnelXXXXXX" + std::string(extension);
    // Replaces the six X in place, and the length tells it to leave the extension behind them
    // alone. The empty file stays on disk to reserve the name, so the caller has to delete it.
    const int file = mkostemps(name.data(), int(extension.size()), O_CLOEXEC);
    if (file < 0) return {};
    close(file);
    return name;
}

} // namespace Platform
