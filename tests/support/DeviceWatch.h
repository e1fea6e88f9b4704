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

    // Changes what the next device reports. It refuses textures and shaders beyond that.
    std::function<void(Platform::DeviceCaps&)> lessen;
    std::set<Platform::PixelFormat> lackedFormats;

    std::set<std::string_view> failing; // names of the calls that fail; "Open" can be one
    bool lost = false;                  // until the next device opens; meanwhile nothing is drawn or read

    bool skipsScreenDraws = false; // to save time while no picture of the screen is needed

    bool recording = true;
    std::vector<std::string_view> calls; // names of the calls so far
    int Count(std::string_view call) const;
    std::function<void(const Platform::Buffer&, size_t offset, std::span<const std::byte>)> seeBufferWrite;

    int openDevices = 0;
    int LivingTextures() const;
    int LivingBuffers() const;

    // What the driver finds wrong. Every report that is still here at the end fails the test.
    std::vector<std::string> reports;

private:
    class Device;

    std::vector<std::weak_ptr<Platform::Texture>> textures;
    std::vector<std::weak_ptr<Platform::Buffer>> buffers;
    std::set<std::pair<Platform::ShaderStage, std::string>> newShaders;
};

} // namespace TestSupport
