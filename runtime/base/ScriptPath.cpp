#include "runtime/base/ScriptPath.h"

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/RealPaths.h"
#include "runtime/base/ControlCodes.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"

#include <algorithm>
#include <span>

namespace Tarnel {
namespace {

// Games must not change these files. Shared libraries are listed because they need no execute bit to be
// loaded.
constexpr std::string_view ProtectedNames[] = {"ArchiveKeys.ini", "*.so", "*.so.*"};
// A file's whole name, when a script has put it together from an empty text and an ending.
constexpr std::string_view BareEndings[] = {".sav", ".txt", ".csv", ".dat", ".png", ".jpg"};

bool Has(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

std::string_view FolderOf(std::string_view path) { return path.substr(0, path.rfind('/')); }

bool IsInside(std::string_view path) {
    const std::optional<Platform::Place> place = Platform::Place::Find(path);
    return place && place->IsHeld();
}

// Some disks know a file or folder by a second name, such as "GIT~1" for ".git".
bool HasUnlistedName(const Platform::Place& place) {
    for (size_t end = 0; end != std::string::npos;) {
        end = place.below.find('/', end + 1);
        if (Platform::IsUnlistedName({place.root, place.below.substr(0, end)})) return true;
    }
    return false;
}

// The archive that "-f" names is held as a file.
bool IsHeldArchive(const Platform::Place& place) {
    return place.below.empty() && Platform::FileExists(place.Path());
}

bool IsNamed(const Platform::Place& place, std::span<const std::string_view> patterns) {
    return std::ranges::any_of(patterns, [name = place.NameWithoutLastDots()](std::string_view pattern) {
        return Platform::MatchesPattern(name, pattern);
    });
}

bool IsHidden(const Platform::Place& place) {
    const size_t folder = place.below.size() - place.Name().size();
    return HasHiddenPart(IsNamed(place, BareEndings) ? place.below.substr(0, folder) : place.below);
}

bool MayBeChanged(const Platform::Place& place) {
    return place.IsHeld() && !IsHeldArchive(place) && !IsHidden(place) && !HasUnlistedName(place) &&
           !IsNamed(place, ProtectedNames) && !Platform::IsRunningProgram(place) &&
           !Platform::IsProgram(place);
}

template <class Path>
std::optional<Path> Reported(std::optional<Path> path, std::string_view name) {
    if (!path) ReportRefusedPath(name);
    return path;
}

} // namespace

void HoldGameFolders() {
    const GameValues& values = Game().values;
    Platform::HoldFolders({}); // what the command line names may be a link that leads out
    std::vector<std::string> folders = {values.exeFolder};
    if (values.dataFolderIsNamed) {
        const std::string data = values.dataFolderPath,
                          archive = data.substr(0, data.size() - 1) + values.archiveExtension;
        const bool hasArchive = Platform::FileExists(archive);
        // Where both exist, a game could start from the one while the other is a link that leads out.
        if (!hasArchive || !Platform::IsLink(data)) folders.push_back(data);
        if (hasArchive && !Platform::FolderExists(data)) folders.push_back(archive);
    }
    Platform::HoldFolders(folders);
}

PathGate::PathGate()
    : gameFolder(Game().values.exeFolder), archiveExtension(Game().values.archiveExtension) {}

// A name that ends in a separator is a folder's. It keeps the separator, so that it never means a file.
std::string PathGate::Absolute(std::string_view path) const {
    const std::string_view name = path.substr(path.find_last_of("/\\") + 1);
    return Platform::ResolvePath((path.starts_with('/') ? "" : gameFolder) + std::string(path)) +
           (name.empty() || name == "." ? "/" : "");
}

std::optional<ReadablePath> PathGate::ToRead(std::string_view given) const {
    std::string path = Absolute(given);
    if (!IsInside(path)) return std::nullopt;
    // Any folder on the path may come from an archive of that name, which must not be a link to the outside.
    for (std::string_view folder = FolderOf(path); folder.size() > gameFolder.size();
         folder = FolderOf(folder)) {
        const std::string archive = std::string(folder) + archiveExtension;
        if (Platform::IsLink(archive) && !IsInside(archive)) return std::nullopt;
    }
    return ReadablePath(std::move(path));
}

std::optional<WritablePath> PathGate::ToWrite(std::string_view given) const {
    const std::string path = Absolute(given);
    auto content = Platform::Place::Find(path), entry = Platform::Place::FindEntry(path);
    if (!content || !entry || !MayBeChanged(*content) || !MayBeChanged(*entry)) return std::nullopt;
    const bool isFolder = path.ends_with('/');
    // With a file of this name a folder can pass for a git repository, whose settings name commands to run.
    const bool isHead = Platform::MatchesPattern(content->NameWithoutLastDots(), "HEAD");
    if (isFolder || isHead) content = content->Inside("");
    if (isFolder) entry = entry->Inside("");
    return WritablePath(std::move(*content), std::move(*entry));
}

std::optional<ReadablePath> ScriptPathToRead(std::string_view name) {
    const std::string path = NormaliseScriptPath(name);
    if (IsSafeToRead(path)) return Reported(PathGate().ToRead(path), path);
    ReportMisspelledPath();
    return std::nullopt;
}

std::optional<WritablePath> ScriptPathToWrite(std::string_view name) {
    const std::string path = NormaliseScriptPath(name);
    return Reported(IsSafeRelativePath(path) ? PathGate().ToWrite(path) : std::nullopt, path);
}

std::optional<ReadablePath> DataPath(std::string_view name) {
    return Reported(PathGate().ToRead(Game().values.dataFolderPath + std::string(name)), name);
}

bool LiesInDataFolder(const WritablePath& path) {
    const std::string data = Platform::RealPath(Game().values.dataFolderPath).value_or("");
    return Platform::MatchesPattern(path.Content().Path() + "/", data + "/*") ||
           Platform::MatchesPattern(path.Entry().Path() + "/", data + "/*");
}

bool HasHiddenPart(std::string_view path) {
    return Has(Platform::JoinPath("/", path), "/."); // "." and ".." are gone there
}

bool IsSafeToRead(std::string_view path) {
    return !path.starts_with('/') && !path.starts_with('\\') && !Has(path, ":") && !Has(path, "..");
}

bool IsSafeRelativePath(std::string_view path) {
    return IsSafeToRead(path) && !Has(path, "%") && !Has(path, "./") && !Has(path, ".\\");
}

std::string NormaliseScriptPath(std::string_view name) {
    std::string path = ReplaceAll(name, ControlSequence(ControlOp::Backslash), "\\");
    while (Has(path, "\\\\")) path = ReplaceAll(path, "\\\\", "\\");
    return path;
}

void ReportRefusedPath(std::string_view name) {
    ShowRuntimeError(GetMessageText(PathRefusal), name, ExecutionPointText());
}

void ReportMisspelledPath() {
    if (!Game().values.testPlayFlag) return;
    ShowRuntimeError(
        GetMessageText("[文字列操作] ﾃｽﾄ専用ｴﾗｰ:絶対ｱﾄﾞﾚｽ指定か上位ﾌｫﾙﾀﾞ指定(..)が行われています。"),
        GetMessageText(PathRefusal), ExecutionPointText());
}

} // namespace Tarnel
