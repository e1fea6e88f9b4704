// Frame rate and play time.
#pragma once

namespace Tarnel {

// Counts a frame, and brings the play time and the frame rate in `SystemState` up to date.
void UpdateFrameCounters();

} // namespace Tarnel
