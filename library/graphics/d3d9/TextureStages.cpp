/*
 * Works out, without touching the device, how a draw must set up blending, the alpha test and
 * either texture stages or a shader. `Planner` does everything in its constructor: it settles the
 * real blend mode, looks up the row for it, and plans for no texture, one texture or two. Stages
 * are appended in order, and later ones can read `Current`, the result of the stage before, so
 * their order decides the outcome. Explicit wishes for the alpha test and the target's alpha are
 * applied last and override what was planned.
 */
#include "library/graphics/d3d9/TextureStages.h"

#include <algorithm>

namespace ReRuv::D3D9 {
namespace {

using Platform::AlphaOf;
using Platform::BlendRule;
using Platform::Compare;
using Platform::Complement;
using Platform::StageArgument;
using Platform::StageOperation;
using Platform::StageRule;
using enum Platform::BlendFactor;
using enum Platform::StageArgument;

constexpr auto ReverseSubtract = Platform::BlendOperation::ReverseSubtract;
constexpr BlendRule Over{SourceAlpha, InverseSourceAlpha}, Lighten{SourceAlpha, One};
constexpr BlendRule PremultipliedOver{One, InverseSourceAlpha}, Sum{One, One}, Keep{Zero, One};

constexpr BlendRow Unblended{{}, PlainType, true};
// The last `true` lets `PlanTexture` drop texels with alpha 0. Under `Over` such a texel adds
// nothing and keeps the target, so dropping it changes nothing. `Whole` rows lack the flag: {One,
// Zero}, for one, replaces the target even where alpha is 0.
constexpr BlendRow Skipping(BlendRule rule, StageType type = PlainType) {
    return {{true, false, rule, rule}, type, true};
}
constexpr BlendRow Whole(BlendRule rule) { return {{true, false, rule, rule}}; }
constexpr BlendRow Separate(BlendRule color, BlendRule alpha) { return {{true, true, color, alpha}}; }

// Indexed by the number of the blend mode, so rows can't be moved or left out.
constexpr std::array<BlendRow, BlendByUser> BlendTable = {
    Unblended, // 0
    Skipping(Over),
    Skipping(Lighten),
    Skipping({InverseTargetColor, Zero}),
    Whole({Zero, SourceColor}),
    Skipping(Lighten), // 5
    Unblended,
    Unblended,
    Whole(Keep),
    Whole({InverseTargetColor, Zero}),
    Skipping(Over, InverseType), // 10
    Skipping({Zero, SourceColor}, WeightedType),
    Skipping(Over, FourfoldType),
    Skipping(Lighten, FourfoldType),
    Whole({One, Zero}),
    Whole(PremultipliedOver), // 15
    Skipping({SourceAlpha, One, ReverseSubtract}),
    Skipping(PremultipliedOver, PremultipliedType),
    Skipping(Sum, PremultipliedType),
    Skipping({One, One, ReverseSubtract}, PremultipliedType),
    Skipping(PremultipliedOver, PremultipliedInverseType), // 20
    Skipping(PremultipliedOver, PremultipliedFourfoldType),
    Skipping(Sum, PremultipliedFourfoldType),
    Whole({Zero, Zero}),
    Whole(PremultipliedOver),
    Whole(Sum), // 25
    Separate({TargetColor, InverseSourceAlpha}, Keep),
    Separate({Zero, InverseSourceColor}, {Zero, InverseSourceAlpha}),
    Separate(Over, PremultipliedOver),
    Separate(Lighten, Sum),
    Separate({TargetColor, InverseSourceAlpha}, {InverseSourceAlpha, InverseSourceAlpha}), // 30
    Separate({One, InverseSourceColor}, {InverseSourceColor, InverseSourceColor}),
};

BlendRule UserRule(int source, int target, int operation) {
    constexpr std::array Factors = {Zero,
                                    One,
                                    SourceColor,
                                    InverseSourceColor,
                                    SourceAlpha,
                                    InverseSourceAlpha,
                                    TargetColor,
                                    InverseTargetColor,
                                    TargetAlpha,
                                    InverseTargetAlpha,
                                    SourceAlphaSaturated};
    const auto factor = [&](int code) {
        return Factors[size_t(std::clamp(code, 0, int(Factors.size()) - 1))];
    };
    // Codes start at 0 but the operations at 1, hence the + 1. Codes out of range move to the
    // nearest end: factor -3 becomes `Zero`, and too high an operation becomes `Maximum`.
    const int lastOperation = int(Platform::BlendOperation::Maximum);
    return {factor(source), factor(target),
            Platform::BlendOperation(std::clamp(operation, 0, lastOperation - 1) + 1)};
}

constexpr int KeyedAlphaLimit = 16;
constexpr uint8_t BlendCoordinates = 0, GraphCoordinates = 1; // coordinate sets of `BatchVertex2DBlend`

constexpr StageRule Select(StageArgument argument) { return {StageOperation::SelectFirst, argument}; }
constexpr StageRule Modulate(StageArgument first, StageArgument second) {
    return {StageOperation::Modulate, first, second};
}
constexpr uint32_t WhiteWithAlpha(int alpha) { return uint32_t(alpha & 255) << 24 | 0xFFFFFF; }
constexpr Platform::AlphaTest AlphaAbove(int reference) { return {true, Compare::Greater, reference}; }

class Planner {
public:
    Planner(const BlendSetup& setup, const StageCircumstances& circumstances)
        : setup(setup), given(circumstances), row(BlendRowOf(EffectiveMode(), setup.user)) {
        description.blend = row.blend;
        if (!given.textured)
            PlanShape();
        else if (!given.blendTextured)
            PlanTexture();
        else
            PlanTwoTextures();
        if (setup.alphaTestMode != -1)
            description.alphaTest = {true, Compare(setup.alphaTestMode), setup.alphaTestRef};
        if (setup.keepDestAlpha) description.blend.separateAlpha = true, description.blend.alpha = Keep;
    }

