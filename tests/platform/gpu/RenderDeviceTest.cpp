/*
 * Draws tiny pictures with a real RenderDevice and reads the pixels back to compare them with
 * colours worked out by hand. The fixture opens a device and a black target of 8 by 8 for each
 * test; Quad and Cover send shapes through the current state, and Pixel, Pixels and AreaOf look at
 * the result. State set on the device stays until it is changed, so within a test the order of the
 * steps matters. Exact comparison is used where no rounding can occur, and Near where it can.
 */
#include "platform/gpu/RenderDevice.h"
#include "tests/support/DeviceWatch.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Platform;
using enum VertexInput;

namespace {

// Colours are written as alpha, red, green, blue from the highest byte down.
constexpr uint32_t Black = 0xFF000000, Red = 0xFFFF0000, Green = 0xFF00FF00, Blue = 0xFF0000FF;
constexpr int Side = 8;

// A corner that is already in pixels of the target, so no matrix is applied to it. The order of
// the fields must agree with the layouts below.
struct ScreenVertex {
    float x, y, z = 0, rhw = 1;
    uint32_t color = 0xFFFFFFFF;
    float u = 0, v = 0;
};
// Leaves out the texture coordinates, though the vertices still carry them: Quad passes the size
// of the whole ScreenVertex as the step from one to the next.
constexpr VertexLayout Untextured = {{Position, InputType::Float4}, {Diffuse, InputType::Argb}};
constexpr VertexLayout Textured = {
    {Position, InputType::Float4}, {Diffuse, InputType::Argb}, {TexCoord0, InputType::Float2}};

struct SpaceVertex {
    // The normal points towards the viewer, against the direction in which depth grows. The
    // lighting test relies on it.
    Float3 position, normal = {0, 0, -1};
};
constexpr VertexLayout InSpace = {{Position, InputType::Float3}, {Normal, InputType::Float3}};

template <class Range>
std::span<const std::byte> Bytes(const Range& range) {
    // The result only points into the range. A temporary is therefore fine as an argument of a
    // call, but not for a span that is kept.
    return std::as_bytes(std::span(range));
}

// Each of the four channels may be off by one, which allows for drivers that round differently.
testing::AssertionResult Near(uint32_t pixel, uint32_t wanted) {
    for (int shift = 0; shift < 32; shift += 8)
        if (std::abs(int(pixel >> shift & 255) - int(wanted >> shift & 255)) > 1)
            return testing::AssertionFailure()
                   << (testing::Message() << std::hex << pixel << ", not " << wanted);
    return testing::AssertionSuccess();
}

struct RenderDeviceTest : testing::Test {
    // Comes before the device, so it is there while the device opens and is destroyed after it.
    // The target comes last and is released first.
    TestSupport::DeviceWatch watch;
    std::unique_ptr<RenderDevice> device = OpenRenderDevice({});
    Surface target;

    // Also called by hand in the last test, to prepare a second device.
    void SetUp() override {
        ASSERT_TRUE(device);
        DrawInto({Side, Side});
    }

    // Replaces the target, so a test that still needs the old one must keep a copy. The new one
    // starts black and the viewport covers it all.
    void DrawInto(const TextureDescription& description) {
        target = {device->CreateTexture(description)};
        ASSERT_TRUE(device->Fill(target, WholeOf(target), ColorOfArgb(Black)));
        device->SetTarget(0, target);
        device->SetViewport({WholeOf(target)});
    }

    Surface Picture(int width, const std::vector<uint32_t>& pixels,
                    PixelFormat format = PixelFormat::A8R8G8B8) {
        // The height follows from the number of pixels, which must be a multiple of the width. The
        // rows are taken as four bytes per pixel, so other formats must have that size too.
        const Surface picture{device->CreateTexture({width, int(pixels.size()) / width, format})};
        EXPECT_TRUE(device->Write(picture, WholeOf(picture), pixels.data(), width * 4));
        return picture;
    }

