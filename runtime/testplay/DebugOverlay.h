// What the game has loaded and which scripts run, drawn over the picture for the author.
#pragma once

#include <string>
#include <vector>

namespace Tarnel {

struct OverlayText {
    int x, y;
    std::string text;
    bool isHeading = false;
};

std::vector<OverlayText> ListDebugOverlay(); // all but the numbers of the pictures, which lie over it
void DrawDebugOverlay();

} // namespace Tarnel
