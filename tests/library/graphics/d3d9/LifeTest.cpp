// Which back end starts, and what is left after a new screen mode or a lost device.
#include "library/font/TextCalls.h"
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/DeviceObjects.h"
#include "library/graphics/Masks.h"
#include "library/graphics/d3d9/Renderer.h"
#include "tests/library/graphics/d3d9/TestImages.h"
#include "tests/support/LogFolder.h"

namespace {

// Goes through a whole start and shutdown. The back end is read in between, and a box has to
// arrive on the screen, so a back end that merely starts isn't enough.
int StartedApi() {
    SetScreenMode(ScreenSize.width, ScreenSize.height, 32, 60);
    EXPECT_EQ(Graphics_Initialize(), 0);
    const int api = GetGraphicsState().activeApi;
    DrawBoxPrimitive(0, 0, 2, 2, 0xFF123456, true);
    EXPECT_EQ(ShownAt(1, 1), 0xFF123456);
    Graphics_Shutdown();
    return api;
}

// Draws a picture that needs everything that a lost device takes away.
struct Stage {
    int graph = CreateGraphFromBaseImage(ImageOf({12, 10}, false, Motley));
    // Members are initialised in the order of their declaration, so `graph` has to stay above
    // `part`.
    int part = CreateDerivedGraph(2, 2, 6, 6, graph);
    int target = MakeRenderTargetGraph(40, 40, true);
    int font = CreateFontFromName("", 20, 4, 2);

    Stage() {
        CreateMaskPlane();
        FillMaskPlane(1);
        SetUseMaskPlane(false);
        // Target, draw area and blend mode are set once here and not in `Draw`. A picture drawn
        // after a loss can thus match the earlier one only if these settings have come back too.
        SetDrawTarget(target);
        SetDrawAreaRect(1, 1, 30, 30);
        SetBlendModeAndParam(BlendAdd, 200);
    }

    Pixels Draw() const {
        ClearDrawTarget();
        DrawGraphStretched(0, 0, 12, 12, part, true);
        DrawTextWithFont(10, 4, "Wx", 0xFFFFFFFF, font);
        SetUseMaskPlane(true);
        // This box is the one thing drawn through the mask plane, so a mask with other contents
        // would change the picture here.
        DrawBoxPrimitive(0, 0, 40, 40, 0xFFFFFFFF, true);
        SetUseMaskPlane(false);
        return PixelsOf(BackScreen, {0, 0, 40, 40});
    }
};

} // namespace

TEST(Start, TakesTheNewestBackEndThatWorks) {
    using Platform::PixelFormat;
    struct Case {
        const char* name;
        int api;
        std::function<void(DeviceWatch&)> arrange;
    };
    // Opening the card isn't enough: when textures or draws fail, the start has to notice and end
    // up in software. A failing `CreateShader` still leaves Direct3D 9, and a wish for software
    // outweighs a chosen Direct3D version.
    const Case cases[] = {
        {"a good card", Direct3D11Api, [](DeviceWatch&) {}},
        {"the older one is asked for", Direct3D9Api, [](DeviceWatch&) { SelectDirect3DVersion(1); }},
        {"software is asked for", SoftwareApi,
         [](DeviceWatch&) { SetUseHardwareRendering(false), SelectDirect3DVersion(1); }},
        {"an old card", Direct3D9Api, Lessen},
        {"it refuses shaders", Direct3D9Api, [](DeviceWatch& watch) { watch.failing = {"CreateShader"}; }},
        {"no card", SoftwareApi, [](DeviceWatch& watch) { watch.failing = {"Open"}; }},
        {"no memory on it", SoftwareApi, [](DeviceWatch& watch) { watch.failing = {"CreateTexture"}; }},
        {"it draws nothing", SoftwareApi, [](DeviceWatch& watch) { watch.failing = {"Draw"}; }},
        {"no alpha", SoftwareApi,
         [](DeviceWatch& watch) {
             watch.lackedFormats = {PixelFormat::A8R8G8B8, PixelFormat::A4R4G4B4};
         }},
    };
    SetLogEnabled(false);
    for (const auto& [name, api, arrange] : cases) {
        DeviceWatch watch;
        // These settings outlast a shutdown, so they are put back before `arrange`, which may
        // change them for its own case.
        SetUseHardwareRendering(true);
        SetUseDirect3D11(true);
        arrange(watch);
        EXPECT_EQ(StartedApi(), api) << name;
        // After the shutdown no device, texture or buffer may be left, even where the start failed
        // halfway.
        EXPECT_EQ(watch.openDevices + watch.LivingTextures() + watch.LivingBuffers(), 0) << name;
    }
    // The log must be on before the next start, because the line about the renderer is looked up
    // in it.
    SetLogEnabled(true);
    EXPECT_EQ(StartedApi(), SoftwareApi); // without a `DeviceWatch`, tests get the software renderer
    EXPECT_NE(TestSupport::LoggedText().find("renderer: software"), std::string::npos);
}

