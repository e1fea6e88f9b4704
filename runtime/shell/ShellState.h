// What the frame loop, the loading screen and the window title keep for themselves while the program runs.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace Tarnel {

// Frames counted in the current half second and in the two before it.
struct FrameCount {
    bool running = false;
    int windowStart = 0; // milliseconds
    int frames = 0;
    std::array<int, 2> lastWindows{};
};

// What the window title shows of the game's speed.
struct TitleFigures {
    int updates = 0, secondStart = 0;  // drawn frames since `secondStart` (milliseconds)
    int drawnFps = 0;                  // in the last full second
    std::array<int, 5> scriptSteps{};  // commands in some of the last frames
    int shownMode = -1;                // `titleInfoMode` at the last update
    std::array<int, 4> shownFigures{}; // the numbers in the shown line
};

struct LoadingImage {
    int graph = -1, width = 0, height = 0;
};

struct ShellState {
    FrameCount frameCount;
    TitleFigures titleFigures;
    int64_t drawDurationUs = 0; // microseconds that the last draw took
    LoadingImage loadingBackground, loadingGauge;
    std::vector<std::string> privateFontList; // font files added for this process
    std::vector<std::string> preloadedArchiveList;
};

} // namespace Tarnel
