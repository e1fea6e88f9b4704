// What the running game knows of this moment and no save keeps: whether it goes on, what it will do next, and
// what scripts have set until the return to the title, which makes the record anew.
#pragma once

namespace Tarnel {

enum RunState { RunQuit = -1, RunToTitle = 0, RunGame = 1 };

enum TitleInfoMode { ComposeTitle = -10, ShowTitle = 0, ShowFigures = 1 }; // what the window's caption shows

struct MapTransfer {
    bool pending = false;
    int mapId = -1;
    int x = 0, y = 0; // half-tile cells
};

// What scripts have ordered for a later frame. A load drops it: it was meant for the game that is gone.
struct GamePlans {
    MapTransfer transfer;
    int reservedCommonEvent = -1; // runs as soon as the main interpreter is idle
};

struct Session {
    int runState = RunToTitle; // see `RunState`
    GamePlans plans;

    int titleInfoMode = 0; // see `TitleInfoMode`
    bool clearScreenAfterReset = false;
    int clockUsesUtc = 0, clockOffsetSeconds = 0; // of the clock that scripts read
};

} // namespace Tarnel
