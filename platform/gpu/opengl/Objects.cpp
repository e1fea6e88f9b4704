/*
 * Creates, fills and deletes the textures and buffers of an OpenGL context, and translates pixel
 * formats into OpenGL's terms. Creation checks the description against the format table and the
 * driver's limits, then allocates, and gives null when either step fails. Writes are checked
 * against the resource's bounds and go through a texture unit and a buffer target that draws don't
 * use. Resources refer weakly to their context, so one that outlives it is treated as absent. The
 * creating and writing functions expect the right context to be current already, while the
 * destructors switch to it themselves.
 */
#include "platform/gpu/opengl/Objects.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace Platform::Gl {
namespace {

constexpr int CubeFaces = 6, BlockSide = 4;
// A swizzle decides what a shader reads for each channel. This one replaces the stored alpha by
// one, so the unused bits of a format like X8R8G8B8 have no effect on sampling.
constexpr std::array<GLint, 4> Opaque = {GL_RED, GL_GREEN, GL_BLUE, GL_ONE};
constexpr std::array<GLint, 4> Grey = {GL_RED, GL_RED, GL_RED, GL_ONE};
// Channels that the format lacks read as one; without a swizzle OpenGL would give zero for green
// and blue.
constexpr std::array<GLint, 4> OneChannel = {GL_RED, GL_ONE, GL_ONE, GL_ONE};
constexpr std::array<GLint, 4> TwoChannels = {GL_RED, GL_GREEN, GL_ONE, GL_ONE};

// Rounds up, because a partly covered block still takes a whole one: 5 pixels give (5 + 3) / 4 = 2
// blocks, and 1 pixel gives 1.
int Blocks(int pixels) { return (pixels + BlockSide - 1) / BlockSide; }

Format Compressed(GLenum stored) {
    // Zero makes CreateTexture refuse the format. The channels and type stay zero in both cases,
    // since compressed data is sent without them.
    return {epoxy_has_gl_extension("GL_EXT_texture_compression_s3tc") ? stored : 0};
}

GLenum TargetOf(const TextureDescription& description) {
    // A renderbuffer can be drawn into but not sampled. For the rest the shape is the index, so
    // the table must keep the order of TextureShape.
    if (description.samples > 1) return GL_RENDERBUFFER;
    constexpr GLenum Targets[] = {GL_TEXTURE_2D, GL_TEXTURE_CUBE_MAP, GL_TEXTURE_3D};
    return Targets[size_t(description.shape)];
}

GLenum FaceTarget(const OwnTexture& texture, int face) {
    // OpenGL numbers the six face targets consecutively, so face 2 becomes
    // GL_TEXTURE_CUBE_MAP_POSITIVE_Y.
    return texture.target == GL_TEXTURE_CUBE_MAP ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + face : texture.target;
}

bool IsPossible(const TextureDescription& d) {
    constexpr GLenum Limits[] = {GL_MAX_TEXTURE_SIZE, GL_MAX_CUBE_MAP_TEXTURE_SIZE, GL_MAX_3D_TEXTURE_SIZE};
    const int longest = std::max({d.width, d.height, d.depth});
    // Each level halves the longest side until it is 1, so a side of 256 allows bit_width(256) = 9
    // levels. Sizes below 1 are refused first, which keeps the conversion to unsigned harmless.
    if (std::min({d.width, d.height, d.depth, d.levels}) < 1 || longest > Limit(Limits[size_t(d.shape)]) ||
        d.levels > int(std::bit_width(unsigned(longest))))
        return false;
    // Renderbuffers have neither mip levels nor faces, and no block-compressed storage.
    if (d.samples > 1)
        return d.shape == TextureShape::Flat && d.levels == 1 && !IsCompressed(d.format) &&
               d.samples <= Limit(GL_MAX_SAMPLES);
    if (d.shape == TextureShape::Volume) return !IsCompressed(d.format) && !IsDepth(d.format);
    // OpenGL requires the faces of a cube to be square.
    return d.depth == 1 && (d.shape == TextureShape::Flat || d.width == d.height);
}

void AllocateLevel(const OwnTexture& texture, const Format& format, int level) {
    const TextureDescription& d = texture.description;
    // A short side reaches 1 before a long one and stays there: level 3 of a 16 by 4 texture is 2
    // by 1, not 2 by 0.
    const int width = std::max(d.width >> level, 1), height = std::max(d.height >> level, 1);
    if (d.shape == TextureShape::Volume)
        return glTexImage3D(GL_TEXTURE_3D, level, GLint(format.stored), width, height,
                            std::max(d.depth >> level, 1), 0, format.channels, format.type, nullptr);
    for (int face = 0; face < (d.shape == TextureShape::Cube ? CubeFaces : 1); ++face) {
        // Compressed storage needs its exact size in bytes. A level of 10 by 6 pixels has 3 * 2 =
        // 6 blocks.
        if (IsCompressed(d.format))
            glCompressedTexImage2D(FaceTarget(texture, face), level, format.stored, width, height, 0,
                                   Blocks(width) * Blocks(height) * BytesPerUnit(d.format), nullptr);
        else
            glTexImage2D(FaceTarget(texture, face), level, GLint(format.stored), width, height, 0,
                         format.channels, format.type, nullptr);
    }
}

// Whether the driver found the memory.
template <class Allocation>
bool Succeeds(Allocation allocate) {
    glGetError(); // clears an older error
    allocate();
    // Any error counts as failure, not only a lack of memory.
    return glGetError() == GL_NO_ERROR;
}

// Expects the texture to be bound already, as WritePixels does. The pitch is the distance in bytes
// between rows of blocks, not rows of pixels.
bool WriteBlocks(const OwnTexture& texture, const Surface& to, const PixelRect& rect, const std::byte* blocks,
                 int pitch) {
    // A block can't be written in part, except where the surface itself ends inside one. With a
    // width of 10, a rectangle may end at 4, 8 or 10, but not at 9.
    const auto isEdge = [](int at, int end) { return at % BlockSide == 0 || at == end; };
    if (rect.left % BlockSide || rect.top % BlockSide || !isEdge(rect.right, to.Width()) ||
        !isEdge(rect.bottom, to.Height()))
        return false;
    const PixelFormat format = texture.description.format;
    const GLenum stored = FormatOf(format).stored;
    // Sends one row of blocks per call, so the caller's pitch may be anything. The last row may be
    // lower: a height of 6 is sent as 4 and then 2.
    for (int y = rect.top; y < rect.bottom; y += BlockSide, blocks += pitch)
        glCompressedTexSubImage2D(FaceTarget(texture, to.layer), to.level, rect.left, y, rect.Width(),
                                  std::min(BlockSide, rect.bottom - y), stored,
                                  Blocks(rect.Width()) * BytesPerUnit(format), blocks);
    return true;
}

} // namespace

