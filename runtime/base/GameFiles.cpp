#include "runtime/base/GameFiles.h"

#include "library/files/LibraryFiles.h"
#include "library/text/FormatText.h"
#include "platform/desktop/Dialogs.h"
#include "platform/system/Files.h"
#include "platform/system/RealPaths.h"
#include "runtime/base/TextConversion.h"
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {

std::optional<std::vector<uint8_t>> ReadGameFile(const ReadablePath& path) {
    return ReRuv::ReadLibraryFile(path);
}

std::optional<std::vector<uint8_t>> ReadFileIfInside(std::string_view name) {
    const std::optional<ReadablePath> path = PathGate().ToRead(name);
    return path ? ReadGameFile(*path) : std::nullopt;
}

bool WriteGameFile(const WritablePath& path, std::span<const uint8_t> bytes) {
    return CreateFoldersForPath(path) && Platform::WriteWholeFile(path, bytes);
}

bool WriteGameFile(const WritablePath& path, std::string_view text) {
    return CreateFoldersForPath(path) && Platform::WriteWholeFile(path, text);
}

bool CopyGameFile(const ReadablePath& from, const WritablePath& to) {
    return Platform::CopyFileOver(from, to);
}

bool DeleteGameFile(const WritablePath& path) { return MayBeRemoved(path) && Platform::DeleteFile(path); }

bool CreateGameFolder(const WritablePath& path) { return Platform::CreateFolder(path); }

bool CreateFoldersForPath(const WritablePath& path) {
    const std::string_view whole = path;
    if (Platform::FolderExists(whole.substr(0, whole.rfind('/') + 1))) return true;
    for (size_t end = 0; (end = whole.find('/', end + 1)) != std::string_view::npos;)
        if (!Platform::CreateFolder(whole.substr(0, end))) return false;
    return true;
}

bool WriteTextFile(std::string_view path, std::string_view text) {
    const std::optional<WritablePath> own = PathGate().ToWriteOwn(path);
    if (own && Platform::WriteWholeFile(*own, ReplaceAll(text, "\n", "\r\n"))) return true;
    Platform::ShowMessage(
        Platform::DialogKind::Ok, GetMessageText("書き込みエラー"),
        ReRuv::FormatText(GetMessageText("%sに書き込めませんでした。\r\nアクセス権限などをご確認下さい。"),
                          path));
    return false;
}

bool MoveFolderTree(std::string_view from, std::string_view to) {
    const PathGate gate;
    const std::optional<WritablePath> source = gate.ToWrite(from), target = gate.ToWrite(to);
    if (!source || !target || !Platform::FolderExists(*source) || Platform::LiesInside(*source, *target))
        return false;
    CreateGameFolder(*target);
    for (const Platform::FileInfo& entry : Platform::ListFolder(*source)) {
        const std::string old = source->Text() + "/" + entry.name, moved = target->Text() + "/" + entry.name;
        const bool isPlainName = !entry.name.starts_with('.') && entry.name.find('\\') == std::string::npos;
        if (!isPlainName || Platform::IsLink(old)) continue;
        if (entry.isFolder) {
            if (!MoveFolderTree(old, moved)) return false;
            Platform::RemoveFolder(old);
        } else {
            const std::optional<WritablePath> file = gate.ToWrite(old), place = gate.ToWrite(moved);
            if (!file || !place || !Platform::MoveFileOver(*file, *place)) return false;
        }
    }
    return true;
}

} // namespace Tarnel
