// How a `RenderDevice` draws, as small values that can be compared. A new device has the defaults given here.
#pragma once

#include "platform/gpu/DeviceResources.h"

#include <array>
#include <initializer_list>
#include <utility>

namespace Platform {

using Float3 = std::array<float, 3>;
using Float4 = std::array<float, 4>;        // as a colour: red, green, blue, alpha
using DeviceMatrix = std::array<float, 16>; // row by row, for row vectors: the translation is in the last row

constexpr DeviceMatrix IdentityMatrix = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

constexpr Float4 ColorOfArgb(uint32_t argb) {
    const auto channel = [argb](int shift) { return float(argb >> shift & 255) / 255; };
    return {channel(16), channel(8), channel(0), channel(24)};
}

// Where pixels land

// Clips every draw. Vertices in space are also scaled into it; vertices on the screen stay where they are.
struct Viewport {
    PixelRect area; // empty: nothing is drawn
    float nearDepth = 0, farDepth = 1;

    bool operator==(const Viewport&) const = default;
};

enum class Compare : uint8_t { Never = 1, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };

enum class BlendFactor : uint8_t {
    Zero = 1,
    One,
    SourceColor,
    InverseSourceColor,
    SourceAlpha,
    InverseSourceAlpha,
    TargetAlpha,
    InverseTargetAlpha,
    TargetColor,
    InverseTargetColor,
    SourceAlphaSaturated,
};
enum class BlendOperation : uint8_t { Add = 1, Subtract, ReverseSubtract, Minimum, Maximum };

struct BlendRule {
    BlendFactor source = BlendFactor::One, target = BlendFactor::Zero;
    BlendOperation operation = BlendOperation::Add;

    bool operator==(const BlendRule&) const = default;
};

struct BlendState {
    bool enabled = false;
    bool separateAlpha = false; // false: the colour's rule holds for alpha too
    BlendRule color, alpha;

    bool operator==(const BlendState&) const = default;
};

struct AlphaTest { // a pixel is drawn if `compare` holds between its alpha, 0 to 255, and `reference`
    bool enabled = false;
    Compare compare = Compare::Always;
    int reference = 0;

    bool operator==(const AlphaTest&) const = default;
};

struct DepthState { // acts only with a depth surface that covers the target and has as many samples
    bool test = false, write = true; // nothing is written without the test
    Compare compare = Compare::LessEqual;
    float bias = 0; // added to each depth

    bool operator==(const DepthState&) const = default;
};

enum class Culling : uint8_t { None, Clockwise, Counterclockwise }; // what isn't drawn, as the viewer sees it
enum class FillMode : uint8_t { Points = 1, Lines, Solid };

struct RasterState {
    Culling culling = Culling::None;
    FillMode fill = FillMode::Solid;
    bool flat = false; // a primitive has the colours of its first vertex

    bool operator==(const RasterState&) const = default;
};

// Textures

constexpr int SamplerCount = 16, StageCount = 8;

enum class Filter : uint8_t { None, Point, Linear, Anisotropic }; // None is for `levels`: only the first
enum class Address : uint8_t { Wrap = 1, Mirror, Clamp, Border }; // the border is transparent black

struct SamplerState {
    Filter magnify = Filter::Point, minify = Filter::Point, levels = Filter::None;
    Address u = Address::Wrap, v = Address::Wrap, w = Address::Wrap;
    uint8_t anisotropy = 1;

    auto operator<=>(const SamplerState&) const = default;
};

// Without a pixel shader, a chain of stages makes the colour. It ends before the first stage whose colour
// operation is `Disable`; an alpha operation `Disable` keeps the alpha. Results are clamped to 0 to 1.
enum class StageOperation : uint8_t {
    Disable,
    SelectFirst,
    SelectSecond,
    Modulate,
    Modulate2X,
    Modulate4X,
    Add,
    Subtract,
    // first * a + second * (1 - a), with the alpha of:
    BlendDiffuseAlpha,
    BlendTextureAlpha,
    BlendFactorAlpha,
    BlendCurrentAlpha,
};

// `Current` begins as the diffuse colour, `Temporary` as 0. A stage without a texture reads opaque white.
enum class StageArgument : uint8_t { Diffuse, Current, Texture, Factor, Specular, Temporary };
constexpr StageArgument Complement(StageArgument argument) { return StageArgument(uint8_t(argument) | 16); }
constexpr StageArgument AlphaOf(StageArgument argument) { return StageArgument(uint8_t(argument) | 32); }

struct StageRule {
    StageOperation operation = StageOperation::Disable;
    StageArgument first = StageArgument::Texture, second = StageArgument::Current;

    auto operator<=>(const StageRule&) const = default;
};

struct TextureStage {
    StageRule color, alpha;
    uint8_t coordinates = 0; // which set of the vertex; with any shader, stage n has set n
    bool toTemporary = false;

