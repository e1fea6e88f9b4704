/*
 * Finds the game's folder and prepares the archive library for its data. `OpenGameData` looks for
 * a key, detects the form of the single archive or the data folder, examines the archives inside a
 * folder, and then settles which key the form needs. A refusal shows a message and returns before
 * the library is set up at the end. The steps share the folder path and archive extension in
 * `GameValues`, so these must be right before a path is built from them.
 */
#include "runtime/shell/GameData.h"

#include "library/files/Archives.h"
#include "library/text/FormatText.h"
#include "platform/desktop/Dialogs.h"
#include "platform/system/Files.h"
#include "platform/system/Process.h"
#include "platform/system/RealPaths.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/data/DataForm.h"
#include "runtime/dictionary/MessageText.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Tarnel {
namespace {

enum KeyFilePlace { InDataFolder = 0, BesideTheGame = -1 };

// "Data/" becomes "Data", so that an extension can be appended. A text of separators only becomes
// empty, because npos + 1 is 0.
std::string_view WithoutSeparator(std::string_view folder) {
    return folder.substr(0, folder.find_last_not_of("/\\") + 1);
}

// `folder` must end with a separator, since the name is appended directly. Either the data folder
// itself or one archive with a known extension in its place is enough.
bool GameLiesIn(const std::string& folder, std::string_view dataFolderName) {
    const std::string data = folder + std::string(WithoutSeparator(dataFolderName));
    return Platform::FolderExists(data) ||
           std::any_of(std::begin(ArchiveExtensions), std::end(ArchiveExtensions),
                       [&](std::string_view extension) {
                           return Platform::FileExists(data + std::string(extension));
                       });
}

// A link counts as leading out only when the path gate refuses to read it; other links are treated
// like plain files.
bool IsLinkOut(std::string_view path) { return Platform::IsLink(path) && !PathGate().ToRead(path); }

// Reports a link that leads out as missing, so its target is never examined.
int FormOfData(const std::string& archive) {
    return IsLinkOut(archive) ? DataMissing : DetectDataForm(archive);
}

// Whether the player could open the data with "-f". Tries it, so the start must end here.
bool WouldOpenWhenNamed(const std::string& archive) {
    // If the folder was already named, a second try could change nothing. Otherwise the flag stays
    // set, and the folders are held again so that the look below goes by it.
    if (std::exchange(Game().values.dataFolderIsNamed, true)) return false;
    HoldGameFolders();
    return FormOfData(archive) != DataMissing;
}

// Returns false in every case, so that a caller can show the message and fail in one statement.
// The untranslated text is the key of the message; the names are filled in after the translation.
template <class... Names>
bool Refuse(MessageKey text, const Names&... names) {
    Platform::ShowMessage(Platform::DialogKind::Ok, "Error!",
                          ReRuv::FormatText(GetMessageText(text), names...));
    return false;
}

// Examines the archives inside the data folder and returns the form of the last one. Nothing, after a
// message, when one can't be read or their key versions differ.
std::optional<int> ExamineArchivesInFolder(std::string& lastArchive) {
    const GameValues& values = Game().values;
    int form = DataFolder, keyVersion = 0;
    std::string keyVersionFile;
    for (const Platform::FileInfo& file :
         Platform::ListFolder(values.dataFolderPath, "*" + values.archiveExtension)) {
        if (file.isFolder || IsLinkOut(values.dataFolderPath + file.name)) continue;
        form = DetectDataForm(values.dataFolderPath + file.name);
        // Built from the folder's name, not its path: the caller uses it only in messages from
        // here on.
        lastArchive = values.dataFolderName + file.name;
        if (form == DataUnknownKey) {
            Refuse("以下の暗号化データは、現在の Tarnel "
                   "では\r\n動作させられない未知のバージョンのため読み込めません。\r\n"
                   "起動を中断します。\r\n\r\n %s",
                   file.name);
            return std::nullopt;
        }
        if (form == DataOldArchive) {
            Refuse("以下の暗号化データは、古すぎるフォーマットのため\r\n読み込むことができませんでした。\r\n"
                   "起動を中断します。\r\n\r\n %s",
                   file.name);
            return std::nullopt;
        }
        // Forms without a key version take no part in the comparison, so such archives may lie
        // beside those of one key version.
        if (form < DataKey10) continue;
        if (keyVersion != 0 && keyVersion != form) {
            Refuse("以下の2つの暗号化データの種類が異なります。\r\n"
                   "暗号化のバージョンが統一されていなければデータを読み込むことはできません。\r\n"
                   "起動を中断します。\r\n\r\n %s\r\n\r\n %s",
                   keyVersionFile, file.name);
            return std::nullopt;
        }
        keyVersion = form;
        keyVersionFile = file.name;
    }
    // Still `DataFolder` when no archive was found, which the caller accepts as a folder of plain
    // files.
    return form;
}

// Looks at the single archive, or else at all archives in the data folder.
bool DataNeedsKey() {
    const GameValues& values = Game().values;
    // The single archive decides alone when it exists; the folder is not looked at then.
    if (Platform::FileExists(SingleArchivePath())) return ArchiveNeedsKey(SingleArchivePath());
    return std::ranges::any_of(
        Platform::ListFolder(values.dataFolderPath, "*" + values.archiveExtension),
        [&](const Platform::FileInfo& file) { return ArchiveNeedsKey(values.dataFolderPath + file.name); });
}

std::string KeyListPath() { return Platform::ProgramFolder() + "/ArchiveKeys.ini"; }

// The keys of older archives are in a file beside the program, one key version per line: "12=key".
std::string KeyOfVersion(int version) {
    // A missing list reads as empty, so no version has a key.
    const auto file = Platform::ReadWholeFile(KeyListPath()).value_or(std::vector<uint8_t>());
    // The added line break lets the first line be found like the others. Searching with it also
    // keeps "12=" from matching inside "112=".
    const std::string text = "\n" + std::string(file.begin(), file.end());
    const std::string name = "\n" + std::to_string(version) + "=";
    const size_t found = text.find(name);
    if (found == std::string::npos) return {};
    const size_t start = found + name.size();
    // The key ends at the first line break of either kind, or at the end of the file.
    return text.substr(start, std::min(text.find_first_of("\r\n", start), text.size()) - start);
}

} // namespace