    StagePlan plan;

private:
    int EffectiveMode() const {
        if (setup.mode == BlendSubtract && given.canSubtract) return BlendReverseSubtract;
        // `BlendNone` becomes alpha blending when the alpha of a texture counts. A second texture
        // alone isn't enough, except for a wipe, whose soft border makes partial alpha. An
        // untextured shape is never promoted this way.
        if (setup.mode != BlendNone) return setup.mode;
        const bool isWipe = setup.blendTextureType == BlendGraphKind::Wipe;
        const bool needsBlending = setup.textureAlphaBlend || (given.blendTextured && (isWipe || HasAlpha()));
        if (given.textured && needsBlending) return BlendAlpha;
        return given.targetHasAlpha ? BlendCopy : BlendNone;
    }

    bool HasAlpha() const { return setup.textureAlphaBlend || setup.textureAlphaTest; }
    bool IsInverse() const { return row.type == InverseType || row.type == PremultipliedInverseType; }
    bool IsFourfold() const { return row.type == FourfoldType || row.type == PremultipliedFourfoldType; }
    StageArgument TextureColor() const { return setup.ignoreTextureColor ? Factor : Texture; }

    int Add(StageRule color, StageRule alpha, uint8_t coordinates = 0) {
        description.stages[size_t(description.stageCount)].state = {color, alpha, coordinates};
        return description.stageCount++;
    }

    // Adds the stage that applies the colour of the vertex, and any further stages that the `StageType`
    // needs.
    void AddTint(StageArgument color, StageRule alpha, bool byVertex) {
        // The complement is taken before the tint: a texture value of 0.2 under a vertex colour of
        // 0.5 gives 0.8 * 0.5 = 0.4.
        if (IsInverse()) color = Complement(color);
        Add(IsFourfold() ? StageRule{StageOperation::Modulate4X, color, byVertex ? Diffuse : Factor}
            : byVertex   ? Modulate(color, Diffuse)
                         : Select(color),
            alpha);
        // Fades the colour towards the texture factor as alpha falls. With a white factor, 0.4 at
        // alpha 0.25 becomes 0.4 * 0.25 + 0.75 = 0.85, so a multiplying blend darkens less.
        if (row.type == WeightedType)
            Add({StageOperation::BlendCurrentAlpha, Current, Factor}, Select(Current));
        // A premultiplied colour must shrink along with its alpha, so the vertex alpha is applied
        // to the colour too. The comparison needs the premultiplied types to come last in
        // `StageType`.
        if (row.type >= PremultipliedType && setup.useVertexAlpha)
            Add(Modulate(Current, AlphaOf(Diffuse)), Select(Current));
    }

    // `AddTint` gets `false` because the colour argument is already `Diffuse` and would otherwise
    // be multiplied by itself.
    void PlanShape() {
        if (given.shaders)
            plan.shader = {.type = row.type};
        else
            AddTint(Diffuse, Select(Diffuse), false);
    }

    void PlanTexture() {
        const bool usesAlpha = HasAlpha() || given.depthTest;
        // Decided before the shader branch, because the alpha test applies to a shader's output
        // too. The keyed limit is tried first, as it is stricter and also drops alpha 0.
        if (setup.textureAlphaTest)
            description.alphaTest = AlphaAbove(KeyedAlphaLimit);
        else if (row.blend.enabled && row.skipsClearTexels)
            description.alphaTest = AlphaAbove(0);
        if (given.shaders) {
            plan.shader = {true, row.type, 0, setup.ignoreTextureColor, !usesAlpha};
            description.stageCount = 1;
            return;
        }
        const StageRule ownAlpha = setup.useVertexAlpha ? Modulate(Texture, Diffuse) : Select(Texture);
        AddTint(TextureColor(), usesAlpha ? ownAlpha : Select(Diffuse), setup.useVertexColor);
    }

