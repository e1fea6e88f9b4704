// The main window: start and end, window mode and full screen, size, caption, icon and place. Setters also
// work before the start; the window then opens that way. All return 0, or -1 on failure.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/window/WindowState.h"

#include <cstdint>
#include <string_view>

namespace ReRuv {

int Window_Initialize();
void Window_PrepareEnd(); // from now on an inactive window holds calls back only briefly
int Window_Terminate();

int ChangeWindowMode(int flag); // 1 window, 0 full screen, which also hides the mouse cursor
int SetWindowModeFlag(int flag);
int IsWindowedMode();

int SetWindowScaleRate(double x, double y);                          // if y is 0 or less, it is the same as x
double GetWindowScaleRate(double* x = nullptr, double* y = nullptr); // gives x
int SetWindowResizable(int resizable, int fit); // fit 1: the picture is scaled to the client area
int SetWindowStylePreset(int preset);           // 0 to 11: 7 the usual frame with all its buttons, 2 no frame
int ApplyWindowStyleForMode(int replace);

int SetMainWindowCaption(std::string_view text);
int SetMainWindowIconResource(int resource); // 100 the game's own, 0 none
int ProcessWindowResize(int x, int y);       // moves the window there

uint32_t GetMainWindow();                        // 0 while there is none
uint32_t GetOutputWindowHandle();                // the window that shows what is drawn
int SetDialogWindowForMessages(uint32_t window); // the message step lets keys work its controls; 0: none

int IsMainWindowClosed();
int IsWindowCloseRequested(int clear); // not 0 once the player asked to close it
int GetMainWindowPosition(int* left, int* top);
IntRect GetClientScreenRect();                    // on the desktop
int GetWindowClientSize(int* width, int* height); // the wanted size at scale 1; gives the height
IntRect GetPictureArea();                         // where the screen picture lies in the client area

} // namespace ReRuv
