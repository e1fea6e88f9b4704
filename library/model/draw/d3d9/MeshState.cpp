/*
 * Turns a mesh's material into card state in two steps. The material step sets colours, culling,
 * blending and lighting, and leaves the blend level, the shader numbers and the specular flag in
 * MeshWork. The texture step reads these and then either fills the shader slots and constants, or
 * has StageChain build the same MeshWork's description as a row of fixed-function stages. The
 * material step must therefore come first, and the outline's versions of both steps overwrite what
 * the body's left behind.
 */
#include "library/model/draw/d3d9/MeshState.h"

#include "library/graphics/Transforms.h"
#include "library/model/DefaultTextures.h"
#include "library/model/draw/MeshMaterial.h"

#include <algorithm>

namespace ReRuv {
namespace {

using namespace D3D9;
using Platform::StageArgument;
using Platform::StageOperation;
using Platform::StageRule;
using enum Platform::StageArgument;

// Opaque white: multiplying by it changes nothing, so StageChain::Apply leaves out the factor
// stage when it finds this value.
constexpr uint32_t NoFactor = 0xFFFFFFFF;
constexpr int TransformedStages = 4;

// An outline uses premultiplied blending only for `BlendSubtract`.
void SetBlending(Renderer& renderer, MeshWork& work, const ModelMesh& mesh, MeshPass pass) {
    const int mode = BlendModeOf(mesh);
    const bool premultiplied =
        mesh.frame->model->settings.multiplyAlpha && (pass == MeshPass::Body || mode == BlendSubtract);
    const float level = float(mesh.BlendParam()) * mesh.effective.opacity;
    // The test against 0 keeps a negative level from being converted to unsigned, and the fraction
    // is cut off. A blend parameter of 200 at opacity 0.5 gives 100, so the texture factor is
    // 0x64FFFFFF and the pixel shaders get 100/255, about 0.39.
    const uint32_t alpha = level > 0 ? uint32_t(std::min(level, 255.0f)) : 0;
    const BlendRow row = ModelBlendRow(renderer, mode, premultiplied);
    work.description.alphaTest = mesh.material->alphaTest;
    work.description.textureFactor = alpha << 24 | 0xFFFFFF;
    work.description.blend = row.blend;
    SendPixelConstants(renderer, mesh, pass, float(alpha) / 255, row.type);
}

// The shader route

void ApplyShaderTextures(Renderer& renderer, MeshWork& work, const SlotTextures& textures) {
    work.description.stageCount = TextureSlotCount;
    // Whole stages are assigned, so rules that a StageChain put there for an earlier list do not
    // survive into the shader route.
    for (size_t slot = 0; slot < textures.size(); ++slot)
        work.description.stages[slot] = {.texture = textures[slot]};
    renderer.preparation.SetTextureStages(work.description, true);
    renderer.cache.ResetTexCoordIndices();
}

void SendTextureConstants(Renderer& renderer, const ModelMesh& mesh) {
    // Only u and v are needed, so two columns of the matrix are enough. Transposing makes them
    // rows, each of which fills one register. A mesh without a transform sends the identity, which
    // replaces the values of the mesh before it.
    const auto columns = TextureTransformOf(mesh).value_or(Mat4F::Identity()).Transpose().m;
    renderer.constants.Write(RegisterKind::VertexFloat, ModelLayer, ModelRegister::TextureTransform,
                             {columns[0], columns[1]});
    if (!mesh.material->base->IsToon()) return;
    renderer.constants.Write(
        RegisterKind::PixelFloat, ModelLayer, ModelRegister::OutlineColor,
        {mesh.material->outlineColor, FilledArray<float, 4>(1 / mesh.material->outlineWidth)});
}

// The fixed function

constexpr StageRule Keep(StageArgument argument = Current) { return {StageOperation::SelectFirst, argument}; }

// Blends other than the three tested here mix by the alpha of the texture.
constexpr StageRule LayerRule(LayerBlend blend) {
    using enum StageOperation;
    const StageOperation operation = blend == LayerAdd             ? Add
                                     : blend == LayerMultiply      ? Modulate
                                     : blend == LayerMultiplyTwice ? Modulate2X
                                                                   : BlendTextureAlpha;
    return {operation, Texture, Current};
}

// Builds a material from texture stages, one after the other.
class StageChain {
public:
    // Restarts the count of stages, which the shader route may have set to its slot count. The
    // first stage multiplies the texture by the diffuse colour, in both colour and alpha, and the
    // later stages build on that result.
    StageChain(Renderer& renderer, MeshWork& work, const ModelMesh& mesh, const ShownTexture& diffuse)
        : renderer(renderer), description(work.description), mesh(mesh), material(*mesh.material) {
        constexpr StageRule Tinted{StageOperation::Modulate, Texture, Diffuse};
        description.stageCount = 0;
        Add({Tinted, Tinted}, diffuse);
    }

