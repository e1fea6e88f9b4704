// An image in ordinary memory that the software renderer draws into and from. A SoftwareImage is a view:
// copies and sub-images share the pixels, which live as long as the last view.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/core/memory/TrackedMemory.h"
#include "library/graphics/software/PixelFields.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <vector>

namespace ReRuv {

struct BaseImage;
struct ColorFormat;

enum SoftwareFormat {
    DefaultFormat = -1, // the screen's format
    Rgb16 = 0,          // 16 bits, 5-6-5; with alpha 4 bytes, of which the third is alpha
    Rgb32 = 1,          // 0x__RRGGBB; the top byte is alpha or unused
    Grey8 = 2,          // blend graphs
    Grey16 = 3,
};

int MemImgDefaultFormat();
void MemImgSetDefaultFormat(int format);

constexpr const PixelFields& FieldsOf(int format) { return format == Rgb16 ? Fields16 : Fields32; }

struct SoftwarePixels { // shared by all views of an image
    IntSize size;
    int pitch = 0;      // bytes from row to row
    int pitchLog2 = -1; // set if the pitch is the smallest power of two that holds a row
    int bytesPerPixel = 0;
    int format = Rgb32;
    bool palette = false; // pixels are bytes, the indices of `colors`
    bool alpha = false;
    bool transparent = true;       // false: always drawn without transparency
    uint32_t transparentColor = 0; // a raw pixel, left out by draws with transparency
    std::vector<uint32_t> colors;
    int colorCount = 0;                                      // the highest index that was loaded, plus 1
    bool keepsSideBuffers = false, sideBuffersValid = false; // SideBuffers.h
    std::vector<uint8_t> skipTable;
    std::vector<uint32_t> premultiplied; // colours multiplied by alpha, rows without padding
    uint8_t* origin = nullptr;           // top left pixel of the whole image
    TrackedBytes memory;
};

struct SoftwareImage {
    int width = 0, height = 0;
    uint8_t* pixels = nullptr; // top left pixel of the view
    std::shared_ptr<SoftwarePixels> shared;

    uint8_t* At(int x, int y) const {
        return pixels + ptrdiff_t(y) * shared->pitch + ptrdiff_t(x) * shared->bytesPerPixel;
    }
    uint32_t RawPixel(int x, int y) const;
};

struct SoftwareImageSetup {
    int format = Rgb32;
    bool palette = false, alpha = false;
    uint32_t transparentColor = 0; // a raw pixel
    int pitch = -1;                // -1: rows begin at multiples of 16 bytes
    bool sideBuffers = false;      // for an image that is drawn far more often than changed
    uint8_t* memory = nullptr;     // the caller's own pixels, which must outlive every view
};

// New pixels are 0. -1 when the image is already set up, its size is invalid or there is no memory.
int MemImgSetup(SoftwareImage& image, int width, int height, const SoftwareImageSetup& setup);
int MemImgSetupPlain(SoftwareImage& image, int width, int height, int format = DefaultFormat);
void MemImgRelease(SoftwareImage& image);
bool MemImgIsValid(const SoftwareImage& image);

// Makes `sub` a view of a part of the parent. Does nothing when the rectangle reaches outside of the parent.
void MemImgMakeSubImage(SoftwareImage& sub, const SoftwareImage& parent, int x, int y, int width, int height);

// Null for an unknown format.
const ColorFormat* MemImgGetColorFormat(int format, bool alpha, bool palette);

// These ignore all draw settings. Raw pixels are values in the image's own format. Copies are clipped to both
// images.
void MemImgFillRect(SoftwareImage& image, const IntRect* rect, uint32_t pixel); // null: the whole image
int MemImgCopyRect(SoftwareImage& to, const SoftwareImage& from, const IntRect* rect, int x, int y);
// -1 unless both source images hold the rectangle, and the target holds it at (x, y).
int MemImgLoadBaseImage(SoftwareImage& to, const BaseImage& image, const BaseImage* alphaImage,
                        const IntRect& from, int x, int y, bool keyed);

} // namespace ReRuv
