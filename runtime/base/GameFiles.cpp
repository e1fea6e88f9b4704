/*
 * Reads, writes, copies, deletes and moves the game's files. Functions that take a ReadablePath or
 * WritablePath rely on the caller having asked PathGate; those that take plain text ask it
 * themselves. Failures come back as false or as an empty result, and only WriteTextFile also tells
 * the player.
 */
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
    return CreateFoldersForPath(path) && Platform::WriteWholeFile(path.Content(), bytes);
}

bool WriteGameFile(const WritablePath& path, std::string_view text) {
    return CreateFoldersForPath(path) && Platform::WriteWholeFile(path.Content(), text);
}

// The whole file passes through memory, and a source that can't be read leaves the target
// untouched. Unlike WriteGameFile, this doesn't call CreateFoldersForPath.
bool CopyGameFile(const ReadablePath& from, const WritablePath& to) {
    const auto bytes = Platform::ReadWholeFile(from);
    return bytes && Platform::WriteWholeFile(to.Content(), *bytes);
}

bool DeleteGameFile(const WritablePath& path) { return Platform::DeleteFile(path.Entry()); }

bool CreateGameFolder(const WritablePath& path) {
    Platform::Place folder = path.Content();
    // PathGate keeps the separator of a name given as a folder, so "Save/" has to become "Save"
    // here.
    if (folder.below.ends_with('/')) folder.below.pop_back();
    return Platform::CreateFolder(folder);
}

bool CreateFoldersForPath(const WritablePath& path) { return Platform::CreateFoldersAbove(path.Content()); }

bool WriteTextFile(std::string_view path, std::string_view text) {
    const std::optional<WritablePath> own = PathGate().ToWrite(path);
    // Pass text with bare "\n": a "\r\n" in it would come out as "\r\r\n". A refused path and a
    // failed write end in the same message.
    if (own && Platform::WriteWholeFile(own->Content(), ReplaceAll(text, "\n", "\r\n"))) return true;
    Platform::ShowMessage(
        Platform::DialogKind::Ok, GetMessageText("書き込みエラー"),
        ReRuv::FormatText(GetMessageText("%sに書き込めませんでした。\r\nアクセス権限などをご確認下さい。"),
                          path));
    return false;
}

bool MoveFolderTree(std::string_view from, std::string_view to) {
    const PathGate gate;
    const std::optional<WritablePath> source = gate.ToWrite(from), target = gate.ToWrite(to);
    // A target that equals the source or lies below it is refused, since the move would run into
    // its own results. The added "/" keeps apart names that only begin alike: "Save2/" doesn't
    // start with "Save/".
    if (!source || !target || !Platform::FolderExists(source->Text()) ||
        (target->Text() + "/").starts_with(source->Text() + "/"))
        return false;
    // Each level of the recursion makes its own target folder before it goes deeper, so the folder
    // above exists by then.
    CreateGameFolder(*target);
    for (const Platform::FileInfo& entry : Platform::ListFolder(source->Text())) {
        const std::string old = source->Text() + "/" + entry.name, moved = target->Text() + "/" + entry.name;
        if (entry.name.starts_with('.') || Platform::IsLink(old)) continue;
        if (entry.isFolder) {
            if (!MoveFolderTree(old, moved)) return false;
            // The recursion has moved out everything but the skipped links and dot names. Whether
            // the removal works doesn't affect the result.
            Platform::RemoveFolder(source->Content().Inside(entry.name));
        } else {
            // Each file passes the gate by itself, because a folder that may be changed can hold
            // files that may not, such as "x.so". Files moved before a refusal stay in the new
            // place.
            const std::optional<WritablePath> file = gate.ToWrite(old), place = gate.ToWrite(moved);
            if (!file || !place || !Platform::MoveFileOver(file->Entry(), place->Content())) return false;
        }
    }
    return true;
}

} // namespace Tarnel
