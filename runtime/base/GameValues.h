// Plain values that everything in the runtime reads. Start-up fills them; the comments name who else writes.
#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace Tarnel {

// Style presets of the library that the game's window takes.
enum WindowStyle { BareWindow = 2, FramedWindow = 7 };

enum TitleReturnReason { ReturnedByKey = 1, ReturnedByScript };

struct GameValues {
    // Folders: "/" as separator and at the end.
    std::string exeFolder;                // where the game lies; the current folder while it runs
    std::string dataFolderName = "Data/"; // "-f" on the command line names another
    std::string dataFolderPath;           // exeFolder + dataFolderName
    bool dataFolderIsNamed = false;       // named by "-f": the folder may then lie outside the game's
    std::string archiveExtension = ".kelv";

    // The screen. A game pixel covers screenScale x screenScale screen pixels.
    int screenWidth = 640, screenHeight = 480; // in screen pixels
    int screenScale = 1;                       // at least 1
    int chipSize = 32;                         // side of a map tile in game pixels: 16, 32, 40 or 48
    int frameFactor = 1;      // 60 / frame rate, at least 1; counters fall by this much per updated frame
    int screenFilterMode = 0; // sampling of characters, pictures and windows: 0 nearest, 1 smooth

    bool midiAvailable = false;
    bool testPlayFlag = false;
    bool positionErrorStop = false; // test play stops at map positions that do not exist

    // How the game goes on. The run state stands in `Session`.
    bool sceneResetPending = false;       // scripts stop, and the next frame sets up the scene anew
    bool gameLoadedThisFrame = false;     // a save replaces the live game at the end of this frame
    bool restartAfterQuit = false;        // the program starts again when it has ended
    bool failed = false;                  // the program ends because it can't go on
    int titleReturnReason = 0;            // see `TitleReturnReason`; scripts read and write it
    int extraWaitMs = 0;                  // extra waiting that scripts ask for; the frame loop uses it up
    bool databaseAccessErrorFlag = false; // a missing database cell was asked for
    bool replayPlayback = false;          // a recording steers the game
    bool replayPlaybackEnd = false;       // it ran out, or the player ended it
    uint32_t randomState = 0;             // the state of GameRandom.h; 0: not seeded yet
    std::string lastErrorText;            // the lines of the last error report

    // The window. `Session` and `SystemState` hold what games save or scripts set.
    bool windowMaximized = false;
    bool winKeyRestorePending = false; // the Windows key was pressed: full screen may have to be restored

    // Time, in microseconds and milliseconds of the library's clocks.
    std::array<int64_t, 5> passTimeHistory{}; // start of the running update, length of the last four
    int playSecondStartTick = 0;              // when the current second of play time began

    // What must be built again before the next frame is drawn.
    bool tileTablesChanged = false;

    int pictureListPage = 0; // the page that the author looked at last

    std::string keptScriptText; // scripts may keep any text here
};

} // namespace Tarnel
