/*
 * Runs the script commands for screenshots, folders, file copies and deletions, the extra wait,
 * tile images and restarting. Two commands share the helpers: CmdFileOperation and CmdSystemExtra,
 * each choosing by argument 1. Names pass through ScriptPathToRead or ScriptPathToWrite before a
 * file is touched, and an empty result ends the work. Changes to files must also be matched in
 * memory: cached saves are flushed before a copy and forgotten after a copy or deletion, and
 * SaveScreen releases cached images of the file it wrote.
 */
#include "library/graphics/GraphPixels.h"
#include "library/text/ParseNumber.h"
#include "library/window/MainWindow.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/Shutdown.h"
#include "runtime/base/TextConversion.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/saves/SaveFiles.h"

#include <algorithm>

namespace Tarnel {
namespace {

enum FileOperation { SaveJpeg, MakeFolder, CopyFile, DeleteFile, SavePng, ExtraWait };

// Values follow on from the last one given, so these are 14, then 16 to 20; 15 has no name and
// falls to the default branch.
enum SystemOperation { Restart = 14, MakeFolderToo = 16, SaveJpegToo, CopyFileToo, Nothing, SetTileImage };

constexpr int ScriptJpegQuality = 85, SystemJpegQuality = 95;
constexpr int32_t LargestTileIndex = 65535; // the last tile that a tile set can hold

std::string Name(const Game_Interpreter& self, const EventCommand& command, int text) {
    return CompileText(self, command.text(text), MessageMode::ValuesOnly);
}

// Drops the cached image of a changed file, so that pictures show the new one.
void ForgetImage(const std::string& name) {
    const std::string path = ReplaceAll(name, "\\", "/"), &dataFolder = Game().values.dataFolderName;
    const bool inData = path.starts_with(dataFolder);
    // An image can be cached under more than one spelling of its path. With a data folder name of
    // "Data/", the name "Data\a.png" releases "Data/a.png" and then "a.png". A name outside the
    // folder is released with "../" in front.
    Game().pictureImages.ReleaseCachedImage(inData ? path : "../" + name);
    if (inData) Game().pictureImages.ReleaseCachedImage(path.substr(dataFolder.size()));
}

ReRuv::IntRect WholeScreen() { return {0, 0, Game().values.screenWidth, Game().values.screenHeight}; }

// An empty buffer means the encoding gave nothing, and counts as a failure without creating a
// file.
bool SavePicture(const WritablePath& path, const std::vector<uint8_t>& file) {
    return !file.empty() && Platform::WriteWholeFile(path.Content(), file);
}

void SaveScreen(const std::string& name, bool png) {
    const auto path = ScriptPathToWrite(name);
    if (!path) return;
    // Success drops the cached image and leaves, so the error below is reached only when encoding
    // or writing failed.
    if (SavePicture(*path,
                    png ? ScreenAsPng() : ReRuv::EncodeDrawTargetAsJpeg(WholeScreen(), ScriptJpegQuality)))
        return ForgetImage(name);
    ShowRuntimeError(GetMessageText("スクリーンショットの保存に失敗しました."), name, ExecutionPointText());
}

void MakeScriptFolder(const std::string& name) {
    if (const auto path = ScriptPathToWrite(name)) CreateGameFolder(*path);
}

// False only when the copy itself failed.
bool CopyScriptFile(const std::string& source, const std::string& destination) {
    // The source is normalised before the check, so the check sees the path in its script-path
    // form. A refusal is reported here and returns true, which keeps the caller from adding a copy
    // error.
    if (!IsSafeRelativePath(NormaliseScriptPath(source))) {
        ReportRefusedPath(source);
        return true;
    }
    const auto from = ScriptPathToRead(source);
    // The destination is looked up only once the source can be read.
    const auto to = from ? ScriptPathToWrite(destination) : std::nullopt;
    if (!to) return true;
    FlushSaveSlotCache(); // the file may be a save that the script has just changed
    if (!CopyGameFile(*from, *to)) return false;
    // Runs only after the copy succeeded, so a failed copy leaves the remembered saves in place.
    ForgetSaves(*to);
    return true;
}

void DeleteScriptFile(const std::string& name) {
    const auto path = ScriptPathToWrite(name);
    if (!path) return;
    // A path may be writable and still not deletable: anything in the data folder is refused here
    // with a message.
    if (LiesInDataFolder(*path))
        ShowRuntimeError(
            GetMessageText("Dataフォルダ内の操作、または上位フォルダ(../)や(./)の指定はできません。"), name,
            ExecutionPointText());
    else if (DeleteGameFile(*path))
        ForgetSaves(*path);
}

// Returns the text before the separator and removes both from `text`. Without a separator it returns the
// whole text, which `text` keeps if `keepWithoutSeparator` is set.
std::string CutField(std::string& text, char separator, bool keepWithoutSeparator) {
    // With no separator, find gives npos and substr returns the whole text.
    const size_t end = text.find(separator);
    const std::string field = text.substr(0, end);
    if (end != std::string::npos)
        text.erase(0, end + 1);
    else if (!keepWithoutSeparator)
        text.clear();
    return field;
}

// Reads an entry "image=>tile,offset x,offset y/frame count,wait per frame". "RESET" clears the table.
void SetTileImageEntry(const std::string& text) {
    auto& table = Game().map.mapSettingTable;
    if (text == "RESET") return table.clear();
    const size_t arrow = text.find("=>");
    if (arrow == std::string::npos)
        return ShowRuntimeError("[MapSetting Error] Not found \"=>\"", ExecutionPointText());
    // Each CutField call eats the front of this string, so the order of the calls is the order of
    // the fields. From "a.png=>5,2,3/4,10" they take tile 5, offsets 2 and 3, 4 frames and a wait
    // of 10.
    std::string rest = text.substr(arrow + 2);
    const int32_t tile = ReRuv::ParseDecimal(CutField(rest, ',', true));
    TileImageSetting entry{.imageFile = text.substr(0, arrow)};
    entry.offsetX = ReRuv::ParseDecimal(CutField(rest, ',', true));
    entry.offsetY = ReRuv::ParseDecimal(CutField(rest, '/', false));
    // Missing fields after the slash are read from an empty text; the lower bound keeps frame
    // count and wait at 1 or more.
    entry.frameCount = std::max(1, ReRuv::ParseDecimal(CutField(rest, ',', false)));
    entry.frameWait = std::max(1, ReRuv::ParseDecimal(CutField(rest, ',', false)));
    if (tile < 1 || tile > LargestTileIndex) return;
    // Tile n is stored in slot n + 1, so the table needs n + 2 entries. For tile 5 a short table
    // grows to 7 and slot 6 is filled. The range check above comes first, as it bounds both the
    // index and the growth.
    if (table.size() <= size_t(tile) + 1) table.resize(tile + 2);
    table[tile + 1] = entry;
    Game().values.tileTablesChanged = true;
}

} // namespace

bool CmdFileOperation(Game_Interpreter& self, const EventCommand& command) {
    switch (command.arg(1)) {
    case SaveJpeg:
    case SavePng: SaveScreen(Name(self, command, 0), command.arg(1) == SavePng); break;
    case MakeFolder: MakeScriptFolder(Name(self, command, 0)); break;
    case CopyFile: {
        const std::string source = Name(self, command, 0), destination = Name(self, command, 1);
        if (!CopyScriptFile(source, destination))
            ShowRuntimeError(GetMessageText("ファイルのコピーに失敗しました。"),
                             source + " => " + destination, ExecutionPointText());
        break;
    }
    case DeleteFile: DeleteScriptFile(Name(self, command, 0)); break;
    case ExtraWait: {
        // The operand is added to the current wait and may be negative. Summing in 64 bits keeps
        // large values from overflowing before the clamp to 0..INT32_MAX.
        const int64_t wait = int64_t(Game().values.extraWaitMs) + ReadIntOperand(self, command.arg(2));
        Game().values.extraWaitMs = int(std::clamp<int64_t>(wait, 0, INT32_MAX));
        break;
    }
    }
    return true;
}

bool CmdRestartGame(Game_Interpreter&, const EventCommand&) {
    // Cached save changes are written before the program ends or restarts, since neither branch
    // comes back to do it.
    FlushSaveSlotCache();
    if (Scripts().windowClosed == 0 && !ReRuv::IsMainWindowClosed())
        RestartProgram();
    else
        QuitProgram(); // the player is waiting for the end
    return false;
}

bool CmdSystemExtra(Game_Interpreter& self, const EventCommand& command) {
    switch (command.arg(1)) {
    // Passes on false, unlike the other operations, which end with true.
    case Restart: return CmdRestartGame(self, command);
    // The folder name is used as written in the command, without the text compilation that Name
    // performs.
    case MakeFolderToo: MakeScriptFolder(command.text(0)); break;
    case SaveJpegToo:
        if (const auto path = ScriptPathToWrite(Name(self, command, 0)))
            SavePicture(*path, ReRuv::EncodeDrawTargetAsJpeg(WholeScreen(), SystemJpegQuality));
        break;
    case CopyFileToo: {
        const std::string text = Name(self, command, 0);
        // Source and destination share one text here, so "a.sav>>b.sav" copies a.sav to b.sav.
        // Spaces around the arrow are not removed at this point.
        const size_t arrow = text.find(">>");
        if (arrow == std::string::npos)
            ShowRuntimeError("[Copy Error] Not found \">>\"", ExecutionPointText());
        else
            CopyScriptFile(text.substr(0, arrow), text.substr(arrow + 2));
        break;
    }
    case Nothing: break;
    case SetTileImage: SetTileImageEntry(Name(self, command, 0)); break;
    default:
        ShowRuntimeError(GetMessageText("起動エラー"), GetMessageText("この処理はここでは使用できません。"));
    }
    return true;
}

} // namespace Tarnel
