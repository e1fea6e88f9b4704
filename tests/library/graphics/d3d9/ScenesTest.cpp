// One table of scenes that every renderer draws.
#include "authoring/PictureFiles.h"
#include "authoring/TemporaryFolder.h"
#include "library/font/TextCalls.h"
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/Masks.h"
#include "library/graphics/PipelineSettings.h"
#include "library/graphics/VertexDraws.h"
#include "library/image/SaveImage.h"
#include "tests/library/graphics/d3d9/TestImages.h"

#include <numbers>

namespace {

constexpr uint32_t Orange = 0xFFE08020, Teal = 0xFF20A0C0;

int Keyed(IntSize size = {12, 10}) {
    return GraphOf({.keyed = true}, size, [](int x, int y) { return (x + y) % 5 ? Motley(x, y) : 0; });
}
int Translucent() {
    return GraphOf({.alphaChannel = true}, {16, 10},
                   [](int x, int y) { return (Motley(x, y) & 0xFFFFFF) | uint32_t(x * 17) << 24; });
}
int Large() { return Keyed({90, 70}); } // takes four textures on the limited card
int Soft() {
    return GraphOf({}, {20, 14},
                   [](int x, int y) { return PackColorARGB(60 + x * 4, 200 - y * 4, 120, 255); });
}
int Wipe(IntSize size) {
    return GraphOf({.blendImage = true}, size,
                   [](int x, int y) { return PackColorARGB(x * 2 + y, 0, 0, 255); });
}

int Mask() {
    static const Authoring::TemporaryFolder folder;
    const auto dots = [](int x, int y) { return PackColorARGB((x / 3 + y / 2) % 3 * 3, 0, 0, 255); };
    SaveBaseImagePngFile(folder.path + "/mask.png", ImageOf({40, 30}, false, dots), 1);
    return LoadMaskFile(folder.path + "/mask.png");
}

void DrawEachKind() {
    DrawGraphAt(2, 2, Keyed(), true);
    DrawGraphAt(16, 2, Keyed(), false);
    DrawGraphAt(32, 2, Translucent(), true);
    DrawBoxPrimitive(4, 20, 30, 30, Orange, true);
}

auto Blended(int mode, int param, uint32_t bright = 0xFFFFFF) {
    return [=] {
        SetBlendModeAndParam(mode, param);
        SetBrightColor(bright >> 16, bright >> 8 & 255, bright & 255);
        DrawEachKind();
    };
}

auto Wiped(int border, int range) {
    return [=] {
        DrawBlendedGraphAt(-20, -25, Large(), true, Wipe({90, 70}), border, range);
        DrawBlendedGraphAt(40, 2, Translucent(), true, Wipe({90, 70}), border / 8, range);
    };
}

auto Written(int fontType, int size) {
    return [=] {
        SetBrightColor(255, 200, 100);
        DrawTextWithFont(2, 4, "Ag&7", Teal, CreateFontFromName("", size, 4, fontType), Orange);
    };
}

constexpr int OwnRules = -1; // not compared with software, which draws it by other rules or not at all

struct Scene {
    const char* name;
    int tolerance; // against software, in levels of a colour channel
    std::function<void()> draw;
    int strayPixels = 0; // pixels that may differ by more, at the edges of turned shapes
};

const Scene Scenes[] = {
    {"at", 2, DrawEachKind},
    {"alpha", 2, Blended(BlendAlpha, 100)},
    {"add", 2, Blended(BlendAdd, 180)},
    {"subtract", 4, Blended(BlendSubtract, 180)},
    {"inverse", 3, [] { SetBlendModeAndParam(BlendInverseAlpha, 200), DrawEachKind(); }},
    {"weighted multiply", 3, Blended(BlendWeightedMultiply, 150)},
    {"bright", 3, Blended(BlendAlpha, 220, 0x80C040)},
    {"multiply", OwnRules, Blended(BlendMultiply, 255)},
    {"fourfold", OwnRules, Blended(12, 200, 0x306090)},
    {"premultiplied", OwnRules, Blended(17, 140, 0xC0FFC0)},
    {"premultiplied inverse", OwnRules, Blended(20, 140)},
    {"premultiplied fourfold", OwnRules, Blended(22, 60, 0x405060)},
    {"stretched, mirrored, cut", 0,
     [] {
         SetDrawAreaRect(3, 2, 60, 45);
         DrawGraphStretched(-4, -2, 20, 18, Keyed(), true);
         DrawGraphStretched(70, 50, 46, 30, Keyed(), true);
         DrawGraphRegion(30, 3, 2, 1, 7, 6, Keyed(), true, true, false);
         DrawGraphAtF(5.5f, 30.6f, CreateDerivedGraph(3, 2, 20, 5, Keyed()), true);
     }},
    {"several textures", 0, [] { DrawGraphAt(-30, -35, Large(), true); }},
    {"empty area", 0,
     [] {
         SetDrawAreaRect(9, 9, 9, 30);
         DrawGraphRotated(9, 20, 2, 0.5, Keyed(), true);
         DrawTrianglePrimitive(0, 0, 60, 0, 0, 40, Orange, true);
     }},
    {"turned", 9, [] { DrawGraphRotated(30, 24, 1.5, 0.6, Soft(), true, true, false); }, 110},
    {"turned about a point", 9, [] { DrawGraphRotatedAboutPoint(20, 8, 2, 3, 2, 1, 0.7, Soft(), true); },
     110},
    {"four corners", 14,
     [] {
         DrawGraphQuad({8, 4}, {50, 8}, {4, 41}, {55, 45}, Soft(), true);
     },
     110},
    {"tiles", 0, [] { DrawGraphTiled(3, 3, 58, 44, 5, -2, 2, 0, Keyed(), true); }},
    {"smooth", OwnRules,
     [] {
         SetDrawFilterMode(1);
         DrawGraphStretched(1, 1, 40, 30, Keyed(), true);
         DrawGraphRegionStretched(42, 2, 62, 30, 3, 3, 4, 4, Translucent(), true);
         DrawGraphRotated(20, 38, 1.2, 0.4, CreateDerivedGraph(2, 2, 9, 7, Soft()), true);
     }},
    {"shapes", 2,
     [] {
         SetBlendModeAndParam(BlendAlpha, 160);
         DrawBoxPrimitive(2, 2, 14, 11, Orange, false);
         DrawLinePrimitive(16, 3, 70, 3, Teal);
         DrawLinePrimitive(30, 20, 17, 6, Teal);
         DrawLinePrimitive(4, 14, 14, 14, Orange, 3);
         DrawLinePrimitive(34, 8, 34, 20, Orange, 4);
         DrawTrianglePrimitive(40, 6, 60, 9, 45, 20, Teal, false);
         DrawOvalPrimitive(10, 34, 12, 7, Orange, true);
         DrawOvalPrimitive(32, 36, 6, 13, Teal, false);
         DrawCirclePrimitive(52, 34, 8, Orange, false, 4);
         DrawCirclePrimitive(52, 34, 3, Teal, true, 1);
     }},
    {"triangle", 0, [] { DrawTrianglePrimitive(5, 4, 58, 13, 20, 43, Orange, true); }, 100},
    {"text", 2, Written(1, 24)},
    {"smooth text", OwnRules, Written(3, 10)}, // small enough for the textures of the limited card
    {"wipe", 12, Wiped(110, 64)},
    {"wide wipe", 12, Wiped(90, 255)},
    {"hard wipe", OwnRules, Wiped(110, 1)},
    {"finished wipe", 0,
     [] {
         DrawBlendedGraphAt(0, 0, Large(), true, Wipe({90, 70}), 255, 64);
     }},
    {"mask", 2,
     [] {
         CreateMaskPlane();
         DrawMaskToPlane(5, 1, Mask(), 0);
         Blended(BlendAdd, 180)();
         SetUseMaskPlane(false);
         DrawBoxPrimitive(8, 25, 20, 40, Teal, true);
     }},
    {"mask that grows for a target", 0,
     [] {
         CreateMaskPlane();
         FillMaskPlane(1);
         DrawMaskToPlane(5, 1, Mask(), 0);
         const int target = MakeRenderTargetGraph(64, 60, false);
         SetDrawAreaRect(0, 0, 4, 4);
         SetDrawTarget(target);
         DrawGraphAt(0, 0, Large(), false);
         SetDrawTarget(BackScreen);
         SetUseMaskPlane(false);
         DrawGraphAt(0, -10, target, false);
     }},
    {"mask made while a larger target is chosen", 0,
     [] {
         const int target = MakeRenderTargetGraph(64, 60, false);
         SetDrawTarget(target);
         CreateMaskPlane();
         DrawGraphAt(0, 0, Large(), false);
         SetDrawTarget(BackScreen);
         DrawGraphAt(0, -10, target, false);
     }},
    {"capture", 2,
     [] {
         DrawEachKind();
         const int capture = MakeGraphOfSize(30, 20, false);
         CaptureScreenToGraph(4, 3, 34, 23, capture);
         SetBackgroundColor(10, 90, 30);
         ClearDrawTargetArea({10, 10, 50, 30});
         SetBackgroundColor(0, 0, 0);
         DrawGraphAt(30, 25, capture, true);
     }},
    {"target with alpha", OwnRules,
     [] {
         const int target = MakeRenderTargetGraph(50, 32, true);
         SetDrawTarget(target);
         DrawEachKind();
         SetDrawTarget(BackScreen);
         DrawGraphAt(5, 5, target, true);
     }},
};

Pixels Draw(const Scene& scene) {
    ResetDrawSettings();
    DrawGraphAt(0, 0,
                GraphOf({}, ScreenSize, [](int x, int y) { return PackColorARGB(x * 4, 128, y * 5, 255); }),
                false);
    scene.draw();
    const Pixels shown = Shown();
    DeleteMaskPlane();
    DeleteAllGraphHandles();
    return shown;
}

using Pictures = std::vector<Pixels>;

Pictures DrawAll(int api, const std::function<void(DeviceWatch&)>& arrange = {}) {
    const CardScreen screen(api, ScreenSize, arrange);
    Pictures pictures;
    for (const Scene& scene : Scenes)
        pictures.push_back(api == SoftwareApi && scene.tolerance == OwnRules ? Pixels() : Draw(scene));
    return pictures;
}

void ExpectAlike(const Scene& scene, const Pixels& drawn, const Pixels& wanted, int tolerance, int strays) {
    ASSERT_EQ(drawn.size(), wanted.size()) << scene.name;
    int differing = 0;
    std::stringstream first;
    for (size_t i = 0; i < drawn.size(); ++i)
        if (Difference(drawn[i], wanted[i]) > tolerance && differing++ < 4)
            first << std::dec << " (" << i % ScreenSize.width << "," << i / ScreenSize.width << ") "
                  << std::hex << drawn[i] << " instead of " << wanted[i];
    EXPECT_LE(differing, strays) << scene.name << ":" << first.str();
}

} // namespace

TEST(Scenes, LookTheSameOnEveryRenderer) {
    const Pictures software = DrawAll(SoftwareApi), older = DrawAll(Direct3D9Api),
                   newer = DrawAll(Direct3D11Api);
    const Pictures lesser = DrawAll(Direct3D9Api, Lessen);
    for (size_t i = 0; const Scene& scene : Scenes) {
        if (scene.tolerance != OwnRules) {
            SCOPED_TRACE("against software");
            ExpectAlike(scene, older[i], software[i], scene.tolerance, scene.strayPixels);
        }
        ExpectAlike(scene, newer[i], older[i], 0, 0);
        SCOPED_TRACE("on the lesser card");
        ExpectAlike(scene, lesser[i], older[i], 2, 0);
        ++i;
    }
}
