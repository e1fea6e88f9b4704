// Lets the player pick one of the choices of the choices command, by keys or mouse, and gives the branch to
// the waiting script. The scene owns the one that there is.
#pragma once

#include "runtime/presentation/message/TextBox.h"

namespace Tarnel {

class ChoiceWindow {
public:
    ChoiceWindow(); // known to all as `Game().windows.choiceWindow`
    ~ChoiceWindow();
    ChoiceWindow(const ChoiceWindow&) = delete;

    void LoadCursorImage(); // both images; also after the graphics device lost them
    void UpdateFrame();
    void Draw();
    void Close(); // with the choice that the cursor is on

private:
    TextBox text;
};

} // namespace Tarnel
