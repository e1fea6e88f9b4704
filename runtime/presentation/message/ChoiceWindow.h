// Lets the player pick one of the choices of the choices command, by keys or mouse, and gives the branch to
// the waiting script. The scene owns the only one.
#pragma once

#include "runtime/presentation/message/ChoiceLayout.h"
#include "runtime/presentation/message/TextBox.h"
#include "runtime/presentation/message/WindowImages.h"

namespace Tarnel {

class ChoiceWindow {
public:
    ChoiceWindow(); // puts itself into `Game().windows.choiceWindow`
    ~ChoiceWindow();
    ChoiceWindow(const ChoiceWindow&) = delete;

    void LoadCursorImage(); // frame and cursor; also after the graphics device lost them
    void UpdateFrame();
    void Draw();
    void Close(); // with the choice that the cursor is on

private:
    void ReleaseImages();
    void OpenChoices();
    void ComputeLayout();
    void MoveCursor(int step); // skips choices without a line
    void PressKeys();
    void PointMouse();
    int ChoiceUnderMouse() const; // the one that the cursor is on when there is none
    void Choose(int choice, int soundEffect);
    bool IsSelectable(int choice) const;
    void DrawFrame(const WindowImage& image, int frame, const ReRuv::IntRect& place) const;

    TextBox text;
    ChoiceLayout layout;
    WindowImage frame, cursorImage;
    int cursor = 0; // the choice, or one of the special results
    bool open = false, active = false;
    bool frameShown = false;
    int frameAlpha = 0;
    int openDelay = 0; // frames
    int blinkPhase = 0, cursorClock = 0;
};

} // namespace Tarnel
