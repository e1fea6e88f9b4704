// Shapes deform meshes, each as much as its rate says. Who changes a rate sets `shapesChanged` of the frame
// and of the model.
#pragma once

namespace ReRuv {

// Brings the `shapedPositions` and `ownVertices` of the changed frames up to date; what it finds no memory
// for stays as it was. 0, or -1 without the model.
int Model_RefreshShapeVertices(int model);

} // namespace ReRuv
