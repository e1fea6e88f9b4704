// Frame rate, play time and frame skip.
#pragma once

namespace Tarnel {

// Counts a frame, and brings the play time and the frame rate in `SystemState` up to date.
void UpdateFrameCounters();

// 0 draws every frame, 1 every second, 2 every fourth; clamped. Also becomes the player's setting.
void SetFrameSkipMode(int level);

} // namespace Tarnel
