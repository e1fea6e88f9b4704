/*
 * Opens the Live2D core library once and looks up each function in a fixed table. Loading succeeds
 * only if the whole table was found. Afterwards callers get the functions by name, until unloading
 * clears them.
 */
#include "library/live2d/Core.h"

#include "library/core/Log.h"
#include "platform/system/SharedLibrary.h"

#include <array>

namespace ReRuv {
namespace {

// The log gives the argument size of a missing function after its name, and aligns the lines with tabs.
struct Export {
    const char* name;
    int argumentBytes;
    size_t tabs;
};

// Sets the size and order of `functions`. Each entry is required: one that can't be found makes
// Live2D_LoadCore fail.
constexpr Export Exports[] = {
    {"csmGetVersion", 0, 5},
    {"csmGetLatestMocVersion", 0, 3},
    {"csmGetMocVersion", 8, 4},
    {"csmGetLogFunction", 0, 4},
    {"csmSetLogFunction", 4, 4},
    {"csmReviveMocInPlace", 8, 4},
    {"csmGetSizeofModel", 4, 4},
    {"csmInitializeModelInPlace", 12, 2},
    {"csmUpdateModel", 4, 5},
    {"csmReadCanvasInfo", 16, 4},
    {"csmGetParameterCount", 4, 3},
    {"csmGetParameterIds", 4, 4},
    {"csmGetParameterMinimumValues", 4, 1},
    {"csmGetParameterMaximumValues", 4, 1},
    {"csmGetParameterDefaultValues", 4, 1},
    {"csmGetParameterValues", 4, 3},
    {"csmGetPartCount", 4, 5},
    {"csmGetPartIds", 4, 5},
    {"csmGetPartOpacities", 4, 4},
    {"csmGetPartParentPartIndices", 4, 2},
    {"csmGetDrawableCount", 4, 4},
    {"csmGetDrawableIds", 4, 4},
    {"csmGetDrawableConstantFlags", 4, 2},
    {"csmGetDrawableDynamicFlags", 4, 2},
    {"csmGetDrawableTextureIndices", 4, 1},
    {"csmGetDrawableDrawOrders", 4, 2},
    {"csmGetDrawableRenderOrders", 4, 2},
    {"csmGetDrawableOpacities", 4, 3},
    {"csmGetDrawableMaskCounts", 4, 2},
    {"csmGetDrawableMasks", 4, 4},
    {"csmGetDrawableVertexCounts", 4, 2},
    {"csmGetDrawableVertexPositions", 4, 1},
    {"csmGetDrawableVertexUvs", 4, 3},
    {"csmGetDrawableIndexCounts", 4, 2},
    {"csmGetDrawableIndices", 4, 3},
    {"csmResetDrawableDynamicFlags", 4, 1},
};

// Read only when the library is opened, so a new path has no effect while one is loaded.
std::string corePath;
std::optional<Platform::SharedLibrary> core;
// An entry is null while the library isn't loaded, or when it lacks that function.
std::array<void*, std::size(Exports)> functions{}; // in the order of `Exports`

} // namespace

void Live2D_SetCorePath(std::string path) { corePath = std::move(path); }

int Live2D_LoadCore() {
    // When opening fails `core` stays empty, and the next call tries again. When only a function
    // is missing, the next call skips this block and reports it from the stored table.
    if (!core) {
        core = corePath.empty() ? Platform::SharedLibrary::OpenInstalled("libLive2DCubismCore.so")
                                : Platform::SharedLibrary::Open(corePath);
        if (!core)
            return corePath.empty() ? -1 : LogErrorAndFail("Live2DCubismCore.dll の読み込みに失敗しました\n");
        LogText("Live2DCubismCore.dll の読み込みに成功しました\n");
        for (size_t i = 0; i < functions.size(); ++i) functions[i] = core->Find(Exports[i].name);
    }
    for (size_t i = 0; i < functions.size(); ++i) {
        // Stops at the first gap. If csmGetMocVersion were missing, the line would have
        // "_csmGetMocVersion@8" and four tabs.
        if (functions[i]) continue;
        const auto& [name, argumentBytes, tabs] = Exports[i];
        LogFormat("Error : Live2D API _%s@%d%sを取得できませんでした", name, argumentBytes,
                  std::string(tabs, '\t'));
        return -1;
    }
    return 0;
}

int Live2D_UnloadCore() {
    // The pointers lead into the library, so they are cleared before it is closed. Pointers that
    // callers got from Live2D_CoreFunction end here too.
    functions = {};
    core.reset();
    return 0;
}

void* Live2D_CoreFunction(std::string_view name) {
    for (size_t i = 0; i < functions.size(); ++i)
        if (Exports[i].name == name) return functions[i];
    return nullptr;
}

} // namespace ReRuv
