// Clears, fills, copies and reads the pixels of draw targets and textures. Rectangles must lie inside them.
#pragma once

#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/d3d9/TransferPool.h"

namespace ReRuv::D3D9 {

struct Renderer;

// Also clears the target's depth buffer.
void ClearDrawTarget(Renderer& renderer, const Surface& target, const IntRect& rect, uint32_t argb);
// False for an image that isn't a render target.
bool FillGraph(Renderer& renderer, const GraphOriginalImage& image, const IntRect& rect, uint32_t argb);
bool CopyToGraph(Renderer& renderer, const Surface& from, const IntRect& rect, const GraphOriginalImage& to,
                 IntPoint at);

// Stretches the movie's current frame over the image's first texture. False when the movie doesn't keep its
// frames on the card.
bool Movie_CopyFrameToGraph(Renderer& renderer, const MovieHandleRecord& movie, const GraphOriginalImage& to);
// Reads into a new image of the rectangle's size with 8 bits per channel. Missing channels read as 255.
bool ReadPixels(Renderer& renderer, const Surface& from, const IntRect& rect, BaseImage& out);

// Copies a rectangle of a surface to memory, in the surface's own format, which waits for the card. The
// destructor writes the pixels back unless `readOnly` is set.
class LockedDrawTarget {
public:
    LockedDrawTarget(Renderer& renderer, const Platform::Surface& surface, const IntRect& rect,
                     bool readOnly);
    ~LockedDrawTarget();

    BaseImage image; // has no pixels when the copy failed

private:
    Renderer& renderer;
    Platform::Surface surface, resolved;
    IntRect rect;
    bool readOnly;
    Transfer transfer;
};

} // namespace ReRuv::D3D9
