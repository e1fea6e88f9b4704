// Keeps the mouse cursor inside the window while the game allows it and the player wants it.
#pragma once

namespace Tarnel {

class MouseConfinement {
public:
    int allowed = 0; // not 0: yes; scripts read back what they wrote
    int mode = 1;    // 0 free, 1 inside the window

    void ConfineMouse(int newMode); // and applies it; -1 keeps the mode
    void Update();                  // once per updated frame: follows the window while it is active
    void Reset();

private:
    int confinedWidth = 0, confinedHeight = 0; // as the mouse is now; 0 free
};

} // namespace Tarnel
