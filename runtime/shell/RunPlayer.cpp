#include "runtime/shell/RunPlayer.h"

#include "platform/Process.h"
#include "runtime/data/SaveFiles.h"
#include "runtime/presentation/state/WindowTransitionState.h"
#include "runtime/shell/GameGlobals.h"
#include "runtime/shell/GameReset.h"
#include "runtime/shell/GameScene.h"
#include "runtime/shell/MainLoop.h"
#include "runtime/shell/Startup.h"

namespace Tarnel {
namespace {

void PlayGame() {
    Game_Scene scene;
    for (bool isFirst = true; ResetGame(scene, isFirst); isFirst = false) {
        RunMainLoop(scene);
        if (Game().windows.runState == RunToTitle) continue;
        FlushSaveSlotCache();
        return;
    }
}

} // namespace

int RunPlayer() {
    bool restart = false;
    {
        GameGlobals game;
        if (StartPlayer()) PlayGame();
        ClosePlayer();
        restart = game.values.restartAfterQuit;
    }
    if (restart) Platform::Restart();
    return 0;
}

} // namespace Tarnel
