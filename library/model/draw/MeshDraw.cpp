#include "library/model/DeferredDraw.h"

namespace ReRuv {

void Model_DrawMesh(ModelMesh&, int) {}

} // namespace ReRuv
