// Types out the text of the message command and waits for the player. It has no frame, only the text and a
// sign that asks for a key. The scene owns the only one.
#pragma once

#include "runtime/presentation/message/TextBox.h"
#include "runtime/presentation/message/WindowImages.h"

namespace Tarnel {

class MessageWindow {
public:
    MessageWindow(); // puts itself into `Game().windows.messageWindow`
    ~MessageWindow();
    MessageWindow(const MessageWindow&) = delete;

    void LoadWindowImage(); // also after the graphics device lost it
    void UpdateFrame();     // call it after that of the choice window
    void Draw();
    void Close(); // the waiting script goes on

private:
    void OpenText();
    void ComputePosition();
    void DrawSign() const;

    TextBox text;
    bool open = false;
    int openDelay = 0; // frames until the text shows

    WindowImage sign;
    bool signVisible = false;
    int signClock = 0; // updates
};

} // namespace Tarnel
