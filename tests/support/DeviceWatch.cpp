/*
 * Puts a forwarding Device in front of the real OpenGL device, so that a test can count calls,
 * make them fail, narrow the abilities of the card and count living resources. The constructor
 * registers an opener, and each device it opens keeps a reference to the watch, which must
 * therefore outlive it. Calls that act on the device first ask Does, which reads the settings of
 * the watch each time, so a test can change them between two calls. The destructor removes the
 * opener, turns the collected reports into test failures and validates the shaders that were new.
 */
#include "tests/support/DeviceWatch.h"

#include "authoring/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <dlfcn.h>

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <fstream>
#include <thread>

namespace TestSupport {

using namespace Platform;

namespace {

using ShaderText = std::pair<ShaderStage, std::string>;

std::set<ShaderText> validated; // shaders that an earlier test of this program has checked

// The file ending tells glslangValidator the stage. Each stream is a temporary that closes at the
// end of its statement, so the files are complete before the command runs.
void Validate(const std::set<ShaderText>& shaders) {
    if (shaders.empty()) return;
    const Authoring::TemporaryFolder folder;
    int number = 0;
    for (const auto& [stage, text] : shaders)
        std::ofstream(folder.path + "/" + std::to_string(++number) +
                      (stage == ShaderStage::Vertex ? ".vert" : ".frag"))
            << text;
    // The pattern matches the numbered files but not the log. The final false keeps the status
    // non-zero, which a successful cat would otherwise hide.
    const std::string command =
        "cd '" + folder.path + "' && glslangValidator [0-9]* >log || { cat log; false; }";
    EXPECT_EQ(std::system(command.c_str()), 0);
}

// Memory of an unloaded driver looks like a leak, so the driver stays loaded.
void KeepDriverLoaded() {
    // A library is mapped in several pieces, so its path turns up repeatedly; the set keeps it
    // once.
    std::set<std::string> files;
    std::ifstream mapped("/proc/self/maps");
    for (std::string word; mapped >> word;)
        if (word.ends_with("_dri.so") || word.find("_mesa.so") != word.npos) files.insert(word);
    // RTLD_NOLOAD touches only what is loaded already, so this has to run after the device was
    // opened.
    for (const std::string& file : files) dlopen(file.c_str(), RTLD_NOW | RTLD_NOLOAD | RTLD_NODELETE);
}

template <class Resource>
int CountLiving(const std::vector<std::weak_ptr<Resource>>& resources) {
    return int(std::ranges::count_if(resources, [](const auto& resource) { return !resource.expired(); }));
}

} // namespace

class DeviceWatch::Device : public RenderDevice {
public:
    // The abilities are read from the real member, as the parameter is empty after the move; this
    // relies on the order in which the members are declared. A test's lessen changes only this
    // copy, against which the limits below are checked. Opening a device also ends a loss that a
    // test has set.
    Device(DeviceWatch& watch, std::unique_ptr<RenderDevice> opened)
        : watch(watch), real(std::move(opened)), caps(real->Caps()) {
        if (watch.lessen) watch.lessen(caps);
        watch.lost = false;
        ++watch.openDevices;
    }
    ~Device() override { --watch.openDevices; }

    const DeviceCaps& Caps() const override { return caps; }
    bool Supports(PixelFormat format, FormatUse use) override {
        return !watch.lackedFormats.contains(format) && real->Supports(format, use);
    }
    int MaxSamples(PixelFormat format) override { return real->MaxSamples(format); }
    bool IsLost() override { return watch.lost || real->IsLost(); }

    SharedTexture CreateTexture(const TextureDescription& description) override {
        // Does comes first, so a texture refused for its size or format is still recorded.
        if (!Does("CreateTexture") || !IsAllowed(description)) return nullptr;
        return Noted(real->CreateTexture(description), watch.textures);
    }
    SharedBuffer CreateBuffer(BufferUse use, size_t size) override {
        return Does("CreateBuffer") ? Noted(real->CreateBuffer(use, size), watch.buffers) : nullptr;
    }
    bool WriteBuffer(Buffer& buffer, size_t offset, std::span<const std::byte> bytes) override {
        // Runs before Does and so also sees writes that are then refused.
        if (watch.seeBufferWrite) watch.seeBufferWrite(buffer, offset, bytes);
        return Does("WriteBuffer") && real->WriteBuffer(buffer, offset, bytes);
    }
    SharedShader CreateShader(const ShaderSource& source) override {
        // A version of 0 means that the card has no shaders of this stage, so none is created.
        const int version =
            source.stage == ShaderStage::Vertex ? caps.vertexShaderVersion : caps.pixelShaderVersion;
        return Does("CreateShader") && version > 0 ? real->CreateShader(source) : nullptr;
    }
    bool Compiles(const Shader& shader) override { return Does("Compiles") && real->Compiles(shader); }

