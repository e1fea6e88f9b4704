#include "runtime/shell/RunPlayer.h"

#include "platform/system/Process.h"
#include "runtime/base/Session.h"
#include "runtime/base/Shutdown.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/shell/GameReset.h"
#include "runtime/shell/GameScene.h"
#include "runtime/shell/LiveGame.h"
#include "runtime/shell/MainLoop.h"
#include "runtime/shell/Startup.h"

namespace Tarnel {
namespace {

void PlayGame() {
    Game_Scene scene;
    for (bool isFirst = true; ResetGame(scene, isFirst); isFirst = false) {
        RunLoop(scene);
        if (Game().session.runState != RunToTitle) return;
    }
    QuitAfterFailure();
}

} // namespace

int RunPlayer(const StandIn& standIn) {
    bool restart = false, failed = false;
    {
        LiveGame game;
        game.standIn = standIn;
        if (StartPlayer())
            PlayGame();
        else
            QuitAfterFailure();
        FlushSaveSlotCacheAtExit();
        ClosePlayer();
        restart = game.values.restartAfterQuit;
        failed = game.values.failed;
    }
    if (restart) Platform::Restart(); // returns only when it fails
    return failed || restart ? 1 : 0;
}

} // namespace Tarnel
