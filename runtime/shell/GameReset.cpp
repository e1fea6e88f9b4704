#include "runtime/shell/GameReset.h"

#include "library/core/Time.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/input/InputCalls.h"
#include "library/sound/SoundApi.h"
#include "library/window/ActiveWait.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/Session.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/Database.h"
#include "runtime/data/TileSets.h"
#include "runtime/data/VariableStore.h"
#include "runtime/input/InputState.h"
#include "runtime/input/MouseConfinement.h"
#include "runtime/input/ReplayRecorder.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/shell/FrameCounters.h"
#include "runtime/shell/GameScene.h"
#include "runtime/shell/LoadingScreen.h"
#include "runtime/shell/WindowTitle.h"
#include "runtime/variables/SystemVariables.h"

namespace Tarnel {
namespace {

constexpr int PlayerGraphicText = 7;

// The start has read "Game.dat" already, and told the player when it could not.
void ReadBasicData(bool isFirst) {
    GameGlobals& game = Game();
    const bool isRead = isFirst ? game.basicData.isUtf8 != -1
                                : LoadBasicData(game.values.dataFolderName + "BasicData/Game.dat", false);
    if (!isRead) LoadBasicData("Game.dat", !isFirst);
    game.values.screenFilterMode = game.basicData.ScreenFilter();
    game.values.keepRunningWhenInactive = game.basicData.RunsInBackground();
    ReRuv::SetKeepRunningWhenInactive(game.values.keepRunningWhenInactive);
}

void ResetSound() {
    SoundManager& sound = Game().sound;
    for (const int kind : {SoundBgm, SoundBgs, SoundEffect}) sound.Play(kind, -1, 0, 0, -1);
    for (int i = 0; i < 3; ++i) sound.UpdateFades();
    ReRuv::DeleteAllSoundHandles();
    sound.Reset();
    sound.ResizeListFlags();
}

void ResetRecording() {
    GameGlobals& game = Game();
    if (game.values.replayPlayback)
        game.replay.SetRecordedSeed();
    else
        game.replay = ReplayRecorder();
}

// Every record of the running game. The variables need the databases and the common events.
void ResetRecords() {
    GameGlobals& game = Game();
    game.session = Session();
    game.windows.Reset();
    game.transition = ScreenTransition();
    game.mouseConfinement.Reset();
    game.sound.RecordSpareSoundSlots();
    game.variables.Reset();
    game.state = SystemState();
    game.state.ResetScreenDefaults();
    game.map.Reset();
    game.player = Game_Player();
    game.player.SetGraphicFile(game.basicData.Text(PlayerGraphicText));
    game.pictures = PictureList();
    InitInput();
    constexpr int systemVariablesWithDefaults[] = {1, 2, 3, 4};
    for (const int number : systemVariablesWithDefaults) WriteSystemVariable(game.state, number, -1);
    SetFrameSkipMode(game.settings.frameSkip);
    game.saveSlots.Clear();
    ReRuv::SetMouseCursorVisible(game.state.mouseCursorShown);
}

void PrepareStartPlace() {
    GameGlobals& game = Game();
    game.session.runState = RunGame;
    MapTransfer& transfer = game.session.plans.transfer;
    transfer.pending = false;
    transfer.mapId = game.systemDatabase.ReadDatabaseValue(StartPlaceType, 0, 0);
    transfer.x = 2 * game.systemDatabase.ReadDatabaseValue(StartPlaceType, 0, 1);
    transfer.y = 2 * game.systemDatabase.ReadDatabaseValue(StartPlaceType, 0, 2);
}

} // namespace

void ReleaseGameImages() {
    GameGlobals& game = Game();
    ReRuv::SetDrawTarget(ReRuv::BackScreen);
    game.graphics.ReleaseAllGraphics();
    game.pictures.RemoveAll(true);
    game.screenImages.ReleaseCaptures();
    game.messageFonts.ResetGlyphCache();
    ReRuv::DeleteAllGraphHandles();
    game.screenMask.Reset();
}

bool ResetGame(Game_Scene& scene, bool isFirst) {
    GameGlobals& game = Game();
    game.values.gameLoadedThisFrame = game.values.titleRestartPending = game.values.reloadMapOnReset = 0;
    FreeLoadingImages();
    ReleaseGameImages();
    LoadLoadingImages();
    if (!isFirst) FadeLoadingScreen({-100, -67, -34, -1});
    DrawLoadingScreen(20);
    ReadBasicData(isFirst);
    DrawLoadingScreen(30);

    game.commonEvents = CommonEventList();
    if (!LoadCommonEventFile()) return false;
    game.commonEvents.IndexNames();
    DrawLoadingScreen(40);
    SetLoadingWindowTitle(EventsLoaded);
    if (!isFirst) { // the start has just read them
        LoadDatabases();
        IndexDatabaseNames();
    }
    game.tileSets.LoadTileSetFile();
    DrawLoadingScreen(55);

    ResetSound();
    ResetRecording();
    ResetRecords();
    DrawLoadingScreen(77);
    game.messageFonts.SetupDefaultFonts();
    game.messageFonts.LoadIconList();
    game.transition.CreateCaptureGraphs();
    scene.ReloadWindowImages();
    PrepareStartPlace();
    game.session.titleInfoMode = game.values.testPlayFlag ? ShowFigures : ComposeTitle;
    DrawLoadingScreen(85);
    SetLoadingWindowTitle(GameReset);
    CompileCommonEvents();
    game.interpreter.Setup(true);
    SetLoadingWindowTitle(ScriptsReady);
    FadeLoadingScreen({100, 130, 160, 190});
    FreeLoadingImages();
    return true;
}

} // namespace Tarnel