    bool Write(const Surface& to, const PixelRect& rect, const void* pixels, int pitch) override {
        return Does("Write") && real->Write(to, rect, pixels, pitch);
    }
    bool Read(const Surface& from, const PixelRect& rect, void* pixels, int pitch) override {
        return Does("Read") && real->Read(from, rect, pixels, pitch);
    }
    bool Copy(const Surface& from, const PixelRect& source, const Surface& to, const PixelRect& target,
              bool smooth) override {
        return Does("Copy") && real->Copy(from, source, to, target, smooth);
    }
    bool Fill(const Surface& surface, const PixelRect& rect, const Float4& color) override {
        return Does("Fill") && real->Fill(surface, rect, color);
    }

    void SetTarget(int slot, const Surface& surface) override {
        // Noted even if the call is refused, because Draw compares it with the screen.
        if (slot == 0) target = surface.texture.get();
        if (Does("SetTarget") && slot < caps.renderTargets) real->SetTarget(slot, surface);
    }
    void SetDepthSurface(const SharedTexture& depth) override {
        if (Does("SetDepthSurface")) real->SetDepthSurface(depth);
    }
    void SetViewport(const Viewport& viewport) override {
        if (Does("SetViewport")) real->SetViewport(viewport);
    }
    void SetBlend(const BlendState& wanted) override {
        BlendState blend = wanted;
        // Without blend operations, whatever was wanted is passed on as Add.
        if (!caps.blendOperations) blend.color.operation = blend.alpha.operation = BlendOperation::Add;
        if (!caps.separateAlphaBlend) blend.separateAlpha = false;
        if (Does("SetBlend")) real->SetBlend(blend);
    }
    void SetAlphaTest(const AlphaTest& test) override {
        if (Does("SetAlphaTest")) real->SetAlphaTest(test);
    }
    void SetDepth(const DepthState& depth) override {
        if (Does("SetDepth")) real->SetDepth(depth);
    }
    void SetRaster(const RasterState& raster) override {
        if (Does("SetRaster")) real->SetRaster(raster);
    }
    void SetTexture(int sampler, const SharedTexture& texture) override {
        if (Does("SetTexture")) real->SetTexture(sampler, texture);
    }
    void SetSampler(int sampler, const SamplerState& state) override {
        if (Does("SetSampler")) real->SetSampler(sampler, state);
    }
    void SetStage(int stage, const TextureStage& wanted) override {
        TextureStage state = wanted;
        if (!caps.temporaryStage) state.toTemporary = false;
        if (Does("SetStage") && stage < caps.stages) real->SetStage(stage, state);
    }
    void SetTextureFactor(uint32_t argb) override {
        if (Does("SetTextureFactor")) real->SetTextureFactor(argb);
    }
    void SetTransform(Transform which, const DeviceMatrix& matrix) override {
        if (Does("SetTransform")) real->SetTransform(which, matrix);
    }
    void SetTextureTransform(int stage, const std::optional<DeviceMatrix>& matrix) override {
        if (Does("SetTextureTransform")) real->SetTextureTransform(stage, matrix);
    }
    void SetLighting(const LightingState& lighting) override {
        if (Does("SetLighting")) real->SetLighting(lighting);
    }
    void SetLight(int number, const Light& light) override {
        if (Does("SetLight")) real->SetLight(number, light);
    }
    void EnableLight(int number, bool enabled) override {
        if (Does("EnableLight")) real->EnableLight(number, enabled);
    }
    void SetMaterial(const Material& material) override {
        if (Does("SetMaterial")) real->SetMaterial(material);
    }
    void SetFog(const FogState& fog) override {
        if (Does("SetFog")) real->SetFog(fog);
    }
    void SetShader(ShaderStage stage, const SharedShader& shader) override {
        if (Does("SetShader")) real->SetShader(stage, shader);
    }
    void SetRegisters(RegisterKind kind, int first, std::span<const std::byte> values) override {
        if (Does("SetRegisters")) real->SetRegisters(kind, first, values);
    }
    void SetConstantBuffer(ShaderStage stage, int slot, const SharedBuffer& buffer) override {
        if (Does("SetConstantBuffer")) real->SetConstantBuffer(stage, slot, buffer);
    }
    void SetVertexLayout(const VertexLayout& layout) override {
        if (Does("SetVertexLayout")) real->SetVertexLayout(layout);
    }

