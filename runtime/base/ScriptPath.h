// The one gate for every file name that comes from a game: of scripts, databases, maps and zip archives.
// It judges where a path really leads, after links. Only the gate makes the two types below, and the file
// calls of GameFiles.h take nothing else.
//
// Inside is the game's folder, and the data folder if the command line names it. A game never changes what
// could be run: the player, a program beside it, a shared library; nor the player's keys.
#pragma once

#include "platform/system/Places.h"
#include "runtime/dictionary/MessageText.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Tarnel {

// Opens the folders that are inside. Call it once they are known, before the first name is judged.
void HoldGameFolders();

class ReadablePath {
public:
    const std::string& Text() const { return path; } // absolute, with "/", in the spelling of the disk
    operator std::string_view() const { return path; }

private:
    friend class PathGate;
    explicit ReadablePath(std::string judged) : path(std::move(judged)) {}

    std::string path;
};

// A place for good: it may be used long after the gate has judged it, whatever became of the names since.
class WritablePath {
public:
    std::string Text() const { return content.Path(); }        // absolute, without links
    const Platform::Place& Content() const { return content; } // what writing changes
    const Platform::Place& Entry() const { return entry; } // what deleting and renaming change: maybe a link

private:
    friend class PathGate;
    WritablePath(Platform::Place judged, Platform::Place name)
        : content(std::move(judged)), entry(std::move(name)) {}

    Platform::Place content, entry;
};

// The rules alone, without reports. Make it on the main thread; any thread may ask it. Paths are absolute, or
// start in the game's folder.
class PathGate {
public:
    PathGate();

    std::optional<ReadablePath> ToRead(std::string_view path) const;
    std::optional<WritablePath> ToWrite(std::string_view path) const;

private:
    std::string Absolute(std::string_view path) const;

    std::string gameFolder, archiveExtension;
};

// A name that a script gives (compiled text), from the game's folder on. Nothing after a report; a name to
// read that is merely spelled wrongly is reported in test play only.
std::optional<ReadablePath> ScriptPathToRead(std::string_view name);
std::optional<WritablePath> ScriptPathToWrite(std::string_view name);

// A picture, sound, mask, movie or map, from the data folder on; "../" may climb into the game's folder.
// Nothing after a report.
std::optional<ReadablePath> DataPath(std::string_view name);

// The data folder itself and all that would lie in it, in any letter case, also when there is none.
bool LiesInDataFolder(const WritablePath& path);

// How scripts must spell names. Reading allows more: "%" and "./".
bool IsSafeRelativePath(std::string_view path);
bool IsSafeToRead(std::string_view path);

std::string NormaliseScriptPath(std::string_view name); // compiled and doubled backslashes become single ones

constexpr MessageKey PathRefusal =
    "エラー：ゲームフォルダ外部にはファイル出力/読込はできません([./]も使えません)";
void ReportRefusedPath(std::string_view name);
void ReportMisspelledPath(); // in test play only

} // namespace Tarnel
