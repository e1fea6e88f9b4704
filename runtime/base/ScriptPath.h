// The one gate for every file name that comes from a game: from its scripts, databases, maps and zip
// archives. It judges the real path, after following links. Only the gate can make the two path types below,
// and the file functions of GameFiles.h take nothing else.
//
// A game may only use files in its own folder, and in the data folder if the command line names one. It can
// never change what could be run (the player, other programs, shared libraries), the file of the player's
// archive keys, or anything below its folder that is hidden by a "." at the start of a name: other programs
// keep settings there, and some of those are commands. A file may be named by an ending alone, such as
// ".txt", but never "HEAD", which makes a folder a git repository.
#pragma once

#include "platform/system/Places.h"
#include "runtime/dictionary/MessageText.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Tarnel {

// Opens the folders that games may use: the game's own, and the data folder if the command line names one. An
// archive in place of that folder is only read. Call it once they are known, before the gate judges the first
// name.
void HoldGameFolders();

class ReadablePath {
public:
    // Absolute, with "/", in the spelling of the disk. Ends with "/" if the given name did or was empty.
    const std::string& Text() const { return path; }
    operator std::string_view() const { return path; }

private:
    friend class PathGate;
    explicit ReadablePath(std::string judged) : path(std::move(judged)) {}

    std::string path;
};

// Stays valid after the check: links and folders that change later can't redirect it. A name that ends with a
// separator is a folder's, and so is "HEAD": the folder can be created, but no file can be written there.
class WritablePath {
public:
    std::string Text() const { return content.Path(); }        // absolute, without links
    const Platform::Place& Content() const { return content; } // the file that writing changes
    const Platform::Place& Entry() const { return entry; } // what deleting and renaming change, even a link

private:
    friend class PathGate;
    WritablePath(Platform::Place judged, Platform::Place name)
        : content(std::move(judged)), entry(std::move(name)) {}

    Platform::Place content, entry;
};

// Applies the rules without reporting refusals. Create it on the main thread; its functions can be called
// from any thread. Relative paths start in the game's folder.
class PathGate {
public:
    PathGate();

    std::optional<ReadablePath> ToRead(std::string_view path) const;
    std::optional<WritablePath> ToWrite(std::string_view path) const;

private:
    std::string Absolute(std::string_view path) const;

    std::string gameFolder, archiveExtension;
};

// Check a file name from a script (compiled text), relative to the game's folder. A refused name is reported
// and gives nothing. `ScriptPathToRead` reports absolute names and ".." in test play only.
std::optional<ReadablePath> ScriptPathToRead(std::string_view name);
std::optional<WritablePath> ScriptPathToWrite(std::string_view name);

// Checks the name of a picture, sound, mask, movie or map, relative to the data folder; "../" may lead up
// into the game's folder. A refused name is reported and gives nothing.
std::optional<ReadablePath> DataPath(std::string_view name);

// True for the data folder and for everything below it, in any letter case, even if the folder doesn't exist.
bool LiesInDataFolder(const WritablePath& path);

// Whether a script may spell a path like this. Names of files to read may also contain "%" and "./".
bool IsSafeRelativePath(std::string_view path);
bool IsSafeToRead(std::string_view path);

// Whether a part of the path begins with ".", as in ".git/config".
bool HasHiddenPart(std::string_view path);

// Replaces compiled and doubled backslashes by single ones.
std::string NormaliseScriptPath(std::string_view name);

constexpr MessageKey PathRefusal =
    "エラー：ゲームフォルダ外部にはファイル出力/読込はできません([./]も使えません)";
void ReportRefusedPath(std::string_view name);
void ReportMisspelledPath(); // in test play only

} // namespace Tarnel
