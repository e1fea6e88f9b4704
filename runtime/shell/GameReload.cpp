#include "runtime/shell/GameReload.h"

#include "library/graphics/Screen.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameRandom.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/Session.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/DatabaseFiles.h"
#include "runtime/data/DatabaseNames.h"
#include "runtime/data/TileSets.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/saves/GameState.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/shell/GameReset.h"
#include "runtime/variables/SystemVariables.h"

#include <utility>

namespace Tarnel {
namespace {

constexpr int ResumeFadeFrames = 20;
constexpr int UnknownSound = -100; // the next play counts as a change

// As the game's file has them now: authors may have changed it, and scripts may have added others.
void ReloadCommonEvents() {
    CommonEventList& events = Game().commonEvents;
    events.EnsureNotEmpty();
    LoadCommonEventFile();
    events.IndexNames();
    CompileCommonEvents();
}

// Scripts may have changed the system and the user database, which no save holds.
void ReloadDatabases() {
    GameGlobals& game = Game();
    LoadDatabases();
    IndexDatabaseNames();
    game.sound.RecordSpareSoundSlots();
    game.sound.ResizeListFlags();
}

void TakeOver(GameState& saved) {
    GameGlobals& game = Game();
    SetGameRandomSeed(saved.randomSeed);
    game.state = std::move(saved.state);
    game.state.isSavedState = 0; // marks saves, not the running game
    game.state.ApplyLoadedSettings();
    game.variables = std::move(saved.variables);
    game.variables.MakeRoomForCommonEvents();
    game.changeableDatabase = std::move(saved.changeableDatabase);
    CompleteChangeableDatabase(game.changeableDatabase);
    game.player = std::move(saved.player);
    game.player.SetShadow(game.state.partyShadow);
    game.pictures = std::move(saved.pictures);
    game.replay = std::move(saved.replay);
}

void RestoreScreenSettings() {
    GameGlobals& game = Game();
    const SystemState& state = game.state;
    game.transition.LoadTransitionImage(state.transitionKind, state.transitionTime,
                                        state.transitionWaits != 0);
    for (size_t slot = 0; slot < state.fontSlotNames.size(); ++slot)
        game.messageFonts.SetFontSlot(static_cast<int>(slot), std::string(state.fontSlotNames[slot]));
    if (!game.values.testPlayFlag) game.session.titleInfoMode = ComposeTitle;
}

void MakeLive(GameState saved) {
    GameGlobals& game = Game();
    game.executionPoint = {};
    for (int kind : {SoundBgm, SoundBgs}) game.sound.Play(kind, -1, 0, 0, -1);
    game.values.sceneResetPending = true;
    EndRunningGame();
    game.transition.CreateCaptureGraphs();
    game.session.plans = {};
    game.messageFonts.SetupDefaultFonts();
    game.messageFonts.LoadIconList();
    ReloadCommonEvents();
    game.sound.ClearPlayingSoundEffects();
    ReloadDatabases();
    TakeOver(saved);
    SetFrameSkipMode(game.state.frameSkipLevel);
    RestoreScreenSettings();
    game.pictures.RestoreImages(); // texts are measured in the fonts of the save

    // From the last picture of the old game to the first of the new one.
    game.transition.PrepareTransition();
    game.transition.StartTransition();
    game.session.sceneReset.warnOfLostEvents = !game.map.Restore(std::move(saved.map));
}

// Sounds that scripts named by file live in spare entries of the list, which a new start has emptied. Gives
// the number to play.
int ListSoundAgain(int kind, int number, const std::string& file, const std::array<int32_t, 3>& values) {
    SpareSounds& spare = Game().sound.spareSounds[size_t(kind)];
    if (number != NamedByFile && number < spare.first) return number;
    if (file.empty()) return -1;

    Database& database = Game().systemDatabase;
    const int type = kind + 1, entry = spare.first;
    database.WriteDatabaseString(type, entry, 0, file);
    for (int i = 0; i < 3; ++i) database.WriteDatabaseValue(type, entry, i + 1, values[size_t(i)]);
    Game().sound.LoadSoundFile(kind, entry, file);
    spare.next = 1;
    return entry;
}

void ResumeSounds() {
    SystemState& state = Game().state;
    const int bgm = std::exchange(state.currentBgm, UnknownSound);
    const int bgs = std::exchange(state.currentBgs, UnknownSound);
    const int music = ListSoundAgain(SoundBgm, bgm, state.currentBgmFile, state.bgmPlayValues);
    const int background = ListSoundAgain(SoundBgs, bgs, state.currentBgsFile, state.bgsPlayValues);
    Game().sound.Play(SoundBgm, music, ResumeFadeFrames, 0, -1);
    Game().sound.Play(SoundBgs, background, ResumeFadeFrames, 0, -1);
}

void WarnOfLostEvents() {
    ShowRuntimeError(
        GetMessageText("【警告】エディットにより、これから表示しようとしているマップのイベント数が、"
                       "セーブ時より少なくなっています！"),
        GetMessageText(
            "安全のため、この後、マップを再移動するなどして、マップの再読み込みを行ってください。"),
        GetMessageText("このままイベントを起動させると、IDズレや強制終了エラーが発生する可能性があります"));
}

} // namespace

void CommitLoad() {
    SaveSlotCache& cache = Game().saveSlots;
    const std::unique_ptr<GameState> saved = std::exchange(cache.preparedLoad, nullptr);
    if (!saved) return;
    MakeLive(std::move(*saved));
    Game().state.lastSaveSlot = cache.preparedSlot;
    cache.Clear();
}

void ReloadTestPlayData() {
    GameGlobals& game = Game();
    game.tileSets.LoadTileSetFile();
    LoadDatabases(true);
    IndexDatabaseNames();
    for (Game_Event& event : game.map.events) event.LeavePage();
    game.map.refreshRequest = 1;
    game.session.sceneReset.reloadMap = game.session.sceneReset.clearScreen = true;
    game.values.sceneResetPending = true;
}

void FinishReload() {
    GameGlobals& game = Game();
    game.values.sceneResetPending = game.values.gameLoadedThisFrame = false;
    const SceneResetOrders orders = std::exchange(game.session.sceneReset, {});
    ResumeSounds();
    if (orders.reloadMap) {
        ReloadCommonEvents();
        if (!game.map.LoadMap(game.map.mapId)) return;
    }
    game.interpreter.Setup(true);
    UpdateMap();
    if (orders.clearScreen) {
        ReRuv::ClearDrawTarget();
        ReRuv::FlipScreen();
    }
    if (orders.warnOfLostEvents) WarnOfLostEvents();
}

} // namespace Tarnel
