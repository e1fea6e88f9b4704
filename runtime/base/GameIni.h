// "Game.ini" beside the game: the player's own settings, and whether the last start came to its end.
#pragma once

#include <string>

namespace Tarnel {

struct GameIniSettings {
    int softModeFlag = 0;         // 1 asks for the software renderer; `DrawsInSoftware` tells what is in use
    int windowModeFlag = 1;       // 1 window, else full screen
    int seAndBgm = 3;             // 0 no sound, 1 effects only, 2 music only, 3 both
    int frameSkip = 0;            // 0 to 2
    std::string proxy, proxyPort; // for downloads
    int screenShotFlag = 1;       // Print Screen saves pictures
    int f12Reset = 1;             // F12 returns to the title
    int displayNumber = 0;        // from 1; 0: the one under the cursor
    int oldDirectXUse = 0;        // 1 leaves the newer hardware renderer out
    int clipBoardUse = 1;         // the game may use the clipboard
    int mainTextToClipBoard = 0;  // messages are copied to the clipboard
    int selectedTextToClipBoardF2 = 0;
    bool wasRead = false; // the file was read, so that writing it loses no setting
};

// Fills `Game().settings`, with defaults for missing keys. Returns the "Start=" value: 1 when the last start
// was never finished.
int ReadGameIni();

// False, after a message, when the file could not be written. Does nothing until the file has been read.
bool WriteGameIni(int start);

bool IsFullScreen();    // by the settings; a window that fills the desktop doesn't count
bool DrawsInSoftware(); // by choice, or because no hardware renderer works

} // namespace Tarnel
