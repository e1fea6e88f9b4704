#include "platform/gpu/RenderDevice.h"

namespace Platform {
namespace {

DeviceOpener otherOpener;

} // namespace

std::unique_ptr<RenderDevice> OpenRenderDevice(const DeviceWish& wish) {
    return otherOpener ? otherOpener(wish) : OpenGlDevice(wish);
}

void SetDeviceOpener(DeviceOpener opener) { otherOpener = std::move(opener); }

} // namespace Platform
