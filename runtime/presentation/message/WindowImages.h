// The images that message and choice windows are made of, as the game's list of window images names them.
#pragma once

namespace Tarnel {

enum WindowImageEntry { KeyWaitSign, ChoiceFrame, ChoiceCursor };

constexpr int UpdatesPerWindowFrame = 5; // of the animations

struct WindowImage {
    int graph = -1;            // -1 none; the owner deletes it
    int frames = 1;            // one below the other
    int width = 0, height = 0; // of one frame

    void Release();
};

WindowImage LoadWindowImage(WindowImageEntry entry);

// Draws a frame of the image as a window: four corners as they are, edges and middle stretched. Screen
// pixels; `scale` enlarges the corners.
void DrawWindowPieces(const WindowImage& image, int frame, int left, int top, int right, int bottom,
                      int scale);

} // namespace Tarnel
