// Keeps the mouse cursor on the game's picture while the game allows it and the player wants it.
#pragma once

#include "library/core/GraphicsTypes.h"

namespace Tarnel {

class MouseConfinement {
public:
    int allowed = 0; // not 0: yes; scripts read back what they wrote
    int mode = 1;    // 0 free, 1 on the picture

    void ConfineMouse(int newMode); // and applies it; -1 keeps the mode
    void Update();                  // once per updated frame: follows the window while it is active
    void Reset();

private:
    ReRuv::IntRect confinedTo, confinedIn; // part of the client area, and where that was; empty: free
};

} // namespace Tarnel
