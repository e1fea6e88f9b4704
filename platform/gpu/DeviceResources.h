// What lives on a `RenderDevice`: textures, buffers and shaders. They are shared, and the device keeps those
// that are bound alive. A resource may outlive its device: it is then useless, but can still be released.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Platform {

// Channels are named from the highest bit of a little-endian pixel down. A channel that a format lacks reads
// as 1; L is red, green and blue at once. Only R8 reads 0 for green and blue.
enum class PixelFormat : uint8_t {
    None,
    X8R8G8B8,
    A8R8G8B8,
    R5G6B5,
    X1R5G5B5,
    A1R5G5B5,
    A4R4G4B4,
    X4R4G4B4,
    R3G3B2,
    A8R3G3B2,
    R8G8B8,
    X8B8G8R8,
    A8B8G8R8,
    A2R10G10B10,
    A2B10G10R10,
    V8U8, // signed
    R8,
    L8,
    A8L8,
    L16,
    G16R16,
    A16B16G16R16,
    R16F,
    G16R16F,
    A16B16G16R16F,
    R32F,
    G32R32F,
    A32B32G32R32F,
    Dxt1,
    Dxt2,
    Dxt3,
    Dxt4,
    Dxt5,
    D16,
    D24X8,
    D32,
};

constexpr bool IsCompressed(PixelFormat format) {
    return format >= PixelFormat::Dxt1 && format <= PixelFormat::Dxt5;
}
constexpr bool IsDepth(PixelFormat format) { return format >= PixelFormat::D16; }
bool HasAlpha(PixelFormat format);
int BytesPerUnit(PixelFormat format);            // of a pixel, or of a compressed block of 4 x 4
std::string_view FormatName(PixelFormat format); // as it is spelled above, in capitals

enum class TextureShape : uint8_t { Flat, Cube, Volume };

struct TextureDescription {
    int width = 0, height = 0;
    // A depth format makes a depth surface, which can be sampled too.
    PixelFormat format = PixelFormat::A8R8G8B8;
    int levels = 1; // each half the size of the one before
    TextureShape shape = TextureShape::Flat;
    int depth = 1;   // slices of a volume
    int samples = 0; // above 1: can be drawn into and copied, but not sampled, written or read
};

// Row 0 is the top row. The pixels of a new texture are undefined.
struct Texture {
    const TextureDescription description;

    explicit Texture(const TextureDescription& description) : description(description) {}
    virtual ~Texture() = default;
};
using SharedTexture = std::shared_ptr<Texture>;

// One picture of a texture.
struct Surface {
    SharedTexture texture;
    int level = 0;
    int layer = 0; // face of a cube (+x, -x, +y, -y, +z, -z), or slice of a volume

    int Width() const;
    int Height() const;
    explicit operator bool() const { return texture != nullptr; }
    bool operator==(const Surface&) const = default;
};

struct PixelRect {
    int left = 0, top = 0, right = 0, bottom = 0; // `right` and `bottom` are exclusive

    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    bool operator==(const PixelRect&) const = default;
};
inline PixelRect WholeOf(const Surface& surface) { return {0, 0, surface.Width(), surface.Height()}; }

enum class BufferUse : uint8_t { Vertices, Indices, Constants };

struct Buffer {
    const size_t size;

    explicit Buffer(size_t size) : size(size) {}
    virtual ~Buffer() = default;
};
using SharedBuffer = std::shared_ptr<Buffer>;

enum class ShaderStage : uint8_t { Vertex, Pixel };

// GLSL 3.30 without a version line. shaders/Prelude.glsl says what a shader finds and must define.
// The build turns each file "folder/Name.glsl" into a header "folder/Name.glsl.h" with the text `Glsl::Name`.
struct ShaderSource {
    struct Constant {
        std::string name;
        int value = 0;
    };

    ShaderStage stage = ShaderStage::Pixel;
    std::vector<std::string_view> texts; // joined in this order; the device copies them
    std::vector<Constant> constants;     // each becomes a #define
};

struct Shader {
    const ShaderStage stage;

    explicit Shader(ShaderStage stage) : stage(stage) {}
    virtual ~Shader() = default;
};
using SharedShader = std::shared_ptr<Shader>;

} // namespace Platform