int Limit(GLenum which) {
    GLint limit = 0;
    // A query that OpenGL refuses leaves the value at zero, so whatever is compared with it fails.
    glGetIntegerv(which, &limit);
    return limit;
}

// The swizzle is given only where the stored channels differ from what a shader should read; other
// rows keep the default order.
Format FormatOf(PixelFormat format) {
    using enum PixelFormat;
    switch (format) {
    case None:
    case R3G3B2: // OpenGL has no formats like these two
    case A8R3G3B2: return {};
    case X8R8G8B8: return {GL_RGBA8, GL_BGRA, GL_UNSIGNED_BYTE, Opaque};
    case A8R8G8B8: return {GL_RGBA8, GL_BGRA, GL_UNSIGNED_BYTE};
    case R5G6B5:
        return {epoxy_has_gl_extension("GL_ARB_ES2_compatibility") ? GLenum(GL_RGB565) : GLenum(GL_RGB5),
                GL_RGB, GL_UNSIGNED_SHORT_5_6_5};
    case X1R5G5B5: return {GL_RGB5_A1, GL_BGRA, GL_UNSIGNED_SHORT_1_5_5_5_REV, Opaque};
    case A1R5G5B5: return {GL_RGB5_A1, GL_BGRA, GL_UNSIGNED_SHORT_1_5_5_5_REV};
    case A4R4G4B4: return {GL_RGBA4, GL_BGRA, GL_UNSIGNED_SHORT_4_4_4_4_REV};
    case X4R4G4B4: return {GL_RGBA4, GL_BGRA, GL_UNSIGNED_SHORT_4_4_4_4_REV, Opaque};
    case R8G8B8: return {GL_RGB8, GL_BGR, GL_UNSIGNED_BYTE};
    case X8B8G8R8: return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, Opaque};
    case A8B8G8R8: return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
    case A2R10G10B10: return {GL_RGB10_A2, GL_BGRA, GL_UNSIGNED_INT_2_10_10_10_REV};
    case A2B10G10R10: return {GL_RGB10_A2, GL_RGBA, GL_UNSIGNED_INT_2_10_10_10_REV};
    case V8U8: return {GL_RG8_SNORM, GL_RG, GL_BYTE, TwoChannels};
    case R8: return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
    case L8: return {GL_R8, GL_RED, GL_UNSIGNED_BYTE, Grey};
    // Brightness is stored in red and alpha in green, so the shader reads red three times and then
    // green.
    case A8L8: return {GL_RG8, GL_RG, GL_UNSIGNED_BYTE, {GL_RED, GL_RED, GL_RED, GL_GREEN}};
    case L16: return {GL_R16, GL_RED, GL_UNSIGNED_SHORT, Grey};
    case G16R16: return {GL_RG16, GL_RG, GL_UNSIGNED_SHORT, TwoChannels};
    case A16B16G16R16: return {GL_RGBA16, GL_RGBA, GL_UNSIGNED_SHORT};
    case R16F: return {GL_R16F, GL_RED, GL_HALF_FLOAT, OneChannel};
    case G16R16F: return {GL_RG16F, GL_RG, GL_HALF_FLOAT, TwoChannels};
    case A16B16G16R16F: return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
    case R32F: return {GL_R32F, GL_RED, GL_FLOAT, OneChannel};
    case G32R32F: return {GL_RG32F, GL_RG, GL_FLOAT, TwoChannels};
    case A32B32G32R32F: return {GL_RGBA32F, GL_RGBA, GL_FLOAT};
    case Dxt1: return Compressed(GL_COMPRESSED_RGBA_S3TC_DXT1_EXT);
    // Dxt2 has the block layout of Dxt3, and Dxt4 that of Dxt5; they differ only in whether the
    // colours are already multiplied by alpha.
    case Dxt2:
    case Dxt3: return Compressed(GL_COMPRESSED_RGBA_S3TC_DXT3_EXT);
    case Dxt4:
    case Dxt5: return Compressed(GL_COMPRESSED_RGBA_S3TC_DXT5_EXT);
    case D16: return {GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT};
    case D24X8: return {GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT};
    case D32: return {GL_DEPTH_COMPONENT32F, GL_DEPTH_COMPONENT, GL_FLOAT};
    }
    return {};
}