    bool Quad(float left, float top, float right, float bottom, uint32_t color, const VertexLayout& layout,
              float z = 0) {
        // The corners go left to right and top to bottom, as a strip needs them. The texture lies
        // on the shape exactly once.
        const ScreenVertex corners[] = {{left, top, z, 1, color, 0, 0},
                                        {right, top, z, 1, color, 1, 0},
                                        {left, bottom, z, 1, color, 0, 1},
                                        {right, bottom, z, 1, color, 1, 1}};
        device->SetVertexLayout(layout);
        return device->Draw(Primitive::TriangleStrip, Bytes(corners), sizeof(ScreenVertex));
    }
    bool Cover(uint32_t color, float z = 0) {
        // Pixel centres lie at whole numbers, so the edges of the target are at -0.5 and 7.5. This
        // way a texture of 8 by 8 meets the target pixel for pixel.
        return Quad(-0.5f, -0.5f, Side - 0.5f, Side - 0.5f, color, Textured, z);
    }

    std::vector<uint32_t> Pixels(const Surface& surface) {
        std::vector<uint32_t> pixels(size_t(surface.Width() * surface.Height()));
        EXPECT_TRUE(device->Read(surface, WholeOf(surface), pixels.data(), surface.Width() * 4));
        return pixels;
    }
    // Reads back the whole target for one pixel, and is right only while the target is Side wide.
    uint32_t Pixel(int x = 4, int y = 4) { return Pixels(target)[size_t(y * Side + x)]; }

