#include "runtime/shell/RunPlayer.h"

#include "platform/system/Clock.h"
#include "platform/system/Process.h"
#include "platform/system/SharedLibrary.h"
#include "runtime/base/CommandLine.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/Session.h"
#include "runtime/base/Shutdown.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/shell/GameData.h"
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
    bool restart = false, failed = false, hasSameData = false;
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
        // Scripts may open one web address a second. The new process can't know when this one opened its
        // last, so the rest of that second is waited for here.
        if (restart) Platform::SleepNanoseconds(Scripts().nextBrowserTime - Platform::Nanoseconds());
        failed = game.values.failed;
        // "-f" may name a link, which the game can have redirected since. The gate also asks for the archive
        // that would take the folder's place.
        hasSameData = !game.values.dataFolderIsNamed || PathGate().ToRead(game.values.dataFolderPath);
    }
    if (restart && hasSameData) Platform::Restart(); // returns only when it fails
    return failed || restart ? 1 : 0;
}

void KeepGameLibrariesOut() {
    const StartOptions options = ReadCommandLine(JoinArguments(Platform::Arguments()));
    Platform::LoadNoLibrariesFrom(
        FindGameFolder(options.dataFolder.empty() ? GameValues().dataFolderName : options.dataFolder));
}

} // namespace Tarnel
