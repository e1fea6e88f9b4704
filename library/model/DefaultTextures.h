// Graphs for materials that bring none. Each is made at its first use, and again after it was deleted; -1
// when that fails.
#pragma once

namespace ReRuv {

int Model_SetupNoTextureHandles(); // the white and the black one
int Model_GetWhiteGraph();
int Model_GetBlackGraph();
int Model_GetBuiltInToonGraph(int code); // `BandedToonRamp` or `SmoothToonRamp`; -1 for other codes

int Model_MakeGreyRampGraph(); // a new smooth ramp, which is the caller's

} // namespace ReRuv
