/*
 * Keeps the mask plane in main memory, mirrors its changes to the backend, and holds the loaded
 * masks that can be copied into it. Draws are bracketed by BeginMaskedDraw and EndMaskedDraw,
 * which count their nesting and tell the backend about the outermost pair only. Whatever changes
 * the plane or its switch first calls FinishMaskedDraw, so that an open masked draw ends with the
 * bytes it began with.
 */
#include "library/graphics/Masks.h"

#include "library/core/Log.h"
#include "library/graphics/FrontEnd.h"
#include "library/image/ColorValue.h"
#include "library/image/ConvertBlit.h"
#include "library/image/LoadChain.h"
#include "library/window/ActiveWait.h"

#include <algorithm>
#include <string>
#include <utility>

namespace ReRuv {
namespace {

constexpr int MaximumMasks = 32768;

struct MaskImage : HandleRecord {
    IntSize size;
    std::vector<uint8_t> bytes;
};

// The table is registered when the first mask is loaded, so the calls below also work before the graphics
// start.
HandleTable<MaskImage>& Masks() {
    static HandleTable<MaskImage> table;
    return table;
}

bool HasPlane() { return !Front().mask.bytes.empty(); }

} // namespace

const MaskPlaneState& GetMaskPlane() { return Front().mask; }

// Covers both screen and target, side by side: a 640 x 480 screen and a 512 x 1024 target need 640
// x 1024.
int CreateMaskPlane() {
    const IntSize screen = Front().state.screen.size, target = Front().settings.targetSize;
    const int width = std::max(screen.width, target.width), height = std::max(screen.height, target.height);
    if (!Front().backend || ResizeMaskPlane(width, height) == -1) return -1;
    return SetUseMaskPlane(true);
}

int DeleteMaskPlane() {
    if (!HasPlane()) return 0;
    // Switching off comes first: it ends an open masked draw and sets the backend's target anew
    // before ReleaseMask.
    SetUseMaskPlane(false);
    Front().mask = {};
    if (Front().backend) Front().backend->ReleaseMask();
    return 0;
}

int ResizeMaskPlane(int width, int height) {
    FinishMaskedDraw();
    MaskPlaneState& mask = Front().mask;
    // Each side grows on its own: a 640 x 480 plane asked for 800 x 300 becomes 800 x 480.
    const IntSize size{std::max(width, mask.size.width), std::max(height, mask.size.height)};
    if (size.width < 1 || size.height < 1) return -1;
    if (HasPlane() && size == mask.size) return 0;
    // Rows are padded to a multiple of 4 bytes, so a width of 641 has a pitch of 644.
    const int64_t pitch = (int64_t(size.width) + 3) / 4 * 4;
    if (pitch * size.height > MaxImageBytes) return -1;
    // New bytes are 0, so the added area is unmasked. Old rows are copied one at a time because
    // the pitch may differ.
    std::vector<uint8_t> bytes(size_t(pitch * size.height));
    for (int y = 0; y < mask.size.height; ++y)
        std::copy_n(mask.bytes.data() + ptrdiff_t(y) * mask.pitch, mask.size.width, bytes.data() + y * pitch);
    // The new plane is in place before ResizeMask is called, and the backend gets the old size. If
    // it refuses, the old plane moves back and the call fails without loss.
    MaskPlaneState old = std::exchange(mask, {std::move(bytes), size, int(pitch), mask.on});
    if (!Front().backend || Front().backend->ResizeMask(old.size)) return 0;
    mask = std::move(old);
    return -1;
}

int SetUseMaskPlane(bool use) {
    if (use && !HasPlane()) return -1;
    FinishMaskedDraw();
    FrontEnd& front = Front();
    // The backend's target is set anew only when the switch really changes.
    if (std::exchange(front.mask.on, use) != use && front.backend) front.backend->SetTarget(front.target);
    return 0;
}

bool GetUseMaskPlane() { return Front().mask.on; }

int FillMaskPlane(int value) {
    if (!HasPlane()) return -1;
    FinishMaskedDraw();
    // Fills the padding of the rows as well, which no draw reads as a pixel.
    std::ranges::fill(Front().mask.bytes, uint8_t(value ? 0xFF : 0));
    if (Front().backend) Front().backend->FillMask();
    return 0;
}

int LoadMaskFile(std::string_view path) {
    WaitUntilActive();
    BaseImage image, colors;
    // Copying into XRGB8 puts red in the third byte of a pixel, whatever format the file had.
    if (LoadImageWithDefaultParams(path, image) == -1 ||
        MakeBaseImageXRGB8(image.width, image.height, colors) == -1 ||
        CopyBaseImageAt(0, 0, image, colors) < 0)
        return LogErrorAndFail("can't load the mask " + std::string(path) + "\n");
    if (!Masks().IsRegistered()) Masks().Register({HandleType::Mask, MaximumMasks, "Mask"});
    const int handle = Masks().Create();
    MaskImage* mask = Masks().Find(handle);
    if (!mask) return -1;
    mask->size = {image.width, image.height};
    // Mask rows are packed without padding, unlike those of the plane; DrawMaskToPlane relies on
    // it.
    mask->bytes.reserve(size_t(image.width) * size_t(image.height));
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) mask->bytes.push_back(colors.At(x, y)[2]); // red
    return handle;
}

