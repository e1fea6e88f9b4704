// The renderer that needs no graphics card: the screen and every image lie in ordinary memory.
#pragma once

#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/Masks.h"
#include "library/graphics/software/DrawState.h"

#include <memory>
#include <optional>

namespace ReRuv {

std::unique_ptr<GraphicsBackend> MakeSoftwareBackend(const DrawSettings& settings,
                                                     const MaskPlaneState& mask);

// What text is drawn with: the draw target and its state, and two images for putting a text together, which
// their user sets up as large as it needs them.
struct SoftwareTextImages {
    SoftwareImage& target;
    const SoftwareDrawState& state;
    SoftwareImage &withKey, &withAlpha;
};
std::optional<SoftwareTextImages> GetSoftwareTextImages(); // nothing unless this renderer is in use

} // namespace ReRuv