    void PlanTwoTextures() {
        const Platform::AlphaTest skipClear =
            description.blend.enabled ? AlphaAbove(0) : Platform::AlphaTest{};
        switch (setup.blendTextureType) {
        // The first stage yields the blend texture and the second mixes the image into it: blend
        // texture * ratio + image * (1 - ratio). A `mixRatio` of 64 shows about a quarter of the
        // blend texture.
        case BlendGraphKind::Mix:
            description.alphaTest = HasAlpha() ? AlphaAbove(0) : skipClear;
            description.textureFactor = WhiteWithAlpha(setup.mixRatio);
            plan.blendTextureStage = Add(Select(TextureColor()), Select(Texture), BlendCoordinates);
            plan.textureStage = Add({StageOperation::BlendFactorAlpha, Current, TextureColor()},
                                    {StageOperation::BlendFactorAlpha, Current, Texture}, GraphCoordinates);
            break;
        case BlendGraphKind::Wipe: PlanWipe(); break;
        // Here the image comes first, and the blend texture contributes just its alpha, which
        // multiplies the image's.
        case BlendGraphKind::AlphaMask:
            description.alphaTest = skipClear;
            plan.textureStage = Add(Select(TextureColor()), Select(Texture), GraphCoordinates);
            plan.blendTextureStage = Add(Select(Current), Modulate(Current, Texture), BlendCoordinates);
            break;
        }
        AddTint(Current, Modulate(Current, Diffuse), true);
    }

    // Shifts the blend texture's alpha by the threshold, then amplifies it: the narrower the border, the
    // more. The specular colour of the vertices is white.
    void PlanWipe() {
        StageRule shift{StageOperation::Add, Texture, Factor}, steepen = Modulate(Current, Specular);
        const int threshold = setup.wipeThreshold;
        int amount = 0;
        description.blend.enabled = setup.wipeBorder > 1;
        // A hard edge needs no blending: the alpha test compares with the threshold, so 100 draws
        // where alpha is 100 or more. At threshold 0 an image with alpha uses 1, or its clear
        // texels would be drawn.
        if (setup.wipeBorder <= 1) {
            description.alphaTest = {true, Compare::GreaterEqual,
                                     threshold == 0 && HasAlpha() ? 1 : threshold};
        } else {
            // For border 64 and threshold 128, steepness is 4, `below` 1024, `scale` 1280 and
            // `left` 638, so 255 - 158 = 97 is subtracted. Multiplied by 4, alpha 97 then gives 0
            // and 161 gives full alpha: a band of 64 values around the threshold.
            const int steepness = setup.wipeBorder <= 64 ? 4 : setup.wipeBorder <= 128 ? 2 : 1;
            const int below = 256 * steepness, scale = below + 256, left = scale - threshold * scale / 255;
            if (steepness > 1)
                steepen.operation = steepness == 4 ? StageOperation::Modulate4X : StageOperation::Modulate2X;
            if (left < below) shift.operation = StageOperation::Subtract;
            // Low thresholds shift upwards instead. At threshold 0 with steepness 4, `left` is
            // 1280 and the amount 64, so even alpha 0 ends up opaque. The cap of 255 is for
            // steepness 1, where 256 wouldn't fit into a byte.
            amount = left < below ? 255 - left * 255 / below
                                  : (left - below) * std::min(256 / steepness, 255) / 256;
        }
        description.textureFactor = WhiteWithAlpha(amount);
        plan.suppressDraw = threshold == 255;
        plan.blendTextureStage = Add(Select(Diffuse), shift, BlendCoordinates);
        plan.textureStage = Add(Select(TextureColor()), steepen, GraphCoordinates);
        // The steepened alpha comes from the blend texture alone, so a further stage multiplies in
        // the image's own.
        if (HasAlpha())
            plan.textureStage = Add(Select(TextureColor()), Modulate(Texture, Current), GraphCoordinates);
    }

    // The order of declaration matters: `row` is initialized through `EffectiveMode`, which reads
    // `setup` and `given`, and `description` refers into `plan`.
    const BlendSetup& setup;
    const StageCircumstances& given;
    const BlendRow row;
    StageDescription& description = plan.description;
};

} // namespace

BlendRow BlendRowOf(int mode, const UserBlend& user) {
    // A mode outside the table, negative ones included, uses the row of `BlendKeepTarget` instead
    // of reading past the ends.
    if (mode != BlendByUser)
        return BlendTable[size_t(mode >= 0 && mode < BlendByUser ? mode : BlendKeepTarget)];
    const auto [source, target, operation, alphaSource, alphaTarget, alphaOperation] = user.codes;
    return {{user.enabled, false, UserRule(source, target, operation),
             UserRule(alphaSource, alphaTarget, alphaOperation)}};
}

StagePlan PlanStages(const BlendSetup& setup, const StageCircumstances& circumstances) {
    return Planner(setup, circumstances).plan;
}

} // namespace ReRuv::D3D9