OwnTexture::~OwnTexture() {
    const auto context = owner.lock();
    // Without its context the name no longer means anything, so there is nothing to delete.
    if (!context) return;
    // The last reference may be dropped while another context is current, where the same number
    // could name something else.
    context->MakeCurrent();
    // Textures and renderbuffers are numbered separately, so the target must choose the matching
    // call.
    if (target == GL_RENDERBUFFER)
        glDeleteRenderbuffers(1, &name);
    else
        glDeleteTextures(1, &name);
}

OwnBuffer::~OwnBuffer() {
    const auto context = owner.lock();
    if (!context) return;
    context->MakeCurrent();
    glDeleteBuffers(1, &name);
}

const OwnTexture* Own(const Texture* texture) {
    // The cast isn't checked: it relies on the object having been made as an OwnTexture, as
    // CreateTexture does.
    const auto* own = static_cast<const OwnTexture*>(texture);
    return own && !own->owner.expired() ? own : nullptr;
}

const OwnBuffer* Own(const Buffer* buffer) {
    const auto* own = static_cast<const OwnBuffer*>(buffer);
    return own && !own->owner.expired() ? own : nullptr;
}

SharedTexture CreateTexture(const std::shared_ptr<Context>& context, const TextureDescription& description) {
    const Format format = FormatOf(description.format);
    if (!format.stored || !IsPossible(description)) return nullptr;
    const auto texture = std::make_shared<OwnTexture>(description);
    // The owner and target are set before anything is allocated. If allocation fails, dropping the
    // pointer then runs the destructor, which needs both to delete the name.
    texture->owner = context;
    texture->target = TargetOf(description);

    const auto allocateSamples = [&] {
        glGenRenderbuffers(1, &texture->name);
        glBindRenderbuffer(GL_RENDERBUFFER, texture->name);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, description.samples, format.stored,
                                         description.width, description.height);
    };
    const auto allocateLevels = [&] {
        glGenTextures(1, &texture->name);
        glActiveTexture(SpareTextureUnit);
        glBindTexture(texture->target, texture->name);
        // The default lets OpenGL expect a full chain down to 1 by 1, and a texture with fewer
        // levels would count as incomplete when sampled with mip levels. One level gives a maximum
        // of 0.
        glTexParameteri(texture->target, GL_TEXTURE_MAX_LEVEL, description.levels - 1);
        glTexParameteriv(texture->target, GL_TEXTURE_SWIZZLE_RGBA, format.swizzle.data());
        for (int level = 0; level < description.levels; ++level) AllocateLevel(*texture, format, level);
    };
    const bool made =
        texture->target == GL_RENDERBUFFER ? Succeeds(allocateSamples) : Succeeds(allocateLevels);
    return made ? texture : nullptr;
}

