#include "runtime/base/GameFiles.h"

#include "library/text/FormatText.h"
#include "platform/desktop/Dialogs.h"
#include "platform/system/Files.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/TextConversion.h"
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {

bool WriteTextFile(std::string_view path, std::string_view text) {
    if (Platform::WriteWholeFile(path, ReplaceAll(text, "\n", "\r\n"))) return true;
    Platform::ShowMessage(
        Platform::DialogKind::Ok, GetMessageText("書き込みエラー"),
        ReRuv::FormatText(GetMessageText("%sに書き込めませんでした。\r\nアクセス権限などをご確認下さい。"),
                          path));
    return false;
}

bool CreateFoldersForPath(std::string_view path) {
    const std::string& gameFolder = Game().values.exeFolder;
    if (path.starts_with(gameFolder)) path.remove_prefix(gameFolder.size());
    if (path.find("..") != std::string_view::npos) return false;
    for (size_t end = 0; (end = path.find_first_of("/\\", end)) != std::string_view::npos; ++end)
        if (!Platform::CreateFolder(gameFolder + std::string(path.substr(0, end)))) return false;
    return true;
}

bool MoveFolderTree(std::string_view from, std::string_view to) {
    const std::string source = Platform::ResolvePath(from) + "/", target = Platform::ResolvePath(to) + "/";
    if (!Platform::FolderExists(source) || target.starts_with(source)) return false;
    Platform::CreateFolder(target);
    for (const Platform::FileInfo& entry : Platform::ListFolder(source)) {
        if (entry.name.starts_with('.')) continue;
        const std::string old = source + entry.name, moved = target + entry.name;
        if (entry.isFolder) {
            if (!MoveFolderTree(old, moved)) return false;
            Platform::RemoveFolder(old);
        } else {
            if (!Platform::CopyFileOver(old, moved)) return false;
            Platform::DeleteFile(old);
        }
    }
    return true;
}

} // namespace Tarnel
