// A simulated player: looks at the game frame by frame and presses keys, to carry out a list of intentions.
//
//     GameRun run(folder);
//     Newcomer player(run);
//     player.Choose(0);
//     player.TalkTo(KeeperId);
//     player.Look("keeper"); // a picture
//     const GameRecord played = player.Play();
#pragma once

#include "authoring/GameRun.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace TestSupport {

using namespace Authoring;

class Newcomer {
public:
    explicit Newcomer(GameRun& run) : run(run) {}

    void Wait(int frames);
    void Press(int key);
    void Type(std::string text); // then presses Enter
    void Choose(int choice);     // waits until the game asks
    void Listen();               // reads every message until the game lets go or asks
    void GoTo(int x, int y);     // a tile; also through a door, which ends the way
    void Address(int event);     // walks there, faces it and presses the key
    void TalkTo(int event);      // addresses it, then listens
    void Touch(int event);       // walks into it, then listens
    void Look(std::string name); // takes a picture
    void Do(std::function<void()> action);
    void Until(std::function<bool()> condition);

    // Ends when everything is done, or after `patience` frames without getting further.
    GameRecord Play(int patience = 1500);

    std::function<void()> watch = [] {};  // called in every frame
    bool succeeded = false;               // everything was done
    std::string stuckAt;                  // otherwise: what it tried to do
    std::map<std::string, Picture> looks; // the pictures of `Look`
    std::map<std::string, int> lookFrames;

private:
    struct Intention {
        std::string name;
        std::function<bool()> step; // once a frame until it is true
    };
    void Add(std::string name, std::function<bool()> step) {
        intentions.push_back({std::move(name), std::move(step)});
    }
    void Tap(int key);
    int StandBeside(int event); // returns the direction to the event, or 0 while on the way
    bool WalkToward(const std::function<bool(int x, int y)>& isGoal); // true once it is there

    GameRun& run;
    std::vector<Intention> intentions;
    int frame = 0, nextTap = 0;
};

} // namespace TestSupport
