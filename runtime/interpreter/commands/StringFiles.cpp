/*
 * Lets scripts read text files, list folders and write files. The reading functions take a path in
 * `text` and replace it with what they found, and return false when the path is refused. Text is
 * UTF-8 inside the engine, so a game with another code page has it converted on the way in and
 * back on the way out.
 */
#include "runtime/interpreter/StringFiles.h"

#include "library/files/LibraryFiles.h"
#include "library/text/Base64.h"
#include "library/text/CharCodes.h"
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

#include <algorithm>

namespace Tarnel {
namespace {

constexpr std::string_view Utf8Signature = "\xEF\xBB\xBF";

bool IsUtf8Game() { return Game().basicData.isUtf8 == 1; }

// Editor files must not be overwritten by the game itself.
bool IsGameData(std::string path) {
    // Works on a copy in capitals, so the case of ASCII letters does not matter. The parts may
    // stand anywhere: BasicData/Game.dat matches, BasicData/log.txt does not.
    std::ranges::transform(path, path.begin(), ReRuv::AsciiUpper);
    const auto has = [&](std::string_view part) { return path.find(part) != std::string::npos; };
    return (has("BASICDATA\\") || has("BASICDATA/")) && (has(".DAT") || has(".PROJECT"));
}

} // namespace

bool ReadScriptTextFile(int coding, std::string& text) {
    const auto path = ScriptPath(text, PathUse::Read);
    if (!path) return false;
    const auto bytes = ReRuv::ReadLibraryFile(*path);
    if (!bytes) {
        // A missing file is an answer and not a failure, so the script receives this marker as its
        // text.
        text = "<NoFile>";
        return true;
    }
    // The text ends at the first zero byte, or at the end of the file when there is none.
    text.assign(bytes->begin(), std::find(bytes->begin(), bytes->end(), uint8_t(0)));
    // DetectCoding treats bytes that are not valid UTF-8 as the game's code page, GameCoding does
    // so without looking, and another coding takes them as UTF-8.
    const bool isOther = coding == DetectCoding ? !IsValidUtf8(text) : coding == GameCoding;
    if ((isOther && !text.starts_with(Utf8Signature)) || !IsUtf8Game())
        text = Platform::CodePageToUtf8(text, Game().basicData.CodePage());
    // The signature must not reach the script as part of its text.
    if (text.starts_with(Utf8Signature)) text.erase(0, Utf8Signature.size());
    return true;
}

bool ReadScriptFileAsBase64(std::string& text) {
    const auto path = ScriptPath(DecompileMessageText(text), PathUse::Read);
    if (!path) return false;
    const auto bytes = ReRuv::ReadLibraryFile(*path);
    // Encodes all bytes of the file, with no stop at a zero byte and no conversion.
    text = bytes ? ReRuv::EncodeBase64(*bytes) : "<NoFile>";
    return true;
}

bool ListScriptFolder(std::string& text) {
    const std::string name = DecompileMessageText(text);
    if (!IsSafeRelativePath(name)) {
        // Outside test play the refusal stays silent.
        if (Game().values.testPlayFlag)
            ShowRuntimeError(
                GetMessageText("[文字列操作] ﾃｽﾄ専用ｴﾗｰ:絶対ｱﾄﾞﾚｽ指定か上位ﾌｫﾙﾀﾞ指定(..)が行われています。"),
                name, ExecutionPointText());
        return false;
    }
    const std::string folder = Game().values.exeFolder + name;
    if (!Platform::GetFileInfo(folder)) {
        ShowRuntimeError(GetMessageText("【文字列操作】指定されたフォルダが存在しません。"), name,
                         ExecutionPointText());
        return false;
    }
    // Something with this name exists but is not a folder. This gives the script an error text
    // instead of a message.
    if (!Platform::FolderExists(folder)) {
        text = "<<ERROR>>";
        return true;
    }
    text.clear();
    for (const Platform::FileInfo& entry : Platform::ListFolder(folder)) {
        // The separator goes before each name but the first, so the list has no line break at its
        // end. An empty folder gives an empty text.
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
    // The path has to pass the rules for reading as well as those for writing.
    if (!ScriptPath(relative, PathUse::Read)) return; // reported to the author alone
    const auto path = ScriptPath(relative, PathUse::Write);
    if (!path) return;
    // Tests the name given by the script and not the full path, so the folder that the game lies
    // in has no influence.
    if (IsGameData(relative)) {
        ShowRuntimeError(GetMessageText("【文字列操作】Basicdataと名の付くフォルダ内に.datや."
                                        "projectファイルを出力することはできません。"),
                         relative, ExecutionPointText());
        return;
    }
    // Comes after the refusals above, so a refused name leaves no new folders behind.
    CreateFoldersForPath(*path);

    std::string text = DecompileMessageText(content);
    if (!IsUtf8Game()) text = Platform::Utf8ToCodePage(text, Game().basicData.CodePage());
    // Added after the conversion, which would otherwise treat its bytes as text. A signature that
    // is already there is not doubled.
    if (withSignature && !text.starts_with(Utf8Signature)) text.insert(0, Utf8Signature);
    if (!Platform::WriteWholeFile(*path, ReplaceAll(text, "\n", "\r\n")))
        ShowRuntimeError(GetMessageText("【テキスト出力】 ファイルを出力できませんでした。"),
                         GetMessageText("フォルダが存在しないか、アクセス制限されている可能性があります"),
                         relative);
}

} // namespace Tarnel
