// Images of every format on the card, and the transfer memory through which they get there.
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/LoadGraphParams.h"
#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/d3d9/PixelAccess.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/image/BlockCompression.h"
#include "platform/system/Clock.h"
#include "tests/library/graphics/d3d9/TestImages.h"
#include "tests/support/LogFolder.h"

using namespace D3D9;

namespace {

// Gives only the first part of a graph that has been cut into several textures. The graph must
// exist, as nothing is checked.
const GraphTextureEntry& EntryOf(int graph) { return EntriesOf(*FindGraph(graph)->image).front(); }
PixelFormat FormatOf(const GraphSetupParams& setup) {
    const int graph = MakeGraph(setup, {4, 4});
    return graph == -1 ? PixelFormat::None : EntryOf(graph).texture->description.format;
}

// Reads the texture itself by locking one texel, so that padding outside the graph's size, smaller
// levels and single faces can be seen. The texel must take 4 bytes.
uint32_t TexelOf(int graph, int x, int y, int level = 0, int face = 0) {
    const LockedDrawTarget locked(*ActiveRenderer(), {EntryOf(graph).texture, level, face},
                                  {x, y, x + 1, y + 1}, true);
    uint32_t texel = 0;
    std::memcpy(&texel, locked.image.pixels, sizeof texel);
    return texel;
}

int GraphFrom(const BaseImage& image, const GraphSetupParams& setup, bool keepBlocks = false) {
    return CreateGraphFromBaseImage({.setup = setup, .useTransparentColor = false, .keepBlocks = keepBlocks},
                                    image);
}

} // namespace

TEST(Textures, TakeTheBestFormatThatTheCardHas) {
    using enum PixelFormat;
    {
        // The block ends this screen before the next one is made with a poorer card.
        const CardScreen screen(Direct3D9Api, ScreenSize);
        EXPECT_EQ(FormatOf({}), X8R8G8B8);
        EXPECT_EQ(FormatOf({.keyed = true, .colorBits = 16}), A1R5G5B5);
        EXPECT_EQ(FormatOf({.channelCount = 2, .channelBits = 8}), A8R8G8B8);
        EXPECT_EQ(FormatOf({.renderTarget = true, .channelCount = 1, .channelBits = 32, .floatFormat = true}),
                  R32F);
        EXPECT_EQ(FormatOf({.formatOverride = 7}), A4R4G4B4);
        EXPECT_EQ(FormatOf({.channelCount = 3, .channelBits = 16}), None);

        EXPECT_EQ(FormatOf({.formatOverride = 15}), A2R10G10B10);
        EXPECT_EQ(FormatOf({.formatOverride = 8}), R5G6B5); // the card has no R3G3B2
    }
    const CardScreen screen(Direct3D9Api, ScreenSize, [](DeviceWatch& watch) {
        // Without these formats the requests have to move on: 16 bits lose a bit of green, one
        // float channel becomes two, and Dxt1 gives way to a format with one alpha bit. Four
        // channels of 16 bits find nothing to fall back on.
        watch.lackedFormats = {R5G6B5, R32F, A16B16G16R16, Dxt1};
    });
    EXPECT_EQ(FormatOf({.colorBits = 16}), X1R5G5B5);
    EXPECT_EQ(FormatOf({.channelCount = 1, .channelBits = 32, .floatFormat = true}), G32R32F);
    EXPECT_EQ(FormatOf({.blockKind = BlockDxt1}), A1R5G5B5);
    // The log has to be on before the next request fails, or its message is lost.
    SetLogEnabled(true);
    EXPECT_EQ(FormatOf({.channelCount = 4, .channelBits = 16}), None);
    EXPECT_NE(TestSupport::LoggedText().find("指定のフォーマットで作成できる"), std::string::npos);
}

// A colour that is drawn correctly shows that the card and the converter agree on the format's layout.
TEST(Textures, OfEveryCertainFormatKeepTheirColours) {
    const CardScreen screen(Direct3D9Api, ScreenSize);
    for (const int code : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 13, 14, 15, 16, 19, 22}) {
        // Only the last pixel, (2, 1), has x + y == 3. Its red, green and blue all differ, so
        // swapped channels show.
        const int graph = GraphOf({.formatOverride = code}, {3, 2},
                                  [](int x, int y) { return x + y == 3 ? 0xFFFF8400 : 0xFF0000FF; });
        DrawGraphAt(0, 0, graph, false);
        // With 4 bits a channel, 0x84 is kept as 8 and widened to 0x88, which is 4 away.
        EXPECT_LE(Difference(ShownAt(2, 1), 0xFFFF8400), 4) << code;
        EXPECT_LE(Difference(PixelsOf(graph, {2, 1, 3, 2}).at(0), 0xFFFF8400), 7) << code;
    }
}

