/*
 * Turns shader names and option records into shader objects and keeps them for reuse. A lookup by
 * options formats a name, a lookup by name compares it with fixed names and patterns, and the
 * characters found there become the constants of a shared source. Create has to run before the
 * first lookup, because it sets the device that makes the shaders.
 */
#include "library/graphics/d3d9/Shaders.h"

#include "library/core/Log.h"
#include "library/graphics/d3d9/shaders/Base2D.glsl.h"
#include "library/graphics/d3d9/shaders/Basic.glsl.h"
#include "library/graphics/d3d9/shaders/Mask.glsl.h"

namespace ReRuv::D3D9 {
namespace {

using Platform::ShaderSource;
using Platform::ShaderStage;

constexpr std::string_view MaskChannels = "rgba";

// The characters of a name in the places where the pattern has "?". Empty when the rest differs.
std::optional<std::string> Options(std::string_view name, std::string_view pattern) {
    if (name.size() != pattern.size()) return {};
    std::string options;
    for (size_t i = 0; i < name.size(); ++i) {
        if (pattern[i] != '?' && pattern[i] != name[i]) return {};
        if (pattern[i] == '?') options += name[i];
    }
    return options;
}

// The digits are blend, type, ignored colour and ignored alpha. The last digit of a name, whether the target
// has an alpha channel, makes no difference to the shader: the blend rule handles it.
ShaderSource BasicSource(bool textured, std::string_view digits) {
    const auto digit = [&](size_t place) { return digits[place] - '0'; };
    return {ShaderStage::Pixel,
            {Glsl::Basic},
            {{"TEXTURED", textured},
             {"BLEND", digit(0)},
             {"TYPE", digit(1)},
             {"IGNORE_COLOR", digit(2)},
             {"IGNORE_ALPHA", digit(3)}}};
}

// The letter's place in `MaskChannels` is the channel number, so "g" gives 1 and "a" gives 3.
// Another letter gives no source.
std::optional<ShaderSource> MaskSource(std::string_view channelLetter, bool reverse) {
    const size_t channel = MaskChannels.find(channelLetter);
    if (channel == MaskChannels.npos) return {};
    return ShaderSource{ShaderStage::Pixel, {Glsl::Mask}, {{"CHANNEL", int(channel)}, {"REVERSE", reverse}}};
}

} // namespace

std::optional<ShaderSource> LocateBaseShader(std::string_view name) {
    if (name == "Base2DVertexShader.vso") return ShaderSource{ShaderStage::Vertex, {Glsl::Base2D}, {}};
    if (const auto digits = Options(name, "ps_nonetex_type?_ach?.pso"))
        return BasicSource(false, std::string{'0', digits->front(), '0', '0'});
    // "ps_blend0_type2_igcolor0_igtalpha1_ach0.pso" gives "02010", whose first four digits set
    // BLEND 0, TYPE 2, IGNORE_COLOR 0 and IGNORE_ALPHA 1.
    if (const auto digits = Options(name, "ps_blend?_type?_igcolor?_igtalpha?_ach?.pso"))
        return BasicSource(true, *digits);
    if (name == "ps_mask_blend.pso") return MaskSource("a", false);
    if (const auto channel = Options(name, "ps_mask_blend_use_grhandle_ch?.pso"))
        return MaskSource(*channel, false);
    if (const auto channel = Options(name, "ps_mask_blend_use_grhandle_ch?_reverse.pso"))
        return MaskSource(*channel, true);
    return {};
}

// The name must fit a pattern in `LocateBaseShader`, so each option has to stay a single digit.
// Without a texture, records that differ only in the blend or ignore options share one shader.
std::string BasicShader::Name() const {
    if (!textured) return FormatText("ps_nonetex_type%d_ach0.pso", type);
    return FormatText("ps_blend%d_type%d_igcolor%d_igtalpha%d_ach0.pso", blend, type, ignoreColor,
                      ignoreAlpha);
}

void Shaders::Create(Device& opened) {
    // Release also clears `device`, so the pointer is set after it, and before `Find` needs it.
    Release();
    device = &opened;
    if (opened.shaderModel != 0) {
        const SharedShader& commonest = Find(BasicShader{.textured = true});
        if (!commonest || !opened->Compiles(*commonest)) {
            LogText("基本シェーダーオブジェクトの作成に失敗しました\n");
            opened.shaderModel = 0;
        }
    }
    LogFormat("プログラマブルシェーダーを使用し%s", opened.shaderModel ? "ます" : "ません");
}

const SharedShader& Shaders::Find(std::string_view name) {
    if (const auto known = byName.find(name); known != byName.end()) return known->second;
    const auto source = LocateBaseShader(name);
    // An unknown name is stored as null, so the patterns are tried once for it. Elements of a map
    // don't move, so the returned reference holds until Release.
    return byName[std::string(name)] = source ? (*device)->CreateShader(*source) : nullptr;
}

const SharedShader& Shaders::Find(const BasicShader& options) {
    SharedShader& shader = byOptions[options];
    if (!shader) shader = Find(options.Name());
    return shader;
}

} // namespace ReRuv::D3D9
