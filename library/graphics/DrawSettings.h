// How the following draws look and where they land. Every setter may be called at any time; it gives 0, or -1
// for a value that it refuses.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/graphics/BlendModes.h"

#include <cstdint>

namespace ReRuv {

enum DrawTarget { BackScreen = -2, FrontScreen = -4 }; // draws to the front screen show without a flip

struct DrawSettings {
    int target = BackScreen; // a graph or a screen
    IntSize targetSize;
    IntRect area; // always inside the target
    int blendMode = BlendNone, blendParam = 255;
    uint32_t bright = 0xFFFFFF; // 0x00RRGGBB, multiplied with every colour
    int filterMode = 0;         // 0 nearest, 1 bilinear, 2 anisotropic; software always takes the nearest
    bool newGraphsDeletable = true;
    bool useTransparentColor = true; // for images without alpha that become graphs
    uint32_t transparentColor = 0;   // 0x00RRGGBB
    int blendGraph = -1, blendBorder = 0, blendRange = 0;
};

const DrawSettings& GetDrawSettings();
int ResetDrawSettings(); // the defaults; target and transparent colour stay, the draw area is all of it

int SetBlendModeAndParam(int mode, int param); // param 0 to 255
void GetBlendModeAndParam(int* mode, int* param);
int SetBrightColor(int red, int green, int blue); // 0 to 255; white changes nothing
int SetDrawFilterMode(int mode);
int SetDrawAreaRect(int left, int top, int right, int bottom); // cut to the target; nothing lands outside
IntRect GetDrawArea();
int SetBlendGraph(int graph, int border, int range); // -1 for none; border and range 0 to 255

int SetTransparentColor(int red, int green, int blue); // for images loaded from now on
void GetTransparentColor(int* red, int* green, int* blue);
int SetNewGraphsDeletableFlag(bool deletable); // false: later graphs survive DeleteAllGraphHandles
bool GetNewGraphsDeletableFlag();

} // namespace ReRuv