TEST(Textures, ArePaddedAndCutOnALesserCard) {
    const CardScreen screen(Direct3D9Api, ScreenSize, Lessen);
    const int small = GraphOf({.managed = true}, {20, 10}, Motley);
    IntSize size;
    QueryGraphTextureSize(small, &size.width, &size.height);
    EXPECT_EQ(size, (IntSize{32, 32}));
    // Beyond the graph's 20 x 10 pixels, the padding repeats the last column, the last row and, in
    // the corner, the last pixel, so a smoothed draw finds no foreign colour at the edge.
    EXPECT_EQ(TexelOf(small, 20, 3), Motley(19, 3));
    EXPECT_EQ(TexelOf(small, 5, 10), Motley(5, 9));
    EXPECT_EQ(TexelOf(small, 20, 10), Motley(19, 9));

    const int large = MakeGraph({.keyed = true}, {100, 70});
    // The 100 x 70 graph is cut at 64 both ways, so the 2 x 2 pixels put at (63, 63) fall on all
    // four textures, and the read has to join them again.
    UploadBaseImageToGraph(ImageOf({9, 9}, false, Motley), nullptr, {2, 3, 4, 5}, 63, 63, large);
    EXPECT_EQ(EntriesOf(*FindGraph(large)->image).size(), 4u);
    EXPECT_EQ(PixelsOf(large, {62, 63, 65, 65}),
              (Pixels{0xFF000000, Motley(2, 3), Motley(3, 3), 0xFF000000, Motley(2, 4), Motley(3, 4)}));
    // A render target isn't cut into parts, so the same size is refused here.
    EXPECT_EQ(MakeRenderTargetGraph(100, 70, false), -1);
}

TEST(Textures, GetTheirLevelsAndFaces) {
    const CardScreen screen(Direct3D11Api, ScreenSize);
    const auto ramp = [](int x, int y) { return PackColorARGB(x * 16, y * 32, 0, 255); };
    const int built = GraphFrom(ImageOf({9, 4}, true, ramp), {.mipLevels = 9});
    // 9 levels were asked for, but 9 x 4 halves to 4 x 2, 2 x 1 and 1 x 1, which makes 4 with the
    // first.
    EXPECT_EQ(EntryOf(built).texture->description.levels, 4);
    // Level 1 averages columns 2 and 3 and rows 2 and 3: 2.5 * 16 = 40 and 2.5 * 32 = 80. Halving
    // drops the ninth column, so the last level averages columns 0 to 7, and 3.5 * 16 = 56.
    EXPECT_EQ(TexelOf(built, 1, 1, 1), PackColorARGB(40, 80, 0, 255));
    EXPECT_EQ(TexelOf(built, 0, 0, 3), PackColorARGB(56, 48, 0, 255));

    // Six faces of 2 x 2 pixels with 24 bits, each with a smaller level. Each byte holds its face and level.
    BaseImage cube{.width = 2, .height = 2, .pitch = 6, .mipMapCount = 2, .imageCount = 6};
    SetupColorFormatRGB24(cube.format);
    AllocatePixels(cube, 6 * 15);
    // A face takes 12 bytes for its 2 x 2 pixels and 3 for the smaller level, 15 in all, and both
    // lie together before the next face. Face 5, level 1 therefore holds 0x51.
    for (int i = 0; i < 6 * 15; ++i) cube.pixels[i] = uint8_t(i / 15 * 16 + i % 15 / 12);
    const int graph = GraphFrom(cube, {.mipLevels = 2, .cubeMap = true});
    EXPECT_EQ(TexelOf(graph, 1, 1, 0, 4), 0xFF404040);
    EXPECT_EQ(TexelOf(graph, 0, 0, 1, 5), 0xFF515151);

    const int sides = MakeGraph({.renderTarget = true, .cubeMap = true}, {4, 4});
    EXPECT_EQ(Graphics_SetRenderTargetSlot(0, sides, 3), 0);
    DrawBoxPrimitive(0, 0, 4, 4, 0xFF123456, true);
    EXPECT_EQ(TexelOf(sides, 2, 2, 0, 3), 0xFF123456);
    EXPECT_EQ(TexelOf(sides, 2, 2, 0, 2), 0xFF000000);
}

