/*
 * Picks a vertex and a pixel shader for each list by number, and compiles a shader when its number
 * is first needed. DigitsOf reduces the material and the current state to digits,
 * ChooseModelShaders picks a family for each stage, and EntryOf joins the digits into a number.
 * ModelShaderSource goes the other way, from a number to digits and options. The number is thus
 * both the slot in the shader cache and the description of the shader, so the two directions must
 * agree on the families, their order and the radices.
 */
#include "library/model/draw/d3d11/ShaderChoice.h"

#include "library/core/Log.h"
#include "library/model/VertexFormats.h"
#include "library/model/draw/MeshMaterial.h"

#include <ranges>

namespace ReRuv::D3D11 {
namespace {

// These values index both Digits and Radices, so a new digit needs its radix at the same position.
enum Digit {
    Shadow,
    BoneSets,
    Bump,
    Fog,
    LightCount, // the number of lights minus 1
    Lights,
    LightClasses,
    SpecialType,
    ToonKind,
    DiffuseRamp,
    SpecularRamp,
    Sphere,
    SubTexture,
    AlphaTest, // has no effect on the shader, as the card does the test
    Spare,
    DigitCount
};
using Digits = std::array<int, DigitCount>;
// Each digit must stay below its radix, or the number would run into that of another shader. Three
// slots that don't rise allow 20 combinations of the kinds 0 to 3, and 10 of the classes 0 to 2.
constexpr Digits Radices = {
    2,  // Shadow
    3,  // BoneSets
    2,  // Bump
    4,  // Fog
    6,  // LightCount
    20, // Lights
    10, // LightClasses
    9,  // SpecialType
    2,  // ToonKind
    2,  // DiffuseRamp
    2,  // SpecularRamp
    3,  // Sphere
    5,  // SubTexture
    2,  // AlphaTest
    2,  // Spare
};

// The order is that of the rows in Families, and also that of the numbers: a family added in the
// middle moves all later ones.
enum FamilyName {
    Reserved,
    PixelLitVertex,
    PixelLitToon1,
    PixelLitToon2,
    PixelLitPlain,
    Special,
    ShadowOutlineVertex,
    OutlineVertex,
    ShadowVertex,
    UnlitVertex,
    LitVertex,
    ShadowToon,
    ShadowPlain,
    UnlitToon1,
    UnlitToon2,
    UnlitPlain,
    LitToon1,
    LitToon2,
    LitPlain,
    FamilyCount
};

// Options that are the same for a whole family, and so need no digit.
enum Trait { ForVertices = 1, ForOutline = 2, DepthOnly = 4, Lit = 8, PerPixel = 16, Toon1 = 32, Toon2 = 64 };

struct Family {
    unsigned traits;
    std::vector<Digit> digits; // the last one is the lowest digit of the number

