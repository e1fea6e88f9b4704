// The renderer that needs no graphics card: the screen and every image lie in ordinary memory.
#pragma once

#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/Masks.h"

#include <memory>

namespace ReRuv {

std::unique_ptr<GraphicsBackend> MakeSoftwareBackend(const DrawSettings& settings,
                                                     const MaskPlaneState& mask);

} // namespace ReRuv
