/*
 * Takes the player from the command line to loaded databases, and closes it again. StartPlayer
 * works in a fixed order: the folders come first, then the game's data, then the screen and window
 * settings, and only then the library with its window; the pictures, fonts and archives need that
 * library. "Game.ini" also serves as a mark: 1 is written before the risky part and 0 after it, so
 * the next start can tell that this one failed. The fonts and archives added on the way are noted
 * in `shellState`, and ClosePlayer gives them back.
 */
#include "runtime/shell/Startup.h"

#include "library/core/Log.h"
#include "library/core/Time.h"
#include "library/files/Archives.h"
#include "library/font/TextCalls.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Masks.h"
#include "library/graphics/Screen.h"
#include "library/input/InputCalls.h"
#include "library/sound/SoundApi.h"
#include "library/sound/SoundSystem.h"
#include "library/start/Library.h"
#include "library/text/CharCodes.h"
#include "library/text/FormatText.h"
#include "library/window/ActiveWait.h"
#include "library/window/Displays.h"
#include "library/window/MainWindow.h"
#include "library/window/WindowProcedure.h"
#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Window.h"
#include "platform/font/FontCatalog.h"
#include "platform/system/Clock.h"
#include "platform/system/Files.h"
#include "platform/system/Process.h"
#include "platform/system/SystemInfo.h"
#include "runtime/base/CommandLine.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseFiles.h"
#include "runtime/data/DatabaseNames.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/download/Download.h"
#include "runtime/presentation/screen/GraphicsReload.h"
#include "runtime/presentation/sound/MidiPlayer.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/GameData.h"
#include "runtime/shell/LoadingScreen.h"
#include "runtime/shell/ShellState.h"
#include "runtime/shell/WindowTitle.h"
#include "runtime/testplay/DebugWindow.h"
#include "runtime/variables/ScriptClipboard.h"

#include <algorithm>

