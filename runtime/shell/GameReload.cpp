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

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

// Reads the common events again: authors may have changed them, and scripts may have added some from other
// files.
void ReloadCommonEvents() {
    CommonEventList& events = Game().commonEvents;
    events.EnsureNotEmpty();
    LoadCommonEventFile();
    events.IndexNames();
    CompileCommonEvents();
}

// Scripts may have changed the system and the user database, which no save holds.
void ReloadDatabases(bool onlySystemAndUser) {
    GameGlobals& game = Game();
    LoadDatabases(onlySystemAndUser);
    IndexDatabaseNames();
    game.sound.RecordSpareSoundSlots();
    game.sound.ResizeListFlags();
}

// The game's files list no names for entries that scripts have added. Without a place in that list, an entry
// has no name at all, not even one that comes from its first text.
void MakeRoomForNames(Database& database) {
    for (size_t i = 0; i < database.types.size(); ++i) {
        const DatabaseType& type = database.types[i];
        std::vector<std::string>& names = database.definitions[i].dataNames;
        if (type.intCount + type.stringCount > 0) // else the save may claim any number of entries
            names.resize(std::max<size_t>(names.size(), type.dataCount));
    }
}

void TakeOver(GameState& saved) {
    GameGlobals& game = Game();
    SetGameRandomSeed(saved.randomSeed);
    game.state = std::move(saved.state);
    game.state.isSavedState = 0; // only saves have this mark
    game.state.ApplyLoadedSettings();
    game.variables = std::move(saved.variables);
    game.variables.MakeRoomForCommonEvents();
    game.changeableDatabase = std::move(saved.changeableDatabase);
    CompleteChangeableDatabase(game.changeableDatabase);
    MakeRoomForNames(game.changeableDatabase);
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
    ReloadDatabases(false);
    TakeOver(saved);
    SetFrameSkipMode(game.state.frameSkipLevel);
    RestoreScreenSettings();
    game.pictures.RestoreImages(); // after the settings, because text sizes depend on the saved fonts

    // Fades from the old game's last frame to the new game's first.
    game.transition.PrepareTransition();
    game.transition.StartTransition();
    game.session.sceneReset.warnOfLostEvents = !game.map.Restore(std::move(saved.map));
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
    ReloadDatabases(true);
    for (Game_Event& event : game.map.events) event.LeavePage();
    game.map.refreshRequest = 1;
    game.session.sceneReset.reloadMap = game.session.sceneReset.clearScreen = true;
    game.values.sceneResetPending = true;
}

void FinishReload() {
    GameGlobals& game = Game();
    game.values.sceneResetPending = game.values.gameLoadedThisFrame = false;
    const SceneResetOrders orders = std::exchange(game.session.sceneReset, {});
    for (const int kind : {SoundBgm, SoundBgs}) game.sound.Resume(kind);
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