    void AddMaterial() {
        if (material.base->type == ToonMaterial1) return AddToon1();
        if (material.base->type == ToonMaterial2) return AddToon2();
        if (HasSubTexture(material))
            Add({LayerRule(material.subTextureBlend), Keep(), 1}, TextureOf(mesh, material.subTexture));
    }

    void Apply() {
        // A factor stage is needed only when the blend level is below 255. SetBlending must have
        // stored the factor before this point.
        if (description.textureFactor != NoFactor) AddFactor();
        renderer.preparation.SetTextureStages(description);
    }

private:
    void Add(const Platform::TextureStage& stage, const ShownTexture& texture = {}) {
        // The count still is the index of the new stage here; the next line raises it. A texture
        // without sampling settings leaves the sampler as it is.
        if (texture.sampling) SetSampler(renderer.cache, description.stageCount, *texture.sampling, false);
        description.stages[size_t(description.stageCount++)] = {.handle = texture.graph, .state = stage};
    }

    // Adds a stage for a texture whose coordinates come from the lighting.
    void AddTable(const Platform::TextureStage& stage, const ShownTexture& texture) {
        Add(stage, texture);
        // This must follow Add, which may set the sampler and has already raised the count, hence
        // the - 1. Without clamping, a light level at the end of the ramp could wrap around and
        // pick up the colour of the other end.
        renderer.cache.SetTextureAddress(Address::Clamp, description.stageCount - 1);
    }

    void AddDiffuseRamp(bool toTemporary) {
        AddTable({LayerRule(material.diffuseGradationBlend), Keep(), CpuVertex::DiffuseLevel, toTemporary},
                 RampOf(mesh, material.diffuseGradation));
    }

    // The highlight is the ramp times the specular colour. To compute it, the card must keep the diffuse
    // colour in its temporary register. Without such a register, the ramp alone is the highlight.
    void AddToon1() {
        const bool adds = material.specularGradationBlend == LayerAdd;
        const ShownTexture ramp = RampOf(mesh, material.specularGradation);
        const bool hasTemporary = renderer.device.caps.temporaryStage;
        AddDiffuseRamp(hasTemporary);
        if (!hasTemporary) {
            const ShownTexture builtIn{Model_GetBuiltInToonGraph(material.specularGradation)};
            // Without the temporary register, an added highlight is drawn only from a built-in
            // ramp; with any other ramp the material keeps just its diffuse part.
            if (adds && builtIn.graph < 0) return;
            return AddTable({LayerRule(adds ? LayerAdd : LayerByAlpha), Keep(), CpuVertex::SpecularLevel},
                            adds ? builtIn : ramp);
        }
        AddTable({{StageOperation::Modulate, Texture, Specular}, Keep(), CpuVertex::SpecularLevel}, ramp);
        // At this point Current holds the highlight and Temporary the diffuse colour. They are
        // added or mixed, and the alpha is taken from the diffuse side.
        Add({{adds ? StageOperation::Add : StageOperation::BlendCurrentAlpha, Current, Temporary},
             Keep(Temporary)});
    }

    void AddToon2() {
        if (SphereDigitOf(material) != 0)
            AddTable({LayerRule(material.sphereMapBlend), Keep(), CpuVertex::SpherePlace}, SphereMapOf(mesh));
        AddDiffuseRamp(false);
        // The specular colour is added here because Model_D3D9_SetupMeshTextures turns off the
        // card's own specular addition for toon materials on this route.
        Add({{StageOperation::Add, Specular, Current}, Keep()});
    }

    void AddFactor() {
        // For this mode the colour fades towards the factor's white as the level falls, and white
        // leaves the target of a multiplication unchanged. At level 51, which is 0.2, a channel of
        // 0.5 becomes 0.5 * 0.2 + 1 * 0.8 = 0.9. The other modes scale only the alpha.
        if (BlendModeOf(mesh) == BlendWeightedMultiply)
            Add({{StageOperation::BlendFactorAlpha, Current, Factor}, Keep()});
        else
            Add({Keep(), {StageOperation::Modulate, Current, Factor}});
    }

