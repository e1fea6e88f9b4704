// The images that message and choice windows are made of, as the game's list of window images names them.
#pragma once

#include "runtime/presentation/images/CutGraphic.h"

namespace Tarnel {

enum WindowImageEntry { KeyWaitSign, ChoiceFrame, ChoiceCursor };

constexpr int UpdatesPerWindowFrame = 5; // for each frame of an animation

struct WindowImage {
    CutGraphic cut; // nine pieces a frame, but the sign uncut; the owner releases it
    int frames = 1; // frames of an animation, one below the other

    bool IsLoaded() const { return cut.graph != -1; }
    void Release();
};

WindowImage LoadWindowImage(WindowImageEntry entry);

} // namespace Tarnel
