// State of the running game that no save keeps: whether it goes on, what it will do next, and what scripts
// have set. The return to the title resets it.
#pragma once

namespace Tarnel {

enum RunState { RunQuit = -1, RunToTitle = 0, RunGame = 1 };

enum TitleInfoMode { ComposeTitle = -10, ShowTitle = 0, ShowFigures = 1 }; // what the window's caption shows

struct MapTransfer {
    bool pending = false;
    int mapId = -1;
    int x = 0, y = 0; // half-tile cells
};

// What scripts have ordered for a later frame. Loading a save drops the orders of the old game.
struct GamePlans {
    MapTransfer transfer;
    int reservedCommonEvent = -1; // runs as soon as the main interpreter is idle
};

// What the next reset of the scene has to do besides its own work.
struct SceneResetOrders {
    bool reloadMap = false; // read the map and the common events from their files again
    bool clearScreen = false;
    bool warnOfLostEvents = false; // the loaded save has events that the map no longer has
};

struct Session {
    RunState runState = RunToTitle;
    GamePlans plans;
    SceneResetOrders sceneReset;

    int titleInfoMode = ShowTitle;                // see `TitleInfoMode`
    int clockUsesUtc = 0, clockOffsetSeconds = 0; // the clock that scripts read
};

} // namespace Tarnel
