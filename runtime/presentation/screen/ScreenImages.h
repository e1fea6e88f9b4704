// The screen as an image: the target that drawing goes through while a screen filter is in use, and the two
// captures that pictures show.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace Tarnel {

enum class ScreenCapture { Map, Screen }; // "<MAP_SCREENSHOT>", "<SCREENSHOT>"

enum class FilterPass {
    ChooseTarget, // before anything is drawn
    MapLayer,
    WholePicture // filters it and copies it to the back screen
};

class ScreenImages {
public:
    void ApplyScreenFilter(FilterPass pass);

    // Takes the current draw target when there is no capture yet or `Request` asked for one. True: taken.
    bool CaptureScreen(ScreenCapture kind);
    void Request(ScreenCapture kind);
    int Graph(ScreenCapture kind) const; // -1 none

    void BeginFrame();      // each capture may be taken once a frame
    void RebuildGraphs();   // after the graphics device lost them
    void ReleaseCaptures(); // before another game state is live: everything is made anew

private:
    struct Capture {
        int softImage = -1, graph = -1;
        bool requested = false, takenThisFrame = false;
    };
    void EnsureFilterScreen();
    void ReleaseFilterScreen(); // made again when a frame needs it

    int filterScreen = -1;
    std::array<Capture, 2> captures;
};

std::vector<uint8_t> ScreenAsPng(); // a file of what the draw target shows; empty when that fails

} // namespace Tarnel