SharedBuffer CreateBuffer(const std::shared_ptr<Context>& context, size_t size) {
    if (size == 0 || size > size_t(INT32_MAX)) return nullptr;
    const auto buffer = std::make_shared<OwnBuffer>(size);
    buffer->owner = context;
    glGenBuffers(1, &buffer->name);
    // This target plays no part in drawing, so the vertex and uniform bindings stay as they are.
    glBindBuffer(GL_COPY_WRITE_BUFFER, buffer->name);
    const auto allocate = [&] {
        glBufferData(GL_COPY_WRITE_BUFFER, GLsizeiptr(size), nullptr, GL_DYNAMIC_DRAW);
    };
    return Succeeds(allocate) ? buffer : nullptr;
}

bool WriteBuffer(const Buffer& buffer, size_t offset, std::span<const std::byte> bytes) {
    // The offset is compared first so that the subtraction can't wrap. In a buffer of 16 bytes, 8
    // bytes at offset 12 are refused, as only 4 remain.
    if (!Own(&buffer) || offset > buffer.size || bytes.size() > buffer.size - offset) return false;
    glBindBuffer(GL_COPY_WRITE_BUFFER, Own(&buffer)->name);
    glBufferSubData(GL_COPY_WRITE_BUFFER, GLintptr(offset), GLsizeiptr(bytes.size()), bytes.data());
    return true;
}

bool Contains(const Surface& surface, const PixelRect& rect) {
    if (!Own(surface.texture.get())) return false;
    const TextureDescription& d = surface.texture->description;
    // Must come before the shifts below, which are undefined for a negative level.
    if (surface.level < 0 || surface.level >= d.levels) return false;
    // A cube has six faces at every level, while a volume loses slices: a depth of 8 leaves 2 at
    // level 2. A flat texture has a depth of 1 and so one layer.
    const int layers = d.shape == TextureShape::Cube ? CubeFaces : std::max(d.depth >> surface.level, 1);
    return surface.layer >= 0 && surface.layer < layers && 0 <= rect.left && rect.left < rect.right &&
           rect.right <= surface.Width() && 0 <= rect.top && rect.top < rect.bottom &&
           rect.bottom <= surface.Height();
}

