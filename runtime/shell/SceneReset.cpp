// How the scene goes to another map, and how it takes over a game that was loaded.
#include "library/graphics/Screen.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/Database.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/GameScene.h"

#include "runtime/base/Session.h"
#include "runtime/shell/GameReplacement.h"
#include <utility>

namespace Tarnel {
namespace {

constexpr int ResumeFadeFrames = 20;
constexpr int UnknownSound = -100; // the next play counts as a change

// Sounds that scripts named by file live in spare entries of the list, which a new start has emptied. Gives
// the number to play.
int ListSoundAgain(int kind, int number, const std::string& file, const std::array<int32_t, 3>& values) {
    SpareSounds& spare = Game().sound.spareSounds[size_t(kind)];
    // Numbers below `spare.first` are ordinary entries of the list and stay valid. Any other sound
    // has to be entered again from its file; without a file name there is nothing to play, hence
    // -1.
    if (number != NamedByFile && number < spare.first) return number;
    if (file.empty()) return -1;

    Database& database = Game().systemDatabase;
    // Database types are one higher than the sound kinds, so kind 0 is written to type 1. Field 0
    // takes the file, fields 1 to 3 the three values.
    const int type = kind + 1, entry = spare.first;
    database.WriteDatabaseString(type, entry, 0, file);
    for (int i = 0; i < 3; ++i) database.WriteDatabaseValue(type, entry, i + 1, values[size_t(i)]);
    Game().sound.LoadSoundFile(kind, entry, file);
    spare.next = 1;
    return entry;
}

void ResumeSounds() {
    SystemState& state = Game().state;
    // The old numbers are taken out before the state is overwritten, since ListSoundAgain still
    // needs them.
    const int bgm = std::exchange(state.currentBgm, UnknownSound);
    const int bgs = std::exchange(state.currentBgs, UnknownSound);
    const int music = ListSoundAgain(SoundBgm, bgm, state.currentBgmFile, state.bgmPlayValues);
    const int background = ListSoundAgain(SoundBgs, bgs, state.currentBgsFile, state.bgsPlayValues);
    Game().sound.Play(SoundBgm, music, ResumeFadeFrames, 0, -1);
    Game().sound.Play(SoundBgs, background, ResumeFadeFrames, 0, -1);
}

} // namespace

void Game_Scene::ApplyMapTransfer() {
    GameGlobals& game = Game();
    MapTransfer& transfer = game.session.plans.transfer;
    // Cleared before the work, so a transfer ordered during it would stay pending.
    transfer.pending = false;

    // A move within the same map only places the player anew; the events, the music and the loaded
    // graphics stay as they are.
    const bool otherMap = game.map.mapId != transfer.mapId;
    if (otherMap) {
        game.sound.ReleaseSounds(false);
        game.map.SetupEvents(transfer.mapId);
        // Setting up the events can end the program; the player is then not placed any more.
        if (game.session.runState == RunQuit) return;
        game.map.PlayMapMusic();
    }
    game.player.TransferTo(transfer.x, transfer.y);
    game.player.ResetAnimation();
    game.player.rememberedDirection = -1;
    game.map.refreshRequest = 1;
    UpdateMap();
    if (otherMap) {
        // The snapshots are refreshed after the release, as in ResetAfterLoad. Keep this order.
        game.graphics.ReleaseAllGraphics();
        RefreshDrawSnapshots();
    }
    game.player.GatherFollowers();
}

void Game_Scene::ResetAfterLoad() {
    GameGlobals& game = Game();
    choiceWindow.Close();
    messageWindow.Close();
    game.graphics.ReleaseAllGraphics();
    RefreshDrawSnapshots();
    // The images of both windows are loaded only after ReleaseAllGraphics, which would otherwise
    // drop them again.
    choiceWindow.LoadCursorImage();
    messageWindow.LoadWindowImage();
    game.values.sceneResetPending = game.values.gameLoadedThisFrame = false;
    ResumeSounds();

    if (std::exchange(game.values.reloadMapOnReset, false)) { // the author's reload; a load has done its own
        ReloadCommonEvents();
        game.map.LoadMap(game.map.mapId);
    }
    // Loading the map may have ended the program, and then no script may be set up.
    if (game.session.runState == RunQuit) return;
    game.interpreter.Setup(true);
    UpdateMap();
    // The request is used up here, so only one reset answers it with an empty picture.
    if (!std::exchange(game.session.clearScreenAfterReset, false)) return;
    ReRuv::ClearDrawTarget();
    ReRuv::FlipScreen();
}

} // namespace Tarnel
