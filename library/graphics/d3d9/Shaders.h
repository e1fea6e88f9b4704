// The back end's own shaders. Each is a source file in shaders/ with some constants, compiled at its first
// use.
#pragma once

#include "library/graphics/d3d9/Device.h"

#include <map>
#include <optional>

namespace ReRuv::D3D9 {

using Platform::SharedShader;

// Finds a shader's source by a name such as "ps_blend0_type2_igcolor0_igtalpha1_ach0.pso", whose digits are
// the options.
std::optional<Platform::ShaderSource> LocateBaseShader(std::string_view name);

// Options of a shader that draws shapes or graphs.
struct BasicShader {
    bool textured = false;
    int type = 0;  // a `StageType`
    int blend = 0; // 0 without a blend texture, else its `BlendGraphKind` + 1
    bool ignoreColor = false, ignoreAlpha = false;

    std::string Name() const;
    auto operator<=>(const BasicShader&) const = default;
};

class Shaders {
public:
    // When the card has no shaders or can't compile these, its `shaderModel` becomes 0 and texture stages are
    // used instead.
    void Create(Device& opened);
    void Release() { *this = {}; }

    // Null for an unknown name.
    const SharedShader& Find(std::string_view name);
    const SharedShader& Find(const BasicShader& options);

    // Storage for the shaders of the models, released together with the card. A slot is null at first.
    SharedShader& ModelSlot(int table, int number) { return ofModels[{table, number}]; }

private:
    Device* device = nullptr;
    std::map<std::string, SharedShader, std::less<>> byName;
    std::map<BasicShader, SharedShader> byOptions;
    std::map<std::pair<int, int>, SharedShader> ofModels;
};

} // namespace ReRuv::D3D9
