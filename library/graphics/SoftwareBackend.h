// The renderer that needs no graphics card: the screen and every image lie in ordinary memory.
#pragma once

#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/Masks.h"
#include "library/graphics/software/SoftwareImage.h"

#include <memory>

namespace ReRuv {

std::unique_ptr<GraphicsBackend> MakeSoftwareBackend(const DrawSettings& settings,
                                                     const MaskPlaneState& mask);

// What text is drawn with: the current draw target, and two scratch images as large as the screen, one with a
// transparent colour and one with an alpha channel. All null while another back end runs.
struct SoftwareTextImages {
    SoftwareImage* target = nullptr;
    SoftwareImage* keyed = nullptr;
    SoftwareImage* alpha = nullptr;
};
SoftwareTextImages GetSoftwareTextImages();

} // namespace ReRuv
