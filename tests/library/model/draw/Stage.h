// A small screen with a camera and a light. Models are drawn on it in one of three ways.
#pragma once

#include "library/graphics/Lighting.h"
#include "library/graphics/Transforms.h"
#include "library/model/DeferredDraw.h"
#include "library/model/draw/d3d9/ShaderTables.h"
#include "tests/library/graphics/d3d9/TestImages.h"
#include "tests/support/ModelBuilder.h"
#include "tests/support/Pictures.h"

#include <cmath>

using namespace TestSupport;
using Platform::LightKind;

// Sets up a small scene in which model tests draw by fixed functions, older shaders or Direct3D
// 11. A Stage chooses the API and the shader table from its Way, starts the model library and then
// sets camera, sun and ambient light. Its destructor ends the library and clears the table. The
// helpers turn a builder's model into a drawn picture, count the pixels in which two pictures
// differ, and make lights, textures and bone data for such models.
enum class Way { FixedFunction, OlderShaders, Newer };
constexpr Way Ways[] = {Way::FixedFunction, Way::OlderShaders, Way::Newer};
constexpr Way ShaderWays[] = {Way::OlderShaders, Way::Newer};

inline SceneLight Sun(Platform::Float3 direction, float level = 0.8f) {
    return {{.kind = LightKind::Directional,
             .diffuse = {level, level, level, 1},
             .specular = {level, level, level, 1},
             .direction = direction}};
}

// The direction is the negated position, so the lamp points at the origin wherever it stands. It
// is not scaled to length one.
inline SceneLight Lamp(LightKind kind, Platform::Float3 position, Platform::Float4 color) {
    return {{.kind = kind,
             .diffuse = color,
             .specular = color,
             .ambient = {0.05f, 0.05f, 0.05f, 0},
             .position = position,
             .direction = {-position[0], -position[1], -position[2]},
             .range = 100,
             .falloff = 1,
             .attenuation = {0.5f, 0.1f, 0.01f},
             .innerAngle = 0.2f,
             .outerAngle = 0.9f}};
}

struct Stage : CardScreen {
    explicit Stage(Way way, IntSize size = ScreenSize, const std::function<void(DeviceWatch&)>& arrange = {})
        : CardScreen(way == Way::Newer ? Direct3D11Api : Direct3D9Api, size, arrange) {
        // FixedFunction and OlderShaders share Direct3D 9 and differ in this table alone. It
        // outlives the Stage, so the destructor fills it with null again, or the next Stage would
        // start from it.
        D3D9::FillModelShaderTables(way == Way::OlderShaders ? D3D9::LibraryModelShaderCode : nullptr);
        Model_Start();
        SetCamera({.eye = {0, 0, -5}, .verticalAngle = 0.6, .farClip = 50});
        // This direction already has length one: 0.2304 + 0.36 + 0.4096 = 1.
        SetSceneLights(std::array{Sun({0.48f, -0.6f, 0.64f})});
        SetGlobalAmbientLight(0xFF404040);
    }
    ~Stage() {
        Model_End();
        D3D9::FillModelShaderTables(nullptr);
    }
};

inline ModelHandleData& ModelOf(ModelBuilder& builder) {
    return *FindModel(Model_CreateFromBase(builder.Finish()));
}

inline Pixels PictureOf(ModelHandleData& model) {
    ClearDrawTarget();
    EXPECT_EQ(Model_Draw(model.handle), 0);
    return Shown();
}

inline int CountDiffering(const Pixels& a, const Pixels& b, int tolerance) {
    int count = 0;
    for (size_t i = 0; i < a.size(); ++i) count += Difference(a[i], b.at(i)) > tolerance;
    return count;
}

inline int Checkered(uint32_t first, uint32_t second) {
    // Squares are 4 pixels wide: (5, 2) gives 1 + 0, which is odd, and takes first, while (0, 0)
    // takes second.
    return GraphOf({}, {16, 16}, [=](int x, int y) { return (x / 4 + y / 4) % 2 ? first : second; });
}

inline int Ripples() { // returns a normal map
    return GraphOf({}, {32, 32}, [](int x, int) { return x / 2 % 2 ? 0xFFD080E0 : 0xFF3080E0; });
}

// Weights for an object that is 2 high: bone 0 holds its bottom and bone 1 its top.
inline std::vector<BoneWeight> BottomToTop(const Vec3F& position) {
    // Maps y from -1..1 to 0..1 and holds it there, so the two weights add up to 1. A y of 0.5
    // gives 0.25 to bone 0 and 0.75 to bone 1.
    const float top = std::clamp(position.y / 2 + 0.5f, 0.0f, 1.0f);
    return {{0, 1 - top}, {1, top}};
}

inline CompactMat4F Leaning(float angle, float x, float y, float z) {
    const float cosine = std::cos(angle), sine = std::sin(angle);
    // The last column is the offset. The point (0, 1, 0) goes to (sine + x, cosine + y, z), so a
    // positive angle leans the top towards +x.
    return {{{{cosine, sine, 0, x}, {-sine, cosine, 0, y}, {0, 0, 1, z}}}};
}
