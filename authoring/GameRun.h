// Plays a whole game from its start to its end: without a window or a player, on a clock of its own, as fast
// as the machine can. Time counts in polls of the input, which is one for each frame and one for each turn of
// a screen that waits for a key. The first frame of the game is frame 1.
//
//     GameRun run("samples/game");      // a copy of the game: the folder stays as it is
//     run.Hold(KeyEnter, 60);           // in frame 60 and the one after it
//     run.MarkPicture(120);
//     run.At(200, [] { EXPECT_EQ(Game().map.mapId, 1); });
//     GameRecord played = run.Play(300);
#pragma once

#include "authoring/PictureFiles.h"
#include "authoring/TemporaryFolder.h"
#include "platform/desktop/InputDevices.h"
#include "runtime/data/VariableStore.h"

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Authoring {

struct GameWriter;

struct GameRecord {
    int frames = 0; // until the end of the program
    int exitStatus = 0;
    std::map<int, Picture> pictures; // of the marked frames
    std::vector<std::string> texts;  // messages and choices that the game showed, without control sequences
    std::vector<std::string> dialogs, errors; // message boxes; reports of mistakes
    std::vector<std::string> captions;        // of the window
    Tarnel::VariableStore variables;          // at the end
    std::vector<float> sound;                 // stereo, 44100 Hz by the clock; only with `recordSound`
};

class GameRun {
public:
    explicit GameRun(const std::string& gameFolder);
    explicit GameRun(const GameWriter& game);

    std::vector<std::string> arguments; // of the command line
    std::optional<int> renderer = 0; // a `ReRuv::GraphicsApi`, for "Game.ini"; nothing leaves that file alone
    bool answerReports = true;       // false: they show as to a player, and wait for a key
    bool recordSound = false;

    // What the player does from now on. Keys by key code (KeyCodes.h), pad buttons as
    // `Platform::GamepadState`.
    void Hold(int key, int frame, int frames = 2);
    void HoldPad(int buttons, int frame, int frames = 2);
    void MoveMouse(int x, int y, int buttons, int frame, int frames = 2); // screen pixels

    void MarkPicture(int frame);
    void At(int frame, std::function<void()> action); // the live game is there: `Tarnel::Game()`

    GameRecord Play(int frames); // then the window is closed. Saves and settings stay for the next time

    std::string Folder() const { return folder.path; } // of the copy

private:
    struct Held {
        int first, end; // frames
        int keyCode = -1;
        int padButtons = 0;
        bool mouse = false;
        Platform::MouseState mouseState;
    };
    class Player;

    TemporaryFolder folder;
    std::vector<Held> script;
    std::multimap<int, std::function<void()>> actions;
    std::vector<int> markedFrames;
};

} // namespace Authoring
