/*
 * Turns a filter's type and arguments into a list of passes that are later drawn in order.
 * GraphFilter_PlanPasses splits the type into a plain filter and a premultiplied flag, then calls
 * a builder, which scales the arguments for the shader and picks its text, name and constants.
 * Nothing is drawn here, though planning a level or occlusion filter may create or fill a cached
 * texture. An empty list changes nothing, so builders return one for arguments they reject. A
 * shader's name is its key in the cache, so it must differ wherever the constants differ.
 */
#include "library/graphics/filter/gpu/FilterBodies.h"

#include "library/graphics/PipelineSettings.h"
#include "library/graphics/filter/FilterArguments.h"
#include "library/graphics/filter/shaders/AreaFilters.glsl.h"
#include "library/graphics/filter/shaders/BlendFilters.glsl.h"
#include "library/graphics/filter/shaders/ColorFilters.glsl.h"
#include "library/graphics/filter/shaders/HueFilters.glsl.h"
#include "library/graphics/filter/shaders/OcclusionFilter.glsl.h"
#include "library/graphics/filter/shaders/YuvFilter.glsl.h"
#include "library/image/filter/Kernels.h"
#include "library/text/FormatText.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {
namespace {

using Passes = std::vector<FilterPass>;
using Platform::Float4;
using Type = GraphFilterType;

bool IsNewerBackend() { return GetGraphicsState().activeApi == Direct3D11Api; }

// Maps a level from 0 to 255 onto 0 to 1 and clamps what lies outside: 51 gives 0.2, 300 gives 1.
float Fraction(float level) { return std::clamp(level / 255, 0.0f, 1.0f); }
Float4 Fractions(const ColorLevels& color) {
    return {Fraction(float(color.red)), Fraction(float(color.green)), Fraction(float(color.blue)),
            Fraction(float(color.alpha))};
}
Float4 FourNumbers(const FilterArguments& arguments, size_t first) {
    const auto number = [&](size_t i) { return float(arguments.Number(first + i)); };
    return {number(0), number(1), number(2), number(3)};
}

FilterShader ColorShader(std::string name, std::string choice) {
    return {std::move(name), Glsl::ColorFilters, {{std::move(choice), 1}}};
}

// Turns two chroma values into offsets for red, green and blue with the usual YCbCr factors. A
// percentage of 100 gives cb = 0.5, and with cr = 0 the offsets are 0, -0.172 and 0.886.
Passes Mono(const FilterArguments& arguments) {
    const float cb = std::clamp(arguments.Percent(0) / 200, -0.5f, 0.5f);
    const float cr = std::clamp(arguments.Percent(1) / 200, -0.5f, 0.5f);
    return {{ColorShader("Mono", "MONO"), {{1.402f * cr, -0.34414f * cb - 0.71414f * cr, 1.772f * cb}}}};
}

// An unknown comparison plans no pass. Without a fill colour some pixels keep what the target
// held, so leavesPixels makes a pass that goes through a work texture copy the target there first.
Passes BrightClip(const FilterArguments& arguments) {
    const int compare = arguments.Int(0);
    if (compare != ClipLess && compare != ClipGreater) return {};
    const bool greater = compare == ClipGreater, fills = arguments.Int(2) != 0;
    return {{.shader = {FormatText("BrightClip%s%s", fills ? "Fill" : "", greater ? "Greater" : "Less"),
                        Glsl::ColorFilters,
                        {{"BRIGHT_CLIP", 1}, {"GREATER", greater}, {"FILL", fills}}},
             .values = {{Fraction(arguments.Float(1))}, Fractions(arguments.Color(3, 4))},
             .leavesPixels = !fills}};
}

Passes BrightnessScale(const FilterArguments& arguments) {
    const int darkest = std::clamp(arguments.Int(0), 0, 254),
              brightest = std::clamp(arguments.Int(1), 1, 255);
    // Equal bounds, such as 80 and 80, would divide by zero below, so their range counts as 1.
    // Bounds of 50 and 200 give an offset of 0.196 and a factor of 255 / 150 = 1.7.
    const int range = brightest == darkest ? 1 : brightest - darkest;
    return {{{"BrightnessScale", Glsl::HueFilters, {{"BRIGHTNESS_SCALE", 1}}},
             {{float(darkest) / 255, 255 / float(range)}}}};
}

// Only the older back end with an unlocked hue needs two passes: the first writes hue, saturation
// and brightness to a work texture, the second turns them back into colours.
Passes Hsb(const FilterArguments& arguments) {
    const bool locksHue = arguments.Int(0) != 0;
    const float turns = std::clamp(arguments.Float(1) / 360, locksHue ? 0 : -0.5f, locksHue ? 1 : 0.5f);
    const float saturation = std::clamp(arguments.Percent(2) / 100, -1.0f, 1.0f);
    // Hue is counted in sixths of a turn, so 90 degrees become 0.25 turns and then 1.5. Raising
    // saturation is scaled five times as strongly as lowering it: 40 percent gives 2, -40 percent
    // gives -0.4.
    const Float4 values{6 * turns, saturation > 0 ? 5 * saturation : saturation, arguments.Percent(3) / 100};
    const auto pass = [&](const char* name, bool fromColor, bool toColor) {
        return FilterPass{{name,
                           Glsl::HueFilters,
                           {{"FROM_COLOR", fromColor}, {"TO_COLOR", toColor}, {"LOCK_HUE", locksHue}}},
                          {values}};
    };
    if (locksHue) return {pass("Hsb_HSB_HLOCK", true, true)};
    if (IsNewerBackend()) return {pass("Hsb_HSB_BASE", true, true)};
    return {pass("Hsb_RGB_TO_HSB", true, false), pass("Hsb_HSB_TO_RGB", false, true)};
}

Passes Invert() { return {{ColorShader("Invert", "INVERT")}}; }
Passes PremultipliedAlpha() { return {{ColorShader("PremultipliedAlpha", "MULTIPLY_ALPHA")}}; }
Passes InterpolatedAlpha() { return {{ColorShader("InterpolatedAlpha", "DIVIDE_ALPHA")}}; }

// The lower bound of each pair is held at or below its upper one: an input range from 200 to 100
// becomes 100 to 100. Gamma comes in hundredths, and its floor of 0.001 keeps the table's
// exponent, 1 / gamma, finite.
Passes Level(const FilterArguments& arguments) {
    const auto fraction = [&](size_t i) { return Fraction(arguments.Float(i)); };
    return {{.shader = ColorShader("Level", "LEVEL"),
             .values = {{std::min(fraction(0), fraction(1)), fraction(1), std::min(fraction(3), fraction(4)),
                         fraction(4)}},
             .smooth = true,
             .extraGraph = GetLevelGammaTableGraph(std::max(arguments.Float(2) / 100, 0.001f))}};
}

Passes TwoColor(const FilterArguments& arguments) {
    const Float4 low = Fractions(arguments.Color(1, 2)), high = Fractions(arguments.Color(3, 4));
    return {{ColorShader("TwoColor", "TWO_COLOR"), {{arguments.Float(0) / 255}, low, high}}};
}

Passes Replacement(const FilterArguments& arguments) {
    const Float4 found = Fractions(arguments.Levels(0)), put = Fractions(arguments.Levels(4));
    return {{ColorShader("Replacement", "REPLACEMENT"), {found, put}}};
}

Passes FloatColorScale(const FilterArguments& arguments) {
    const Float4 scale = FourNumbers(arguments, 0), takenOff = FourNumbers(arguments, 4);
    return {{ColorShader("FloatColorScale", "FLOAT_SCALE"), {scale, takenOff}}};
}

Passes GradientMap(const FilterArguments& arguments) {
    const bool reverse = arguments.Int(1) != 0;
    return {{.shader = {reverse ? "GradientMapRev" : "GradientMap",
                        Glsl::ColorFilters,
                        {{"GRADIENT_MAP", 1}, {"REVERSE", reverse}}},
             .extraGraph = arguments.Int(0)}};
}

Passes YUVToRGB(Type type, const FilterArguments& arguments) {
    const bool planes = type == Type::YuvPlanes || type == Type::YuvPlanesWithAlpha;
    // This relies on the order of the enumerators: each type from YuvPackedWithAlpha on counts as
    // having an alpha half.
    const bool alphaHalf = type >= Type::YuvPackedWithAlpha;
    return {{.shader = {FormatText("Y2uv%dToRgb%s", planes ? 1 : 2, alphaHalf ? "_RRA" : ""),
                        Glsl::YuvFilter,
                        {{"PLANES", planes}, {"ALPHA_HALF", alphaHalf}}},
             .extraGraph = planes ? std::optional(arguments.Int(0)) : std::nullopt}};
}

// Blurs along rows and then along columns, which takes far fewer samples than one pass over a
// square. The first value is the direction, the rest are the weights.
Passes Gauss(const FilterArguments& arguments) {
    const int taps = GaussWeightCount(arguments.Int(0));
    const auto weights = GaussWeightTable(taps, arguments.Float(1) / 100);
    FilterPass across{
        {FormatText("Gauss_%02dPixel_PS", 2 * taps), Glsl::AreaFilters, {{"GAUSS", 1}, {"TAPS", taps}}},
        {{1, 0}},
        true};
    // The number of weights has to be a multiple of 4, or the last step would read past the end.
    for (size_t i = 0; i < weights.size(); i += 4)
        across.values.push_back({weights[i], weights[i + 1], weights[i + 2], weights[i + 3]});
    // The copy is made before repeatsLastRow is set, so only the first pass adds the extra row. It
    // gives the second pass, which samples along columns, one more row to read below the picture.
    FilterPass down = across;
    down.values[0] = {0, 1};
    across.repeatsLastRow = IsNewerBackend();
    return {across, down};
}

Passes DownScale(const FilterArguments& arguments) {
    const int divisor = DownScaleFactor(arguments.Int(0));
    return {{.shader = {FormatText("DownScaleX%d", divisor), Glsl::AreaFilters, {{"DIVISOR", divisor}}},
             .smooth = true}};
}

// With scaledSize set, the run replaces the call's rectangle and position and scales the whole
// source. `radius` is the reach of the kernel in texels, 2 for bicubic and 3 for Lanczos3.
Passes Scale(const char* name, int radius, const FilterArguments& arguments) {
    const IntSize size{arguments.Int(0), arguments.Int(1)};
    if (size.width < 1 || size.height < 1) return {};
    return {{.shader = {name, Glsl::AreaFilters, {{"RADIUS", radius}}}, .scaledSize = size}};
}

Passes Bicubic(const FilterArguments& arguments) { return Scale("Bicubic", 2, arguments); }
Passes Lanczos3(const FilterArguments& arguments) { return Scale("Lanczos3", 3, arguments); }

// Appends sample points in a hemisphere, most of them near its centre. The first three and last two points
// are fixed; those between lie on a spiral that covers the hemisphere evenly.
void AppendSSAOKernel(std::vector<Float4>& values) {
    constexpr int Count = 64;
    constexpr float GoldenAngle = 2.39996323f;
    constexpr Float4 First[] = {{-0.079099f, 0.057714f, 0.020306f, 1},
                                {-0.026312f, 0.096703f, 0.000505f, 1},
                                {0.071966f, -0.070681f, 0.001288f, 1}};
    constexpr Float4 Last[] = {{-0.787613f, 0.309148f, 0.420021f, 1}, {-0.230385f, 0.924516f, 0.192770f, 1}};

    values.insert(values.end(), std::begin(First), std::end(First));
    for (int i = int(std::size(First)); i < Count - int(std::size(Last)); ++i) {
        // The squared share keeps early points close to the centre: point 32 has a share of 0.5
        // and a length of 0.1 + 0.9 * 0.25 = 0.325.
        const float share = float(i) / Count, length = 0.1f + 0.9f * share * share;
        // 27 and 64 have no common factor, so each point gets a height of its own between 0 and 1,
        // in scattered order: point 3 gets (17 + 0.5) / 64 = 0.273. `out` completes it to a unit
        // vector.
        const float up = (float(i * 27 % Count) + 0.5f) / Count, out = std::sqrt(1 - up * up);
        const float angle = GoldenAngle * float(i);
        values.push_back({length * out * std::cos(angle), length * out * std::sin(angle), length * up, 1});
    }
    values.insert(values.end(), std::begin(Last), std::end(Last));
}

// Finds the occlusion, blurs it and mixes it in. All three passes bind the scene as their extra
// graph, but only the first reads its depth buffer.
Passes SSAO(const FilterArguments& arguments) {
    const auto pass = [scene = arguments.Int(0)](const char* name, int index) {
        return FilterPass{.shader = {name, Glsl::OcclusionFilter, {{"PASS", index}}}, .extraGraph = scene};
    };
    const PipelineSettings& camera = GetPipelineSettings();
    const Mat4F projection = Mat4DToMat4F(camera.projection);

    FilterPass find = pass("SSAO", 0);
    find.values = {FourNumbers(arguments, 1), {float(camera.nearClip), float(camera.farClip)}};
    // The shader finds its constants by position, so their order must stay: arguments, clip
    // distances, projection, inverse, kernel. A projection that can't be inverted is paired with
    // the identity matrix.
    for (const Mat4F& matrix : {projection, projection.Inverse().value_or(Mat4F::Identity())})
        for (const auto& row : matrix.m) find.values.push_back({row[0], row[1], row[2], row[3]});
    AppendSSAOKernel(find.values);
    find.extraIsDepth = true;
    find.noiseGraph = GetSSAONoiseGraph();

    FilterPass mix = pass("SSAO_MIX", 2);
    mix.values = {Fractions(arguments.Color(5, 5))};
    mix.values[0][3] = float(arguments.Number(6));
    return {find, pass("SSAO_Blur", 1), mix};
}

Passes PassesOfOneSource(Type type, const GraphFilterWork& run) {
    const FilterArguments arguments(run.arguments);
    switch (type) {
    case Type::Mono: return Mono(arguments);
    case Type::Gauss: return Gauss(arguments);
    case Type::DownScale: return FindGraph(run.source) ? DownScale(arguments) : Passes(); // no shadow maps
    case Type::BrightClip: return BrightClip(arguments);
    case Type::BrightnessScale: return BrightnessScale(arguments);
    case Type::Hsb: return Hsb(arguments);
    case Type::Invert: return Invert();
    case Type::Level: return Level(arguments);
    case Type::TwoColor: return TwoColor(arguments);
    case Type::GradientMap: return GradientMap(arguments);
    case Type::Replacement: return Replacement(arguments);
    case Type::PremultipliedAlpha: return PremultipliedAlpha();
    case Type::InterpolatedAlpha: return InterpolatedAlpha();
    case Type::Bicubic: return Bicubic(arguments);
    case Type::Lanczos3: return Lanczos3(arguments);
    case Type::SSAO: return IsNewerBackend() ? SSAO(arguments) : Passes();
    case Type::FloatColorScale: return IsNewerBackend() ? FloatColorScale(arguments) : Passes();
    // The YUV types have no case of their own and arrive here, as would any type that is added
    // without one.
    default: return YUVToRGB(type, arguments);
    }
}

// `mode` indexes the names, so it must lie from 0 to 16. A blend ratio of 128 becomes 0.502.
FilterPass BasicBlend(int mode, const GraphFilterWork& run) {
    constexpr const char* Names[] = {"BasBF_Normal",      "RGBAMix_Base",        "BasBF_Multiple",
                                     "BasBF_Difference",  "BasBF_Add",           "BasBF_Screen",
                                     "BasBF_Overlay",     "BasBF_Dodge",         "BasBF_Burn",
                                     "BasBF_Darken",      "BasBF_Lighten",       "BasBF_SoftLight",
                                     "BasBF_HardLight",   "BasBF_Exclusion",     "BasBF_Normal_AlphaCh",
                                     "BasBF_Add_AlphaCh", "BasBF_Multiple_AOnly"};
    return {.shader = {Names[mode], Glsl::BlendFilters, {{"MODE", mode}}},
            .values = {{Fraction(float(run.blendRatio))}},
            .smooth = true,
            .extraGraph = run.blendGraph};
}

// The pass has four channel selectors in place of the blend ratio.
Passes RGBAMix(const GraphFilterWork& run) {
    FilterPass pass = BasicBlend(int(GraphBlendFilterType::ChannelMix), run);
    constexpr int LastSelector = 15;
    for (size_t channel = 0; channel < 4; ++channel) {
        const int selector = FilterArguments(run.arguments).Int(channel);
        // One selector out of range cancels the whole filter, not just its channel.
        if (selector < 0 || selector > LastSelector) return {};
        // The half puts the number in the middle of its step, so a small rounding error on the
        // card can't turn it into its neighbour.
        pass.values[0][channel] = float(selector) + 0.5f;
    }
    pass.smooth = IsNewerBackend();
    return {pass};
}

Passes PassesOfTwoSources(int mode, const GraphFilterWork& run) {
    return mode == int(GraphBlendFilterType::ChannelMix) ? RGBAMix(run) : Passes{BasicBlend(mode, run)};
}

} // namespace

// A blend type of FirstPremultiplied + 2 plans mode 2 with the premultiplied flag set. The flag
// goes to every pass, because each may use a shader of its own.
std::vector<FilterPass> GraphFilter_PlanPasses(const GraphFilterWork& run) {
    const int firstPremultiplied =
        run.blend ? int(GraphBlendFilterType::FirstPremultiplied) : int(Type::FirstPremultiplied);
    Passes passes = run.blend ? PassesOfTwoSources(run.type % firstPremultiplied, run)
                              : PassesOfOneSource(PlainFormOf(Type(run.type)), run);
    for (FilterPass& pass : passes) pass.shader.premultiplied = run.type >= firstPremultiplied;
    return passes;
}

} // namespace ReRuv
