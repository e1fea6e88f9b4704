// Loading threads create and fill textures, but the card is called only from the main thread.
#include "library/core/LibThread.h"
#include "library/core/loading/AsyncLoad.h"
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/DeviceObjects.h"
#include "library/graphics/FrontEnd.h"
#include "library/graphics/LoadGraphParams.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/image/SaveImage.h"
#include "tests/library/graphics/d3d9/TestImages.h"

#include "authoring/TemporaryFolder.h"

#include <list>

namespace {

struct BackgroundLoads : testing::Test {
    BackgroundLoads() {
        SaveBaseImagePngFile(path, ImageOf({6, 4}, false, Motley), 1);
        InitAsyncLoad();
        StartAsyncLoadThreads(4);
        SetAsyncLoadMode(true);
    }
    ~BackgroundLoads() override {
        SetAsyncLoadMode(false);
        EndAsyncLoad();
    }

    template <class Condition>
    static void ServeUntil(const Condition& holds) {
        while (!holds()) RunMainThreadRequests(), SleepMilliseconds(1);
    }

    CardScreen screen{Direct3D9Api, ScreenSize};
    Authoring::TemporaryFolder folder;
    const std::string path = folder.path + "/picture.png";
};

TEST_F(BackgroundLoads, EndBeforeALostDeviceIsRestored) {
    std::vector<int> graphs;
    for (int i = 0; i < 40; ++i) graphs.push_back(LoadImageFileToGraph(path));
    ServeUntil([&] { return screen.watch.Count("CreateTexture") > 0; });
    DeleteGraphHandle(graphs[1]); // most likely in the middle of its load
    graphs.erase(graphs.begin() + 1);
    Graphics_RestoreDevice();
    for (const int graph : graphs) {
        EXPECT_EQ(IsHandleAsyncLoading(graph), 0);
        EXPECT_EQ(PixelsOf(graph, {5, 3, 6, 4}), Pixels{Motley(5, 3)});
    }
}

TEST_F(BackgroundLoads, MayEndWithTheGraphics) {
    for (int i = 0; i < 40; ++i) LoadImageFileToGraph(path);
    ServeUntil([&] { return screen.watch.Count("CreateTexture") > 0; });
    Graphics_Shutdown();
    EXPECT_EQ(screen.watch.LivingTextures(), 0);
}

TEST_F(BackgroundLoads, WaitForTransferMemoryThatOthersHold) {
    std::list<D3D9::Transfer> held;
    while (held.size() < D3D9::TransferPool::MostOfOneShape)
        held.emplace_back(D3D9::ActiveRenderer()->texturePool,
                          D3D9::TransferShape{{6, 4}, D3D9::PixelFormat::A8R8G8B8});
    const int graph = LoadImageFileToGraph(path);
    ServeUntil([&] { return screen.watch.Count("CreateTexture") > 0; });
    for (int step = 0; step < 20; ++step) RunMainThreadRequests(), SleepMilliseconds(1);
    EXPECT_EQ(IsHandleAsyncLoading(graph), 1);
    held.pop_back();
    EXPECT_EQ(PixelsOf(graph, {5, 3, 6, 4}), Pixels{Motley(5, 3)});
}

TEST_F(BackgroundLoads, FillTargetsAndMakeShadowMaps) {
    std::shared_ptr<GraphOriginalImage> target;
    bool hasMadeMap = false;
    CompleteAsyncLoadRequest(QueueAsyncLoadRequest([&] {
        hasMadeMap =
            MakeImage({.renderTarget = true, .channelCount = 1, .channelBits = 16, .shadowMap = true}, {4, 4},
                      "") != nullptr;
        target = MakeImage({.renderTarget = true}, {4, 4}, "");
        ActiveBackend()->Fill(*target, {0, 0, 4, 4}, 0xFF123456);
        ActiveBackend()->Flush();
    }));
    EXPECT_TRUE(hasMadeMap);
    EXPECT_EQ(PixelsOf(AddGraph(target), {3, 3, 4, 4}), Pixels{0xFF123456});
}

TEST_F(BackgroundLoads, OfShadersGiveTheHandleFirst) {
    const int good = LoadPixelShaderFromMemory("vec4 Shade() { return vec4(1); }");
    const int bad = LoadPixelShaderFromMemory("nonsense");
    EXPECT_EQ(IsHandleAsyncLoading(good) + IsHandleAsyncLoading(bad), 2);
    EXPECT_EQ(SetUserPixelShader(good), 0);
    EXPECT_EQ(GetShaderRecord(bad), nullptr);
    EXPECT_EQ(std::exchange(screen.watch.reports, {}).size(), 1u);
}

} // namespace
