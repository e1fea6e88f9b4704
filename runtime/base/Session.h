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

// What the next reset of the scene has to do besides its own work.
struct SceneResetOrders {
    bool reloadMap = false; // and the common events, as the author has saved them since
    bool clearScreen = false;
    bool warnOfLostEvents = false; // the map has fewer than the save that was loaded
};

struct Session {
    RunState runState = RunToTitle;
    GamePlans plans;
    SceneResetOrders sceneReset;

    int titleInfoMode = ShowTitle;                // see `TitleInfoMode`
    int clockUsesUtc = 0, clockOffsetSeconds = 0; // of the clock that scripts read; as they wrote them
};

} // namespace Tarnel
