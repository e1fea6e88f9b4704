/*
 * Commands that steer events and the run of the game: erasing events, returning to the title,
 * quitting, waiting, move routes and aborting the main event. Most of them set state on the
 * interpreter or the game and return true. Erasing an event and returning to the title can end the
 * command list instead.
 */
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/Session.h"
#include "runtime/base/Shutdown.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>

namespace Tarnel {
namespace {

// Advances the line itself because it returns false; the commands here that return true leave the
// line alone.
bool ContinueNextFrame(Game_Interpreter& self) {
    ++self.line;
    return false;
}

} // namespace

bool CmdEraseEvent(Game_Interpreter& self, const EventCommand& command) {
    // Any negative argument means the running event itself. A common event with no map event
    // behind it is refused.
    const bool own = command.arg(1) <= -1;
    if (own && self.mapEventId == -1 && self.commonEventId != -1) {
        ShowRuntimeError(
            GetMessageText("【エラー】イベントの一時消去：コモンイベントを一時消去することはできません。"),
            ExecutionPointText());
        return ContinueNextFrame(self);
    }
    // If the map has changed since the event started, its number could belong to a different event
    // on the new map, so nothing is erased. The command list is still finished below.
    const bool leftMap = own && self.startMapId != Game().map.mapId;
    const int32_t id = own ? self.mapEventId : ReadIntOperand(self, command.arg(1));
    const int32_t frames = std::max(0, ReadIntOperand(self, command.arg(2)));
    if (Game_Event* event = leftMap ? nullptr : Game().map.FindEvent(id)) event->EraseOverTime(frames);
    if (!own) return ContinueNextFrame(self);

    FinishCommandList(self);
    // A new event is picked only from the outermost level of the main interpreter, and only while
    // still on the starting map.
    if (!leftMap && self.mainFlag && self.depth == 0) PickNextEvent(self);
    return false;
}

bool CmdReturnToTitle(Game_Interpreter& self, const EventCommand&) {
    Game().session.runState = RunToTitle;
    Game().values.titleReturnReason = ReturnedByScript;
    return FinishCommandList(self);
}

bool CmdQuitGame(Game_Interpreter& self, const EventCommand&) {
    Game().session.runState = RunQuit;
    FinishCommandList(self);
    QuitProgram();
    return true;
}

bool CmdWait(Game_Interpreter& self, const EventCommand& command) {
    self.waitFrames = std::max(0, ReadIntOperand(self, command.arg(1)));
    return true;
}

bool CmdMoveRoute(Game_Interpreter& self, const EventCommand& command) {
    Game_Character* character = ResolveCharacter(self, command.arg(1));
    if (!character || !command.route) return true;
    // From data version 230 the route's operands are resolved now, for the character found; older
    // data passes the route as written. The flag below records which form the character holds.
    const bool resolves = Game().basicData.DataVersion() >= 230;
    character->ForceMoveRoute(resolves ? ResolveMoveRouteOperands(self, character->id, *command.route)
                                       : *command.route);
    character->operandsResolved = resolves;
    // The target is kept as the command wrote it, not as the resolved character's id.
    if (command.route->IsWaitedFor()) self.routeWaitTarget = command.arg(1);
    return true;
}

bool CmdWaitForMoveRoutes(Game_Interpreter& self, const EventCommand&) {
    self.waitingForAllRoutes = true;
    return true;
}

bool CmdAllowMoveDuringEvent(Game_Interpreter&, const EventCommand&) {
    Game().state.moveDuringEvent = 1;
    return true;
}

bool CmdForbidMoveDuringEvent(Game_Interpreter&, const EventCommand&) {
    Game().state.moveDuringEvent = 0;
    return true;
}

bool CmdAbortMainEvent(Game_Interpreter&, const EventCommand&) {
    // Without a running main interpreter no request is made, so none is left waiting for a later
    // event.
    if (Game().interpreter.IsRunning()) Scripts().abortMainEventRequest = 1;
    return true;
}

} // namespace Tarnel
