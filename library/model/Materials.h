// How the surfaces of a model look. Each model has copies of its base's materials and textures, which it may
// change.
#pragma once

#include "library/core/HandleTable.h"
#include "library/core/memory/TrackedMemory.h"
#include "library/graphics/BlendModes.h"
#include "platform/gpu/DeviceState.h"

#include <optional>
#include <utility>

namespace ReRuv {

// A graph that goes with the record that holds it.
class OwnedGraph {
public:
    OwnedGraph() = default;
    explicit OwnedGraph(int graph) : graph(graph) {}
    OwnedGraph(OwnedGraph&& other) noexcept : graph(std::exchange(other.graph, -1)) {}
    OwnedGraph& operator=(OwnedGraph other) noexcept { return std::swap(graph, other.graph), *this; }
    ~OwnedGraph() { DeleteHandle(graph); }

    int Handle() const { return graph; }

private:
    int graph = -1;
};

struct TextureImage {
    OwnedGraph graph;
    bool semiTransparent = false;
    TrackedVector<TrackedVector<std::byte>> sources; // the files that it was made from
};

struct ModelTextureBase : TextureImage {
    bool noImage = false;           // there was no file, and the graph only stands in
    std::optional<int> secondGraph; // shown in place of the first
    bool hasAlphaImage = false, semiTransparentWithAlphaImage = false;
};

enum class TextureFilter { Point, Linear, Anisotropic };

struct ModelTexture {
    struct UserGraph {
        int graph = -1; // stays the caller's
        bool semiTransparent = false;
    };

    const ModelTextureBase* base = nullptr;
    std::optional<UserGraph> user;           // comes before all others
    std::optional<TextureImage> replacement; // comes before those of the base
    bool keepOffSphere = false;              // a sphere map ignores the replacement
    Platform::Address addressU = Platform::Address::Wrap, addressV = Platform::Address::Wrap;
    float scaleU = 1, scaleV = 1;
    TextureFilter filter = TextureFilter::Linear;
};

enum MaterialType {
    PlainMaterial,
    ToonMaterial1,
    ToonMaterial2,
    FirstSpecialMaterial, // these know neither light nor fog, and have shaders of their own
    LastSpecialMaterial = 8
};

// How a further texture joins the colour.
enum LayerBlend { LayerByAlpha, LayerAdd, LayerMultiply, LayerMultiplyTwice };

// Textures are numbers in those of the model.
constexpr int NoTexture = -1;
constexpr int BandedToonRamp = -1, SmoothToonRamp = -2; // gradations that the library has

struct MaterialValues {
    Platform::Material colors{.diffuse = {1, 1, 1, 1}};
    Platform::Float4 extra{};

    int diffuseTexture = NoTexture, subTexture = NoTexture; // the second only with the first
    LayerBlend subTextureBlend = LayerByAlpha;
    int specularMap = NoTexture;

    // Toon materials only.
    int diffuseGradation = BandedToonRamp, specularGradation = BandedToonRamp, sphereMap = NoTexture;
    LayerBlend diffuseGradationBlend = LayerMultiply, specularGradationBlend = LayerAdd;
    LayerBlend sphereMapBlend = LayerAdd;
    float outlineWidth = 0, outlineDotWidth = 0; // in the model's units, and at least so many pixels
    Platform::Float4 outlineColor{0, 0, 0, 1};

    Platform::AlphaTest alphaTest;
    int blendMode = BlendAlpha, blendParam = 255;
    std::array<int, 3> additive{}; // red, green and blue, 0 to 255
};

struct ModelMaterialBase : MaterialValues {
    int type = PlainMaterial;
    int normalMap = NoTexture;

    bool IsToon() const { return type == ToonMaterial1 || type == ToonMaterial2; }
    bool IsSpecial() const { return type >= FirstSpecialMaterial && type <= LastSpecialMaterial; }
    bool HasNormalMap() const { return normalMap != NoTexture; }
};

struct ModelMaterial : MaterialValues {
    const ModelMaterialBase* base = nullptr;
};

} // namespace ReRuv
