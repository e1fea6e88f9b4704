// The only way to files and folders. Paths are UTF-8 and may come from games: both separators work, and names
// are found in any letter case, also for writing and deleting, so that "save/x" lands in an existing "Save".
// Relative paths start at a current folder of this layer; the process's own never changes. Use Places.h where
// a path must keep its meaning while files change. Written files are never executable.
#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Platform {

// The folder in which relative paths start: absolute, without a separator at the end. Set it before other
// threads use relative paths.
bool SetCurrentFolder(std::string_view path); // false, and no change, when there is no such folder
std::string CurrentFolder();

// Returns the absolute path, with "/", for a name in any spelling. Existing parts get the spelling of the
// disk, the others keep the given one. Blanks and dots at the end of a part are left out unless something has
// exactly that name.
std::string ResolvePath(std::string_view path);

// Finds a name in a folder in any letter case and returns its path; empty when it doesn't exist. `folder`
// must be spelled as `ResolvePath` returns it. Folders above the current one are not searched: a name in them
// must be spelled exactly.
std::string FindInFolder(const std::string& folder, std::string_view name);

struct FileInfo {
    std::string name; // without folders
    bool isFolder = false;
    int64_t size = 0;
    int64_t createdTime = 0; // seconds since 1970; the last change if the creation time is unknown
    int64_t changedTime = 0;
};

std::optional<FileInfo> GetFileInfo(std::string_view path);
bool FileExists(std::string_view path); // a file, not a folder
bool FolderExists(std::string_view path);

// Entries whose names match a pattern with "*" and "?" without regard to case, sorted by upper-case name; "."
// and ".." are left out, and so are names with a "\", which a path can't contain. "?" also matches nothing at
// the end of the base name ("a??.png" finds "a1.png").
std::vector<FileInfo> ListFolder(std::string_view folder, std::string_view pattern = "*");
bool MatchesPattern(std::string_view name, std::string_view pattern);
std::u16string FoldCase(std::string_view name); // the same for all letter cases of a name

// An open file. Folders can't be opened.
class File {
public:
    enum class Mode {
        Read,
        Create,    // empties an existing file once it is open
        CreateNew, // fails when the file exists
        Append     // creates the file when it is missing
    };
    static std::optional<File> Open(std::string_view path, Mode mode);
    // Takes ownership of a descriptor. Nothing unless it is a regular file. `streamMode` is that of fdopen.
    static std::optional<File> Adopt(int descriptor, const char* streamMode);

    int64_t Size() const;
    // Returns the number of bytes read: fewer than asked for only at the end of the file, -1 on an error.
    int64_t ReadAt(int64_t offset, std::span<uint8_t> out) const;
    std::optional<std::vector<uint8_t>> ReadAll() const;
    // Writes at the current position, which `Seek` sets. False when not every byte was written.
    bool Write(std::span<const uint8_t> bytes);
    bool Write(std::string_view text);
    bool Seek(int64_t offset);
    bool Flush(); // hands buffered data to the system
    bool Sync();  // flushes and waits until the data is on the disk
    // False for errors that only show now, such as a full disk.
    bool Close();

    int Number() const; // by which the system knows the open file; -1 once it is closed
    // The content as memory, which the system reads where it is looked at. The file must not become shorter
    // meanwhile. Null for an empty file.
    std::shared_ptr<const uint8_t> Map() const;
    // True when the file system keeps an execute bit on the file. `Write` then refuses content that would be
    // a program.
    bool CanBeRun() const { return start.has_value(); }

private:
    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<std::FILE, Closer> file;
    std::optional<std::vector<uint8_t>> start; // the first bytes of the file, if `CanBeRun`
};

bool BeginsAsProgram(std::span<const uint8_t> start); // machine code or a script

uint64_t OpenedFileCount(); // since the start of the program, for reading and for writing

// Allocates a buffer for a whole file. Nothing for a size above 2 GiB or when memory runs out.
std::optional<std::vector<uint8_t>> MakeFileBuffer(int64_t size);

std::optional<std::vector<uint8_t>> ReadWholeFile(std::string_view path);

// The old content stays until the new one is safe on the disk.
bool WriteWholeFile(std::string_view path, std::span<const uint8_t> bytes);
bool WriteWholeFile(std::string_view path, std::string_view text);

bool DeleteFile(std::string_view path);
bool CreateFolder(std::string_view path); // one level; true when it exists already

// Creates a new, empty file in the system's temporary folder and returns its path; empty on failure.
std::string CreateTemporaryFile(std::string_view extension);

} // namespace Platform
