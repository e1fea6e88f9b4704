// The mask plane: one byte for every pixel of the screen. Where it is 0, draws change the pixel; where it
// isn't, the old pixel stays.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace ReRuv {

struct MaskPlaneState {
    std::vector<uint8_t> bytes;
    IntSize size;
    int pitch = 0;
    bool on = false;
    int depth = 0; // how deep `BeginMaskedDraw` is nested
    IntRect rect;  // the rectangle of the outermost one
};

const MaskPlaneState& GetMaskPlane();

int CreateMaskPlane(); // also switches masking on
int DeleteMaskPlane();
int ResizeMaskPlane(int width, int height); // never smaller; keeps what is there
int SetUseMaskPlane(bool use);              // the plane and its bytes stay
bool GetUseMaskPlane();
int FillMaskPlane(int value); // 0, or 0xFF for any other value

int LoadMaskFile(std::string_view path); // returns a handle; the red channel is the mask
int GetMaskSize(int* width, int* height, int mask);
int DrawMaskToPlane(int x, int y, int mask, int combine); // 0 copies every byte, 1 only those above 0
int DeleteAllMaskHandles();

// Every draw call begins and ends a masked draw by itself. A pair of these around many small draws saves
// work.
void BeginMaskedDraw(int left, int top, int right, int bottom);
void EndMaskedDraw();

} // namespace ReRuv
