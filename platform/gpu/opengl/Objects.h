// Textures and buffers as OpenGL holds them.
#pragma once

#include "platform/gpu/opengl/Context.h"

#include <epoxy/gl.h>

namespace Platform::Gl {

// Draws never look at this unit, so textures are made and written there.
constexpr GLenum SpareTextureUnit = GL_TEXTURE0 + SamplerCount;

int Limit(GLenum which);

struct Format {
    GLenum stored = 0;
    GLenum channels = 0, type = 0; // of pixels in the caller's memory
    std::array<GLint, 4> swizzle = {GL_RED, GL_GREEN, GL_BLUE, GL_ALPHA};
};
Format FormatOf(PixelFormat format); // `stored` is 0 for one that the driver lacks

struct OwnTexture : Texture {
    std::weak_ptr<Context> owner;
    GLenum target = 0; // GL_RENDERBUFFER when it has samples
    GLuint name = 0;

    using Texture::Texture;
    ~OwnTexture() override;
};

struct OwnBuffer : Buffer {
    std::weak_ptr<Context> owner;
    GLuint name = 0;

    using Buffer::Buffer;
    ~OwnBuffer() override;
};

// Null for no resource, and for one whose device has ended.
const OwnTexture* Own(const Texture* texture);
const OwnBuffer* Own(const Buffer* buffer);

SharedTexture CreateTexture(const std::shared_ptr<Context>& context, const TextureDescription& description);
SharedBuffer CreateBuffer(const std::shared_ptr<Context>& context, size_t size);
bool WriteBuffer(const Buffer& buffer, size_t offset, std::span<const std::byte> bytes);

// False also for a dead surface and an empty rectangle.
bool Contains(const Surface& surface, const PixelRect& rect);
bool WritePixels(const Surface& to, const PixelRect& rect, const void* pixels, int pitch);

void Attach(GLenum framebuffer, GLenum attachment, const Surface& surface); // an empty one detaches

// A buffer for data that is drawn once: each piece is appended to the last, and a full buffer is replaced by
// a new one, so the processor never waits for the card.
class StreamBuffer {
public:
    StreamBuffer() { glGenBuffers(1, &name); }

    std::optional<size_t> Append(std::span<const std::byte> bytes, size_t alignment); // gives their offset
    GLuint Name() const { return name; }

private:
    GLuint name = 0; // deleted with the context
    size_t capacity = 0, used = 0;
};

} // namespace Platform::Gl
