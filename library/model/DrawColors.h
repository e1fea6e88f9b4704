// Visibility, opacity and colour scales are inherited from a model by its frames, and from a frame by its
// child frames and meshes. After changing the `own` values of any of them, set its `colorChange`; the
// `effective` values are updated when they are needed.
#pragma once

#include "library/model/ModelRecords.h"

namespace ReRuv {

// Set or clear the bit of a model, frame or mesh, and the bits of everything below it.
void Model_SetChangeBits(const ChangeMark& mark);
void Model_ClearChangeBits(const ChangeMark& mark);

// Update the `effective` values if needed.
void Model_RefreshDrawMaterial(ModelFrame& frame);
void Model_RefreshDrawMaterial(ModelMesh& mesh);

// Whether something behind the mesh may show through. The answer is cached until the mesh's colours change.
bool IsSemiTransparent(ModelMesh& mesh);
int Model_GetMeshSemiTransparency(int model, int mesh); // 1 or 0; -1 when the mesh doesn't exist

} // namespace ReRuv
