/*
 * Keeps shaders, work textures and two lookup textures in one map from names to handles, so that
 * later filters reuse them. The public functions build a name and pass a maker to Keep, which runs
 * it only if no live handle is stored under that name. Deletion writes -1 into the map entry, so
 * the next request makes the object again; ResetFilterCaches relies on this too.
 */
#include "library/graphics/filter/gpu/FilterCaches.h"

#include "library/core/Log.h"
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/DeviceObjects.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/graphics/filter/shaders/FilterCommon.glsl.h"
#include "library/image/BaseImage.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <numbers>

namespace ReRuv {
namespace {

struct Caches {
    std::map<std::string, int> handles; // by name; each becomes -1 when it is deleted
    float gamma = 0;                    // of the current gamma table
    int lostFlag = 0;                   // graphs with a flag are deleted when the device is lost

    // Each live handle holds pointers into this object, so they are cleared before its memory
    // goes.
    ~Caches() { // the program may end while the handles still exist
        for (const auto& [name, handle] : handles) {
            SetHandleResetVariable(handle, nullptr);
            SetGraphLostFlag(handle, nullptr);
        }
    }
};

Caches& Cached() {
    static Caches caches;
    return caches;
}

template <class Make>
int Keep(const std::string& name, const Make& make) {
    int& handle = Cached().handles.try_emplace(name, -1).first->second;
    if (handle >= 0) return handle;
    handle = make();
    // The handle keeps the address of the map entry, which stays valid because a std::map never
    // moves its entries. If `make` failed, the entry is negative and the next call tries again.
    SetHandleResetVariable(handle, &handle);
    SetGraphLostFlag(handle, &Cached().lostFlag);
    return handle;
}

// Returns 0 if no float texture is needed. An override is looked at first and outranks the other
// settings; a float format with 8 bits is raised to 16.
int FloatBitsOf(const GraphSetupParams& setup) {
    constexpr int FirstOverrideOf16 = 17, FirstOverrideOf32 = 20;
    if (setup.formatOverride >= FirstOverrideOf16) return setup.formatOverride >= FirstOverrideOf32 ? 32 : 16;
    if (setup.shadowMap) return 32; // distances need more precision than 16-bit floats have
    return setup.floatFormat ? std::max(setup.channelBits, 16) : 0;
}

void FillGammaTable(int graph, float gamma) {
    constexpr int Levels = 256;
    BaseImage table;
    if (MakeBaseImageXRGB8(Levels, 1, table) < 0) return;
    // With gamma 2, level 128 gives 0.7085 * 255 = 180.7, stored as 180 in all four bytes. The
    // tiny addend keeps a result just under a whole number from being cut to the one below.
    for (int level = 0; level < Levels; ++level)
        std::memset(table.At(level, 0), int(std::pow(double(level) / 255, 1.0 / gamma) * 255 + 1e-6), 4);
    UploadBaseImageToGraph(table, nullptr, {0, 0, Levels, 1}, 0, 0, graph);
    Cached().gamma = gamma;
}

} // namespace

int GetFilterShader(const FilterShader& shader) {
    const std::string file = shader.name + (shader.premultiplied ? "_PMA.pso" : ".pso");
    return Keep(file, [&] {
        auto constants = shader.constants;
        constants.push_back({"PREMULTIPLIED", shader.premultiplied});
        // Must match how the draw hands over its constants: in a buffer for Direct3D 11, in
        // registers otherwise.
        constants.push_back({"CONSTANTS_IN_BUFFER", GetGraphicsState().activeApi == Direct3D11Api});
        const std::string code = std::string(Glsl::FilterCommon) + std::string(shader.text);
        const int handle = Graphics_Shader_CreateHandle(PixelShaderKind, code, constants);
        if (handle < 0) LogFormat("フィルター用シェーダーの作成に失敗しました %s", file);
        return handle;
    });
}

int GetWorkTexture(const GraphSetupParams& like, IntSize atLeast, int slot) {
    const IntSize size = D3D9::PowersOfTwo(atLeast);
    const int floatBits = FloatBitsOf(like);
    // Requests with the same slot, final size and precision share one texture, so a later filter
    // overwrites what an earlier one left in it.
    const std::string name =
        FormatText("filter work %d, %d x %d, %d", slot, size.width, size.height, floatBits);
    return Keep(name, [&] {
        GraphSetupParams setup{.alphaChannel = true, .renderTarget = true};
        if (floatBits) setup.channelCount = 4, setup.channelBits = floatBits, setup.floatFormat = true;
        const int graph = MakeGraph(setup, size, name);
        if (graph < 0)
            LogFormat("作業用描画可能テクスチャの作成に失敗しました Size:%dx%d", size.width, size.height);
        return graph;
    });
}

int GetLevelGammaTableGraph(float gamma) {
    const int graph = Keep("gamma", [] {
        // Gamma is positive, so it always differs from -1 and a new table is filled below.
        Cached().gamma = -1;
        return MakeGraph({}, {256, 1}, "gamma");
    });
    if (graph >= 0 && std::abs(gamma - Cached().gamma) > 0.0001f) FillGammaTable(graph, gamma);
    return graph;
}

int GetSSAONoiseGraph() {
    return Keep("noise", [] {
        constexpr int Side = 4, Count = Side * Side;
        const int graph =
            MakeGraph({.channelCount = 4, .channelBits = 32, .floatFormat = true}, {Side, Side}, "noise");
        if (graph < 0) return -1;
        std::array<Platform::Float4, Count> directions;
        for (int i = 0; i < Count; ++i) { // neighbouring directions differ widely
            // 7 and 16 have no common factor, so each of the 16 angles occurs once: the first two
            // are 11.25 and 168.75 degrees.
            const float angle = (float(i * 7 % Count) + 0.5f) * 2 * std::numbers::pi_v<float> / Count;
            directions[size_t(i)] = {std::cos(angle), std::sin(angle), 0, 1};
        }
        D3D9::ActiveRenderer()->device->Write({D3D9::EntriesOf(*FindGraph(graph)->image).front().texture},
                                              {0, 0, Side, Side}, directions.data(),
                                              Side * sizeof directions[0]);
        return graph;
    });
}

int ResetFilterCaches() {
    // Deletion changes the entry's value but doesn't remove the entry, so the loop can go on.
    for (const auto& [name, handle] : Cached().handles) DeleteHandle(handle);
    return 0;
}

} // namespace ReRuv
