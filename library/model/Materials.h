// Materials and textures of models. Each model has its own copies of those of its base, and may change them.
#pragma once

#include "library/core/HandleTable.h"
#include "library/core/memory/TrackedMemory.h"
#include "library/graphics/BlendModes.h"
#include "platform/gpu/DeviceState.h"

#include <optional>
#include <utility>

namespace ReRuv {

// Owns a graph, and deletes it in the destructor.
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
    TrackedVector<TrackedVector<std::byte>> sources; // the contents of the image files
};

struct ModelTextureBase : TextureImage {
    bool noImage = false;           // there was no image file, so `graph` is a substitute
    std::optional<int> secondGraph; // if set, shown in place of `graph`
    bool hasAlphaImage = false, semiTransparentWithAlphaImage = false;
};

enum class TextureFilter { Point, Linear, Anisotropic };

struct ModelTexture {
    struct UserGraph {
        int graph = -1; // belongs to the caller
        bool semiTransparent = false;
    };

    const ModelTextureBase* base = nullptr;
    std::optional<UserGraph> user;           // overrides all other graphs
    std::optional<TextureImage> replacement; // overrides the graphs of the base
    bool keepOffSphere = false;              // doesn't use the replacement for sphere maps
    Platform::Address addressU = Platform::Address::Wrap, addressV = Platform::Address::Wrap;
    float scaleU = 1, scaleV = 1;
    TextureFilter filter = TextureFilter::Linear;
};

enum MaterialType {
    PlainMaterial,
    ToonMaterial1,
    ToonMaterial2,
    FirstSpecialMaterial, // special materials ignore light and fog, and have shaders of their own
    LastSpecialMaterial = 8
};

// How a further texture is combined with the colour.
enum LayerBlend { LayerByAlpha, LayerAdd, LayerMultiply, LayerMultiplyTwice };

// Materials name textures by their index in the model.
constexpr int NoTexture = -1;
constexpr int BandedToonRamp = -1, SmoothToonRamp = -2; // built-in gradations for toon materials

struct MaterialValues {
    Platform::Material colors{.diffuse = {1, 1, 1, 1}};
    Platform::Float4 extra{};

    int diffuseTexture = NoTexture, subTexture = NoTexture; // a sub-texture needs a diffuse texture
    LayerBlend subTextureBlend = LayerByAlpha;
    int specularMap = NoTexture;

    // Toon materials only.
    int diffuseGradation = BandedToonRamp, specularGradation = BandedToonRamp, sphereMap = NoTexture;
    LayerBlend diffuseGradationBlend = LayerMultiply, specularGradationBlend = LayerAdd;
    LayerBlend sphereMapBlend = LayerAdd;
    float outlineWidth = 0, outlineDotWidth = 0; // in the model's units; minimum in pixels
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
