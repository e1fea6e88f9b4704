// Default graphs for materials without textures of their own. Each is made at its first use, and again if it
// was deleted. The functions return -1 when that fails.
#pragma once

namespace ReRuv {

int Model_SetupNoTextureHandles(); // makes the white and the black graph
int Model_GetWhiteGraph();
int Model_GetBlackGraph();
int Model_GetBuiltInToonGraph(int code); // `BandedToonRamp` or `SmoothToonRamp`; -1 for other codes

int Model_MakeGreyRampGraph(); // returns a new smooth ramp, which belongs to the caller

} // namespace ReRuv
