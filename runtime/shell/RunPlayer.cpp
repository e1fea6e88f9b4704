#include "runtime/shell/RunPlayer.h"

#include "platform/system/Process.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/saves/SaveFiles.h"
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
        if (Game().session.runState == RunToTitle) continue;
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