    Renderer& renderer;
    StageDescription& description;
    const ModelMesh& mesh;
    const ModelMaterial& material;
};

} // namespace

bool Model_D3D9_SetupMeshMaterial(Renderer& renderer, MeshWork& work, const ModelMesh& mesh) {
    const std::optional<Platform::Material> colors = ColorsOf(mesh);
    if (!colors) return false;
    StateCache& cache = renderer.cache;
    const ModelMaterial& material = *mesh.material;
    const bool litByProcessor = material.base->IsToon() && !renderer.ShadersAvailable();
    work.specular = UsesSpecular(mesh, *colors) && !litByProcessor;
    // The digits for the scene and the material are settled here, once for the mesh. The digit for
    // bones differs between lists and is added just before each is drawn.
    work.variants = WithMaterial(ModelShader_UpdateVariant(renderer), material, work.specular);

    cache.SetMaterialParams(*colors, material.extra);
    cache.SetCulling(CullModeOf(mesh));
    SetBlending(renderer, work, mesh, MeshPass::Body);
    cache.SetSpecular(work.specular);
    // When the processor lights a toon material, its results arrive as vertex colours, so the card
    // must read both colours from the vertices whatever the mesh asks for.
    cache.SetDiffuseFromVertex(litByProcessor || mesh.base->useVertexDiffuse);
    cache.SetSpecularFromVertex(litByProcessor || mesh.base->useVertexSpecular);
    cache.SetLighting(renderer.pipeline.lighting && !material.base->IsToon() && !material.base->IsSpecial());
    return true;
}

void Model_D3D9_SetupMeshTextures(Renderer& renderer, MeshWork& work, const ModelMesh& mesh,
                                  MeshRoute route) {
    const bool stagesAddSpecular = route == MeshRoute::FixedFunction && mesh.material->base->IsToon();
    // Set anew for each route, because lists of one mesh can alternate between them. With toon
    // stages the highlight would otherwise be added twice.
    renderer.cache.SetSpecular(work.specular && !stagesAddSpecular);
    if (route == MeshRoute::Shaders) {
        SendTextureConstants(renderer, mesh);
        return ApplyShaderTextures(renderer, work, PrepareShaderTextures(renderer, mesh, false));
    }

    // A toon material's later stages use light levels as coordinates, so the texture transform must not
    // change them.
    const std::optional<Mat4F> transform = TextureTransformOf(mesh);
    // All four stages are written, so a transform left by an earlier mesh is switched off. For a
    // toon material only stage 0, the diffuse texture, may have one.
    for (int stage = 0; stage < TransformedStages; ++stage)
        Graphics_Transform_SetTextureMatrix(transform && (stage == 0 || !mesh.material->base->IsToon()),
                                            transform.value_or(Mat4F::Identity()), stage);
    StageChain chain(renderer, work, mesh, TextureOf(mesh, mesh.material->diffuseTexture));
    chain.AddMaterial();
    chain.Apply();
}

void Model_D3D9_SetupOutlineMaterial(Renderer& renderer, MeshWork& work, const ModelMesh& mesh, float width) {
    StateCache& cache = renderer.cache;
    work.variants = OutlineVariants(renderer);
    cache.SetMaterialParams(OutlineColorsOf(mesh), mesh.material->extra);
    renderer.constants.Write(RegisterKind::VertexFloat, ModelLayer, ModelRegister::OutlineWidth,
                             {FilledArray<float, 4>(width)});
    // With front faces removed, only the far side of the widened shape is drawn, so it shows
    // around the edge of the body and does not cover it.
    cache.SetCulling(CullFrontFaces);
    SetBlending(renderer, work, mesh, MeshPass::Outline);
    cache.SetSpecular(false);
    cache.SetLighting(false);
}

void Model_D3D9_SetupOutlineTextures(Renderer& renderer, MeshWork& work, const ModelMesh& mesh,
                                     MeshRoute route) {
    // The first stage multiplies by the texture, so white lets the outline's own colour through.
    // The chain skips AddMaterial, and the material's layers and ramps stay out of the outline.
    const int white = Model_GetWhiteGraph();
    if (route == MeshRoute::Shaders)
        ApplyShaderTextures(renderer, work, {TextureOfHandle(white)});
    else
        StageChain(renderer, work, mesh, {white}).Apply();
}

} // namespace ReRuv
