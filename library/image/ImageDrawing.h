// Filling and mirroring of images in place, and the start of the image layer.
#pragma once

#include "library/image/BaseImage.h"

namespace ReRuv {

// For an image of one byte a pixel `red` is the palette index itself.
int FillBaseImageColor(BaseImage& image, int red, int green, int blue, int alpha);
int FillBaseImageRect(BaseImage& image, int x, int y, int width, int height, int red, int green, int blue,
                      int alpha);

// Covers 2 x radius + 1 pixels in both directions.
int DrawBaseImageCircle(BaseImage& image, int x, int y, int radius, int red, int green, int blue, int alpha,
                        bool filled);

int MirrorBaseImageX(BaseImage& image); // left to right
int MirrorBaseImageY(BaseImage& image); // top to bottom

// Half the size in each direction, every pixel the average of four; a side of 1 stays 1. `target` and
// `source` point to the top left pixels. -1 for odd sizes and for formats without 16 or 32 bits.
int BltHalfScaleAverage(const ColorFormat& format, uint8_t* target, int targetPitch, const uint8_t* source,
                        int sourcePitch, int width, int height);

int StartBaseImageManager(); // -1 when it was started already
int EndBaseImageManager();   // -1 when it was not started

} // namespace ReRuv