TEST(Textures, AreDrawnIntoLevelByLevel) {
    const CardScreen screen(Direct3D9Api, ScreenSize);
    const int target = MakeGraph({.renderTarget = true, .mipLevels = 3}, {16, 8});
    EXPECT_EQ(Graphics_SetRenderTargetSlot(0, target, 0, 3), -1);
    EXPECT_EQ(Graphics_SetRenderTargetSlot(0, target, 0, 2), 0);
    Graphics_RestoreDevice();
    // Level 2 of 16 x 8 is 4 x 2, and the draw area still has that size after the device was
    // restored.
    EXPECT_EQ(GetDrawArea(), (IntRect{0, 0, 4, 2}));
    DrawBoxPrimitive(3, 1, 9, 9, 0xFF123456, true);
    // The box was clipped to the level's last pixel. While a target is set, reading BackScreen
    // gives that target's pixels.
    EXPECT_EQ(PixelsOf(BackScreen, {2, 1, 4, 2}), (Pixels{0xFF000000, 0xFF123456}));
    EXPECT_EQ(TexelOf(target, 3, 1, 2), 0xFF123456);
    EXPECT_EQ(TexelOf(target, 3, 1, 0), 0xFF000000);
}

TEST(Textures, TakeTheirAlphaFromASecondPicture) {
    const CardScreen screen(Direct3D11Api, ScreenSize);
    const int graph = MakeGraph({.alphaChannel = true}, {4, 4});
    const BaseImage alpha = ImageOf({4, 4}, false, [](int x, int) { return uint32_t(x) * 0x404040; });
    EXPECT_EQ(UploadBaseImageToGraph(ImageOf({4, 4}, false, Motley), &alpha, {2, 1, 3, 2}, 0, 0, graph), 0);
    // The second picture is read at the same place as the first, where x = 2 gives 0x808080, and
    // not at the destination, where it would give 0.
    EXPECT_EQ(PixelsOf(graph, {0, 0, 1, 1}), Pixels{Motley(2, 1) & 0x80FFFFFF});
}

TEST(Textures, KeepBlocksPackedWhenAsked) {
    const CardScreen screen(Direct3D11Api, ScreenSize);
    BaseImage blocks{.width = 6, .height = 6};
    blocks.format.kind = BlockDxt1;
    AllocatePixels(blocks, GetBlockDataSize(BlockDxt1, 6, 6, 1));
    // Byte 25 is the high byte of the block's first colour, 0xF800 in 5-6-5 bits, and indices of
    // zero choose that colour.
    blocks.pixels[3 * 8 + 1] = 0xF8; // makes the last block red, of which only a quarter shows
    const int packed = GraphFrom(blocks, {}, true), unpacked = GraphFrom(blocks, {});
    EXPECT_EQ(EntryOf(packed).texture->description.format, PixelFormat::Dxt1);
    DrawGraphAt(0, 0, packed, false);
    DrawGraphAt(10, 0, unpacked, false);
    EXPECT_EQ(ShownAt(5, 5), 0xFFFF0000);
    EXPECT_EQ(PixelsOf(BackScreen, {0, 0, 6, 6}), PixelsOf(BackScreen, {10, 0, 16, 6}));

    // The call reports success although it leaves the blocks as they were.
    EXPECT_EQ(UploadBaseImageToGraph(ImageOf({6, 6}, true, Motley), nullptr, {0, 0, 6, 6}, 0, 0, packed), 0);
    DrawGraphAt(0, 0, packed, false);
    EXPECT_EQ(ShownAt(5, 5), 0xFFFF0000); // packed blocks can't take plain pixels
}

TEST(Textures, OfMultisampledTargetsShowSoftEdges) {
    const CardScreen screen(Direct3D9Api, ScreenSize);
    const int target = MakeGraph({.renderTarget = true, .multisampleCount = 4}, {16, 16});
    // A card without multisampling must still give a usable target, so the checks below follow
    // what the card can do.
    const bool canSample = ActiveRenderer()->device->MaxSamples(PixelFormat::X8R8G8B8) > 1;
    EXPECT_EQ(IsGraphMultiSampled(target), canSample);
    EXPECT_EQ(EntryOf(target).depth != nullptr, canSample);

    // The triangle stays clear of this corner, so the pixel shows that uploaded contents outlast
    // the draw.
    UploadBaseImageToGraph(ImageOf({1, 1}, false, Motley), nullptr, {0, 0, 1, 1}, 15, 15, target);
    SetDrawTarget(target);
    DrawTrianglePrimitive(0, 0, 16, 0, 0, 11, 0xFF0000FF, true);
    const Pixels drawn = PixelsOf(BackScreen, {0, 0, 16, 16});
    const auto isSoft = [](uint32_t pixel) { return pixel > 0xFF000000 && pixel < 0xFF0000FF; };
    EXPECT_EQ(std::ranges::any_of(drawn, isSoft), canSample);
    EXPECT_EQ(drawn.back(), Motley(0, 0));
    SetDrawTarget(BackScreen);
    DrawGraphAt(0, 0, target, false);
    EXPECT_EQ(PixelsOf(BackScreen, {0, 0, 16, 16}), drawn);
}

