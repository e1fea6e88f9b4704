// The one gate for every file name that comes from a game: of scripts, databases, maps and zip archives.
// It judges where a path really leads, after links. Only the gate makes the two types below, and the file
// calls of GameFiles.h take nothing else.
//
// Inside is the game's folder, and the data folder if the command line names it. A game never changes what
// could be run: the program, a file with an execute bit, a shared library; nor the program's keys.
#pragma once

#include "runtime/dictionary/MessageText.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Tarnel {

class ReadablePath {
public:
    const std::string& Text() const { return path; } // absolute, with "/", in the spelling of the disk
    operator std::string_view() const { return path; }

protected:
    friend class PathGate;
    explicit ReadablePath(std::string judged) : path(std::move(judged)) {}

private:
    std::string path;
};

// May also be created and changed; see `MayBeRemoved`.
class WritablePath : public ReadablePath {
    friend class PathGate;
    using ReadablePath::ReadablePath;
};

// The rules alone, without reports. Make it on the main thread; any thread may ask it. Paths are absolute, or
// start in the game's folder.
class PathGate {
public:
    PathGate();

    std::optional<ReadablePath> ToRead(std::string_view path) const;
    std::optional<WritablePath> ToWrite(std::string_view path) const;

    // For what the player itself keeps there: settings, logs, screenshots. An execute bit, as some disks
    // leave it on every file, stops it only behind a link.
    std::optional<WritablePath> ToWriteOwn(std::string_view path) const;

private:
    std::string Absolute(std::string_view path) const;
    bool Holds(std::string_view path) const;

    std::string gameFolder, archiveExtension;
    std::vector<std::string> roots;
};

// Downloads and logs use their paths long after the gate has judged them, so nothing may be deleted or
// renamed that would make a path lead elsewhere: no folder, no link to one, and no file that hides a
// namesake.
bool MayBeRemoved(const WritablePath& path);

// A name that a script gives (compiled text), from the game's folder on. Nothing after a report; a name to
// read that is merely spelled wrongly is reported in test play only.
std::optional<ReadablePath> ScriptPathToRead(std::string_view name);
std::optional<WritablePath> ScriptPathToWrite(std::string_view name);

// A picture, sound, mask, movie or map, from the data folder on; "../" may climb into the game's folder.
// Nothing after a report.
std::optional<ReadablePath> DataPath(std::string_view name);

// How scripts must spell names. Reading allows more: "%" and "./".
bool IsSafeRelativePath(std::string_view path);
bool IsSafeToRead(std::string_view path);

std::string NormaliseScriptPath(std::string_view name); // compiled and doubled backslashes become single ones

constexpr MessageKey PathRefusal =
    "エラー：ゲームフォルダ外部にはファイル出力/読込はできません([./]も使えません)";
void ReportRefusedPath(std::string_view name);
void ReportMisspelledPath(); // in test play only

} // namespace Tarnel
