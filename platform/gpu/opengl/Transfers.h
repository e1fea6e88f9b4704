// Pixels from one surface to another, to memory and to the window. These calls use framebuffers of their own
// and disturb the bound framebuffer, the scissor and the depth mask.
#pragma once

#include "platform/gpu/opengl/Objects.h"

#include <map>

namespace Platform::Gl {

class Transfers {
public:
    explicit Transfers(std::shared_ptr<Context> context);

    bool CanBeTarget(PixelFormat format, int samples);

    bool Read(const Surface& from, const PixelRect& rect, void* pixels, int pitch);
    bool Copy(const Surface& from, const PixelRect& source, const Surface& to, const PixelRect& target,
              bool smooth);
    bool Fill(const Surface& surface, const PixelRect& rect, const Float4& color);
    bool Present(const Surface& picture, const RenderDevice::Presentation& how);

private:
    bool Blit(const Surface& from, const PixelRect& source, const Surface& to, const PixelRect& target,
              bool smooth);
    Surface CopyAside(const Surface& from, const PixelRect& source); // same format, no samples

    std::shared_ptr<Context> context;
    GLuint reading = 0, writing = 0;                          // framebuffers; deleted with the context
    std::map<std::pair<PixelFormat, int>, bool> targetTrials; // kept, because each trial waits for the driver
};

} // namespace Platform::Gl
