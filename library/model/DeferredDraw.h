// Draws models. A model's draw is deferred until another draw or change of the card's state. Its visible
// meshes are then drawn: the opaque ones first, the semi-transparent ones after them.
#pragma once

#include "library/model/ModelRecords.h"

namespace ReRuv {

int Model_Draw(int model);         // defers the model's draw
int Model_FlushPendingModelDraw(); // draws a deferred model; 0 also when there is none, -1 without memory
int Model_DrawModelNow(ModelHandleData& model);

// The meshes that a draw would show now, in drawing order. The result is valid until the next call.
std::span<ModelMesh* const> Model_GatherMeshes(ModelHandleData& model);
void Model_ReleaseDrawLists();

// Draws body and outline of one triangle list of the mesh, or of all for -1; see draw/. The caller must
// already have sent the lights, the camera, the fog and the model's depth, fill mode and anisotropy to the
// card, and have enabled the constant layer for models. Afterwards the caller restores the state cache and
// the additive colour.
void Model_DrawMesh(ModelMesh& mesh, int listIndex);

} // namespace ReRuv
