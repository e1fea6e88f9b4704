// The only way to files and folders. Paths are UTF-8 and may come from games: both separators work, and names
// are found in any letter case, also for writing and deleting, so that "save/x" lands in an existing "Save".
// Relative paths start at a current folder of this layer; the process's own never changes. Places.h is for a
// path that must keep its meaning.
// No file is executable after it was written.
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

// Absolute, ends without a separator. Set it before other threads use relative paths.
bool SetCurrentFolder(std::string_view path); // false, and no change, when there is no such folder
std::string CurrentFolder();

// The absolute path with "/" that a name stands for: existing parts as they are spelled, the rest as given.
// Blanks and dots at the end of a part are left out unless something has exactly that name.
std::string ResolvePath(std::string_view path);

// The path of a name in a folder, which is spelled as `ResolvePath` gives it; empty when it is not there.
// Folders above the current one are never searched, so there the spelling must be right.
std::string FindInFolder(const std::string& folder, std::string_view name);

struct FileInfo {
    std::string name; // without folders
    bool isFolder = false;
    int64_t size = 0;
    int64_t createdTime = 0; // seconds since 1970; the last change where the file system knows no creation
    int64_t changedTime = 0;
};

std::optional<FileInfo> GetFileInfo(std::string_view path);
bool FileExists(std::string_view path); // a file, not a folder
bool FolderExists(std::string_view path);

// Entries whose names match a pattern with "*" and "?" without regard to case, sorted by upper-case name;
// "." and ".." are left out, and names with a "\", which no path can say. "?" also matches nothing at the end
// of the base name ("a??.png" finds "a1.png").
std::vector<FileInfo> ListFolder(std::string_view folder, std::string_view pattern = "*");
bool MatchesPattern(std::string_view name, std::string_view pattern);

// An open file. A folder does not open.
class File {
public:
    enum class Mode {
        Read,
        Create,    // empties an existing file once it is open
        CreateNew, // fails when the file exists
        Append     // creates the file when it is missing
    };
    static std::optional<File> Open(std::string_view path, Mode mode);
    // Takes over what the system has opened, if it is a file; `streamMode` as for fdopen.
    static std::optional<File> Adopt(int descriptor, const char* streamMode);

    int64_t Size() const;
    // Bytes read; fewer than asked only at the end of the file, -1 on an error.
    int64_t ReadAt(int64_t offset, std::span<uint8_t> out) const;
    std::optional<std::vector<uint8_t>> ReadAll() const;
    // At the current place, which `Seek` changes. False when not every byte was written.
    bool Write(std::span<const uint8_t> bytes);
    bool Write(std::string_view text);
    bool Seek(int64_t offset);
    bool Flush(); // hands what was written to the system
    bool Sync();  // and waits until it is on the disk
    // Reports errors that only show now, such as a full disk.
    bool Close();

    // A path to just this file as long as it is open, for libraries that ask for one.
    std::string LinkToItself() const;
    // True when the disk keeps an execute bit on the file. Writing then refuses content that would be a
    // program.
    bool CanBeRun() const { return start.has_value(); }

private:
    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<std::FILE, Closer> file;
    std::optional<std::vector<uint8_t>> start; // the first bytes of the file, if `CanBeRun`
};

// Room for a file that is read whole. Nothing above 2 GiB, and when there is no memory.
std::optional<std::vector<uint8_t>> MakeFileBuffer(int64_t size);

std::optional<std::vector<uint8_t>> ReadWholeFile(std::string_view path);

// The old content stays until the new one is safe on the disk.
bool WriteWholeFile(std::string_view path, std::span<const uint8_t> bytes);
bool WriteWholeFile(std::string_view path, std::string_view text);

bool DeleteFile(std::string_view path);
bool CreateFolder(std::string_view path); // one level; true when it exists already

// Creates an empty file of its own in the temporary folder and gives its path; empty on failure.
std::string CreateTemporaryFile(std::string_view extension);

} // namespace Platform
