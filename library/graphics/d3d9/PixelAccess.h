// Pixels of draw targets and textures without a draw: cleared, filled, copied and read. Rectangles lie
// inside.
#pragma once

#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/d3d9/TransferPool.h"

namespace ReRuv::D3D9 {

struct Renderer;

// Its depth buffer too.
void ClearDrawTarget(Renderer& renderer, const Surface& target, const IntRect& rect, uint32_t argb);
// False for an image that is no render target.
bool FillGraph(Renderer& renderer, const GraphOriginalImage& image, const IntRect& rect, uint32_t argb);
bool CopyToGraph(Renderer& renderer, const Surface& from, const IntRect& rect, const GraphOriginalImage& to,
                 IntPoint at);

// Stretches the frame that a movie keeps on the card over the image's first texture. False when it keeps
// none.
bool Movie_CopyFrameToGraph(Renderer& renderer, const MovieHandleRecord& movie, const GraphOriginalImage& to);
// Into an image of the rectangle's size with 8 bits a channel. Channels that the source lacks read 255.
bool ReadPixels(Renderer& renderer, const Surface& from, const IntRect& rect, BaseImage& out);

// A rectangle of a surface in memory, in its own format, for as long as this lives. Waits for the card. What
// is written goes back at the end, unless it was only to be read.
class LockedDrawTarget {
public:
    LockedDrawTarget(Renderer& renderer, const Platform::Surface& surface, const IntRect& rect,
                     bool readOnly);
    ~LockedDrawTarget();

    BaseImage image; // without pixels when it failed

private:
    Renderer& renderer;
    Platform::Surface surface, resolved;
    IntRect rect;
    bool readOnly;
    Transfer transfer;
};

} // namespace ReRuv::D3D9
