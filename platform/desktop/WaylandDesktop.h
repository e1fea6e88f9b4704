// What SDL doesn't do on a Wayland desktop. On every other desktop this does nothing. Only the .cpp files of
// this folder include it.
#pragma once

namespace Platform {

// A tiled window that asks for another size gets its tile's size back; SDL would draw it cut off.
void CorrectSizeOnWayland();

} // namespace Platform
