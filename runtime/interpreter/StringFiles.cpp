/*
 * Reads and writes files for string commands, turning names from scripts into checked paths and
 * file bytes into UTF-8 text or back. The readers take the name from `text` and put the answer in
 * its place. A missing file counts as an answer, "<NoFile>" with true, whereas a refused path
 * gives false.
 */
#include "runtime/interpreter/StringFiles.h"

#include "library/text/Base64.h"
#include "platform/system/CodePages.h"
#include "platform/system/Files.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/message/MessageCompiler.h"
#include "runtime/saves/SaveFiles.h"

#include <algorithm>

namespace Tarnel {
namespace {

constexpr std::string_view Utf8Signature = "\xEF\xBB\xBF";

bool IsUtf8Game() { return Game().basicData.isUtf8 == 1; }

// Editor files must not be overwritten by the game itself.
bool IsGameData(const WritablePath& path) {
    // The stars on both sides let the part stand anywhere in the path, so "BasicData/x.dat.txt"
    // counts as game data too.
    const auto has = [&](std::string_view part) {
        return Platform::MatchesPattern(path.Content().below, "*" + std::string(part) + "*");
    };
    return has("BasicData/") && (has(".dat") || has(".project"));
}

} // namespace

bool ReadScriptTextFile(int coding, std::string& text) {
    const auto path = ScriptPathToRead(text);
    if (!path) return false;
    const auto bytes = ReadGameFile(*path);
    if (!bytes) {
        text = "<NoFile>";
        return true;
    }
    // The text ends at the first zero byte: 41 42 00 43 gives "AB".
    text.assign(bytes->begin(), std::find(bytes->begin(), bytes->end(), uint8_t(0)));
    // With DetectCoding, bytes that aren't valid UTF-8 are taken to be in the game's code page.
    const bool isOther = coding == DetectCoding ? !IsValidUtf8(text) : coding == GameCoding;
    // A signature outweighs `coding` in a UTF-8 game. In other games everything is converted,
    // whatever `coding` says.
    if ((isOther && !text.starts_with(Utf8Signature)) || !IsUtf8Game())
        text = Platform::CodePageToUtf8(text, Game().basicData.CodePage());
    // The signature goes last because the test above needs it.
    if (text.starts_with(Utf8Signature)) text.erase(0, Utf8Signature.size());
    return true;
}

bool ReadScriptFileAsBase64(std::string& text) {
    const auto path = ScriptPathToRead(DecompileMessageText(text));
    if (!path) return false;
    const auto bytes = ReadGameFile(*path);
    text = bytes ? ReRuv::EncodeBase64(*bytes) : "<NoFile>";
    return true;
}

bool ListScriptFolder(std::string& text) {
    const std::string name = DecompileMessageText(text);
    if (!IsSafeRelativePath(name)) {
        if (Game().values.testPlayFlag)
            ShowRuntimeError(
                GetMessageText("[文字列操作] ﾃｽﾄ専用ｴﾗｰ:絶対ｱﾄﾞﾚｽ指定か上位ﾌｫﾙﾀﾞ指定(..)が行われています。"),
                name, ExecutionPointText());
        return false;
    }
    const std::optional<ReadablePath> folder = ScriptPathToRead(name);
    if (!folder) return false;
    // Nothing under that name is an error and stores nothing; a name that exists but isn't a
    // folder is answered with "<<ERROR>>".
    if (!Platform::GetFileInfo(*folder)) {
        ShowRuntimeError(GetMessageText("【文字列操作】指定されたフォルダが存在しません。"), name,
                         ExecutionPointText());
        return false;
    }
    if (!Platform::FolderExists(*folder)) {
        text = "<<ERROR>>";
        return true;
    }
    text.clear();
    for (const Platform::FileInfo& entry : Platform::ListFolder(*folder)) {
        // The line break goes between names only, so an empty folder gives an empty text.
        if (!text.empty()) text += "\n";
        text += entry.name;
    }
    return true;
}

void WriteScriptFile(bool withSignature, const std::string& name, const std::string& content) {
    if (name.empty() && Game().values.testPlayFlag) {
        ShowRuntimeError(
            GetMessageText(
                "[文字列操作] テスト専用エラー:書き込み先が空欄です。ファイル出力しませんでした。"),
            ExecutionPointText());
        return;
    }
    const std::string relative = DecompileMessageText(name);
    if (!IsSafeToRead(relative)) return ReportMisspelledPath();
    const auto path = ScriptPathToWrite(relative);
    if (!path) return;
    if (IsGameData(*path)) {
        ShowRuntimeError(GetMessageText("【文字列操作】Basicdataと名の付くフォルダ内に.datや."
                                        "projectファイルを出力することはできません。"),
                         relative, ExecutionPointText());
        return;
    }

    std::string text = DecompileMessageText(content);
    if (!IsUtf8Game()) text = TextInCodePage(text, Game().basicData.CodePage());
    // The signature is added after the conversion, so that its three bytes reach the file
    // unchanged, and it is not doubled if the text already begins with it.
    if (withSignature && !text.starts_with(Utf8Signature)) text.insert(0, Utf8Signature);
    if (WriteGameFile(*path, ReplaceAll(text, "\n", "\r\n")))
        ForgetSaves(*path);
    else
        ShowRuntimeError(GetMessageText("【テキスト出力】 ファイルを出力できませんでした。"),
                         GetMessageText("フォルダが存在しないか、アクセス制限されている可能性があります"),
                         relative);
}

} // namespace Tarnel
