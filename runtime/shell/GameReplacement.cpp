/*
 * Puts a loaded save in the place of the running game. CommitLoad takes the prepared GameState out
 * of the save slot cache, and MakeLive first clears or rereads what belongs to the old game, then
 * moves the saved records into the globals, and restores the map last. The pending scene reset it
 * leaves behind makes the next frame rebuild the windows and map layers.
 */
#include "runtime/shell/GameReplacement.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameRandom.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/saves/GameState.h"
#include "runtime/shell/GameReset.h"

#include "runtime/base/Session.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/variables/SystemVariables.h"
#include <utility>

namespace Tarnel {

namespace {

// Scripts may have changed the system and the user database, which no save holds.
void ReloadDatabases() {
    GameGlobals& game = Game();
    LoadDatabases();
    IndexDatabaseNames();
    game.sound.RecordSpareSoundSlots();
    game.sound.ResizeListFlags();
}

// Moves the saved records out one by one and leaves saved.map untouched, which MakeLive still
// needs for RestoreMap. A step that adjusts a record follows the move of that record; done
// earlier, it would change the old one, which the move then throws away.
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
    game.pictures.RestoreImages();
    game.replay = std::move(saved.replay);
}

// Warns authors whose map has changed since; reports are silent while a scene reset is pending.
void RestoreMap(MapState map) {
    GameGlobals& game = Game();
    game.values.sceneResetPending = false;
    game.map.Restore(std::move(map));
    game.map.refreshRequest = 1;
    game.values.sceneResetPending = true;
}

void RestoreScreenSettings() {
    GameGlobals& game = Game();
    const SystemState& state = game.state;
    game.transition.LoadTransitionImage(state.transitionKind, state.transitionTime,
                                        state.transitionWaits != 0);
    // These names replace the defaults that SetupDefaultFonts set earlier in MakeLive.
    for (size_t slot = 0; slot < state.fontSlotNames.size(); ++slot)
        game.messageFonts.SetFontSlot(static_cast<int>(slot), std::string(state.fontSlotNames[slot]));
    if (game.values.testPlayFlag == 0) game.session.titleInfoMode = ComposeTitle;
}

void MakeLive(GameState saved) {
    GameGlobals& game = Game();
    game.executionPoint = {};
    for (int kind : {SoundBgm, SoundBgs}) game.sound.Play(kind, -1, 0, 0, -1);
    ReleaseGameImages(); // the next frame's reset loads what the windows need
    game.transition.CreateCaptureGraphs();
    game.values.sceneResetPending = true;
    game.map.Reset();
    game.interpreter.Setup(true);
    game.session.plans = {};
    game.messageFonts.SetupDefaultFonts();
    game.messageFonts.LoadIconList();
    ReloadCommonEvents();
    game.sound.ClearPlayingSoundEffects();
    ReloadDatabases();
    // Common events and databases have been read again by now, so the saved variables and
    // changeable database come last and stay.
    TakeOver(saved);
    SetFrameSkipMode(game.state.frameSkipLevel);
    RestoreScreenSettings();

    // From the last picture of the old game to the first of the new one.
    game.transition.PrepareTransition();
    game.transition.StartTransition();
    RestoreMap(std::move(saved.map));
}

} // namespace

void CommitLoad() {
    SaveSlotCache& cache = Game().saveSlots;
    // Emptying preparedLoad here means that a second call finds nothing and returns.
    const std::unique_ptr<GameState> saved = std::exchange(cache.preparedLoad, nullptr);
    if (!saved) return;
    MakeLive(std::move(*saved));
    // Set after MakeLive, which replaces the whole state, and before Clear, since the slot number
    // is read from the cache.
    Game().state.lastSaveSlot = cache.preparedSlot;
    cache.Clear();
}

void ReloadCommonEvents() {
    CommonEventList& events = Game().commonEvents;
    events.EnsureNotEmpty();
    LoadCommonEventFile();
    // Index and compilation follow the load, since both work on the list it fills.
    events.IndexNames();
    CompileCommonEvents();
}

} // namespace Tarnel
