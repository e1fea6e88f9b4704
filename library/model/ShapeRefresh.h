// Shapes deform meshes in proportion to their rates. After changing a rate, set `shapesChanged` of the frame
// and of the model.
#pragma once

namespace ReRuv {

// Updates the `shapedPositions` and `ownVertices` of the changed frames; without memory they stay as they
// were. Returns 0, or -1 when the model doesn't exist.
int Model_RefreshShapeVertices(int model);

} // namespace ReRuv
