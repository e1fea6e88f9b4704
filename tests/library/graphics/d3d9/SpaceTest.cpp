/*
 * Checks that the camera, the lights and the shadow maps reach the card as the settings describe
 * them. The tests set values through the library's calls and compare them with the card's cached
 * state, the pipeline settings or texels read from the device. The fixture's screen has to exist
 * before the renderer is looked up, so its members must keep their order.
 */
#include "library/graphics/DeviceObjects.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Lighting.h"
#include "library/graphics/Transforms.h"
#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/d3d9/Renderer.h"
#include "tests/support/CardScreen.h"

#include <gtest/gtest.h>
#include <numbers>

using namespace ReRuv;
using namespace TestSupport;

namespace {

class Space : public testing::Test {
protected:
    CardScreen screen{Direct3D11Api, {64, 48}};
    D3D9::Renderer& renderer = *D3D9::ActiveRenderer();
    const D3D9::CachedState& card = renderer.cache.State();
};

TEST_F(Space, TheCardAndTheCallerSeeAPointInOnePlace) {
    EXPECT_EQ(SetCamera({}), -1);
    ASSERT_EQ(SetCamera({.eye = {0, 0, -10}, .verticalAngle = std::numbers::pi / 2}), 0);
    // The point is 10 in front of the eye, where 90 degrees show 10 upwards and 10 * 64 / 48
    // sideways. It lies at 0.75 and 0.5 of the half screen: 32 + 0.75 * 32 = 56 and 24 - 0.5 * 24
    // = 12.
    const Vec3D pixel = ProjectPositionToScreenDivideW({10, 5, 0});
    EXPECT_NEAR(pixel.x, 56, 1e-6);
    EXPECT_NEAR(pixel.y, 12, 1e-6);
    // This point lies in the eye's own plane, where w is 0 and can't be divided by.
    EXPECT_EQ(ProjectPositionToScreenDivideW({1, 1, -10}), Vec3D{});

    Graphics_Transform_SetWorldMatrixDirect({});
    Graphics_Transform_Use3DMatrix();
    const Vec4F seen = Vec4F{10, 5, 0, 1}.Transform(card.world * card.view * card.projection);
    EXPECT_NEAR(seen.x / seen.w, 0.75, 1e-5);
    EXPECT_NEAR(seen.y / seen.w, 0.5, 1e-5);
    Graphics_Transform_Use2DMatrix();
    EXPECT_EQ((Vec3F{32, 0, 0}.Transform(card.projection)), (Vec3F{0, 1, 0}));

    // The same camera, given as matrices.
    const PipelineSettings given = GetPipelineSettings();
    ResetDrawSettings();
    Graphics_Transform_SetViewMatrix(given.view);
    Graphics_Transform_SetProjectionMatrix(given.projection);
    Graphics_Transform_SetViewportMatrix(given.viewport);
    EXPECT_EQ(ProjectPositionToScreenDivideW({10, 5, 0}), pixel);
}

TEST_F(Space, LightsTakeTheirSlotsByTheirKinds) {
    using enum Platform::LightKind;
    SetSceneLights(std::array{SceneLight{{Point}, {false}}, SceneLight{{Directional}}, SceneLight{{Spot}}});
    Graphics_Light_RefreshDevice();
    // The scene gave the point light first, yet it comes last on the card, and its shadow flag is
    // found at index 2 with it.
    EXPECT_EQ(std::tuple(card.lights[0].kind, card.lights[1].kind, card.lights[2].kind),
              std::tuple(Directional, Spot, Point));
    EXPECT_FALSE(GetPipelineSettings().lights[2].castsShadow[0]);

    SetSceneLights(std::array{SceneLight{{Point}}});
    Graphics_Light_RefreshDevice();
    EXPECT_EQ(card.lightEnabled, 1);
}

TEST_F(Space, AShadowMapBorrowsTargetAndCameraAndIsBlurredAtTheEnd) {
    const int map = MakeShadowMap(16, 1, 32);
    ShadowMapRecord& record = *GetShadowMapRecord(map);
    const auto depthAt = [&](int x) {
        float depth = -1;
        renderer.device->Read({D3D9::EntriesOf(*record.image).front().texture}, {x, 0, x + 1, 1}, &depth, 4);
        return depth;
    };
    SetCamera({.eye = {0, 0, -10}});
    SetDrawAreaRect(1, 2, 30, 40);
    SetShadowMapSlot(1, map);
    const Mat4D view = GetPipelineSettings().view;
    EXPECT_EQ(BeginShadowMapDraw(map, {}), -1);

    for (const float blur : {0.f, 400.f}) {
        record.blurStrength = blur;
        ASSERT_EQ(BeginShadowMapDraw(map, {.direction = {0, -3, 0}, .centre = {5, 0, 0}, .radius = 2}), 0);
        EXPECT_TRUE(IsDrawingShadowMap());
        // Slot 1 still names the map, but a map doesn't count while it is being drawn into.
        EXPECT_EQ(CountShadowMapsInUse(), 0);
        // The light's box reaches 2 from the centre each way, so x = 7 is its right edge, and y =
        // 1 lies a quarter of the way down from y = 2 to y = -2.
        EXPECT_EQ((Vec3F{7, 1, 0}.Transform(record.viewProjection)), (Vec3F{1, 0, 0.25}));
        ClearDrawTargetArea({0, 0, 8, 1}); // as if something stood right in front of the light
        ASSERT_EQ(EndShadowMapDraw(), 0);

        EXPECT_NEAR(depthAt(15), 1, 0.01);
        // Columns 7 and 8 lie on the two sides of the cleared area's edge, and only a blur mixes
        // them.
        EXPECT_EQ(depthAt(7) > 0.1 && depthAt(8) < 0.9, blur > 0);
        EXPECT_FALSE(IsDrawingShadowMap());
        EXPECT_EQ(GetDrawArea(), (IntRect{1, 2, 30, 40}));
        EXPECT_EQ(GetPipelineSettings().view, view);
        EXPECT_EQ(CountShadowMapsInUse(), 1);
    }
    EXPECT_EQ(EndShadowMapDraw(), -1);
}

} // namespace
