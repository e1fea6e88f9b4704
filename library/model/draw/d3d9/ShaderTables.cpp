/*
 * Picks the vertex and pixel shader for a draw by packing the wanted options into one number for
 * each table. The digits for the scene come first, then those for the material, then those for the
 * bones; outlines start from fresh numbers instead. ModelShader_Select looks the numbers up in the
 * renderer's slots and compiles a shader when its slot is empty. The library's own source function
 * goes the other way and reads the options back out of a number, so both directions depend on the
 * same Digit constants.
 */
#include "library/model/draw/d3d9/ShaderTables.h"

#include "library/model/draw/MeshMaterial.h"

namespace ReRuv::D3D9 {
namespace {

// One option in a shader's number.
struct Digit {
    int radix;
    std::array<int, 4> weights; // one for each table; 0 in tables without this option

    // Vertex20 number 400 reads as fog 400 / 40 % 4 = 2, bone sets 400 / 320 % 3 = 1 and bump 400
    // / 160 % 2 = 0.
    int Of(ModelShaderTable table, int number) const {
        return weights[table] ? number / weights[table] % radix : 0;
    }
    void Set(ModelShaderVariants& variants, int value) const {
        for (const ModelShaderTable table : {Vertex20, Pixel20, Vertex30, Pixel30})
            Set(variants, table, value);
    }
    void Set(ModelShaderVariants& variants, ModelShaderTable table, int value) const {
        int& number = variants.numbers[table];
        // Adds only the difference from the old digit, so a digit can be set again: with fog at 1
        // in number 40, setting 3 gives 40 + 2 * 40 = 120. The value must stay below the radix, or
        // it spills into the next digit. A weight of 0 leaves the number alone.
        number += (value - Of(table, number)) * weights[table];
    }
};

// Within a table, a weight must be no less than the next smaller weight times its radix, or two
// options would overlap. In Vertex20 the lights start at 2 with radix 20, so fog starts at 40, and
// with radix 4 it pushes bump to 160. Enlarging a radix means moving the weights above it.
constexpr Digit Specular{2, {1, 1, 0, 1}};
constexpr Digit VertexLights{20, {2, 0, 0, 0}}, LightClasses{10, {0, 2, 0, 0}}, PixelLights{84, {0, 0, 0, 2}};
constexpr Digit Fog{4, {40, 0, 1, 0}};
constexpr Digit Bump{2, {160, 20, 4, 168}};
constexpr Digit BoneSets{3, {320, 0, 8, 0}};
constexpr Digit SpecularMap{2, {0, 40, 0, 336}};
constexpr Digit AddsSpecularRamp{2, {0, 80, 0, 672}}, MultipliesDiffuseRamp{2, {0, 160, 0, 1344}};
constexpr Digit Sphere{3, {0, 320, 0, 2688}};
constexpr Digit SecondToonKind{2, {0, 960, 0, 8064}}, Toon{2, {0, 1920, 0, 161280}};
constexpr Digit SubTexture{5, {0, 3840, 0, 16128}};
constexpr Digit Shadow{2, {960, 19200, 24, 80640}};
// The 3.0 tables have no digit for this, so they cannot express a shadow map or an outline;
// ModelShader_Select relies on that.
constexpr Digit Purpose{3, {3840, 76800, 0, 0}};
constexpr Digit SpecialType{LastSpecialMaterial + 1, {0, 230400, 0, 0}};

enum { ForColors, ForShadowMap, ForOutline }; // values of `Purpose`

ModelShaderCode tableCode = nullptr;

// Vertex30 number 37 is 24 + 8 + 4 + 1: shadow, one bone set, bump and fog mode 1. Its light digit
// reads as 0, since that table has none.
VertexShaderOptions VertexOptionsOf(ModelShaderTable table, int number) {
    const auto digit = [&](const Digit& which) { return which.Of(table, number); };
    return {.outline = digit(Purpose) == ForOutline,
            .boneSets = digit(BoneSets),
            .bump = digit(Bump) != 0,
            .shadow = digit(Shadow) != 0,
            .fogMode = digit(Fog),
            .lights = LightsOfCombination(digit(VertexLights), VertexLightCount)};
}

PixelShaderOptions PixelOptionsOf(ModelShaderTable table, int number) {
    const auto digit = [&](const Digit& which) { return which.Of(table, number); };
    const LightKinds lights = LightsOfCombination(digit(PixelLights), PixelLightCount);
    const LightKinds classes = LightsOfCombination(digit(LightClasses), VertexLightCount);
    return {.depthOnly = digit(Purpose) == ForShadowMap,
            .toon = digit(Toon) + digit(SecondToonKind),
            .lightCount = CountLights(table == Pixel30 ? lights : classes),
            .perPixel = table == Pixel30,
            .lights = lights,
            .bump = digit(Bump) != 0,
            .shadow = digit(Shadow) != 0,
            .specular = digit(Specular) != 0,
            .specularMap = digit(SpecularMap) != 0,
            .subTextureBlend = digit(SubTexture) - 1,
            .sphereBlend = SphereBlendOf(digit(Sphere)),
            .multipliesDiffuseRamp = digit(MultipliesDiffuseRamp) != 0,
            .addsSpecularRamp = digit(AddsSpecularRamp) != 0};
}

// Special materials ignore light and fog.
void MakeSpecial(ModelShaderVariants& variants, int type) {
    // The pixel number keeps its Purpose, so a special material drawn into a shadow map still asks
    // for the depth shader.
    for (const Digit& digit : {Purpose, Fog}) digit.Set(variants, Vertex20, 0);
    for (const Digit& digit : {VertexLights, LightClasses, PixelLights}) digit.Set(variants, 0);
    SpecialType.Set(variants, type);
    variants.manyLights = false;
}

SharedShader ShaderOf(Renderer& renderer, ModelShaderTable table, int number) {
    // A reference to the renderer's slot, so the compiled shader is kept for later draws. If no
    // source is given, the slot stays empty and the next call asks again.
    SharedShader& shader = renderer.shaders.ModelSlot(table, number);
    if (shader || !tableCode) return shader;
    if (const auto source = tableCode(table, number)) shader = CompileModelShader(renderer.device, *source);
    return shader;
}

bool BindPair(Renderer& renderer, const ModelShaderVariants& variants, ModelShaderTable vertexTable,
              ModelShaderTable pixelTable) {
    const int vertexNumber = variants.numbers[vertexTable], pixelNumber = variants.numbers[pixelTable];
    SharedShader vertex, pixel;
    // Both shaders are fetched before either is bound, so a failure cannot leave half of a new
    // pair on the card. A negative number is no failure; that half is simply not bound.
    if (vertexNumber >= 0 && !(vertex = ShaderOf(renderer, vertexTable, vertexNumber))) return false;
    if (pixelNumber >= 0 && !(pixel = ShaderOf(renderer, pixelTable, pixelNumber))) return false;
    if (vertex) renderer.cache.BindVertexShader(vertex);
    if (pixel) renderer.cache.BindPixelShader(pixel);
    return true;
}

} // namespace

ModelShaderVariants ModelShader_UpdateVariant(const Renderer& renderer) {
    const LightKinds lights = LightKindsOf(renderer.cache.State());
    const bool intoShadowMap = IsDrawingShadowMap();
    ModelShaderVariants variants;
    VertexLights.Set(variants, LightCombination(lights, VertexLightCount));
    LightClasses.Set(variants, LightCombination(LightClassesOf(lights), VertexLightCount));
    PixelLights.Set(variants, LightCombination(lights, PixelLightCount));
    Fog.Set(variants, FogDigitOf(renderer.cache.State()));
    Shadow.Set(variants, CountShadowMapsInUse() > 0);
    Purpose.Set(variants, intoShadowMap ? ForShadowMap : ForColors);
    // With four lights, one more than the vertex shaders can handle, the 3.0 pair is preferred. A
    // shadow map needs no lights, and its purpose exists only in the 2.0 tables.
    variants.manyLights = CountLights(lights) > int(VertexLightCount) && !intoShadowMap;
    return variants;
}

ModelShaderVariants WithMaterial(ModelShaderVariants variants, const ModelMaterial& material, bool specular) {
    const int type = material.base->type;
    if (material.base->IsSpecial()) MakeSpecial(variants, type);
    Toon.Set(variants, material.base->IsToon());
    if (type == ToonMaterial1) {
        MultipliesDiffuseRamp.Set(variants, material.diffuseGradationBlend == LayerMultiply);
        // The ramp digit is left at 0 when the mesh shows no specular light.
        AddsSpecularRamp.Set(variants, material.specularGradationBlend == LayerAdd && specular);
    } else if (type == ToonMaterial2) {
        SecondToonKind.Set(variants, true);
        Sphere.Set(variants, SphereDigitOf(material));
    }
    // Shifted by one so that 0 can mean no sub-texture; PixelOptionsOf takes the one off again.
    // Radix 5 leaves room for blend values 0 to 3.
    SubTexture.Set(variants, HasSubTexture(material) ? material.subTextureBlend + 1 : 0);
    Bump.Set(variants, material.base->HasNormalMap());
    Specular.Set(variants, specular);
    SpecularMap.Set(variants, material.specularMap != NoTexture);
    return variants;
}

ModelShaderVariants WithBoneSets(ModelShaderVariants variants, int boneSets) {
    BoneSets.Set(variants, boneSets);
    return variants;
}

ModelShaderVariants OutlineVariants(const Renderer& renderer) {
    // Starts from zeros, so light, bump and shadow digits stay out of the outline. With fog digit
    // 1 the vertex number is 2 * 3840 + 40 = 7720, and the pixel number is 0, or 76800 in a shadow
    // map.
    ModelShaderVariants variants;
    Purpose.Set(variants, Vertex20, ForOutline);
    Purpose.Set(variants, Pixel20, IsDrawingShadowMap() ? ForShadowMap : ForColors);
    Fog.Set(variants, Vertex20, FogDigitOf(renderer.cache.State()));
    return variants;
}

bool ModelShader_Select(Renderer& renderer, const ModelShaderVariants& variants) {
    if (!renderer.ShadersAvailable()) return false;
    const auto bindNewer = [&] {
        const bool isWanted = variants.numbers[Vertex30] >= 0 && variants.numbers[Pixel30] >= 0;
        return isWanted && renderer.device.shaderModel >= 300 &&
               BindPair(renderer, variants, Vertex30, Pixel30);
    };
    // If the preferred 3.0 pair cannot be bound, the 2.0 pair still gets its turn below.
    if (variants.manyLights && bindNewer()) return true;
    if (BindPair(renderer, variants, Vertex20, Pixel20)) return true;
    const bool needsOlder = Purpose.Of(Vertex20, variants.numbers[Vertex20]) != ForColors ||
                            Purpose.Of(Pixel20, variants.numbers[Pixel20]) != ForColors;
    // The 3.0 pair can stand in for a missing 2.0 pair only for ordinary colours; for an outline
    // or a shadow map its numbers would select shaders of the wrong purpose.
    return !needsOlder && bindNewer();
}

void FillModelShaderTables(ModelShaderCode code) { tableCode = code; }

std::optional<Platform::ShaderSource> LibraryModelShaderCode(ModelShaderTable table, int number) {
    if (table == Vertex20 || table == Vertex30) return SourceOf(VertexOptionsOf(table, number));
    return SourceOf(PixelOptionsOf(table, number));
}

} // namespace ReRuv::D3D9
