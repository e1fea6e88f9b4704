/*
 * Begins a game from fresh data. ResetGame ends the running game, shows the loading screen, reads
 * basic data, common events and databases, renews the records and plans the start place, while the
 * gauge climbs to 100. The order carries dependencies: records are reset from data and fonts
 * loaded before them, and the start place and title mode are set after the session is replaced.
 * EndRunningGame can also be called by itself, to clear the old game's map, scripts and images.
 */
#include "runtime/shell/GameReset.h"

#include "library/core/Time.h"
#include "library/graphics/Screen.h"
#include "library/input/InputCalls.h"
#include "library/window/ActiveWait.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/GameRandom.h"
#include "runtime/base/Session.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseFiles.h"
#include "runtime/data/DatabaseNames.h"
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
#include "runtime/shell/GameScene.h"
#include "runtime/shell/LoadingScreen.h"
#include "runtime/shell/WindowTitle.h"
#include "runtime/variables/SystemVariables.h"

namespace Tarnel {
namespace {

constexpr int PlayerGraphicText = 7;

// The images are loaded anew each time, because ResetGame frees them when it is done. The first
// start skips the fade.
void ShowLoadingScreenAnew(bool isFirst) {
    FreeLoadingImages();
    LoadLoadingImages();
    if (!isFirst) FadeLoadingScreen({-100, -67, -34, -1});
    DrawLoadingScreen(20);
}

// The start has read "Game.dat" already, and told the player when it could not.
void ReadBasicData(bool isFirst) {
    GameGlobals& game = Game();
    const bool isRead = isFirst ? game.basicData.isWhole
                                : LoadBasicData(game.values.dataFolderName + "BasicData/Game.dat", false);
    // Tried when the first reading failed. The flag is false at the start, when the player has
    // already been told of a failure, and true on later resets.
    if (!isRead) LoadBasicData("Game.dat", !isFirst);
    game.values.screenFilterMode = game.basicData.ScreenFilter();
    ReRuv::SetKeepRunningWhenInactive(game.basicData.RunsInBackground());
}

bool ReadCommonEvents() {
    GameGlobals& game = Game();
    // A new list drops events that scripts added to the old one. When the file can't be read, the
    // function returns before indexing and ResetGame gives up.
    game.commonEvents = CommonEventList();
    MoveLoadingGauge(33);
    if (!LoadCommonEventFile()) return false;
    MoveLoadingGauge(37);
    game.commonEvents.IndexNames();
    MoveLoadingGauge(40);
    return true;
}

// While a recording plays, its recorder is kept and supplies the random seed; otherwise a new
// recorder starts from the current seed.
void ResetRecording() {
    GameGlobals& game = Game();
    if (game.values.replayPlayback)
        game.replay.SetRecordedSeed();
    else
        game.replay = ReplayRecorder(GameRandomSeed());
}

// Resets every other record of the running game. The variables need the databases and the common events
// first.
void ResetRecords() {
    GameGlobals& game = Game();
    // This also wipes the run state, the transfer plan and the title mode, so PrepareStartPlace
    // and the title choice in ResetGame have to come later.
    game.session = Session();
    game.windows.Reset();
    game.mouseConfinement.Reset();
    game.sound.RecordSpareSoundSlots();
    MoveLoadingGauge(71);
    game.variables.Reset();
    game.state = SystemState();
    game.state.ResetScreenDefaults();
    game.state.defaultFontName = game.messageFonts.defaultFamily;
    game.player = Game_Player();
    game.player.SetGraphicFile(game.basicData.Text(PlayerGraphicText));
    game.pictures = PictureList();
    InitInput();
    MoveLoadingGauge(77);
    constexpr int systemVariablesWithDefaults[] = {1, 2, 3, 4};
    // Must follow the renewal of the state, or these four values of -1 would go with the old one.
    for (const int number : systemVariablesWithDefaults) WriteSystemVariable(game.state, number, -1);
    UpdatePlayer(true, true);
    SetFrameSkipMode(game.settings.frameSkip);
    game.saveSlots.Clear();
    ReRuv::SetMouseCursorVisible(game.state.mouseCursorShown);
}

// Plans the first transfer without marking it pending: UpdateAndDrawFrame applies it while the
// map's mapId is -1. Coordinates are doubled, so a start place of 10, 7 in the database becomes
// 20, 14.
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

void EndRunningGame() {
    GameGlobals& game = Game();
    game.map.Reset();
    game.interpreter.Setup(true);

    // Drawing goes back to the back screen first, so that no image released below is still the
    // draw target.
    ReRuv::SetDrawTarget(ReRuv::BackScreen);
    game.graphics.ReleaseAllGraphics();
    game.pictures.RemoveAll(true);
    game.screenImages.ReleaseCaptures();
    game.transition.Reset();
    game.messageFonts.ResetGlyphCache();
    game.screenMask.Reset();
}

bool ResetGame(Game_Scene& scene, bool isFirst) {
    GameGlobals& game = Game();
    EndRunningGame();
    // Left set, these flags would make the first frame of the new game run ResetAfterLoad or end
    // early.
    game.values.gameLoadedThisFrame = game.values.sceneResetPending = false;
    ShowLoadingScreenAnew(isFirst);
    ReadBasicData(isFirst);
    MoveLoadingGauge(30);

    if (!ReadCommonEvents()) return false;
    SetLoadingWindowTitle(EventsLoaded);

    MoveLoadingGauge(45);
    game.sound.Reset();
    MoveLoadingGauge(50);
    ResetRecording();
    if (!isFirst) { // the start has just read them
        LoadDatabases();
        IndexDatabaseNames();
    }
    MoveLoadingGauge(55);
    game.messageFonts.SetupDefaultFonts();
    MoveLoadingGauge(63);
    game.messageFonts.LoadIconList();
    MoveLoadingGauge(67);

    ResetRecords();
    MoveLoadingGauge(80);
    game.transition.CreateCaptureGraphs();
    scene.ReloadWindowImages();
    game.tileSets.LoadTileSetFile();
    PrepareStartPlace();
    game.session.titleInfoMode = game.values.testPlayFlag ? ShowFigures : ComposeTitle;
    MoveLoadingGauge(85);
    SetLoadingWindowTitle(GameReset);
    MoveLoadingGauge(90);
    CompileCommonEvents();
    game.interpreter.Setup(true);
    MoveLoadingGauge(100);
    SetLoadingWindowTitle(ScriptsReady);
    FadeLoadingScreen({100, 130, 160, 190});
    FreeLoadingImages();
    return true;
}

} // namespace Tarnel
