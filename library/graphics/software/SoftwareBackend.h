// The renderer that needs no graphics card: the screen and all images are in ordinary memory.
#pragma once

#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/Masks.h"
#include "library/graphics/software/DrawState.h"

#include <memory>
#include <optional>

namespace ReRuv {

std::unique_ptr<GraphicsBackend> MakeSoftwareBackend(const DrawSettings& settings,
                                                     const MaskPlaneState& mask);

// For drawing text: the draw target and its state, and two scratch images for composing a text. The caller
// sets the scratch images up in the size that it needs.
struct SoftwareTextImages {
    SoftwareImage& target;
    const SoftwareDrawState& state;
    SoftwareImage &withKey, &withAlpha;
};
std::optional<SoftwareTextImages> GetSoftwareTextImages(); // empty unless this renderer is in use

} // namespace ReRuv
