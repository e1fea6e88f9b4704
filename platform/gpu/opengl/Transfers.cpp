/*
 * Moves pixels between surfaces, memory and the window through two framebuffers, one for reading
 * and one for drawing. Each operation attaches its surfaces for its own duration by means of
 * Attached and gives up when the framebuffer isn't complete. Copy() decides whether one Blit() is
 * enough or whether a temporary surface must come between, and Present() uses such a surface for
 * multisampled pictures. Blit() checks no rectangles itself, so its callers have to pass ones that
 * fit.
 */
#include "platform/gpu/opengl/Transfers.h"

#include <algorithm>

namespace Platform::Gl {
namespace {

PixelFormat FormatIn(const Surface& surface) { return surface.texture->description.format; }
bool HasSamples(const Surface& surface) { return surface.texture->description.samples > 1; }
void Scissor(const PixelRect& rect) { glScissor(rect.left, rect.top, rect.Width(), rect.Height()); }

// The mask lets the clear reach alpha alone. It works on the current draw framebuffer and scissor
// box, so it has to follow the blit whose box it shares.
void MakeOpaque() {
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_TRUE);
    glClearBufferfv(GL_COLOR, 0, Float4{0, 0, 0, 1}.data());
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

// Attaches a surface to a framebuffer for one call: left there, it would keep its memory when its texture is
// deleted.
class Attached {
public:
    Attached(GLenum side, GLuint framebuffer, const Surface& surface)
        : side(side), attachment(IsDepth(FormatIn(surface)) ? GL_DEPTH_ATTACHMENT : GL_COLOR_ATTACHMENT0) {
        glBindFramebuffer(side, framebuffer);
        Attach(side, attachment, surface);
        // One framebuffer serves colour and depth in turn, so its buffer is chosen anew each time.
        // Naming a colour attachment while only depth is attached could leave the framebuffer
        // incomplete.
        const GLenum color = attachment == GL_COLOR_ATTACHMENT0 ? attachment : GL_NONE;
        if (side == GL_READ_FRAMEBUFFER)
            glReadBuffer(color);
        else
            glDrawBuffer(color);
    }
    // Detaches from whatever framebuffer is bound to `side`, so that binding must not change
    // during the object's lifetime.
    ~Attached() { Attach(side, attachment, {}); }
    Attached(const Attached&) = delete;

