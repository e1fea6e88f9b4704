/*
 * Tints or flashes the screen, prepares and starts transitions, and switches the map view between
 * live and still. The settings of a transition are kept in the system state and also passed to the
 * ScreenTransition, which does the work. Preparing and executing return false, without starting
 * anything, while a running transition stands in the way.
 */
#include "runtime/base/GameGlobals.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>

namespace Tarnel {
namespace {

// 100 percent gives 0: no change.
int ColourOffset(int32_t percent) {
    // 200 percent gives 255, 50 gives -127 and 0 gives -255. The 64-bit product cannot overflow,
    // and the result is held within 16 bits.
    return int(std::clamp<int64_t>((int64_t(percent) - 100) * 255 / 100, INT16_MIN, INT16_MAX));
}

} // namespace

bool CmdScreenColor(Game_Interpreter& self, const EventCommand& command) {
    const uint32_t word = uint32_t(command.arg(1));
    std::array<int, 3> colour;
    // A long command has the percentages in arguments 3 to 5. A short one packs them into the
    // three low bytes of the word.
    for (int i = 0; i < 3; ++i)
        colour[i] = ColourOffset(command.argCount() >= 4 ? ReadIntOperand(self, command.arg(3 + i))
                                                         : int32_t(word >> (8 * i) & 255));
    const int32_t frames = ReadIntOperand(self, command.arg(2));
    SystemState& state = Game().state;
    // Bit 24 chooses a flash instead of a new tone.
    if (word >> 24 & 1)
        state.StartScreenFlash(colour[0], colour[1], colour[2], frames);
    else
        state.SetScreenToneTarget(colour[0], colour[1], colour[2], frames);
    return true;
}

bool CmdSetTransition(Game_Interpreter& self, const EventCommand& command) {
    SystemState& state = Game().state;
    state.transitionKind = command.arg(1);
    // In a short command, 0x1001E in argument 2 means a time of 30 with the wait flag set.
    state.transitionTime =
        command.argCount() >= 4 ? ReadIntOperand(self, command.arg(3)) : command.arg(2) & 0xFFFF;
    state.transitionWaits = command.arg(2) >> 16 & 1;
    Game().transition.LoadTransitionImage(state.transitionKind, state.transitionTime, state.transitionWaits);
    return true;
}

bool CmdPrepareTransition(Game_Interpreter&, const EventCommand&) {
    WindowHandover& windows = Game().windows;
    if (windows.windowsBusy || Game().transition.active) return false;
    Game().transition.PrepareTransition();
    return true;
}

bool CmdExecuteTransition(Game_Interpreter& self, const EventCommand& command) {
    ScreenTransition& transition = Game().transition;
    // Captures nothing while a window is open; the transition then starts from the last captured picture.
    if (!transition.prepared) CmdPrepareTransition(self, command);
    // A running transition is not restarted; the command reports that it is not done.
    if (transition.active) return false;
    transition.StartTransition();
    return true;
}

bool CmdStillMapView(Game_Interpreter&, const EventCommand&) {
    Game().state.liveMapView = 0;
    Game().transition.CaptureStillView();
    return true;
}

bool CmdLiveMapView(Game_Interpreter&, const EventCommand&) {
    Game().state.liveMapView = 1;
    return true;
}

} // namespace Tarnel
