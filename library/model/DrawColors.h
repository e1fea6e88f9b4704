// Visibility, opacity and colour scales pass down from a model over its frames to their meshes. Who changes
// the `own` values of one sets its `colorChange`; the `effective` ones follow when they are needed.
#pragma once

#include "library/model/ModelRecords.h"

namespace ReRuv {

// Both for all that lies below it too.
void Model_SetChangeBits(const ChangeMark& mark);
void Model_ClearChangeBits(const ChangeMark& mark);

// Do nothing when it is up to date.
void Model_RefreshDrawMaterial(ModelFrame& frame);
void Model_RefreshDrawMaterial(ModelMesh& mesh);

// Whether anything may show through it. The answer is kept until its colours are refreshed.
bool IsSemiTransparent(ModelMesh& mesh);
int Model_GetMeshSemiTransparency(int model, int mesh); // 1, 0, or -1 when there is none

} // namespace ReRuv