namespace Tarnel {
namespace {

constexpr int WidestScreen = 3840, HighestScreen = 2880; // screen pixels
constexpr int LargestPreload = 128 << 20;
constexpr int64_t PauseAtExit = 100'000'000; // nanoseconds for the last sound to leave the device
constexpr int64_t LargestPreloadSum = 3'145'728'000;

void LogInTestPlay(std::string_view text) {
    if (Game().values.testPlayFlag) ReRuv::LogText(text);
}

StartOptions ApplyCommandLine() {
    GameValues& values = Game().values;
    const StartOptions options = ReadCommandLine(JoinArguments(Platform::Arguments()));
    values.testPlayFlag = options.testPlay;
    values.dataFolderIsNamed = !options.dataFolder.empty();
    // The slash belongs to the name, because later code appends file names directly, as in
    // "BasicData/Game.dat".
    if (values.dataFolderIsNamed) values.dataFolderName = options.dataFolder + "/";

    values.exeFolder = FindGameFolder(values.dataFolderName);
    values.dataFolderPath = values.exeFolder + values.dataFolderName;
    // Names that begin with `dataFolderName`, such as that of "Game.dat", are relative and depend
    // on this folder.
    Platform::SetCurrentFolder(values.exeFolder);
    HoldGameFolders();
    if (options.testPlay && Platform::FileExists(values.exeFolder + "Game_PosErrorStop.txt"))
        values.positionErrorStop = true;
    return options;
}

// Applies the settings for screen and speed from "Game.dat". Values are clamped, because the file may hold
// anything.
void ApplyBasicData() {
    GameValues& values = Game().values;
    const BasicInfoData& data = Game().basicData;
    ReRuv::SetLoadSeparateAlphaImage(false);
    ReRuv::SetSoundVolumeCurveSwitch(data.HasFlatVolume());
    ReRuv::SetKeepRunningWhenInactive(1);

    const int chipSize = data.ChipSize();
    // Any other size leaves the default in place.
    if (chipSize == 16 || chipSize == 32 || chipSize == 40 || chipSize == 48) values.chipSize = chipSize;
    constexpr int doubledByte = 21, scaleByte = 32;
    const int width = std::max(1, data.ScreenWidth()), height = std::max(1, data.ScreenHeight());
    // Compares the number of pixels, not each side. Such a game gets scale 2, so 320 x 240 becomes
    // 640 x 480; all others take the scale from their own byte, at least 1.
    const bool doubled = data.Byte(doubledByte) == 1 && width * height == 320 * 240;
    values.screenScale = doubled ? 2 : std::max<int>(data.Byte(scaleByte), 1);
    // The limit is divided by the scale before multiplying, so the result stays a multiple of the
    // scale: at scale 7 the widest screen is 548 * 7 = 3836, not 3840.
    values.screenWidth = std::min(width, WidestScreen / values.screenScale) * values.screenScale;
    values.screenHeight = std::min(height, HighestScreen / values.screenScale) * values.screenScale;
    // The factor is the number of 60ths of a second per frame: a rate of 30 gives 2, and 60 or
    // more gives 1. A rate of 0 counts as 1 and gives 60, as do byte values from 128 on, which
    // turn negative in the cast.
    values.frameFactor = std::max(1, 60 / std::max<int>(1, int8_t(data.FrameRate())));

    const int colourBits = ReRuv::GetDesktopState().bits == 16 ? 16 : 32;
    ReRuv::SetScreenMode(values.screenWidth, values.screenHeight, colourBits, 60);
    ReRuv::SetWindowResizable(1, 1);
    ReRuv::SetFullScreenScaling(data.ScreenFilter() != 1);
    Game().state.ResetScreenDefaults();
}

void ApplySettings() {
    const int start = ReadGameIni();
    GameIniSettings& settings = Game().settings;
    ReRuv::GetDisplayCount();
    // The setting counts displays from 1 and the library from 0, so 2 becomes 1. Anything below 1
    // is passed as -1.
    ReRuv::SetUseDisplay(settings.displayNumber >= 1 ? settings.displayNumber - 1 : -1);
    ReRuv::SetVSyncWaitFlag(Platform::HasDisplay());
    // The mark of the last start is still there, so that start never got as far as writing 0. This
    // one runs in a window and tells the player what to change if it fails too.
    if (start == 1) {
        settings.windowModeFlag = 1;
        Platform::ShowMessage(
            Platform::DialogKind::Ok, GetMessageText("起動中です、初期化処理を行っています"),
            GetMessageText("前回の起動失敗を検知しました。\r\n"
                           "このあと起動に失敗した場合は、【ゲームを閉じた後】、\r\n"
                           "ゲームのフォルダにある「Game.ini」を開き、\r\n"
                           "「SoftModeFlag」の行を「SoftModeFlag=1」に書き替えてください。"));
    }
    ReRuv::ChangeWindowMode(!IsFullScreen());
    ReRuv::SelectDirect3DVersion(settings.oldDirectXUse == 1);
    ReRuv::SetUseHardwareRendering(settings.softModeFlag != 1);
    // A start with software rendering leaves no mark, since the advice above would tell the player
    // nothing new.
    if (settings.softModeFlag == 1) {
        ReRuv::SetUseDirect3D11(false);
        ReRuv::SetUsePaletteGraphs(false);
    } else {
        WriteGameIni(1); // the 1 stays in the file when the start fails
    }
}

std::string WhyNotStarted() {
    // A reason known to the platform goes first; without one, the text suggests that the game is
    // already running.
    if (const std::string& reason = Platform::WhyNoWindow(); !reason.empty())
        return ReRuv::FormatText(GetMessageText("起動に失敗しました。\r\n"
                                                "ウィンドウを開くことができません。\r\n\r\n %s"),
                                 reason);
    return std::string(GetMessageText("起動に失敗しました。\r\n"
                                      "このゲームはすでに起動している可能性があります。\r\n\r\n"
                                      "※ウィンドウが見つからない場合は、システムモニターか\r\n"
                                      "　コマンド「pkill -KILL tarnel」でプロセスを終了してください。"));
}

bool StartLibrary() {
    ReRuv::SetWindowStylePreset(FramedWindow);
    SetLoadingWindowTitle(BeforeTheWindow);
    ReRuv::SetWindowScaleRate(1, -1);
    if (ReRuv::InitLibrary() == 0) return true;
    Platform::ShowMessage(Platform::DialogKind::Ok, GetMessageText("エラー"), WhyNotStarted());
    // The player has just been told of the failure, so the mark is removed and the next start
    // doesn't warn again.
    WriteGameIni(0);
    return false;
}

void AddGameFonts() {
    GameValues& values = Game().values;
    // Only fonts that were really added enter the list, because ClosePlayer removes exactly those.
    for (const std::string& folder : {values.exeFolder, values.dataFolderPath})
        for (const char* pattern : {"*.ttf", "*.ttc"})
            for (const Platform::FileInfo& file : Platform::ListFolder(folder, pattern))
                if (const auto path = PathGate().ToRead(folder + file.name);
                    path && Platform::AddFontFile(path->Text()))
                    Game().shellState.privateFontList.push_back(path->Text());
}

void PreloadArchives() {
    GameValues& values = Game().values;
    // At most 60 percent of the free memory is used: 4,000,000,000 bytes allow 2,400,000,000. The
    // fixed limit applies above that.
    int64_t budget = std::min(Platform::AvailableMemory() / 10 * 6, LargestPreloadSum);
    const auto preload = [&](const std::string& path, int64_t size) {
        // An archive that doesn't fit is passed over, and smaller ones after it still get their
        // turn. With 200 MB left, files of 120, 100 and 50 MB load the first and the third.
        if (size <= 0 || size >= LargestPreload || size >= budget || !PathGate().ToRead(path)) return;
        budget -= size;
        if (ReRuv::PreloadArchiveFile(path) >= 0) Game().shellState.preloadedArchiveList.push_back(path);
        // Keeps the window responsive between archives, which can take long to read.
        ReRuv::ProcessWindowMessages();
    };
    const std::string single = SingleArchivePath();
    // A game packed into a single archive has no others to look for.
    if (const auto file = Platform::GetFileInfo(single); file && !file->isFolder)
        return preload(single, file->size);
    for (const Platform::FileInfo& file :
         Platform::ListFolder(values.dataFolderPath, "*" + values.archiveExtension))
        if (!file.isFolder) preload(values.dataFolderPath + file.name, file.size);
}

void WindowMessageHook(int command) {
    if (command == ReRuv::MaximizeCommand) Game().values.windowMaximized = true;
    if (command != ReRuv::RestoreCommand) return;
    Game().values.windowMaximized = false;
    // Restoring the window also gives it back its frame.
    if (ReRuv::windowState.stylePreset == BareWindow) ReRuv::SetWindowStylePreset(FramedWindow);
}

void StartMidi() {
    GameGlobals& game = Game();
    if (!game.basicData.UsesMidi()) return;
    // LoadMidiPlayer returns 0 on success. After a failure the game starts without MIDI, and
    // ClosePlayer leaves the player's list alone.
    game.values.midiAvailable = game.midi.LoadMidiPlayer() == 0;
    if (game.values.midiAvailable) return game.midi.OpenDevice(game.basicData.MidiDevice());
    Platform::ShowMessage(Platform::DialogKind::Ok, GetMessageText("初期化失敗"),
                          GetMessageText("サウンドフォントが見つかりませんでした。\r\n"
                                         "MIDI再生なしで起動します。"));
}

// What a player that was killed while it saved has left takes room from the next save.
void ClearSaveFolder() {
    if (const auto folder = PathGate().ToWrite("Save")) Platform::RemoveUnfinishedFiles(folder->Content());
}

} // namespace

bool StartPlayer() {
    GameGlobals& game = Game();
    // 0 for Japanese, 1 for any other language; set before the first text is fetched.
    game.language.index = Platform::SystemLanguage() != "ja";
    const StartOptions options = ApplyCommandLine();
    // The log is kept only in test play, and only where its file may be written.
    ReRuv::SetLogEnabled(options.testPlay && PathGate().ToWrite("Log.txt"));
    ReRuv::SetCharCodeFormat(ReRuv::Utf8);
    ReRuv::SetEnableXAudio2(1);
    LogInTestPlay("Tarnel, built from " COMMIT "\n");
    LogInTestPlay(GetMessageText("Main 初期化開始\n"));
    ReRuv::SetMainWindowIconResource(100);
    ReRuv::SetUseDirectInput(1);
    MergeDownloadWorkFolder();
    if (!OpenGameData()) return false;
    LoadBasicData(game.values.dataFolderName + "BasicData/Game.dat", true);
    LogInTestPlay(GetMessageText("ゲーム基本情報ファイル読み込み完了\n"));
    // Screen size, window mode and renderer must be set before StartLibrary opens the window.
    ApplyBasicData();
    ApplySettings();
    if (!StartLibrary()) return false;
    ClearSaveFolder(); // now that no other player runs this game

    SetLoadingWindowTitle(WindowOpened);
    LoadLoadingImages();
    FadeLoadingScreen({-100, -90, -80, -70, -60, -50, -40, -30, -20, -10, 0});
    AddGameFonts();
    PreloadArchives();
    // Unlike MoveLoadingGauge, this draws a new frame even when the game has no gauge.
    DrawLoadingScreen(7);
    ReRuv::SetWindowMessageHook(WindowMessageHook);
    ReRuv::SetGraphicsRestoreCallback(RestoreGraphicsCallback);
    ReRuv::SetGraphLoadConvertFlag(false);
    DeleteErrorLog();
    SetLoadingWindowTitle(StartDone);
    if (options.debugWindow && !IsFullScreen()) OpenDebugWindow();
    StartMidi();
    // The window and the devices are up, so the mark goes. Trouble with the databases below no
    // longer counts as a failed start.
    WriteGameIni(0);
    game.clipboard.RememberStart();
    MoveLoadingGauge(12);
    LoadDatabases();
    IndexDatabaseNames();
    MoveLoadingGauge(17);
    LogInTestPlay(GetMessageText("タイトル処理開始\n"));
    return true;
}

// RunPlayer calls this after a failed start as well, so the lists may be empty and the library may
// not be running.
void ClosePlayer() {
    GameGlobals& game = Game();
    CloseDebugWindow();
    game.download.Abort();
    for (const std::string& archive : game.shellState.preloadedArchiveList)
        ReRuv::ReleasePreloadedArchive(archive);
    ReRuv::DeleteMaskPlane();
    ReRuv::DeleteAllGraphHandles();
    ReRuv::DeleteAllSoftImages();
    ReRuv::DeleteAllFontHandles();
    ReRuv::DeleteAllSoundHandles();
    if (game.values.midiAvailable) game.midi.ClearList();
    WriteGameIni(0);
    Platform::SleepNanoseconds(PauseAtExit);
    // The font files go only after all font handles are deleted, so no handle still uses them.
    for (const std::string& font : game.shellState.privateFontList) Platform::RemoveFontFile(font);
    ReRuv::EndLibrary();
}

} // namespace Tarnel
