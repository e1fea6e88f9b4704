// The main window: start and end, window mode and full screen, size, caption, icon and place. Setters also
// work before the start; the window then opens that way. All return 0, or -1 on failure.
#pragma once

#include "library/window/WindowState.h"

#include <string_view>

namespace ReRuv {

int Window_Initialize();
int Window_Terminate();

int ChangeWindowMode(int flag); // 1 window, 0 full screen
int SetWindowModeFlag(int flag);

int SetWindowScaleRate(double x, double y);                          // y at most 0: as x
double GetWindowScaleRate(double* x = nullptr, double* y = nullptr); // gives x
int SetWindowResizable(int resizable, int fit); // fit 1: the picture is scaled to the client area
int SetWindowStylePreset(int preset);           // 0 to 11: 7 the usual frame with all its buttons, 2 no frame
int ApplyWindowStyleForMode(int replace);

int SetMainWindowCaption(std::string_view text);
int SetMainWindowIconResource(int resource); // 100 the game's own, 0 none
int ProcessWindowResize(int x, int y);       // moves the window there

int IsMainWindowClosed();
int IsWindowCloseRequested(int clear); // not 0 once the player asked to close it
int GetMainWindowPosition(int* left, int* top);
int GetWindowClientSize(int* width, int* height); // that it shall have at scale 1; gives the height
IntRect GetPictureArea();                         // where the screen picture lies in the client area

} // namespace ReRuv