    // The product of the radices. PixelLitVertex has 2 * 3 * 2 * 4 = 48 shaders.
    int Size() const {
        int size = 1;
        for (const Digit digit : digits) size *= Radices[digit];
        return size;
    }
};

// A digit that a row doesn't list has no influence on the number, and ModelShaderSource reads it
// back as 0. An option that changes a family's shader must therefore be in its row.
const std::array<Family, FamilyCount>& Families() {
    static const std::array<Family, FamilyCount> families = {{
        /* Reserved */ {0, {Spare}},
        /* PixelLitVertex */ {ForVertices, {Shadow, BoneSets, Bump, Fog}},
        /* PixelLitToon1 */
        {Lit | PerPixel | Toon1, {Shadow, DiffuseRamp, SpecularRamp, Bump, LightCount, AlphaTest}},
        /* PixelLitToon2 */ {Lit | PerPixel | Toon2, {Shadow, Sphere, LightCount, AlphaTest}},
        /* PixelLitPlain */ {Lit | PerPixel, {Shadow, SubTexture, Bump, LightCount, AlphaTest}},
        /* Special */ {0, {SpecialType, AlphaTest}},
        /* ShadowOutlineVertex */ {ForVertices | ForOutline, {BoneSets, Bump}},
        /* OutlineVertex */ {ForVertices | ForOutline, {BoneSets, Bump, Fog}},
        /* ShadowVertex */ {ForVertices, {BoneSets, Bump}},
        /* UnlitVertex */ {ForVertices, {BoneSets, Bump, Fog}},
        /* LitVertex */ {ForVertices, {Shadow, BoneSets, Bump, Fog, Lights}},
        /* ShadowToon */ {DepthOnly, {ToonKind, Sphere, DiffuseRamp, AlphaTest}},
        /* ShadowPlain */ {DepthOnly, {AlphaTest}},
        /* UnlitToon1 */ {Toon1, {DiffuseRamp, AlphaTest}},
        /* UnlitToon2 */ {Toon2, {Spare, AlphaTest}},
        /* UnlitPlain */ {0, {SubTexture, AlphaTest}},
        /* LitToon1 */ {Lit | Toon1, {Shadow, DiffuseRamp, SpecularRamp, Bump, LightClasses, AlphaTest}},
        /* LitToon2 */ {Lit | Toon2, {Shadow, Sphere, LightClasses, AlphaTest}},
        /* LitPlain */ {Lit, {Shadow, SubTexture, Bump, LightClasses, AlphaTest}},
    }};
    return families;
}

// The sizes of all earlier families: PixelLitToon1 starts at 2 + 48 = 50. FamilyCount gives the
// size of the whole table.
int FirstEntryOf(FamilyName name) {
    int first = 0;
    for (const Family& family : Families() | std::views::take(int(name))) first += family.Size();
    return first;
}

// For PixelLitVertex with shadow 1, two bone sets, no bump and fog 1, the index goes 1, 5, 10, 41.
// The family starts at 2, so the entry is 43.
int EntryOf(FamilyName name, const Digits& digits) {
    int index = 0;
    for (const Digit digit : Families()[name].digits) index = index * Radices[digit] + digits[digit];
    return FirstEntryOf(name) + index;
}

// Fills in every digit but the spare one, whether or not the family chosen later uses it.
Digits DigitsOf(const D3D9::Renderer& renderer, const ModelMaterial& material, int boneSets) {
    const LightKinds lights = LightKindsOf(renderer.cache.State());
    const int type = material.base->type;
    Digits digits{};
    digits[Shadow] = CountShadowMapsInUse() > 0;
    digits[BoneSets] = boneSets;
    digits[Bump] = material.base->HasNormalMap();
    digits[Fog] = FogDigitOf(renderer.cache.State());
    // This is -1 without lights. That does no harm, as the families with this digit are chosen for
    // four lights or more.
    digits[LightCount] = CountLights(lights) - 1;
    digits[Lights] = LightCombination(lights, VertexLightCount);
    digits[LightClasses] = LightCombination(LightClassesOf(lights), VertexLightCount);
    digits[SpecialType] = type;
    digits[ToonKind] = type == ToonMaterial2;
    digits[DiffuseRamp] = type == ToonMaterial1 && material.diffuseGradationBlend == LayerMultiply;
    digits[SpecularRamp] = material.specularGradationBlend == LayerAdd;
    // ShadowToon serves both toon types and lists this digit and the ramp's, so each is 0 for the
    // type that doesn't use it.
    digits[Sphere] = type == ToonMaterial2 ? SphereDigitOf(material) : 0;
    // Shifted by one so that 0 means no layer; SourceOfDigits subtracts it again and gets NoLayer.
    digits[SubTexture] = HasSubTexture(material) ? material.subTextureBlend + 1 : 0;
    // Entries that differ in this digit alone have the same source, but each has its own slot and
    // is compiled separately.
    digits[AlphaTest] =
        material.alphaTest.enabled && material.alphaTest.compare != Platform::Compare::Greater;
    return digits;
}

Platform::ShaderSource SourceOfDigits(unsigned traits, const Digits& digits) {
    if (traits & ForVertices)
        return SourceOf(VertexShaderOptions{.constantBuffers = true,
                                            .outline = (traits & ForOutline) != 0,
                                            .boneSets = digits[BoneSets],
                                            .bump = digits[Bump] != 0,
                                            .shadow = digits[Shadow] != 0,
                                            .fogMode = digits[Fog],
                                            .lights = LightsOfCombination(digits[Lights], VertexLightCount)});
    // The pixel shader needs just the number of lights here, not their classes: 2, 1, 0 means two
    // lights.
    const int vertexLights = CountLights(LightsOfCombination(digits[LightClasses], VertexLightCount));
    // `lights` stays all 0, so a shader that lights pixels takes the kinds from a register.
    return SourceOf(
        PixelShaderOptions{.depthOnly = (traits & DepthOnly) != 0,
                           .toon = traits & Toon1   ? ToonMaterial1
                                   : traits & Toon2 ? ToonMaterial2
                                                    : PlainMaterial,
                           .lightCount = traits & PerPixel ? digits[LightCount] + 1 : vertexLights,
                           .perPixel = (traits & PerPixel) != 0,
                           .bump = digits[Bump] != 0,
                           .shadow = digits[Shadow] != 0,
                           .specular = (traits & Lit) != 0,
                           .subTextureBlend = digits[SubTexture] - 1,
                           .sphereBlend = SphereBlendOf(digits[Sphere]),
                           .multipliesDiffuseRamp = digits[DiffuseRamp] != 0,
                           .addsSpecularRamp = digits[SpecularRamp] != 0});
}

Platform::SharedShader ShaderOf(D3D9::Renderer& renderer, int entry, std::string_view stage, bool perPixel) {
    // A reference to the cache's slot, so that the assignment below keeps the shader for later
    // draws. After a failure the slot stays null, and the next draw tries and logs again.
    Platform::SharedShader& shader = renderer.shaders.ModelSlot(0, entry);
    if (!shader) shader = CompileModelShader(renderer.device, ModelShaderSource(entry));
    if (!shader)
        LogFormat("Model_D3D11_ShaderSetup で%sシェーダーの作成に失敗しました その%s", stage,
                  perPixel ? "１" : "２");
    return shader;
}

} // namespace

ModelShaderChoice ChooseModelShaders(const D3D9::Renderer& renderer, const ModelMaterial& material,
                                     int boneSets, MeshPass pass) {
    Digits digits = DigitsOf(renderer, material, boneSets);
    const int type = material.base->type;
    // Captures the digits by reference, so changes made to them below still count when a pair is
    // numbered.
    const auto pair = [&](FamilyName vertex, FamilyName pixel) {
        return ModelShaderChoice{EntryOf(vertex, digits), EntryOf(pixel, digits), vertex == PixelLitVertex};
    };
    const auto byType = [&](FamilyName toon1, FamilyName toon2, FamilyName plain) {
        return type == ToonMaterial1 ? toon1 : type == ToonMaterial2 ? toon2 : plain;
    };

    // The order of these tests matters. An outline ignores the material's type, a shadow map comes
    // before special materials, and a special material comes before the lighting, which it doesn't
    // use.
    if (pass == MeshPass::Outline) {
        // UnlitPlain has a digit for the sub texture, which must not show in the outline.
        digits[SubTexture] = 0;
        return IsDrawingShadowMap() ? pair(ShadowOutlineVertex, ShadowPlain)
                                    : pair(OutlineVertex, UnlitPlain);
    }
    if (IsDrawingShadowMap()) return pair(ShadowVertex, byType(ShadowToon, ShadowToon, ShadowPlain));
    if (material.base->IsSpecial()) {
        // The unlit vertex shader has a fog digit, and special materials are drawn with the
        // variant without fog.
        digits[Fog] = 0;
        return pair(UnlitVertex, Special);
    }
    if (!renderer.cache.State().lighting.enabled)
        return pair(UnlitVertex, byType(UnlitToon1, UnlitToon2, UnlitPlain));
    // Three lights are still computed at the vertices; the fourth moves the lighting to the
    // pixels.
    if (digits[LightCount] + 1 > int(VertexLightCount))
        return pair(PixelLitVertex, byType(PixelLitToon1, PixelLitToon2, PixelLitPlain));
    return pair(LitVertex, byType(LitToon1, LitToon2, LitPlain));
}

// With the present table this is 2476.
int ModelShaderEntryCount() { return FirstEntryOf(FamilyCount); }

// `entry` must be from 0 to ModelShaderEntryCount() - 1, or the search runs past the last family.
Platform::ShaderSource ModelShaderSource(int entry) {
    auto family = Families().begin();
    while (entry >= family->Size()) entry -= family++->Size();
    Digits digits{};
    // Undoes EntryOf from the lowest digit up. Entry 43 leaves 41 in PixelLitVertex: fog is 41 % 4
    // = 1, bump 10 % 2 = 0, bone sets 5 % 3 = 2, and shadow 1.
    for (const Digit digit : family->digits | std::views::reverse) {
        digits[digit] = entry % Radices[digit];
        entry /= Radices[digit];
    }
    return SourceOfDigits(family->traits, digits);
}

bool Model_D3D11_ShaderSetup(D3D9::Renderer& renderer, const ModelMesh& mesh, int boneSets, MeshPass pass) {
    const ModelMaterial& material = *mesh.material;
    const ModelShaderChoice choice = ChooseModelShaders(renderer, material, boneSets, pass);
    const auto vertex = ShaderOf(renderer, choice.vertexEntry, "頂点", choice.perPixel);
    // The pixel shader isn't tried after a failed vertex shader. Nothing is bound until both
    // exist, so a failure leaves the cache's bindings alone.
    const auto pixel = vertex ? ShaderOf(renderer, choice.pixelEntry, "ピクセル", choice.perPixel) : nullptr;
    if (!pixel) return false;

    D3D9::StateCache& cache = renderer.cache;
    cache.SetAlphaTest(material.alphaTest);
    cache.BindVertexShader(vertex);
    cache.BindPixelShader(pixel);
    // The layout must fit the inputs of the vertex shader, so it depends on the same normal map
    // and bone sets as the digits.
    cache.BindVertexDeclaration(
        Model_D3D11_VertexLayout(material.base->HasNormalMap(), VertexKind(boneSets)));
    return true;
}

} // namespace ReRuv::D3D11
