#include "runtime/base/ScriptPath.h"

#include "platform/system/Files.h"
#include "platform/system/RealPaths.h"
#include "runtime/base/ControlCodes.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"

#include <algorithm>

namespace Tarnel {
namespace {

// Games must not change these files. Shared libraries are listed because they need no execute bit to be
// loaded.
constexpr std::string_view ProtectedNames[] = {"ArchiveKeys.ini", "*.so", "*.so.*"};

bool Has(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

std::string_view FolderOf(std::string_view path) { return path.substr(0, path.rfind('/')); }

bool IsInside(std::string_view path) {
    const std::optional<Platform::Place> place = Platform::Place::Find(path);
    return place && place->IsHeld();
}

bool MayBeChanged(const Platform::Place& place) {
    const auto isNamed = [name = place.Name()](std::string_view pattern) {
        return Platform::MatchesPattern(name, pattern);
    };
    return place.IsHeld() && std::ranges::none_of(ProtectedNames, isNamed) &&
           !Platform::IsHiddenName(place) && !Platform::IsRunningProgram(place) &&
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
    std::vector<std::string> folders = {values.exeFolder};
    if (values.dataFolderIsNamed) { // an archive may take its place
        const std::string data = values.dataFolderPath;
        folders.insert(folders.end(), {data, data.substr(0, data.size() - 1) + values.archiveExtension});
    }
    Platform::HoldFolders(folders);
}

PathGate::PathGate()
    : gameFolder(Game().values.exeFolder), archiveExtension(Game().values.archiveExtension) {}

std::string PathGate::Absolute(std::string_view path) const {
    return Platform::ResolvePath((path.starts_with('/') ? "" : gameFolder) + std::string(path));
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
