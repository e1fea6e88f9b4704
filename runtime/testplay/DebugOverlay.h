// What the game has loaded and which scripts run, drawn over the picture for the author.
#pragma once

namespace Tarnel {

void DrawDebugOverlay();

} // namespace Tarnel