TEST(ScreenMode, ChangesWithoutLosingAnything) {
    CardScreen screen(Direct3D11Api, ScreenSize);
    const int graph = GraphOf({}, {8, 8}, Motley);
    DrawGraphAt(0, 0, graph, false);
    EXPECT_EQ(SetScreenMode(200, 100, 32, 60), 0);
    DrawGraphAt(190, 90, graph, false);
    EXPECT_EQ(ShownAt(3, 4), Motley(3, 4));
    EXPECT_EQ(ShownAt(193, 94), Motley(3, 4));

    // If the new screen can't be made, the old one must remain, together with its picture.
    screen.watch.failing = {"CreateTexture"};
    EXPECT_EQ(SetScreenMode(300, 100, 32, 60), -1);
    EXPECT_EQ(CreateMaskPlane(), -1);
    EXPECT_EQ(ShownAt(193, 94), Motley(3, 4));
    screen.watch.failing = {};

    EXPECT_EQ(SetScreenMode(200, 100, 16, 60), 0);
    DrawBoxPrimitive(0, 0, 2, 2, 0xFF01FF01, true);
    // A value of 1 is too small for the few bits of a 16-bit colour and becomes 0, while the full
    // green comes back as 255.
    EXPECT_EQ(ShownAt(1, 1), 0xFF00FF00);
    EXPECT_EQ(screen.watch.Count("Open"), 0);
}

TEST(Masks, KeepTheAlphaThatIsDrawn) {
    for (const int api : {Direct3D9Api, Direct3D11Api}) {
        const CardScreen screen(api, ScreenSize);
        CreateMaskPlane();
        SetDrawTarget(MakeGraph({.alphaChannel = true, .renderTarget = true, .multisampleCount = 4}, {8, 8}));
        SetBlendModeAndParam(BlendCopy, 0x60);
        DrawBoxPrimitive(0, 0, 8, 8, 0xFF204080, true);
        // `BlendCopy` writes its parameter as the alpha and leaves the colour unscaled, so 0x60
        // replaces the 0xFF of the box.
        EXPECT_EQ(ShownAt(3, 3), 0x60204080u) << api;
    }
}

TEST(Loss, IsFollowedByTheSamePicture) {
    for (const int api : {Direct3D9Api, Direct3D11Api}) {
        CardScreen screen(api, ScreenSize);
        const Stage stage;
        const int shader = LoadPixelShaderFromMemory("vec4 Shade() { return vec4(1); }");
        const int buffer = CreateIndexBuffer(3, Index16Type), map = MakeShadowMap(4, 4);
        const int cache = MakeGraphOfSize(4, 4, false);
        int isLost = -1;
        // The library keeps this pointer and writes to it at the loss, so `isLost` has to live
        // until then. A graph with such a flag is deleted and not restored.
        SetGraphLostFlag(cache, &isLost);
        SetAdditiveColor(255, 0, 0);
        const Pixels before = stage.Draw();
        const auto oldShader = GetShaderRecord(shader)->object;

        screen.watch.lost = true;
        DrawGraphAt(0, 0, stage.graph, true); // this draw still waits when the card is lost
        // The calls so far are forgotten, so the count below covers just what `FlipScreen` does
        // about the loss.
        screen.watch.calls.clear();
        FlipScreen();
        EXPECT_EQ(screen.watch.Count("Open"), 1);
        // One open device after one new `Open` means that the old one was closed.
        EXPECT_EQ(screen.watch.openDevices, 1);
        EXPECT_EQ(GetGraphicsState().activeApi, api);
        EXPECT_EQ(stage.Draw(), before);
        EXPECT_EQ(isLost, 1);
        EXPECT_EQ(FindGraph(cache), nullptr);
        EXPECT_NE(GetShaderRecord(shader)->object, oldShader);
        EXPECT_TRUE(GetIndexBufferRecord(buffer)->object && GetShadowMapRecord(map));
    }
}

