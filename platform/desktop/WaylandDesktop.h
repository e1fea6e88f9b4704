// What SDL doesn't do on a Wayland desktop. On every other desktop these calls do nothing. Only the .cpp
// files of this folder include this.
#pragma once

#include <optional>

struct SDL_Window;

namespace Platform {

bool IsWayland();

// The scale of a display, as dots per inch. Nothing where SDL enlarges the windows itself.
std::optional<int> DpiOnWayland(int display);

// Tells SDL the real size of a tiled window. Such a window keeps its size when SDL asks for another one, and
// would be drawn cut off.
void CorrectSizeOnWayland();

// Keeps a window that has just been shown above the main one, which may be in full screen.
void PlaceAboveMainWindow(SDL_Window* window);

} // namespace Platform