std::string FindGameFolder(std::string_view dataFolderName) {
    const std::string programFolder = Platform::ProgramFolder() + "/";
    return GameLiesIn(programFolder, dataFolderName) ? programFolder : Platform::StartFolder() + "/";
}

std::string SingleArchivePath() {
    return std::string(WithoutSeparator(Game().values.dataFolderPath)) + Game().values.archiveExtension;
}

bool OpenGameData() {
    GameValues& values = Game().values;
    // Comes before any use of `SingleArchivePath`, which needs the archive extension.
    std::string key = FindGameArchiveKey(BesideTheGame, values.archiveExtension);
    HoldGameFolders(); // again, because the extension of the archives is known only now
    std::string archive = SingleArchivePath();

    int form = FormOfData(archive);
    if (form == DataMissing && WouldOpenWhenNamed(archive))
        return Refuse(
            "以下のゲームデータはゲームフォルダの外へのリンクです。\r\n"
            "開くには、起動コマンドの最後に「-f Data」を付けて下さい。起動を中止します。\r\n\r\n %s",
            values.dataFolderPath);
    if (form == DataMissing)
        return Refuse("以下のゲームデータのフォルダが見つかりませんでした、起動を中止します。\r\n\r\n %s",
                      values.dataFolderPath);
    if (form == DataUnknownKey)
        return Refuse("以下のゲームデータの読み込みに失敗しました。起動を中止します。\r\n\r\n %s", archive);
    // A folder says nothing about its archives, so from here on the form is that of the last
    // archive inside, if there is one.
    if (form == DataFolder) {
        const std::optional<int> inside = ExamineArchivesInFolder(archive);
        if (!inside) return false;
        form = *inside;
    }
    // For these versions the list replaces whatever key was found beside the game. An empty key is
    // refused only if some archive needs one.
    if (form >= DataKey10 && form <= DataKey12) {
        // The number of the form is also the version at the start of the line in the list.
        key = KeyOfVersion(form);
        if (key.empty() && DataNeedsKey())
            return Refuse("ゲームデータ %s を開く鍵がありません。起動を中止します。\r\n\r\n"
                          "%s に「%d=」で始まる行が必要です。",
                          archive, KeyListPath(), form);
    }
    // The data folder is searched only when no key was found beside the game.
    if (form == DataKey1000 && key.empty()) key = FindGameArchiveKey(InDataFolder, values.archiveExtension);
    if (form == DataNoArchive || form == DataOldArchive)
        return Refuse("以下のゲームデータが古すぎるバージョンで読み込めないか、\r\n"
                      "ゲームデータと認識できませんでした。起動を中止します。\r\n\r\n %s",
                      archive);

    ReRuv::EnableArchives(true);
    // Drops the first character, the dot. The extension must not be empty here, or `substr`
    // throws.
    ReRuv::SetArchiveExtension(std::string_view(values.archiveExtension).substr(1));
    ReRuv::SetArchiveKeyString(key);
    ReRuv::SetPlainFileFirst(false);
    std::fill(key.begin(), key.end(), '\0');
    return true;
}

} // namespace Tarnel
