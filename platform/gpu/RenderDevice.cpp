#include "platform/gpu/RenderDevice.h"

#include <cstdlib>

namespace Platform {
namespace {

DeviceOpener otherOpener;

// Reads the variable itself, because nothing has connected to the desktop yet.
bool NobodyLooks() {
    const char* driver = std::getenv("SDL_VIDEODRIVER");
    return driver && (std::string_view(driver) == "offscreen" || std::string_view(driver) == "dummy");
}

} // namespace

std::unique_ptr<RenderDevice> OpenRenderDevice(const DeviceWish& wish) {
    if (otherOpener) return otherOpener(wish);
    if (!NobodyLooks()) return OpenGlDevice(wish);
    if (wish.report) wish.report("Nobody looks at the screen");
    return nullptr;
}

void SetDeviceOpener(DeviceOpener opener) { otherOpener = std::move(opener); }

} // namespace Platform