    auto operator<=>(const TextureStage&) const = default;
};

// Vertices

enum class Primitive : uint8_t { Points = 1, Lines, LineStrip, Triangles, TriangleStrip, TriangleFan };
enum class IndexSize : uint8_t { Bits16 = 2, Bits32 = 4 };

// A vertex shader declares the inputs that it needs as `in vec4 position`, `in vec4 texCoord0` and so on. An
// input that the vertex lacks reads (0, 0, 0, 1); but `diffuse` reads white, and `specular` 0.
enum class VertexInput : uint8_t {
    Position,
    Position1,
    Normal,
    Tangent,
    Binormal,
    Diffuse,
    Specular,
    BlendIndices0,
    BlendIndices1,
    BlendWeights0,
    BlendWeights1,
    TexCoord0, // and seven more
};
constexpr VertexInput TexCoord(int set) { return VertexInput(int(VertexInput::TexCoord0) + set); }
constexpr int VertexInputCount = int(TexCoord(StageCount));

enum class InputType : uint8_t {
    None,
    Float1,
    Float2,
    Float3,
    Float4,
    Argb,   // 0xAARRGGBB; the shader sees 0 to 1
    Rgba,   // the same with red in the first byte
    Bytes4, // the shader sees 0.0 to 255.0
};

struct VertexLayout {
    struct Element {
        InputType type = InputType::None;
        uint8_t offset = 0;

        bool operator==(const Element&) const = default;
    };

    std::array<Element, VertexInputCount> elements{}; // by `VertexInput`
    int size = 0;                                     // of a vertex, in bytes

    // Lays the elements out one after the other.
    constexpr VertexLayout(std::initializer_list<std::pair<VertexInput, InputType>> list = {}) {
        for (const auto& [input, type] : list) Append(input, type);
    }
    constexpr void Append(VertexInput input, InputType type) {
        elements[size_t(input)] = {type, uint8_t(size)};
        size += type <= InputType::Float4 ? 4 * int(type) : 4;
    }
    constexpr InputType TypeOf(VertexInput input) const { return elements[size_t(input)].type; }

    // Without a vertex shader, a position of four floats is on the screen: x and y in pixels of the target,
    // the depth, and 1 / w. The middle of a pixel lies on whole numbers, so a picture begins at -0.5. A
    // pixel whose middle lies on the left or upper edge of an untextured shape belongs to it.
    constexpr bool IsOnScreen() const { return TypeOf(VertexInput::Position) == InputType::Float4; }

    bool operator==(const VertexLayout&) const = default;
};

// Without a vertex shader, three transforms turn vertices in space into clip coordinates. Visible points have
// x and y in -w to w (y upwards) and z in 0 to w.

enum class Transform : uint8_t { World, View, Projection };

enum class LightKind : uint8_t { None, Point, Spot, Directional };

struct Light {
    LightKind kind = LightKind::None;
    Float4 diffuse{}, specular{}, ambient{};
    Float3 position{}, direction{}; // in world coordinates
    float range = 0, falloff = 0;
    Float3 attenuation{};                 // constant, by distance, by its square
    float innerAngle = 0, outerAngle = 0; // of a spot's whole cone, in radians

    bool operator==(const Light&) const = default;
};
constexpr int ShiningLights = 8; // at once; of more enabled lights, those with the lowest numbers

struct Material {
    Float4 diffuse{}, ambient{}, specular{}, emissive{};
    float power = 0;

    bool operator==(const Material&) const = default;
};

struct LightingState {
    bool enabled = false;  // false: the vertex's own colours
    bool specular = false; // adds the specular colour after the last stage, also for vertices on the screen
    bool diffuseFromVertex = true, specularFromVertex = true, ambientFromVertex = false; // if it has one
    uint32_t ambient = 0;                                                                // 0xAARRGGBB

    bool operator==(const LightingState&) const = default;
};

enum class FogMode : uint8_t { None, Exponential, ExponentialSquared, Linear };

struct FogState { // for vertices in space, by their depth in the view; a vertex shader must make its own fog
    bool enabled = false;
    FogMode mode = FogMode::None;
    uint32_t color = 0; // 0x__RRGGBB
    float start = 0, end = 1, density = 1;

    bool operator==(const FogState&) const = default;
};

// Constants of shaders

enum class RegisterKind : uint8_t { VertexFloat, VertexInt, VertexBool, PixelFloat, PixelInt, PixelBool };
constexpr int RegisterKindCount = 6;

constexpr int RegisterCount(RegisterKind kind) {
    return kind == RegisterKind::VertexFloat ? 256 : kind == RegisterKind::PixelFloat ? 224 : 16;
}
constexpr int RegisterSize(RegisterKind kind) { // in bytes: four floats, four ints, or one int
    return kind == RegisterKind::VertexBool || kind == RegisterKind::PixelBool ? 4 : 16;
}

constexpr int ConstantBufferSlots = 14; // for each stage

} // namespace Platform
