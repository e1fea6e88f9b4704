// How one screen gives way to the next, and the still view that may stand in place of the map. Both draw a
// capture of an earlier screen.
#pragma once

#include <string>

namespace Tarnel {

class ScreenTransition {
public:
    bool waitFlag = false;     // scripts and player wait while one runs
    bool prepared = false;     // the old screen is captured; nothing is drawn until the transition starts
    bool active = false;       // a transition is being drawn
    bool startPending = false; // another transition follows the running one, from the screen of that moment

    void Reset();               // as at the start, without graphs
    void CreateCaptureGraphs(); // replaces those there are

    // Chooses the transition: an entry of the game's list, or one of these.
    static constexpr int CrossFade = -1, ChosenAgain = -2;
    void LoadTransitionImage(int number, int frames, bool waits);
    void PrepareTransition(); // captures the screen and holds the drawing
    void StartTransition();   // from the captured screen to whatever is drawn from now on
    void EndTransition();
    void DrawTransition(); // last over everything
    void UpdateTimers();   // once per updated frame, after windows, pictures and sound

    void CaptureStillView();
    void RestoreStillView();  // after `CreateCaptureGraphs`
    void DrawCapture() const; // the still view

private:
    void DrawOldScreen() const;

    // Chosen for the next transitions.
    std::string imageName; // with its folder; empty: a cross-fade
    int image = 0;         // blend graph, 0 none
    int duration = 20;     // frames

    // The running transition.
    bool crossFade = true;
    int blendImage = -1;
    int timer = 20, remaining = -1, total = -1; // frames

    int transitionCapture = -1, stillViewCapture = -1; // graphs
    int stillViewPixels = -1;                          // a soft image, which outlasts the graphics device
};

} // namespace Tarnel