    bool Draw(Primitive primitive, std::span<const std::byte> vertices, int stride) override {
        // A skipped draw is still recorded and reports success, so the caller notices nothing. The
        // screen is the texture of the latest Present; before the first one it is null and matches
        // no texture. DrawIndexed and DrawBuffers are not skipped.
        const bool isSkipped = watch.skipsScreenDraws && target == screen;
        return Does("Draw") && (isSkipped || real->Draw(primitive, vertices, stride));
    }
    bool DrawIndexed(Primitive primitive, std::span<const std::byte> vertices, int stride,
                     std::span<const std::byte> indices, IndexSize indexSize) override {
        return Does("DrawIndexed") && real->DrawIndexed(primitive, vertices, stride, indices, indexSize);
    }
    bool DrawBuffers(Primitive primitive, const BufferDraw& draw) override {
        return Does("DrawBuffers") && real->DrawBuffers(primitive, draw);
    }
    bool Present(const Surface& picture, const Presentation& how) override {
        screen = picture.texture.get();
        return Does("Present") && real->Present(picture, how);
    }

private:
    // Records before it answers, so refused calls are counted too. A call from another thread
    // fails the test but may still go through. On false, the caller must leave the real device
    // alone.
    bool Does(std::string_view call) {
        if (std::this_thread::get_id() != opener) ADD_FAILURE() << call << " comes from another thread";
        if (watch.recording) watch.calls.push_back(call);
        return !watch.lost && !watch.failing.contains(call);
    }

    bool IsAllowed(const TextureDescription& d) const {
        if (watch.lackedFormats.contains(d.format)) return false;
        if (IsDepth(d.format) || d.samples > 1) return true; // the limits are those of textures
        const bool powers = std::has_single_bit(unsigned(d.width)) && std::has_single_bit(unsigned(d.height));
        // With a limit of 64 and only squares and powers of two, 32 by 32 passes and 64 by 32
        // doesn't; 48 by 48 needs conditionalSizes and a single level.
        return d.width <= caps.maxTextureWidth && d.height <= caps.maxTextureHeight &&
               (!caps.squaresOnly || d.width == d.height) &&
               (!caps.powersOfTwoOnly || powers || (caps.conditionalSizes && d.levels == 1));
    }

    template <class Resource>
    static std::shared_ptr<Resource> Noted(std::shared_ptr<Resource> resource,
                                           std::vector<std::weak_ptr<Resource>>& list) {
        // Dropping expired entries keeps the list from growing with each resource ever made. The
        // list holds weak pointers, so it doesn't keep resources alive, and a null from a failed
        // creation never counts as living.
        std::erase_if(list, [](const auto& other) { return other.expired(); });
        list.push_back(resource);
        return resource;
    }

    DeviceWatch& watch;
    std::unique_ptr<RenderDevice> real;
    DeviceCaps caps;
    const std::thread::id opener = std::this_thread::get_id();
    // Only compared, never dereferenced.
    const Texture *target = nullptr, *screen = nullptr;
};

DeviceWatch::DeviceWatch() {
    // Makes Mesa render in software, so it has to be set before a device is opened.
    setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
    SetDeviceOpener([this](DeviceWish wish) -> std::unique_ptr<RenderDevice> {
        if (recording) calls.push_back("Open");
        if (failing.contains("Open")) return nullptr;
        wish.debug = true;
        // The capture copies the old callback before the assignment replaces it, so the text
        // reaches both the list and the caller's log.
        wish.report = [this, log = wish.report](std::string_view text) {
            reports.emplace_back(text);
            if (log) log(text);
        };
        wish.watchShader = [this](ShaderStage stage, std::string_view text) {
            // The insertion succeeds only for a pair of stage and text not met before in this
            // process, so each is validated once.
            if (validated.emplace(stage, text).second) newShaders.emplace(stage, text);
        };
        auto real = OpenGlDevice(wish);
        KeepDriverLoaded();
        return real ? std::make_unique<Device>(*this, std::move(real)) : nullptr;
    });
}

DeviceWatch::~DeviceWatch() {
    // The opener holds a pointer to this watch, so it must not stay registered.
    SetDeviceOpener({});
    unsetenv("LIBGL_ALWAYS_SOFTWARE");
    for (const std::string& report : reports) ADD_FAILURE() << "OpenGL: " << report;
    Validate(newShaders);
}

// Compares whole names, so counting Draw leaves out DrawIndexed and DrawBuffers.
int DeviceWatch::Count(std::string_view call) const { return int(std::ranges::count(calls, call)); }
int DeviceWatch::LivingTextures() const { return CountLiving(textures); }
int DeviceWatch::LivingBuffers() const { return CountLiving(buffers); }

} // namespace TestSupport