int GetMaskSize(int* width, int* height, int mask) {
    const MaskImage* image = Masks().Find(mask);
    if (!image) return -1;
    if (width) *width = image->size.width;
    if (height) *height = image->size.height;
    return 0;
}

int DrawMaskToPlane(int x, int y, int mask, int combine) {
    const MaskImage* image = Masks().Find(mask);
    if (!image || !HasPlane() || combine < 0 || combine > 1) return -1;
    FinishMaskedDraw();
    MaskPlaneState& plane = Front().mask;
    const IntRect area = ClipRect(Front().settings.area, {0, 0, plane.size.width, plane.size.height});
    // Clips to plane and draw area: a mask 100 wide at x -10 covers columns 0 to 89. The 64-bit
    // sums keep a far position from overflowing.
    const int left = std::max(x, area.left), top = std::max(y, area.top);
    const int right = int(std::min<int64_t>(int64_t(x) + image->size.width, area.right));
    const int bottom = int(std::min<int64_t>(int64_t(y) + image->size.height, area.bottom));
    for (int row = top; row < bottom; ++row) {
        // Shifted by -x, so that one column number serves both rows: at x 100, column 100 reads
        // the mask's first byte.
        const uint8_t* from = image->bytes.data() + (ptrdiff_t(row) - y) * image->size.width - x;
        uint8_t* to = plane.bytes.data() + ptrdiff_t(row) * plane.pitch;
        for (int column = left; column < right; ++column)
            if (combine == 0 || from[column]) to[column] = from[column];
    }
    const IntRect changed{left, top, right, bottom};
    if (Front().backend && !changed.IsEmpty()) Front().backend->UploadMask(changed);
    return 0;
}

int DeleteAllMaskHandles() { return Masks().IsRegistered() ? Masks().DeleteAll() : 0; }

void BeginMaskedDraw(int left, int top, int right, int bottom) {
    FrontEnd& front = Front();
    // Nested calls only raise the depth and keep the outermost rectangle. The depth isn't touched
    // while masking is off.
    if (!front.mask.on || !front.backend || front.mask.depth++ > 0) return;
    const IntRect drawn = ClipRect({left, top, right, bottom}, front.settings.area);
    // Outside of the plane nothing is masked.
    front.mask.rect = ClipRect(drawn, {0, 0, front.mask.size.width, front.mask.size.height});
    if (!front.mask.rect.IsEmpty()) front.backend->BeginMask(front.mask.rect);
}

void EndMaskedDraw() {
    FrontEnd& front = Front();
    // An end without an open draw is ignored, which covers the ends that still arrive after
    // FinishMaskedDraw.
    if (front.mask.depth == 0 || --front.mask.depth > 0) return;
    if (!front.mask.rect.IsEmpty()) front.backend->EndMask(front.mask.rect);
    front.mask.rect = {};
}

void FinishMaskedDraw() {
    if (Front().mask.depth == 0) return;
    // Drops the nesting to one level, so that a single end really closes the draw.
    Front().mask.depth = 1;
    EndMaskedDraw();
}

} // namespace ReRuv
