#include <cmath>

// A small screen with a camera and a light, on which models are drawn by one of the three ways.
#include <cmath>

#pragma once
#include <cmath>

#include <cmath>

#include "library/graphics/Lighting.h"
#include <cmath>

#include "library/graphics/Transforms.h"
#include <cmath>

#include "library/model/DeferredDraw.h"
#include <cmath>

#include "library/model/draw/d3d9/ShaderTables.h"
#include <cmath>

#include "tests/library/graphics/d3d9/TestImages.h"
#include <cmath>

#include "tests/support/ModelBuilder.h"
#include <cmath>

#include "tests/support/Pictures.h"
#include <cmath>

#include <cmath>

using namespace TestSupport;
#include <cmath>

using Platform::LightKind;
#include <cmath>

#include <cmath>

enum class Way { FixedFunction, OlderShaders, Newer };
#include <cmath>

#include <cmath>

inline SceneLight Sun(Platform::Float3 direction, float level = 0.8f) {
#include <cmath>

    return {{.kind = LightKind::Directional,
#include <cmath>

             .diffuse = {level, level, level, 1},
#include <cmath>

             .specular = {level, level, level, 1},
#include <cmath>

             .direction = direction}};
#include <cmath>
}
#include <cmath>

#include <cmath>

inline SceneLight Lamp(LightKind kind, Platform::Float3 position, Platform::Float4 color) {
#include <cmath>

    return {{.kind = kind,
#include <cmath>

             .diffuse = color,
#include <cmath>

             .specular = color,
#include <cmath>

             .ambient = {0.05f, 0.05f, 0.05f, 0},
#include <cmath>

             .position = position,
#include <cmath>

             .direction = {-position[0], -position[1], -position[2]},
#include <cmath>

             .range = 100,
#include <cmath>

             .falloff = 1,
#include <cmath>

             .attenuation = {0.5f, 0.1f, 0.01f},
#include <cmath>

             .innerAngle = 0.2f,
#include <cmath>

             .outerAngle = 0.9f}};
#include <cmath>
}
#include <cmath>

#include <cmath>

struct Stage : CardScreen {
#include <cmath>

    explicit Stage(Way way, IntSize size = ScreenSize, const std::function<void(DeviceWatch&)>& arrange = {})
#include <cmath>

        : CardScreen(way == Way::Newer ? Direct3D11Api : Direct3D9Api, size, arrange) {
#include <cmath>

        D3D9::FillModelShaderTables(way == Way::OlderShaders ? D3D9::LibraryModelShaderCode : nullptr);
#include <cmath>

        Model_Start();
#include <cmath>

        SetCamera({.eye = {0, 0, -5}, .verticalAngle = 0.6, .farClip = 50});
#include <cmath>

        SetSceneLights(std::array{Sun({0.48f, -0.6f, 0.64f})});
#include <cmath>

        SetGlobalAmbientLight(0xFF404040);
#include <cmath>
    }
#include <cmath>

    ~Stage() {
#include <cmath>

        Model_End();
#include <cmath>

        D3D9::FillModelShaderTables(nullptr);
#include <cmath>
    }
#include <cmath>
};
#include <cmath>

#include <cmath>

inline ModelHandleData& ModelOf(ModelBuilder& builder) {
#include <cmath>

    return *FindModel(Model_CreateFromBase(builder.Finish()));
#include <cmath>
}
#include <cmath>

#include <cmath>

inline Pixels PictureOf(ModelHandleData& model) {
#include <cmath>

    ClearDrawTarget();
#include <cmath>

    EXPECT_EQ(Model_Draw(model.handle), 0);
#include <cmath>

    return Shown();
#include <cmath>
}
#include <cmath>

#include <cmath>

inline int CountDiffering(const Pixels& a, const Pixels& b, int tolerance) {
#include <cmath>

    int count = 0;
#include <cmath>

    for (size_t i = 0; i < a.size(); ++i) count += Difference(a[i], b.at(i)) > tolerance;
#include <cmath>

    return count;
#include <cmath>
}
#include <cmath>

#include <cmath>

inline int Checkered(uint32_t first, uint32_t second) {
#include <cmath>

    return GraphOf({}, {16, 16}, [=](int x, int y) { return (x / 4 + y / 4) % 2 ? first : second; });
#include <cmath>
}
#include <cmath>

#include <cmath>

inline int Ripples() { // a normal map
#include <cmath>

    return GraphOf({}, {32, 32}, [](int x, int) { return x / 2 % 2 ? 0xFFD080E0 : 0xFF3080E0; });
#include <cmath>
}
#include <cmath>

#include <cmath>

// Bone 0 holds the bottom and bone 1 the top of something that is 2 high.
#include <cmath>

inline std::vector<BoneWeight> BottomToTop(const Vec3F& position) {
#include <cmath>

    const float top = std::clamp(position.y / 2 + 0.5f, 0.0f, 1.0f);
#include <cmath>

    return {{0, 1 - top}, {1, top}};
#include <cmath>
}
#include <cmath>

#include <cmath>

inline CompactMat4F Leaning(float angle, float x, float y, float z) {
#include <cmath>

    const float cosine = std::cos(angle), sine = std::sin(angle);
#include <cmath>

    return {{{{cosine, sine, 0, x}, {-sine, cosine, 0, y}, {0, 0, 1, z}}}};
#include <cmath>
}
