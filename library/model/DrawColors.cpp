/*
 * Works out the effective colours of frames and meshes from their own values and those above them,
 * only when somebody asks. A change mark covers a range in a shared array of bits: the bit of the
 * object itself, then those of everything below it. Setting a mark therefore marks a whole branch,
 * and a refresh recomputes the topmost marked branch and clears it. `IsSemiTransparent` adds a
 * cached answer for each mesh, which `Inherit` discards.
 */
#include "library/model/DrawColors.h"

#include "library/model/ModelHandles.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr size_t Diffuse = 0, Alpha = 3;

void FillBits(const ChangeMark& mark, bool value) {
    // `end` is exclusive: with `own` 3 and `end` 7, bits 3 to 6 are filled.
    std::fill(mark.bits->begin() + ptrdiff_t(mark.own), mark.bits->begin() + ptrdiff_t(mark.end), value);
}

DrawColors Combined(const DrawColors& above, const DrawColors& own) {
    // Opacities multiply, so 0.5 above and 0.5 here give 0.25. If only one side has a scale, that
    // one is taken as it is; if both have, they are multiplied by channel below.
    DrawColors colors{above.visible && own.visible, above.scaled || own.scaled,
                      own.scaled ? own.scale : above.scale, above.opacity * own.opacity};
    if (!above.scaled || !own.scaled) return colors;
    for (size_t color = 0; color < colors.scale.size(); ++color)
        for (size_t channel = 0; channel <= Alpha; ++channel)
            colors.scale[color][channel] *= above.scale[color][channel];
    return colors;
}

void Inherit(ModelMesh& mesh) {
    mesh.effective = Combined(mesh.frame->effective, mesh.own);
    mesh.semiTransparent.reset();
}

void RefreshTree(ModelFrame& top) {
    // A list instead of recursion, so a deep hierarchy can't exhaust the call stack. Children are
    // added only after their parent's effective values are ready, since they read them.
    for (std::vector waiting{&top}; !waiting.empty();) {
        ModelFrame& frame = *waiting.back();
        waiting.pop_back();
        frame.effective = Combined(frame.parent ? frame.parent->effective : frame.model->own, frame.own);
        for (ModelMesh& mesh : frame.meshes) Inherit(mesh);
        for (ModelFrame* child = frame.firstChild; child; child = child->nextSibling)
            waiting.push_back(child);
    }
}

bool ShowsSemiTransparency(const ModelTexture& texture) {
    if (texture.user) return texture.user->semiTransparent;
    if (texture.replacement) return texture.replacement->semiTransparent;
    const ModelTextureBase& base = *texture.base;
    return base.hasAlphaImage ? base.semiTransparentWithAlphaImage : base.semiTransparent;
}

bool HasOpaqueColors(const ModelMesh& mesh) {
    // With vertex colours, the material's diffuse alpha and its scale aren't considered.
    if (mesh.base->useVertexDiffuse) return !mesh.base->hasVertexAlpha;
    // Each factor must be exactly 1. An alpha of 0.5 with a scale of 2 counts as semi-transparent,
    // although the product is 1.
    return mesh.material->colors.diffuse[Alpha] == 1 &&
           (!mesh.effective.scaled || mesh.effective.scale[Diffuse][Alpha] == 1);
}

bool IsOpaque(const ModelMesh& mesh) {
    if (mesh.BlendMode() != BlendAlpha || mesh.BlendParam() != 255) return false;
    if (!HasOpaqueColors(mesh) || mesh.effective.opacity != 1) return false;
    const ModelTexture* texture = mesh.frame->model->FindTexture(mesh.material->diffuseTexture);
    return !texture || !ShowsSemiTransparency(*texture);
}

} // namespace

void Model_SetChangeBits(const ChangeMark& mark) {
    // A set bit implies that all bits below it are set too, so there is nothing left to do.
    if (!mark.IsSet()) FillBits(mark, true);
}

void Model_ClearChangeBits(const ChangeMark& mark) { FillBits(mark, false); }

void Model_RefreshDrawMaterial(ModelFrame& frame) {
    if (!frame.colorChange.IsSet()) return;
    if (ModelHandleData& model = *frame.model; model.colorChange.IsSet()) {
        Model_ClearChangeBits(model.colorChange);
        for (ModelFrame* top = &model.frames.front(); top; top = top->nextSibling) RefreshTree(*top);
        return;
    }
    // Starting at `frame` itself would combine its values with outdated ones of a marked parent.
    ModelFrame* top = &frame;
    while (top->parent && top->parent->colorChange.IsSet()) top = top->parent;
    Model_ClearChangeBits(top->colorChange);
    RefreshTree(*top);
}

void Model_RefreshDrawMaterial(ModelMesh& mesh) {
    // If the frame was marked, this updates the mesh as well and clears its bit. A bit that is
    // still set means that only the mesh changed.
    Model_RefreshDrawMaterial(*mesh.frame);
    if (!mesh.colorChange.IsSet()) return;
    Model_ClearChangeBits(mesh.colorChange);
    Inherit(mesh);
}

bool IsSemiTransparent(ModelMesh& mesh) {
    // Must come before the look at the cached answer, because it discards an outdated one.
    Model_RefreshDrawMaterial(mesh);
    if (!mesh.semiTransparent) mesh.semiTransparent = !IsOpaque(mesh);
    return *mesh.semiTransparent;
}

int Model_GetMeshSemiTransparency(int handle, int mesh) {
    ModelHandleData* model = FindModel(handle);
    if (!model || mesh < 0 || size_t(mesh) >= model->meshes.size()) return -1;
    return IsSemiTransparent(model->meshes[size_t(mesh)]);
}

} // namespace ReRuv