    explicit operator bool() const { return glCheckFramebufferStatus(side) == GL_FRAMEBUFFER_COMPLETE; }

private:
    GLenum side, attachment;
};

// The unused bits in the last byte of a pixel.
uint8_t UnusedBitsOf(PixelFormat format) {
    switch (format) {
    case PixelFormat::X8R8G8B8:
    case PixelFormat::X8B8G8R8: return 0xFF;
    case PixelFormat::X4R4G4B4: return 0xF0;
    case PixelFormat::X1R5G5B5: return 0x80;
    default: return 0;
    }
}

// Sets the unused bits, in which OpenGL returns whatever was drawn.
void SetUnusedBits(PixelFormat format, std::span<uint8_t> row) {
    const uint8_t unused = UnusedBitsOf(format);
    if (unused == 0) return;
    const size_t bytes = size_t(BytesPerUnit(format));
    // With 2 bytes per pixel this visits bytes 1, 3, 5 and so on; an X1R5G5B5 pixel stored as 0x34
    // 0x12 becomes 0x34 0x92.
    for (size_t last = bytes - 1; last < row.size(); last += bytes) row[last] |= unused;
}

} // namespace

Transfers::Transfers(std::shared_ptr<Context> context) : context(std::move(context)) {
    glGenFramebuffers(1, &reading);
    glGenFramebuffers(1, &writing);
    // Each is only read or only drawn into; the other side must not name an attachment.
    for (const GLuint framebuffer : {reading, writing}) {
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glReadBuffer(GL_NONE);
        glDrawBuffer(GL_NONE);
    }
}

bool Transfers::CanBeTarget(PixelFormat format, int samples) {
    // A8L8 can't be drawn into: its alpha is stored as green.
    if (IsCompressed(format) || format == PixelFormat::A8L8) return false;
    // The entry starts as false and is overwritten by the trial below, so a refusal is remembered
    // like a success.
    const auto [answer, isNew] = targetTrials.try_emplace({format, samples});
    if (!isNew) return answer->second;
    const Surface trial{
        CreateTexture(context, {.width = 4, .height = 4, .format = format, .samples = samples})};
    return answer->second = trial && Attached(GL_DRAW_FRAMEBUFFER, writing, trial);
}

bool Transfers::Read(const Surface& from, const PixelRect& rect, void* pixels, int pitch) {
    if (!Contains(from, rect) || !pixels || HasSamples(from)) return false;
    const Attached source(GL_READ_FRAMEBUFFER, reading, from);
    if (!source) return false;

    const Format format = FormatOf(FormatIn(from));
    const int bytes = BytesPerUnit(FormatIn(from));
    const auto row = [&](int y) { return static_cast<uint8_t*>(pixels) + ptrdiff_t(y - rect.top) * pitch; };
    // The number of rows for each glReadPixels call. OpenGL counts the row length in whole pixels:
    // at 4 bytes per pixel a pitch of 512 is 128 pixels and all rows go at once, while a pitch of
    // 402, or a negative one, is read row by row.
    const int height = pitch > 0 && pitch % bytes == 0 ? rect.Height() : 1;
    glPixelStorei(GL_PACK_ROW_LENGTH, height > 1 ? pitch / bytes : 0);
    for (int y = rect.top; y < rect.bottom; y += height)
        glReadPixels(rect.left, y, rect.Width(), height, format.channels, format.type, row(y));
    for (int y = rect.top; y < rect.bottom; ++y)
        SetUnusedBits(FormatIn(from), {row(y), size_t(rect.Width()) * size_t(bytes)});
    return true;
}

bool Transfers::Blit(const Surface& from, const PixelRect& source, const Surface& to, const PixelRect& target,
                     bool smooth) {
    const Attached read(GL_READ_FRAMEBUFFER, reading, from), written(GL_DRAW_FRAMEBUFFER, writing, to);
    if (!read || !written) return false;
    const bool depth = IsDepth(FormatIn(to));
    // A blit is clipped by the scissor box, so one left over from drawing could cut it.
    Scissor(target);
    glBlitFramebuffer(source.left, source.top, source.right, source.bottom, target.left, target.top,
                      target.right, target.bottom, depth ? GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT,
                      smooth && !depth ? GL_LINEAR : GL_NEAREST);
    // The source has no meaningful alpha to copy, so the target's is set to 1.
    if (HasAlpha(FormatIn(to)) && !HasAlpha(FormatIn(from))) MakeOpaque();
    return true;
}

Surface Transfers::CopyAside(const Surface& from, const PixelRect& source) {
    const Surface aside{CreateTexture(context, {source.Width(), source.Height(), FormatIn(from)})};
    return aside && Blit(from, source, aside, WholeOf(aside), false) ? aside : Surface();
}

// With samples on either side, OpenGL neither stretches nor converts; and it doesn't copy within a surface.
bool Transfers::Copy(const Surface& from, const PixelRect& source, const Surface& to, const PixelRect& target,
                     bool smooth) {
    if (!Contains(from, source) || !Contains(to, target)) return false;
    const bool sameFormat = FormatIn(from) == FormatIn(to);
    if (!sameFormat && (IsDepth(FormatIn(from)) || IsDepth(FormatIn(to)))) return false;
    const bool plain = sameFormat && source.Width() == target.Width() && source.Height() == target.Height();

    // The temporary copy has no samples and is another surface, so the nested call can't come back
    // here. Shrinking a multisampled 100x100 surface into a multisampled 50x50 one first resolves
    // it to a plain 100x100 copy; the nested call then stretches that into a plain 50x50 one and
    // blits it across unchanged.
    if (from == to || (HasSamples(from) && (!plain || HasSamples(to)))) {
        const Surface aside = CopyAside(from, source);
        return Copy(aside, WholeOf(aside), to, target, smooth);
    }
    if (HasSamples(to) && !plain) {
        const Surface aside{CreateTexture(context, {target.Width(), target.Height(), FormatIn(to)})};
        return Copy(from, source, aside, WholeOf(aside), smooth) &&
               Blit(aside, WholeOf(aside), to, target, false);
    }
    return Blit(from, source, to, target, smooth && !plain);
}

bool Transfers::Fill(const Surface& surface, const PixelRect& rect, const Float4& color) {
    if (!Contains(surface, rect)) return false;
    const Attached written(GL_DRAW_FRAMEBUFFER, writing, surface);
    if (!written) return false;
    Scissor(rect);
    // Clears obey the write masks, and drawing may have left this one off. For a depth surface the
    // first component of `color` is the depth.
    glDepthMask(GL_TRUE);
    glClearBufferfv(IsDepth(FormatIn(surface)) ? GL_DEPTH : GL_COLOR, 0, color.data());
    return true;
}

bool Transfers::Present(const Surface& picture, const RenderDevice::Presentation& how) {
    if (!Contains(picture, how.source) || IsDepth(FormatIn(picture))) return false;
    // Nothing is drawn or swapped for an unseen window, but the commands queued so far are still
    // sent off.
    if (!context->IsSeen()) return glFlush(), true;
    if (HasSamples(picture)) {
        RenderDevice::Presentation resolved = how;
        // The copy holds just the part to show, so its whole area becomes the new source. It has
        // no samples, which ends the recursion.
        const Surface aside = CopyAside(picture, how.source);
        resolved.source = WholeOf(aside);
        return Present(aside, resolved);
    }

    // Its bottom turns the rows round below: with a bottom of 600, an area from 100 to 500 is
    // drawn from 500 to 100, which flips the picture upright.
    const PixelRect window = context->WindowArea();
    const Attached read(GL_READ_FRAMEBUFFER, reading, picture);
    if (!read) return false;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    Scissor(window);
    // The whole window is cleared first, so the border shows wherever the picture doesn't reach.
    glClearBufferfv(GL_COLOR, 0, ColorOfArgb(how.border | 0xFF000000).data());
    // Only the window counts its rows from the bottom.
    if (how.area.Width() > 0 && how.area.Height() > 0)
        glBlitFramebuffer(how.source.left, how.source.top, how.source.right, how.source.bottom, how.area.left,
                          window.bottom - how.area.top, how.area.right, window.bottom - how.area.bottom,
                          GL_COLOR_BUFFER_BIT, how.smooth ? GL_LINEAR : GL_NEAREST);
    MakeOpaque(); // where the window has an alpha, the desktop might blend by it
    context->Swap(how.waitForBlank);
    return true;
}

} // namespace Platform::Gl