bool WritePixels(const Surface& to, const PixelRect& rect, const void* pixels, int pitch) {
    if (!Contains(to, rect) || !pixels || to.texture->description.samples > 1) return false;
    const OwnTexture& texture = *Own(to.texture.get());
    const auto* rows = static_cast<const std::byte*>(pixels);
    glActiveTexture(SpareTextureUnit);
    glBindTexture(texture.target, texture.name);
    if (IsCompressed(texture.description.format)) return WriteBlocks(texture, to, rect, rows, pitch);

    // OpenGL takes the pitch in whole pixels; with any other pitch the rows are sent one by one.
    const Format format = FormatOf(texture.description.format);
    const int bytes = BytesPerUnit(texture.description.format);
    // With 3 bytes per pixel, a pitch of 30 is 10 whole pixels and all rows go in one call. A
    // pitch of 32 isn't a multiple of 3, so each call sends one row; so does a negative pitch.
    const int height = pitch > 0 && pitch % bytes == 0 ? rect.Height() : 1;
    // The setting outlives this call, so it is written each time. It counts on the unpack
    // alignment of 1 that Pipeline sets; an alignment of 4 would turn a pitch of 30 into 32.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, height > 1 ? pitch / bytes : 0);
    for (int y = rect.top; y < rect.bottom; y += height) {
        // Multiplied as ptrdiff_t, so large images don't overflow an int and a negative pitch
        // walks backwards through memory.
        const std::byte* first = rows + ptrdiff_t(y - rect.top) * pitch;
        if (texture.target == GL_TEXTURE_3D)
            glTexSubImage3D(GL_TEXTURE_3D, to.level, rect.left, y, to.layer, rect.Width(), height, 1,
                            format.channels, format.type, first);
        else
            glTexSubImage2D(FaceTarget(texture, to.layer), to.level, rect.left, y, rect.Width(), height,
                            format.channels, format.type, first);
    }
    return true;
}

void Attach(GLenum framebuffer, GLenum attachment, const Surface& surface) {
    const OwnTexture* texture = Own(surface.texture.get());
    // Renderbuffer 0 clears the attachment point even when a texture was attached there, so one
    // call serves both cases.
    if (!texture || texture->target == GL_RENDERBUFFER)
        glFramebufferRenderbuffer(framebuffer, attachment, GL_RENDERBUFFER, texture ? texture->name : 0);
    else if (texture->target == GL_TEXTURE_3D)
        glFramebufferTextureLayer(framebuffer, attachment, texture->name, surface.level, surface.layer);
    else
        glFramebufferTexture2D(framebuffer, attachment, FaceTarget(*texture, surface.layer), texture->name,
                               surface.level);
}

// Writes the bytes behind the earlier ones and returns where they start. The offset belongs to the
// buffer's present storage, so it must be used for a draw before a later call replaces that
// storage.
std::optional<size_t> StreamBuffer::Append(std::span<const std::byte> bytes, size_t alignment) {
    constexpr size_t UsualCapacity = 4 << 20;
    glBindBuffer(GL_COPY_WRITE_BUFFER, name);
    // Rounds up to a multiple of the alignment, which may be any number but zero: with 20 bytes
    // used and an alignment of 12, the piece starts at 24.
    size_t offset = (used + alignment - 1) / alignment * alignment;
    if (offset + bytes.size() > capacity) {
        capacity = std::max(UsualCapacity, bytes.size());
        // The name stays the same but gets new storage; draws already issued keep reading the old
        // one. The first piece comes here too, as the capacity starts at zero.
        glBufferData(GL_COPY_WRITE_BUFFER, GLsizeiptr(capacity), nullptr, GL_STREAM_DRAW);
        offset = 0;
    }
    void* place =
        glMapBufferRange(GL_COPY_WRITE_BUFFER, GLintptr(offset), GLsizeiptr(bytes.size()),
                         GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_RANGE_BIT | GL_MAP_UNSYNCHRONIZED_BIT);
    // A capacity of zero makes the next non-empty piece start with new storage.
    if (!place) return capacity = 0, std::nullopt;
    std::memcpy(place, bytes.data(), bytes.size());
    glUnmapBuffer(GL_COPY_WRITE_BUFFER);
    used = offset + bytes.size();
    return offset;
}

} // namespace Platform::Gl
