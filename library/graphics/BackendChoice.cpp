// Which back end draws: the newest one that starts.
#include "library/core/Log.h"
#include "library/graphics/FrontEnd.h"
#include "library/graphics/d3d11/Backend.h"
#include "library/graphics/software/SoftwareBackend.h"

namespace ReRuv {
namespace {

// The position in the array is the api number, so the order must match the api constants that
// index it in the two functions below.
constexpr std::array Names = {"software", "Direct3D 9 on OpenGL", "Direct3D 11 on OpenGL"};

} // namespace

// Builds a back end without starting or installing it. Every number other than the two Direct3D
// ones gives the software renderer.
std::unique_ptr<GraphicsBackend> MakeBackend(int api) {
    FrontEnd& front = Front();
    const D3D9::FrontEndRecords records{front.settings, front.pipeline, front.mask,
                                        front.state.drawCallCount};
    if (api == Direct3D11Api) return std::make_unique<D3D11::Backend>(records);
    if (api == Direct3D9Api) return std::make_unique<D3D9::Backend>(records);
    return MakeSoftwareBackend(front.settings, front.mask);
}

void UseBackend(std::unique_ptr<GraphicsBackend> started) {
    FrontEnd& front = Front();
    // The api is read before the move, because `started` is empty afterwards.
    front.state.activeApi = started->Api();
    front.backend = std::move(started);
    LogFormat("renderer: %s", Names.at(size_t(front.state.activeApi)));
}

int Graphics_Initialize() {
    const GraphicsState& state = Front().state;
    // While a back end exists, a further call changes nothing and gives -1.
    if (Front().backend) return -1;
    const int newest = state.softwareRequested     ? SoftwareApi
                       : state.direct3D11Forbidden ? Direct3D9Api
                                                   : Direct3D11Api;
    // Counting down works because the software renderer has the lowest number. If Direct3D 9 is
    // the first choice and fails, only software is left to try.
    for (int api = newest; api >= SoftwareApi; --api) {
        if (Graphics_InitializeWith(MakeBackend(api)) == 0) return 0;
        LogFormat("the renderer \"%s\" does not start", Names[size_t(api)]);
    }
    return -1;
}

} // namespace ReRuv
