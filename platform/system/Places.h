// Where something lies or will lie, found once: a folder that is held open, and exact names below it. What is
// done at a place follows no link and searches no spelling. So it happens there or fails, whatever the names
// on the way have come to mean since.
#pragma once

#include "platform/system/Files.h"

namespace Platform {

// From now on a path that begins in one of these folders opens nothing that lies outside of them all, neither
// to read nor to write. Each is resolved and opened here, once. One that is missing stays closed: an archive
// may stand for it.
void HoldFolders(const std::vector<std::string>& folders);

struct OpenFolder;

struct Place {
    std::shared_ptr<const OpenFolder> root;
    std::string below; // names with "/" between them; empty for the folder itself

    // Finds the place of a path as in Files.h, after links. Nothing when a link leads nowhere, or out of the
    // held folders.
    static std::optional<Place> Find(std::string_view path);
    // The same, but a link at the end stands for itself: that is what deleting and renaming change.
    static std::optional<Place> FindEntry(std::string_view path);

    bool IsHeld() const; // in one of the held folders
    std::string Path() const;
    std::string Name() const;
    Place Inside(std::string_view name) const; // for a folder
};

// Rises whenever this program creates, moves or deletes something, so that callers know when to forget what
// they found.
uint64_t FileChangeCount();

// A file with a second name (a hard link) is only read.
std::optional<File> OpenFile(const Place& place, File::Mode mode);

// A new file that takes its place only when it is whole; until then the old one stays. What a killed process
// may leave beside the place is never listed, and goes with the next write.
class NewFile {
public:
    static std::optional<NewFile> Begin(const Place& place);
    NewFile(NewFile&& other) noexcept;
    ~NewFile(); // leaves nothing unless `Keep` came before

    File& Content() { return content; }
    bool Keep();
    bool KeepSafely(); // the file also survives a power cut

private:
    NewFile(const Place& place, File file, bool named);

    Place place;
    File content;
    bool isNamed; // lies beside the place already: not every disk has files without names
};

bool WriteWholeFile(const Place& place, std::span<const uint8_t> bytes);
bool WriteWholeFile(const Place& place, std::string_view text);
bool MoveWithoutReplacing(const Place& from, const Place& to);
bool MoveFileOver(const Place& from, const Place& to); // copies only where it can't rename
bool DeleteFile(const Place& place);
bool CreateFolder(const Place& place);       // true when it exists already
bool CreateFoldersAbove(const Place& place); // all that are missing on the way
bool RemoveFolder(const Place& place);

int64_t FreeSpace(const Place& place); // bytes free to us on its disk; -1 when unknown

// What somebody may run: machine code, a script or a desktop's shortcut, with an execute bit. Some disks give
// every file that bit, so it tells nothing alone. On such a disk no program can be written.
bool IsProgram(const Place& place);
bool IsRunningProgram(const Place& place); // under any of its names

// A file is there, but its folder shows it by another name only, as some disks do: "ARCHIV~1.INI".
bool IsHiddenName(const Place& place);

} // namespace Platform
