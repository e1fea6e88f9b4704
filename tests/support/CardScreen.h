// A screen that a certain back end draws on, for as long as the object exists. If that back end doesn't
// start, the test fails.
//
//     CardScreen screen(ReRuv::Direct3D9Api, {64, 48}, Lessen);
//     ...draw...
//     EXPECT_EQ(screen.watch.Count("Read"), 0);
#pragma once

#include "library/core/Log.h"
#include "library/graphics/Screen.h"
#include "tests/support/DeviceWatch.h"

#include <stdexcept>

namespace TestSupport {

// Limits the card to the least that the older hardware back end needs: small square textures, no shaders and
// no subtraction.
inline void Lessen(DeviceWatch& watch) {
    watch.lessen = [](Platform::DeviceCaps& caps) {
        caps.maxTextureWidth = caps.maxTextureHeight = 64;
        caps.powersOfTwoOnly = caps.squaresOnly = true;
        caps.vertexShaderVersion = caps.pixelShaderVersion = 0;
        caps.blendOperations = caps.temporaryStage = false;
        caps.renderTargets = 1;
    };
}

class CardScreen {
public:
    CardScreen(int api, ReRuv::IntSize size, const std::function<void(DeviceWatch&)>& arrange = {}) {
        ReRuv::SetLogEnabled(false); // each start would log a page
        if (arrange) arrange(watch);
        ReRuv::SetUseHardwareRendering(api != ReRuv::SoftwareApi);
        ReRuv::SetUseDirect3D11(api == ReRuv::Direct3D11Api);
        ReRuv::SetScreenMode(size.width, size.height, 32, 60);
        if (ReRuv::Graphics_Initialize() == 0 && ReRuv::GetGraphicsState().activeApi == api) {
            watch.calls.clear();
            return;
        }
        ReRuv::Graphics_Shutdown();
        throw std::runtime_error("the back end does not start");
    }
    ~CardScreen() { ReRuv::Graphics_Shutdown(); }

    DeviceWatch watch;
};

} // namespace TestSupport
