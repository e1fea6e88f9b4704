/*
 * Runs the game pass by pass until `runState` leaves RunGame, the window closes or a replay ends.
 * Each pass waits for its time, shows the picture that the pass before has drawn, polls the input,
 * and then updates the scene, which may draw the next picture. Showing comes right after the wait,
 * so the time a frame takes to draw doesn't shift the moment it appears.
 */
#include "runtime/shell/MainLoop.h"

#include "library/core/Time.h"
#include "library/graphics/Screen.h"
#include "library/start/Library.h"
#include "platform/system/Clock.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/input/InputState.h"
#include "runtime/presentation/message/ChoiceWindow.h"
#include "runtime/presentation/message/MessageWindow.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/sound/MidiPlayer.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/FrameCounters.h"
#include "runtime/shell/FrameTiming.h"
#include "runtime/shell/GameScene.h"
#include "runtime/shell/HotKeys.h"

#include <algorithm>

namespace Tarnel {
namespace {

constexpr int64_t PumpEveryUs = 16000; // longest time between two message steps of the window
constexpr int64_t SpinUs = 150;        // microseconds by which a sleep may end too late

int64_t NowUs() { return int64_t(ReRuv::GetSystemMicroseconds()); }

// Sleeps until shortly before the time and spins the rest.
void WaitUntil(int64_t timeUs) {
    // With 40 ms left it sleeps 16 ms twice, handling window messages after each, then about 7.85
    // ms, and spins the last 150 microseconds. It gives up early when the messages ask for an end;
    // RunLoop makes the same call right after the wait.
    for (int64_t left; (left = timeUs - NowUs()) > SpinUs;) {
        Platform::SleepNanoseconds(std::min(left - SpinUs, PumpEveryUs) * 1000);
        if (left > PumpEveryUs && ReRuv::ProcessWindowMessages() != 0) return;
    }
    while (NowUs() < timeUs) {
    }
}

FrameTiming::Wait NextFrame(FrameTiming& timing) {
    const GameGlobals& game = Game();
    const auto& buttons = game.input.deviceHeld;
    // Holding Confirm speeds up a replay's pacing through a separate timing call, whose limit
    // drops from 5 to 1 while Sub is held too.
    if (game.values.replayPlayback && buttons[Confirm])
        return timing.NextFrameWithin(buttons[Sub] ? 1 : 5, NowUs());
    return timing.NextFrame(NowUs(), game.state.measuredFps, Game().values.extraWaitMs);
}

void CloseWindows() {
    Game().windows.messageWindow->Close();
    Game().windows.choiceWindow->Close();
}

// True when the recording ran out or the player ended it.
bool EndReplay() {
    GameValues& values = Game().values;
    if (!values.replayPlayback || !values.replayPlaybackEnd) return false;
    // Both flags are cleared, or the next RunLoop would end in its first pass.
    values.replayPlayback = values.replayPlaybackEnd = false;
    Game().session.runState = RunToTitle;
    CloseWindows();
    return true;
}

void LeaveForTitle() {
    CloseWindows();
    Game().midi.Stop();
    Game().sound.Reset();
}

} // namespace

void RunLoop(Game_Scene& scene) {
    GameGlobals& game = Game();
    // A reference, so a QuitProgram call from deep inside the scene or a hot key shows up in the
    // checks below.
    RunState& runState = game.session.runState;
    FrameTiming timing(game.values.frameFactor, NowUs());
    scene.RefreshDrawSnapshots();
    ReRuv::ProcessWindowMessages();
    CheckPadPovAtRest();

    bool drawn = false; // a frame was drawn but is not shown yet
    while (true) {
        const FrameTiming::Wait wait = NextFrame(timing);
        WaitUntil(wait.untilUs);
        if (ReRuv::ProcessWindowMessages() != 0) {
            runState = RunQuit;
            return;
        }
        timing.FrameBegins(NowUs(), game.state.drawRate);
        if (drawn) ReRuv::FlipScreen();

        PollInput();
        if (EndReplay()) return;

        auto& passTimes = game.values.passTimeHistory;
        // The newest time is at index 0; the oldest one falls out at the end.
        std::shift_right(passTimes.begin(), passTimes.end(), 1);
        passTimes[0] = NowUs();
        drawn = scene.UpdateAndDrawFrame(wait.draw);
        if (drawn) timing.FrameWasDrawn();
        if (runState == RunQuit) return;

        HandleHotKeys();
        UpdateFrameCounters();
        if (runState == RunQuit) return;
        // Every state other than RunGame and RunQuit counts as a return to the title.
        if (runState != RunGame) return LeaveForTitle();
        // Takes effect in the next pass, where EndReplay sees the flag before the scene runs
        // again.
        if (game.values.replayPlayback && game.input.deviceHeld[Cancel]) game.values.replayPlaybackEnd = true;
    }
}

} // namespace Tarnel
