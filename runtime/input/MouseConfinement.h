// Keeps the mouse cursor on the game's picture while the game allows it and the player wants it.
#pragma once

#include "library/core/GraphicsTypes.h"

namespace Tarnel {

class MouseConfinement {
public:
    int allowed = 0; // 0: no, else yes; scripts read back what they wrote
    int mode = 1;    // 0 free, 1 on the picture

    void ConfineMouse(int newMode); // sets the mode and applies it; -1 keeps the mode
    void Update();                  // once per updated frame: follows the window while it is active
    void Reset();

private:
    // The area that holds the cursor, and the window's client area when it was set. Empty: free.
    ReRuv::IntRect confinedTo, confinedIn;
};

} // namespace Tarnel
