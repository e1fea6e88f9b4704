// Plays a whole game from start to end without a window or a person, on a clock of its own, as fast as the
// machine can. A frame here is one poll of the input: the game polls once in each of its frames, and a screen
// that waits for a key polls in every turn of its loop. The first frame of the game is frame 1.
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
    int frames = 0; // how many were played before the program ended
    int exitStatus = 0;
    std::map<int, Picture> pictures; // screenshots of the marked frames
    std::vector<std::string> texts;  // messages and choices that the game showed, without control sequences
    std::vector<std::string> dialogs, errors; // message boxes; reports of mistakes
    std::vector<std::string> opened;          // files and addresses that other programs would have shown
    std::vector<std::string> captions;        // every title that the window had, in order
    Tarnel::VariableStore variables;          // as they were at the end
    std::vector<float> sound;                 // stereo, 44100 Hz by the clock; only with `recordSound`
};

class GameRun {
public:
    explicit GameRun(const std::string& gameFolder);
    explicit GameRun(const GameWriter& game);

    std::vector<std::string> arguments; // given on the command line
    std::optional<int> renderer = 0; // a `ReRuv::GraphicsApi` for "Game.ini"; nullopt leaves that file alone
    bool answerReports = true;       // false: error reports show as in normal play, and wait for a key
    bool recordSound = false;

    // Scripted input, held for `frames` frames from `frame` on. Keys are key codes (KeyCodes.h), pad buttons
    // those of `Platform::GamepadState`.
    void Hold(int key, int frame, int frames = 2);
    void HoldPad(int buttons, int frame, int frames = 2);
    void MoveMouse(int x, int y, int buttons, int frame, int frames = 2); // in pixels of the window

    void MarkPicture(int frame);
    void At(int frame, std::function<void()> action); // `Tarnel::Game()` is the live game there

    // Plays that many frames, then closes the window; a game that restarts itself meanwhile begins anew.
    // Saves and settings stay for the next call.
    GameRecord Play(int frames);

    std::string Folder() const { return folder.path; } // the copy that is played

private:
    struct Held {
        int first, end; // frames; held until just before `end`
        int keyCode = -1;
        int padButtons = 0;
        bool mouse = false;
        Platform::MouseState mouseState;
    };
    class Player;

    TemporaryFolder folder;
    const std::string original; // the folder of the game that was copied
    std::vector<Held> script;
    std::multimap<int, std::function<void()>> actions;
    std::vector<int> markedFrames;
};

} // namespace Authoring