    PixelRect AreaOf(uint32_t color) {
        // Starts inside out, so that the first match sets every edge. A colour that doesn't occur
        // gives back this start value.
        PixelRect area{Side, Side, 0, 0};
        for (int i = 0; const uint32_t pixel : Pixels(target)) {
            const int x = i % Side, y = i++ / Side;
            if (pixel == color)
                area = {std::min(area.left, x), std::min(area.top, y), std::max(area.right, x + 1), y + 1};
        }
        return area;
    }
};

// Takes the texture alone, so the colour that a quad is drawn with should leave no trace.
constexpr TextureStage ShowTexture = {.color = {StageOperation::SelectFirst},
                                      .alpha = {StageOperation::SelectFirst}};

TEST_F(RenderDeviceTest, ShapesAndPicturesLandOnTheirPixels) {
    Quad(1, 2, 4, 7, Red, Untextured);
    // The right and lower edges don't belong to the shape: from 1 to 4 are the columns 1, 2 and 3.
    EXPECT_EQ(AreaOf(Red), (PixelRect{1, 2, 4, 7}));

    device->SetViewport({{2, 1, 7, 3}}); // the viewport must cut the picture, not move it
    Quad(0, 0, 5, 8, Green, Untextured);
    EXPECT_EQ(AreaOf(Green), (PixelRect{2, 1, 5, 3}));
    // An empty viewport leaves no room to draw, so the blue must not appear.
    device->SetViewport({});
    Cover(Blue);
    EXPECT_NE(Pixel(), Blue);

    device->SetViewport({WholeOf(target)});
    device->SetTexture(0, Picture(2, {1, 2, 3, 4}).texture);
    device->SetSampler(0, {.magnify = Filter::Linear, .minify = Filter::Linear});
    device->SetStage(0, ShowTexture);
    // Shifted by half a pixel, the quad puts each pixel centre on the centre of a texel: for
    // column 5, (5 - 4.5) / 2 = 0.25. Even a linear filter must then return the texels unmixed.
    Quad(4.5f, 2.5f, 6.5f, 4.5f, Black, Textured);
    EXPECT_EQ((std::array{Pixel(5, 3), Pixel(6, 3), Pixel(5, 4), Pixel(6, 4)}),
              (std::array<uint32_t, 4>{1, 2, 3, 4}));
}

TEST_F(RenderDeviceTest, ADrawDoesNotReadItsOwnTarget) {
    const Surface picture = Picture(Side, std::vector(Side * Side, Red));
    device->SetTexture(0, picture.texture);
    device->SetStage(0, ShowTexture);
    Cover(Blue);
    EXPECT_EQ(Pixel(), Red);

    // The picture is still bound as texture 0 while it becomes the target. The stage then has no
    // texture to read and gives black.
    device->SetTarget(0, picture);
    Cover(Blue);
    EXPECT_EQ(Pixels(picture)[0], Black);

    // The binding was only set aside: once the target is another one, texture 0 is read again,
    // with its new content.
    device->Fill(picture, WholeOf(picture), ColorOfArgb(Green));
    device->SetTarget(0, target);
    Cover(Blue);
    EXPECT_EQ(Pixel(), Green);
}

TEST_F(RenderDeviceTest, StagesCombineTheirArguments) {
    using enum StageOperation;
    using A = StageArgument;
    // With the diffuse colour 0xC0808080, Modulate gives 0x80 * 0xC0 / 0xFF = 0x60 for alpha and
    // 0x40 * 0x80 / 0xFF = 0x20 for green. BlendFactorAlpha weighs by 0x40, a quarter: red is a
    // quarter of 0xFF and three quarters of 0x80, which makes 0xA0. In the first stage Current is
    // the diffuse colour, so its alpha 0xC0 fills all channels.
    device->SetTexture(0, Picture(1, {0x80FF4000}).texture);
    device->SetTextureFactor(0x40102030);
    const struct {
        StageRule rule;
        uint32_t wanted;
    } cases[] = {
        {{Modulate, A::Texture, A::Diffuse}, 0x60802000},
        {{Modulate4X, A::Texture, A::Diffuse}, 0xFFFF8000},
        {{Add, A::Texture, A::Factor}, 0xC0FF6030},
        {{Subtract, A::Texture, A::Factor}, 0x40EF2000},
        {{SelectFirst, Complement(A::Texture)}, 0x7F00BFFF},
        {{SelectSecond, A::Texture, AlphaOf(A::Current)}, 0xC0C0C0C0},
        {{BlendFactorAlpha, A::Texture, A::Diffuse}, 0xB0A07060},
    };
    for (const auto& [rule, wanted] : cases) {
        // The same rule serves colour and alpha, so that one number shows both.
        device->SetStage(0, {rule, rule});
        Cover(0xC0808080);
        EXPECT_TRUE(Near(Pixel(), wanted)) << int(rule.operation);
    }

    // The first stage writes to Temporary and leaves Current at the diffuse colour. The second
    // adds the two: 0xFF4000 + 0x001020 = 0xFF5020, while alpha stays 0xC0.
    device->SetStage(0, {.color = {SelectFirst}, .toTemporary = true});
    device->SetStage(1, {.color = {Add, A::Temporary, A::Current}});
    Cover(0xC0001020);
    EXPECT_TRUE(Near(Pixel(), 0xC0FF5020));
}

TEST_F(RenderDeviceTest, TestsAlphaAndDepthAndCulls) {
    // The limit itself doesn't pass: alpha 0x10 is 16 and not greater, 0x11 is.
    device->SetAlphaTest({true, Compare::Greater, 16});
    Cover(0x10FF0000);
    EXPECT_EQ(Pixel(), Black);
    Cover(0x11FF0000);
    EXPECT_EQ(Pixel(), 0x11FF0000u);

    const Surface depth{
        device->CreateTexture({2 * Side, Side, PixelFormat::D24X8})}; // may be larger than the target
    // Depth 1 is the farthest, so the first shape drawn at 0.5 passes.
    device->Fill(depth, WholeOf(depth), {1});
    device->SetDepthSurface(depth.texture);
    device->SetDepth({.test = true});
    Cover(Green, 0.5f);
    Cover(Blue, 0.6f);
    EXPECT_EQ(Pixel(), Green);
    // The bias moves the blue one from 0.6 to 0.4, before the green at 0.5.
    device->SetDepth({.test = true, .bias = -0.2f});
    Cover(Blue, 0.6f);
    EXPECT_EQ(Pixel(), Blue);
    Cover(Green); // this one is in front already
    EXPECT_EQ(Pixel(), Green);

    // The corners of Quad run clockwise on the screen, so this setting drops Cover and the
    // opposite one lets it through.
    device->SetRaster({.culling = Culling::Clockwise});
    Cover(Red);
    EXPECT_EQ(Pixel(), Green);
    device->SetRaster({.culling = Culling::Counterclockwise});
    Cover(Red);
    EXPECT_EQ(Pixel(), Red);
}

TEST_F(RenderDeviceTest, AFormatWithoutAlphaHasAlphaOne) {
    const Surface withAlpha = target;
    DrawInto({Side, Side, PixelFormat::X8R8G8B8});
    Cover(0x00102030);
    // The new colour is weighed by one minus the target's alpha, the old one by that alpha. If the
    // target kept the alpha 0 that was just drawn, white would replace everything; with alpha one
    // nothing changes.
    device->SetBlend({.enabled = true, .color = {BlendFactor::InverseTargetAlpha, BlendFactor::TargetAlpha}});
    Cover(0x00FFFFFF);
    EXPECT_EQ(Pixel(), 0xFF102030);
    ASSERT_TRUE(device->Copy(target, WholeOf(target), withAlpha, WholeOf(withAlpha)));
    // The copy into a format with alpha must bring the value one along, not whatever lies in the
    // unused byte.
    EXPECT_EQ(Pixels(withAlpha)[0], 0xFF102030);
}

TEST_F(RenderDeviceTest, CopiesWithinASurfaceAndResolvesSamples) {
    const Surface row = Picture(4, {1, 2, 3, 4});
    // The two areas overlap. Copying pixel by pixel from the left would read what it has just
    // written and give 1, 1, 1, 1.
    ASSERT_TRUE(device->Copy(row, {0, 0, 3, 1}, row, {1, 0, 4, 1}));
    EXPECT_EQ(Pixels(row), (std::vector<uint32_t>{1, 1, 2, 3}));
    // The area is wider than the picture, and the copy is refused rather than cut.
    EXPECT_FALSE(device->Copy(row, {0, 0, 5, 1}, target, {0, 0, 5, 1}));

    const int samples = device->MaxSamples(PixelFormat::X8R8G8B8);
    if (samples == 0) return; // Mesa's softpipe driver has no multisampling
    // Keeps the plain target alive as the place to resolve into, since DrawInto replaces it.
    const Surface resolved = target;
    DrawInto({.width = Side, .height = Side, .format = PixelFormat::X8R8G8B8, .samples = samples});
    // Column 4 reaches from 3.5 to 4.5, so an edge at 4 covers half of its samples. Half red over
    // black is 0x80 after the copy.
    Quad(-0.5f, -0.5f, 4, Side, Red, Textured); // to the middle of a column
    ASSERT_TRUE(device->Copy(target, WholeOf(target), resolved, WholeOf(resolved)));
    EXPECT_EQ(Pixels(resolved)[3], Red);
    EXPECT_TRUE(Near(Pixels(resolved)[4], 0xFF800000));
}

TEST_F(RenderDeviceTest, SamplesEveryKindOfTexture) {
    using enum PixelFormat;
    // Bytes are given as they lie in memory, lowest first: 0x21, 0x43 is the word 0x4321, and each
    // of its digits is doubled to 0x44332211. Channels that a format lacks read as one, as in
    // R32F, where 0.5 gives 0x80FFFF. The Dxt1 picture of 3 by 3 still needs a whole block of 8
    // bytes.
    const struct {
        TextureDescription description;
        std::vector<uint8_t> bytes;
        uint32_t wanted;
        int layer = 0;
    } cases[] = {
        {{1, 1, X8R8G8B8}, {1, 2, 3, 4}, 0xFF030201},
        {{1, 1, R5G6B5}, {0xE0, 0x07}, Green},
        {{1, 1, A1R5G5B5}, {0x00, 0x7C}, 0x00FF0000},
        {{1, 1, A4R4G4B4}, {0x21, 0x43}, 0x44332211},
        {{1, 1, X4R4G4B4}, {0x21, 0x43}, 0xFF332211},
        {{1, 1, R8G8B8}, {1, 2, 3}, 0xFF030201},
        {{1, 1, X8B8G8R8}, {10, 20, 30, 4}, 0xFF0A141E},
        {{1, 1, A2B10G10R10}, {0xFF, 0x03, 0, 0x40}, 0x55FF0000},
        {{1, 1, V8U8}, {0x7F, 0x81}, 0xFFFF00FF},
        {{1, 1, L8}, {0x40}, 0xFF404040},
        {{1, 1, A8L8}, {0x40, 0x80}, 0x80404040},
        {{1, 1, R32F}, {0, 0, 0, 0x3F}, 0xFF80FFFF},
        {{3, 3, Dxt1}, {0x1F, 0, 0, 0, 0, 0, 0, 0}, Blue},
        {{1, 1, A8R8G8B8, 1, TextureShape::Cube}, {1, 2, 3, 4}, 0x04030201, 2},
        {{1, 1, A8R8G8B8, 1, TextureShape::Volume, 2}, {4, 3, 2, 1}, 0x01020304},
    };
    device->SetStage(0, ShowTexture);
    for (const auto& [description, bytes, wanted, layer] : cases) {
        const Surface surface{device->CreateTexture(description), 0, layer};
        // The size of all bytes serves as the length of a row, because each picture here is a
        // single row of pixels or blocks.
        ASSERT_TRUE(device->Write(surface, WholeOf(surface), bytes.data(), int(bytes.size())));
        device->SetTexture(0, surface.texture);
        Cover(Black);
        // This pixel is at about 0.19, 0.81 in the texture. Taken as a direction for the cube, its
        // largest part is y, which chooses face 2, the one that was filled.
        EXPECT_TRUE(Near(Pixel(1, 6), wanted)) << FormatName(description.format);
    }
}

TEST_F(RenderDeviceTest, LightsAndFogsWhatStandsInSpace) {
    const SpaceVertex corners[] = {{{-1, 1, 0}}, {{0, 1, 0}}, {{-1, 0, 0}}, {{0, 0, 0}}};
    const auto draw = [&] { device->Draw(Primitive::TriangleStrip, Bytes(corners), sizeof(SpaceVertex)); };
    DeviceMatrix away = IdentityMatrix;
    // Element 14 of the matrix is the shift in depth. It brings the shape to 0.5, which the fog
    // and the point light below need.
    away[14] = 0.5f;
    device->SetTransform(Transform::World, away);
    device->SetVertexLayout(InSpace);
    // The shape fills the upper left quarter of the view. In a viewport 4 wide and 6 high that is
    // 2 by 3 pixels, from 2, 2 to 4, 5.
    device->SetViewport({{2, 2, 6, 8}});
    draw();
    EXPECT_EQ(AreaOf(0xFFFFFFFF), (PixelRect{2, 2, 4, 5}));

    device->SetLighting({.enabled = true, .ambient = 0x000040});
    device->SetMaterial({.diffuse = {1, 1, 0, 1}, .ambient = {1, 1, 1, 1}});
    // The direction has length 2 and meets the normal with a cosine of 1/2, so red becomes 0x80.
    // The point light is 100 away, and 1 / (0.04 * 100) leaves a quarter of green, 0x40. Blue
    // comes from the ambient light alone. The numbers 9 and 20 show that lights need not be
    // numbered without gaps.
    device->SetLight(
        9, {.kind = LightKind::Directional, .diffuse = {1, 0, 0}, .direction = {std::sqrt(3.0f), 0, 1}});
    device->SetLight(20, {.kind = LightKind::Point,
                          .diffuse = {0, 1, 0},
                          .position = {0, 0, -99.5f},
                          .range = 200,
                          .attenuation = {0, 0.04f, 0}});
    device->EnableLight(9, true);
    device->EnableLight(20, true);
    draw();
    EXPECT_TRUE(Near(Pixel(3, 3), 0xFF804040));

    // At depth 0.5 the fog takes half: red falls from 0x80 to 0x40, green from 0x40 to 0x20, and
    // blue becomes 0x20 + 0x80 = 0xA0.
    device->SetFog({.enabled = true, .mode = FogMode::Linear, .color = 0x0000FF});
    draw();
    EXPECT_TRUE(Near(Pixel(3, 3), 0xFF4020A0));
}

TEST_F(RenderDeviceTest, ShadersReadRegistersAndBuffers) {
    device->SetShader(ShaderStage::Vertex, device->CreateShader({ShaderStage::Vertex, {R"(
        in vec4 position;
        vec4 Place() {
            diffuseColor = registers.bools[3] ? registers.floats[255] : vec4(0.0);
            return position;
        })"}}));
    device->SetShader(ShaderStage::Pixel, device->CreateShader({ShaderStage::Pixel,
                                                                {R"(
        layout(std140) uniform PixelConstants3 { vec4 added; };
        vec4 Shade() { return diffuseColor + added * float(FACTOR * registers.ints[1].y); })"},
                                                                {{"FACTOR", 2}}}));
    // Registers are written from a starting number: the bools 0, 1 from number 2 on make bools[3]
    // true, and the ints put 2 into ints[1].y. With FACTOR 2 the added green is 0.05 * 2 * 2 =
    // 0.2, or 0x33.
    device->SetRegisters(RegisterKind::VertexFloat, 255, Bytes(Float4{1, 0, 0, 1}));
    device->SetRegisters(RegisterKind::VertexBool, 2, Bytes(std::array{0, 1}));
    device->SetRegisters(RegisterKind::PixelInt, 1, Bytes(std::array{0, 2, 0, 0}));

    // The first corner and the first index are only there to be skipped. The other three corners
    // form a triangle so large that it covers the whole view.
    const SpaceVertex corners[] = {{}, {{-1, 1, 0}}, {{3, 1, 0}}, {{-1, -3, 0}}};
    const uint16_t indices[] = {0, 0, 1, 2};
    const auto filled = [&](BufferUse use, std::span<const std::byte> bytes) {
        const SharedBuffer buffer = device->CreateBuffer(use, bytes.size());
        EXPECT_TRUE(device->WriteBuffer(*buffer, 0, bytes));
        return buffer;
    };
    const SharedBuffer vertexBuffer = filled(BufferUse::Vertices, Bytes(corners));
    const SharedBuffer indexBuffer = filled(BufferUse::Indices, Bytes(indices));
    // Takes three indices from number 1 on, which are 0, 1, 2, and adds 1 to each, so the corners
    // 1, 2, 3 are drawn. It holds plain pointers, so the shared buffers above must live as long as
    // it is used.
    RenderDevice::BufferDraw draw{
        vertexBuffer.get(), sizeof(SpaceVertex), indexBuffer.get(), IndexSize::Bits16, 1, 3, 1};
    device->SetVertexLayout(InSpace);
    EXPECT_FALSE(device->DrawBuffers(Primitive::Triangles, draw)); // must fail without its constants

    device->SetConstantBuffer(ShaderStage::Pixel, 3,
                              filled(BufferUse::Constants, Bytes(Float4{0, 0.05f, 0, 0})));
    EXPECT_TRUE(device->DrawBuffers(Primitive::Triangles, draw));
    EXPECT_TRUE(Near(Pixel(), 0xFFFF3300));
    ++draw.first;
    // Three indices from number 2 on would reach past the four in the buffer, so the draw must be
    // refused.
    EXPECT_FALSE(device->DrawBuffers(Primitive::Triangles, draw));
}

TEST_F(RenderDeviceTest, ARefusedShaderAndAnOldTextureHarmNobody) {
    // Creating a shader succeeds even with bad source; only Compiles and the draw that uses it
    // tell of the error.
    const SharedShader wrong = device->CreateShader({ShaderStage::Pixel, {"nonsense"}});
    EXPECT_FALSE(device->Compiles(*wrong));
    device->SetShader(ShaderStage::Pixel, wrong);
    EXPECT_FALSE(Cover(Red));
    // Takes the two expected reports out and leaves the list empty for the rest of the test.
    EXPECT_EQ(std::exchange(watch.reports, {}).size(), 2u);

    Surface old = target;
    // The first device is gone before the second opens, while old still holds a texture of the
    // first.
    device.reset();
    device = OpenRenderDevice({});
    SetUp();
    EXPECT_FALSE(device->Fill(old, WholeOf(old), {}));
    // Releases the texture after its own device has gone, which must not disturb the new one, as
    // the draw that follows shows.
    old = {};
    EXPECT_TRUE(Cover(Red));
    EXPECT_EQ(Pixel(), Red);
}

} // namespace
