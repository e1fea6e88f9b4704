// A place is the location of a file or folder, which need not exist yet: an open folder and the exact names
// below it. Operations on a place follow no links and match names exactly. So they reach the location that
// was found, or fail, even if names or links on the way have changed since.
#pragma once

#include "platform/system/Files.h"

namespace Platform {

// Keeps these folders open and confines paths to them: from now on, a path that begins in one of them can't
// lead outside of them all, neither for reading nor for writing. A folder that is missing now stays closed;
// an archive may stand for it.
void HoldFolders(const std::vector<std::string>& folders);

struct OpenFolder;
class Descriptor;

struct Place {
    std::shared_ptr<const OpenFolder> root;
    std::string below; // names with "/" between them; empty for the folder itself

    // Finds the place of a path as in Files.h, after following links. Nothing when a link is broken or leads
    // out of the held folders.
    static std::optional<Place> Find(std::string_view path);
    // The same without following a link at the end, because deleting and renaming change the link itself.
    static std::optional<Place> FindEntry(std::string_view path);

    bool IsHeld() const; // in one of the held folders
    std::string Path() const;
    std::string Name() const;
    std::string NameWithoutLastDots() const;   // some disks leave them out: "run.sh." is "run.sh" there
    Place Inside(std::string_view name) const; // a name in this folder
};

// Counts how often this program has created, changed, moved or deleted something, so that callers know when
// their caches are out of date.
uint64_t FileChangeCount();

// Opens a file. If it has several hard links, it can only be read.
std::optional<File> OpenFile(const Place& place, File::Mode mode);

// Writes a new file and puts it in place when it is complete; until then the old file stays. Of two writers
// the later to finish wins. A process that is killed may leave a temporary file. `ListFolder` doesn't show
// it, and the next writer in its folder removes the usual one.
class NewFile {
public:
    static std::optional<NewFile> Begin(const Place& place);
    NewFile(NewFile&&) = default;
    ~NewFile(); // discards the file unless `Keep` succeeded

    File& Content() { return content; }
    bool Keep();
    bool KeepSafely(); // the file also survives a power cut

private:
    NewFile(const Place& wanted, std::string name, std::shared_ptr<const Descriptor> folder, File file)
        : place(wanted), pending(std::move(name)), lock(std::move(folder)), content(std::move(file)) {}

    Place place;
    std::string pending;                    // the name until then, in the same folder
    std::shared_ptr<const Descriptor> lock; // of that folder
    File content;
};

bool WriteWholeFile(const Place& place, std::span<const uint8_t> bytes);
bool WriteWholeFile(const Place& place, std::string_view text);
bool MoveWithoutReplacing(const Place& from, const Place& to);
bool MoveFileOver(const Place& from, const Place& to); // copies only where it can't rename
bool DeleteFile(const Place& place);
bool CreateFolder(const Place& place);       // true when it exists already
bool CreateFoldersAbove(const Place& place); // creates all missing folders above the place
bool RemoveFolder(const Place& place);
void RemoveUnfinishedFiles(const Place& folder); // left by a process that was killed while it wrote them

int64_t FreeSpace(const Place& place); // bytes that this user can still write to the disk; -1 when unknown

// True for a file with an execute bit that is machine code, a script or a desktop shortcut. The bit alone
// says nothing, because some file systems set it on every file. There, programs can't be written.
bool IsProgram(const Place& place);
bool IsRunningProgram(const Place& place); // under any of its names

// True when a file exists, but its folder lists it under another name only. Some file systems have such short
// names: "ARCHIV~1.INI".
bool IsUnlistedName(const Place& place);

} // namespace Platform
