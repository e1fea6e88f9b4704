// Puts a finished picture into the main window.
#pragma once

#include <cstdint>

namespace Platform {

struct PresentedPicture {
    const uint32_t* pixels = nullptr; // 0x__RRGGBB, the top byte is ignored
    int pitch = 0;                    // bytes from row to row
    int width = 0, height = 0;
};

struct PresentedArea {
    int left = 0, top = 0, right = 0, bottom = 0;
}; // in the client area; the rest becomes black

// Scales the picture into the area. Waits for vertical sync if asked to and possible. False when the picture
// can't be shown.
bool PresentPicture(const PresentedPicture& picture, const PresentedArea& area, bool smooth,
                    bool waitForBlank);

} // namespace Platform
