// While it lives, `OpenRenderDevice` gives OpenGL even without a graphics card, inside a device that reports
// less, fails or is lost on demand, and records its calls. What the driver finds wrong fails the test, and so
// does a shader that glslangValidator refuses. It must outlive the devices.
//
//     DeviceWatch watch;
//     watch.lessen = [](DeviceCaps& caps) { caps.powersOfTwoOnly = true; };
//     ...start the graphics, draw...
//     EXPECT_EQ(watch.Count("Read"), 0);
#pragma once

#include "platform/gpu/RenderDevice.h"

#include <set>

namespace TestSupport {

class DeviceWatch {
public:
    DeviceWatch();
    ~DeviceWatch();
    DeviceWatch(const DeviceWatch&) = delete;

    // What the next device reports. It refuses the textures and shaders that it says it can't have.
    std::function<void(Platform::DeviceCaps&)> lessen;
    std::set<Platform::PixelFormat> lackedFormats;

    std::set<std::string_view> failing; // calls by their names; "Open" too
    bool lost = false;                  // until the next device opens; meanwhile nothing is drawn or read

    bool skipsScreenDraws = false; // into what was last presented: they cost most, and nobody looks

    bool recording = true;
    std::vector<std::string_view> calls; // by their names
    int Count(std::string_view call) const;
    std::function<void(const Platform::Buffer&, size_t offset, std::span<const std::byte>)> seeBufferWrite;

    int openDevices = 0;
    int LivingTextures() const;
    int LivingBuffers() const;

    std::vector<std::string> reports; // each fails the test at the end, unless it is taken from here

private:
    class Device;

    std::vector<std::weak_ptr<Platform::Texture>> textures;
    std::vector<std::weak_ptr<Platform::Buffer>> buffers;
    std::set<std::pair<Platform::ShaderStage, std::string>> newShaders;
};

} // namespace TestSupport
