/*
 * Starts and ends Live2D as a whole: model handles, static values, id table, core library and the
 * shaders for the active graphics API. Live2D_Start builds these in order, and Live2D_End takes
 * them down, also after a start that failed halfway.
 */
#include "library/live2d/Live2D.h"

#include "library/files/archive/Archive.h"
#include "library/files/archive/EmbeddedPack.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenUsers.h"
#include "library/live2d/Core.h"
#include "library/live2d/JsonValues.h"
#include "library/live2d/packed/Live2DPackD3D11.h"
#include "library/live2d/packed/Live2DPackD3D9.h"

namespace ReRuv {
namespace {

constexpr int MaximumModels = 32768;

bool started = false;
std::unique_ptr<Live2DIdTable> ids;
std::shared_ptr<const Archive> shaderArchive;

int Live2D_PrepareShaderArchive(std::string_view pack) {
    // Stays null when unpacking fails, which makes the start fail.
    if (auto image = UnpackEmbedded(pack)) shaderArchive = Archive::OpenImage(std::move(*image), {});
    return shaderArchive ? 0 : -1;
}

int Live2D_StartForGraphicsApi() {
    if (Live2D_LoadCore() < 0) return -1;
    switch (GetGraphicsState().activeApi) {
    case Direct3D9Api: return Live2D_PrepareShaderArchive(Packed::Live2DPackD3D9);
    case Direct3D11Api: return Live2D_PrepareShaderArchive(Packed::Live2DPackD3D11);
    // Without Direct3D 9 or 11 there are no shaders to use, so the start fails.
    default: return -1;
    }
}

} // namespace

HandleTable<Live2DModelHandleData>& Live2DModels() {
    static HandleTable<Live2DModelHandleData> models;
    return models;
}

int DeleteAllLive2DModelHandles() { return Live2DModels().DeleteAll(); }

Live2DIdTable* Live2DIds() { return ids.get(); }

int Live2D_Start() {
    // A second start changes nothing, and a single end undoes both.
    if (started) return 0;
    Live2DModels().Register({HandleType::Live2DModel, MaximumModels, "Live2DModel"});
    Live2D_CreateStaticValues();
    ids = std::make_unique<Live2DIdTable>();
    if (Live2D_StartForGraphicsApi() < 0) {
        Live2D_End();
        return -1;
    }
    AddScreenUser(DeleteAllLive2DModelHandles);
    started = true;
    return 0;
}

int Live2D_End() {
    RemoveScreenUser(DeleteAllLive2DModelHandles);
    // Models go first, while the core's functions, the static values and the ids still exist.
    Live2DModels().Unregister();
    Live2D_UnloadCore();
    Live2D_ReleaseStaticValues();
    ids.reset();
    Live2D_DeleteRendererObjects();
    shaderArchive.reset();
    started = false;
    return 0;
}

} // namespace ReRuv