TEST(Textures, AreFilledCopiedAndLocked) {
    CardScreen screen(Direct3D11Api, ScreenSize);
    const int numbers =
        MakeGraph({.renderTarget = true, .channelCount = 1, .channelBits = 16, .floatFormat = true}, {2, 2});
    FillGraph(numbers, 0x00800000);
    // The format holds red alone; the channels it lacks read as 255.
    EXPECT_COLOR(PixelsOf(numbers, {0, 0, 1, 1}).at(0), 0xFF80FFFFu);

    const int target = MakeRenderTargetGraph(8, 8, true), plain = MakeGraphOfSize(8, 8, true);
    EXPECT_EQ(PixelsOf(target, {3, 3, 4, 4}), Pixels{0});
    FillGraph(plain, 0x11223344);
    FillGraph(CreateDerivedGraph(2, 2, 1, 1, target), 0x55667788);
    // Forgets the reads made so far, so that the count below covers only the copies.
    screen.watch.calls.clear();
    EXPECT_EQ(CopyDrawTargetRectToGraph(target, {2, 2, 4, 3}, 5, 7, plain), 0);
    // Two pixels from column 7 on would pass the right edge, so nothing is copied and column 7
    // keeps its fill.
    EXPECT_EQ(CopyDrawTargetRectToGraph(target, {2, 2, 4, 3}, 7, 7, plain), -1);
    EXPECT_EQ(screen.watch.Count("Read"), 0);
    EXPECT_EQ(PixelsOf(plain, {4, 7, 8, 8}), (Pixels{0x11223344, 0x55667788, 0, 0x11223344}));

    // The temporary is destroyed at the end of the statement, which ends the lock and lets the
    // changed byte be seen. The first byte is blue.
    LockedDrawTarget(*ActiveRenderer(), {EntryOf(target).texture}, {2, 2, 3, 3}, false).image.pixels[0] =
        0x99;
    EXPECT_EQ(PixelsOf(target, {2, 2, 3, 3}), Pixels{0x55667799});

    screen.watch.failing = {"Read", "Write", "CreateTexture"};
    EXPECT_EQ(GetDrawScreenPixel(1, 1), -1);
    EXPECT_EQ(FillGraph(plain, 0), -1);
    EXPECT_EQ(MakeGraphOfSize(8, 8, true), -1);
}

TEST(TransferPool, HandsOutWhatWasReturnedAndForgetsWhatIsIdle) {
    struct Clock : Platform::ClockSource {
        int64_t now = 5'000'000'000;
        // Replaces the library's clock for as long as this object lives, so that the test can move
        // time by hand.
        Clock() { Platform::SetClockSource(this); }
        ~Clock() override { Platform::SetClockSource(nullptr); }
        int64_t Nanoseconds() override { return now; }
        void Sleep(int64_t) override {}
        int64_t SecondsSince1970() override { return 0; }
    } clock;
    const auto shape = [](int width) { return TransferShape{{width, 1}, PixelFormat::A8R8G8B8}; };
    TransferPool pool(TransferPool::Surfaces);
    for (int i = 0; i < TransferPool::MostOfOneShape; ++i) EXPECT_EQ(pool.Get(shape(1)), i);
    EXPECT_EQ(pool.Get(shape(1)), -1);
    pool.Return(3);
    EXPECT_EQ(pool.Get(shape(1)), 3);

    for (int width = 2; pool.Count() < TransferPool::Capacity; ++width) pool.Get(shape(width));
    // All slots are lent out, so none can be given up for a new shape.
    EXPECT_EQ(pool.Get(shape(5000)), -1);
    // Slot 3 has been handed out twice, 20 and 30 only once.
    for (const int index : {3, 20, 30}) pool.Return(index);
    EXPECT_EQ(pool.Get(shape(5000)), 30); // the last one of those that were used least

    // Slots 3 and 20 are the idle ones. They stay after 1.999 seconds and go when 2 seconds are
    // full.
    clock.now += 1'999'000'000;
    pool.ReleaseIdle();
    EXPECT_EQ(pool.Count(), TransferPool::Capacity);
    clock.now += 1'000'000;
    pool.ReleaseIdle();
    EXPECT_EQ(pool.Count(), TransferPool::Capacity - 2);

    SetLogEnabled(false);
    pool.Return(40);
    // This would need 4 * 2^40 bytes. Two places are empty already, so slot 40 is given up for its
    // memory and not for its place.
    EXPECT_EQ(pool.Get({{1 << 20, 1 << 20}, PixelFormat::A8R8G8B8}), -1);
    EXPECT_EQ(pool.Count(), TransferPool::Capacity - 3); // it has released one to make room, in vain
}