TEST(Loss, LeavesTheGraphsToTheCallback) {
    CardScreen screen(Direct3D11Api, ScreenSize);
    // These are static because lambdas that serve as plain function pointers can't capture local
    // variables.
    static int graph;
    static std::string heard;
    static constexpr DeviceListener Listener{[] { heard += "lost "; }, [] { heard += "restored"; }};
    AddDeviceListener(Listener);
    SetGraphicsRestoreCallback([] { heard += "callback ", FillGraph(graph, 0xFF445566); });
    graph = MakeGraphOfSize(4, 4, false);
    screen.watch.lost = true;
    EXPECT_EQ(Graphics_Hardware_CheckDeviceLost(), 1);
    SetGraphicsRestoreCallback(nullptr);
    // The callback runs between the two listeners, when the graph can be filled again. Its colour
    // is checked next.
    EXPECT_EQ(heard, "lost callback restored");
    EXPECT_EQ(PixelsOf(graph, {0, 0, 1, 1}), Pixels{0xFF445566});
}

TEST(Loss, ForGoodLeavesTheDrawingToSoftware) {
    CardScreen screen(Direct3D11Api, ScreenSize);
    const Stage stage;
    const int shader = LoadPixelShaderFromMemory("vec4 Shade() { return vec4(1); }");
    const Pixels before = stage.Draw();
    screen.watch.lost = true;
    screen.watch.failing = {"Open"};
    FlipScreen();
    EXPECT_FALSE(IsHardwareRendering());
    EXPECT_EQ(GetShaderRecord(shader), nullptr);
    constexpr int TextLevels = 24; // software has only 16 levels of coverage
    const Pixels after = stage.Draw();
    ASSERT_EQ(after.size(), before.size());
    // The software picture is compared as opaque, so the alpha of the earlier one is set to 255
    // first.
    for (size_t i = 0; i < after.size(); ++i)
        ASSERT_LE(Difference(after[i], before[i] | 0xFF000000), TextLevels) << i;
}

TEST(Buffers, AreDrawnFromAndComeBackAfterALoss) {
    // The buffer takes these bytes as they are, so the order and size of the fields must agree
    // with `SpaceVertexType`.
    struct Vertex {
        float x, y, z, normal[3];
        uint32_t diffuse, specular;
        float coordinates[4];
    };
    const Vertex vertices[] = {
        {0, 0, 0, {}, 0xFF00FF00}, {40, 0, 0, {}, 0xFF00FF00}, {0, 40, 0, {}, 0xFF00FF00}};
    // The vertices are stored from place 1 of the buffer onwards, so the indices start at 1 as
    // well.
    const uint32_t indices[] = {1, 2, 3};
    CardScreen screen(Direct3D9Api, ScreenSize);
    const int vertexBuffer = CreateVertexBuffer(4, SpaceVertexType),
              indexBuffer = CreateIndexBuffer(3, Index32Type);
    // Places 2 to 4 would be needed, but a buffer of four ends at place 3.
    EXPECT_EQ(SetVertexBufferData(2, vertices, 3, vertexBuffer), -1);
    EXPECT_EQ(SetVertexBufferData(1, vertices, 3, vertexBuffer), 0);
    EXPECT_EQ(SetIndexBufferData(0, indices, 3, indexBuffer), 0);
    // The device is replaced after the buffers were filled, so the triangle below is drawn from
    // restored contents. The renderer is fetched afterwards.
    Graphics_RestoreDevice();

    D3D9::Renderer& renderer = *D3D9::ActiveRenderer();
    renderer.preparation.Prepare(D3D9::WithVertexColor | D3D9::InSpace);
    renderer.cache.BindVertexDeclaration(D3D9::UserShaderDeclaration3D(false));
    renderer.device->DrawBuffers(Platform::Primitive::Triangles,
                                 {GetVertexBufferRecord(vertexBuffer)->object.get(), sizeof(Vertex),
                                  GetIndexBufferRecord(indexBuffer)->object.get(),
                                  Platform::IndexSize::Bits32, 0, 3});
    // The slanted edge runs where x + y = 40: (10, 10) is inside, (30, 30) outside.
    EXPECT_EQ(ShownAt(10, 10), 0xFF00FF00);
    EXPECT_EQ(ShownAt(30, 30), 0xFF000000);

    screen.watch.failing = {"WriteBuffer", "CreateBuffer"};
    EXPECT_EQ(SetIndexBufferData(0, indices, 3, indexBuffer), -1);
    EXPECT_EQ(CreateVertexBuffer(4, SpaceVertexType), -1);
}
