// Screens that stop the game until the player or the author answers: error reports and the pages of test
// play.
#pragma once

namespace Tarnel {

// Whether somebody can see such a screen and answer it. Runs without a display would wait for ever.
bool IsAnybodyThere();

// What goes on between two polls of the input: the windows live, nothing else. False when the program must
// quit; `QuitProgram` was called then.
bool WaitForNextPoll();

void WaitForAnyKey(); // keys, pad and mouse; first for all to be let go

// While it lives the player steers, although a recording plays the game.
class PlayerSteers {
public:
    PlayerSteers();
    ~PlayerSteers();
    PlayerSteers(const PlayerSteers&) = delete;

private:
    bool wasPlaying;
};

void SetErrorFont(); // the small default font of reports and pages
void RestoreGameFont();

void DarkenScreen(int opacity); // 0 to 255

} // namespace Tarnel
