// Screens that stop the game until the player or the author answers: error reports and the pages of test
// play.
#pragma once

#include <cstdint>

namespace Tarnel {

// Whether somebody can see such a screen and answer it. Runs without a display would wait for ever.
bool IsAnybodyThere();

// Waits a moment, keeps the windows alive and polls the input; the game stands still. False when the window
// was closed: the program ends after this frame, in which a script may still save.
bool WaitForNextPoll();

// Confirm or the left mouse button: newly pressed, or held for more polls than `longestHold`.
class ConfirmWatch {
public:
    explicit ConfirmWatch(int longestHold) : longestHold(longestHold) {}
    bool IsConfirmed(); // call it once per poll

private:
    int longestHold, held = 0;
};

void WaitForAnyKey(); // or button of pad or mouse; first waits until all are released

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

// Opacity 0 to 255; blending is off afterwards.
void DrawFilledBox(int x1, int y1, int x2, int y2, uint32_t colour, int opacity);
void DarkenScreen(int opacity);

} // namespace Tarnel
