// A model waits to be drawn until something would change the card's state under it, or the next one comes.
// Then its visible meshes are drawn: the opaque ones first, the semi-transparent ones over them.
#pragma once

#include "library/model/ModelRecords.h"

namespace ReRuv {

int Model_Draw(int model);         // makes it the one that waits
int Model_FlushPendingModelDraw(); // 0 also when none waits; -1 without memory
int Model_DrawModelNow(ModelHandleData& model);

// What a draw would show now, in its order; good until the next call.
std::span<ModelMesh* const> Model_GatherMeshes(ModelHandleData& model);
void Model_ReleaseDrawLists();

// Body and outline of one list of the mesh, or with -1 of all; see draw/. When it is called, the card has the
// lights, the camera, the fog and the model's depth, fill mode and anisotropy, and the layer of constants for
// models is on. What it changes in the state cache, and the additive colour, are put right afterwards.
void Model_DrawMesh(ModelMesh& mesh, int listIndex);

} // namespace ReRuv
